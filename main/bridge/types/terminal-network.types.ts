/** Finding terminals, their addresses and settings, and this computer's adapters. In the `accessControl` namespace. */
import type {
  DeviceTime,
  EventHostConfig,
  NetworkConfig,
  ProbeResult,
  TerminalCredentials,
} from './terminal-settings.types';
import type { TerminalPresence } from './terminal-status.types';

/** One IPv4 address of an adapter that is up. An adapter with two addresses has two entries. */
export interface HostNic {
  interfaceAlias: string;
  /** The maker's name for it; empty when Windows told nothing. */
  description: string;
  ipAddress: string;
  subnetMask: string;
  prefixLength: number;
  gateway: string | null;
  isPrivate: boolean;
  /** Null when Windows told nothing about the adapter; its gateway is then unknown too. */
  dhcpEnabled: boolean | null;
  isVirtual: boolean;
  isWireless: boolean;
  hasDefaultGateway: boolean;
  /** Now or earlier: with its line down, the internet's adapter looks like one that is free. */
  hadGateway: boolean;
}

/** An adapter that is not up, with the settings that Windows keeps for it. */
export interface DisconnectedNic {
  interfaceAlias: string;
  ipAddress: string | null;
  subnetMask: string | null;
  dhcpEnabled: boolean | null;
  isVirtual: boolean;
  hadGateway: boolean;
  status: string;
}

export interface HostNetworkProfile {
  nics: HostNic[];
  /** The adapter that is most likely on the gym's own network. */
  suggestedAlias: string | null;
  /** Only physical adapters with a stored address. */
  disconnectedNics: DisconnectedNic[];
  /** Adapters with a self-assigned address: the cable is in, but nobody gave them one. */
  brokenNics: HostNic[];
  /** An interrupted move may have left a temporary address on this adapter. */
  hasPendingTempIp: boolean;
  pendingTempIpAlias: string | null;
}

/** A terminal's answer to the multicast discovery. */
export interface SadpDevice {
  /** Lower case, with dashes. */
  mac: string;
  serialNumber: string;
  model: string;
  ipAddress: string;
  subnetMask: string;
  gateway: string | null;
  /** 0 when the terminal sent an empty one: use 80. */
  httpPort: number;
  dhcpEnabled: boolean;
  activated: boolean;
  softwareVersion: string;
  bootTime: string | null;
  /** The address that it really uses; "0.0.0.0" while it has none. */
  respondedFrom: string;
}

export interface SadpProbeResult {
  devices: SadpDevice[];
  interfacesProbed: string[];
  warnings: string[];
}

export interface DiscoveredTerminal extends ProbeResult {
  ipAddress: string;
}

export interface DiscoverDevicesResult {
  devices: DiscoveredTerminal[];
  /** How many addresses the sweep tried. */
  scanned: number;
  sadpDevices: SadpDevice[];
  terminalsWithoutIp: SadpDevice[];
  sadpWarnings: string[];
}

interface DiscoverProgressPush {
  scanned: number;
  total: number;
  found: number;
}

export interface SuggestFreeIpRequest {
  hostIp: string;
  subnetMask: string;
  exclude?: string[];
  /** The range of the last octet: 200 to 250 by default. */
  fromOctet?: number;
  toOctet?: number;
}

export interface SuggestFreeIpResult {
  ip: string | null;
  checked: number;
  busy: string[];
}

export interface AdapterAddress {
  ipAddress: string;
  subnetMask: string;
}

/** A declined Windows prompt is a success of the request, with `ok` false and `cancelled` true. */
interface AdapterChangeResult {
  ok: boolean;
  message: string;
  cancelled: boolean;
}

export interface RestoreNicDhcpResult extends AdapterChangeResult {
  /** The fixed addresses that were taken off, so that one can be put back. */
  removed: AdapterAddress[];
}

export interface SetNicStaticIpResult extends AdapterChangeResult {
  /** Absent when the address wasn't set. */
  powerSaving?: { ok: boolean; message: string };
}

export interface MoveDeviceNetworkRequest {
  /** Copied into every progress push, so that a window follows only its own move. */
  requestId: string;
  /** A registered terminal; any other is named by `currentIp` and `credentials`. */
  deviceId?: string;
  /** For a registered terminal only if it was heard at another address than its record has. */
  currentIp?: string;
  credentials?: TerminalCredentials;
  port?: number;
  target: AdapterAddress & { gateway?: string | null };
  /** A temporary address for this computer, from which the terminal's present address is reached. */
  tempAccess?: { interfaceAlias: string; tempIp: string };
  /** The operator confirmed that a terminal registered as "direct" is now on the gym's network. */
  acknowledgedConnectionMode?: 'lan';
}

export interface MoveDeviceNetworkResult {
  newIp: string;
  persisted: boolean;
}

export type MoveStep = 'temp-ip' | 'set-network' | 'reprobe' | 'persist' | 'cleanup-temp-ip' | 'error';

export interface MoveProgressPush {
  requestId: string;
  step: MoveStep;
  ok: boolean;
  detail?: string;
}

export type MoveErrorCode =
  | 'RECORD_NOT_FOUND'
  | 'VALIDATION_ERROR'
  | 'MOVE_BLOCKED_DIRECT_LINK'
  | 'MOVE_TARGET_IN_USE'
  | 'MOVE_TEMP_IP_FAILED'
  | 'MOVE_REPROBE_FAILED'
  | 'MOVE_PERSIST_FAILED'
  | 'MOVE_AUTH_FAILED'
  | 'MOVE_NOT_ACTIVATED'
  | 'MOVE_ERROR';

export type NicRefusal = 'NOT_FOUND' | 'INTERNET_NIC' | 'AMBIGUOUS';

export interface RestartTerminalLinkResult {
  ok: boolean;
  cancelled: boolean;
  linkUp: boolean;
  interfaceAlias: string;
  presence: TerminalPresence | null;
}

export type RestartLinkErrorCode =
  | NicRefusal
  | 'RECORD_NOT_FOUND'
  | 'RESTART_IN_PROGRESS'
  | 'RESTART_TERMINAL_LINK_ERROR';

export interface ProvisionRequest {
  deviceId?: string;
  credentials?: TerminalCredentials;
  port?: number;
  targetIp?: string;
  /** The terminal that stands in for the registered one from now on. */
  replacementMac?: string;
}

type ProvisionSuccess = 'already-static' | 'converted-to-static' | 'leased-and-fixed';

export type ProvisionOutcome =
  | ProvisionSuccess
  | 'not-activated'
  | 'bootstrap-refused'
  | 'lease-not-applied'
  | 'static-write-failed'
  | 'other-terminal';

/** What the DHCP responder saw and did in one run. */
export interface DhcpLeaseState {
  leased: boolean;
  discoversSeen: number;
  requestsSeen: number;
  foreignFramesIgnored: number;
  warnings: string[];
  servedMac?: string;
  ackAt?: string;
}

export interface ProvisionResult {
  outcome: ProvisionOutcome;
  /** For the operator. */
  message: string;
  ipAddress?: string;
  macAddress?: string;
  lease?: DhcpLeaseState;
  /** With "lease-not-applied": no DHCP request arrived at all. */
  firewallSospechoso?: boolean;
  /** With "other-terminal": the one on the cable, whose answer may be that of a replacement. */
  otherTerminal?: SadpDevice;
}

export interface LinkStabilityReport {
  nicAlias: string | null;
  durationMs: number;
  samples: number;
  transitions: number;
  /** 0 to 100, with one decimal. */
  upPercent: number;
  longestDownMs: number;
  startedAt: string;
}

/** The comments name each request's error codes. One that takes a `deviceId` may also answer RECORD_NOT_FOUND. */
export interface TerminalNetworkRequests {
  /** PROBE_ERROR */
  'db:access-control:probe-device': (params: {
    ip: string;
    port?: number;
    credentials?: TerminalCredentials;
  }) => ProbeResult;
  /** DISCOVER_ERROR */
  'db:access-control:discover-devices': (params?: { credentials?: TerminalCredentials }) => DiscoverDevicesResult;
  /** NETWORK_CONFIG_ERROR */
  'db:access-control:get-network-config': (params: {
    ip: string;
    port?: number;
    credentials: TerminalCredentials;
  }) => NetworkConfig;
  /** HOST_NETWORK_ERROR */
  'db:access-control:get-host-network-profile': (force?: boolean) => HostNetworkProfile;
  /** VALIDATION_ERROR, SUGGEST_IP_ERROR */
  'db:access-control:suggest-free-ip': (params: SuggestFreeIpRequest) => SuggestFreeIpResult;
  /** VALIDATION_ERROR, RESTORE_DHCP_ERROR */
  'db:access-control:restore-nic-dhcp': (interfaceAlias: string) => RestoreNicDhcpResult;
  /** VALIDATION_ERROR, SET_STATIC_IP_ERROR */
  'db:access-control:set-nic-static-ip': (params: AdapterAddress & { interfaceAlias: string }) => SetNicStaticIpResult;
  /** `MoveErrorCode` */
  'db:access-control:move-device-network': (params: MoveDeviceNetworkRequest) => MoveDeviceNetworkResult;
  /** `RestartLinkErrorCode` */
  'db:access-control:restart-terminal-link': (deviceId: string) => RestartTerminalLinkResult;
  /** SADP_PROBE_ERROR. `from`, an adapter's own address, asks only what is on its cable. */
  'db:access-control:sadp-probe': (windowMs?: number, from?: string) => SadpProbeResult;
  /** PROVISION_TERMINAL_ERROR */
  'db:access-control:provision-terminal-ip': (params?: ProvisionRequest) => ProvisionResult;
  /** VALIDATION_ERROR, LINK_WATCH_ERROR */
  'db:access-control:start-link-watch': (params: { ip: string }) => { started: true };
  /** LINK_WATCH_ERROR. Null when nothing was being measured. */
  'db:access-control:stop-link-watch': () => LinkStabilityReport | null;
  /** EVENT_HOST_ERROR */
  'db:access-control:get-event-host': (deviceId: string) => EventHostConfig | null;
  /** DEVICE_OFFLINE, EVENT_HOST_ERROR */
  'db:access-control:set-event-host': (deviceId: string) => Pick<EventHostConfig, 'ipAddress' | 'portNo' | 'url'>;
  /** DEVICE_TIME_ERROR */
  'db:access-control:get-device-time': (deviceId: string) => DeviceTime;
  /** DEVICE_TIME_ERROR */
  'db:access-control:sync-device-time': (deviceId: string) => DeviceTime;
  /** REBOOT_ERROR */
  'db:access-control:reboot-device': (deviceId: string) => { rebooting: true };
}

export interface TerminalNetworkEvents {
  'db:access-control:discover-progress': DiscoverProgressPush;
  'db:access-control:move-progress': MoveProgressPush;
}
