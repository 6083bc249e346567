/** What the supervisor knows about each terminal. In the `accessControl` namespace. */

/** Every state but "ONLINE" is the most likely reason why the terminal did not answer. */
export type PresenceState = 'ONLINE' | 'LINK_DOWN' | 'ABSENT' | 'NO_IP' | 'IP_CHANGED' | 'OFF_SUBNET' | 'NOT_ACTIVATED';

export type AddressingType = 'static' | 'dynamic';

/** Why a link counts as unstable. */
export interface FlapEvidence {
  /** Changes of state that the supervisor saw within the window. */
  changes: number;
  /** Those among them between answering and not answering. */
  reachabilityFlips: number;
  windowMs: number;
  since: string;
  nicAlias: string | null;
  /** Only when the terminal's own reports are enough to call the link unstable. */
  terminalReportedDrops?: number;
}

export type UsbChangeKind = 'adapter' | 'controller' | 'hub-added' | 'hub-removed' | 'speed' | 'port';

/** The terminal's network adapter is no longer connected the way it was when it worked well. */
export interface UsbPathChange {
  kinds: UsbChangeKind[];
  addedHubs: string[];
  /** The good path and the present one, in words. */
  before: string;
  after: string;
  /** Only when the adapter's name changed. */
  nicAlias?: { before: string; after: string };
  /** The adapter was found by its model, because it no longer has an address on the terminal's network. */
  readByModel?: true;
  baselineAt: string;
  detectedAt: string;
}

/** The fields of a discovery answer that tell why a terminal doesn't answer at its address. */
export interface DiscoveryAnswer {
  mac: string;
  ipAddress: string;
  respondedFrom: string;
  activated: boolean;
}

export interface TerminalPresence {
  state: PresenceState;
  deviceId: string;
  deviceName: string;
  registeredIp: string;
  /** Its answer to discovery, which is only asked when it doesn't answer at its address. */
  sadp: DiscoveryAnswer | null;
  isapiReachable: boolean;
  /** The terminal is there, at its address, but this computer has no user and password that it accepts. */
  credentialsRefused?: true;
  elapsedMs: number;
  /** Null until it was read. */
  addressingType: AddressingType | null;
  /** This computer's adapter on the terminal's subnet has no link. */
  linkDown: boolean;
  linkNicAlias: string | null;
  /** The adapter that serves this terminal alone. Only looked for when the terminal doesn't answer. */
  dedicatedNicAlias?: string | null;
  flapping: boolean;
  flapEvidence?: FlapEvidence;
  /** The last post of a terminal that still answers but has stopped posting. */
  eventsSilentSince?: string;
  lastOnlineAt?: string;
  topologyChange?: UsbPathChange;
}

export interface TerminalStatusPush {
  presence: TerminalPresence;
  at: string;
  /** The terminal was deleted or deactivated. */
  removed?: true;
}

/** One Plug and Play node between a network adapter and its PCI controller. */
export interface UsbHop {
  id: string;
  name: string | null;
  /** Names the port, as "Port_#0003.Hub_#0001". */
  location: string | null;
  containerId: string | null;
}

/** How a terminal was connected when it was set up, kept for whoever has to diagnose it later. */
export interface TopologySnapshot {
  recordedAt: string;
  terminalIp: string;
  nicAlias: string | null;
  hostIp: string | null;
  driverVersion: string | null;
  driverDate: string | null;
  usbChain: string[];
  usbController: string | null;
  usbPath: UsbHop[];
  /** The link stability report, stored as it was given. */
  link: object | null;
}

export interface TerminalStatusRequests {
  'db:access-control:get-terminal-status': () => TerminalPresence[];
  /** Probes every terminal now. `caminoUsb` also reads the adapters' USB paths again. */
  'db:access-control:refresh-terminal-status': (params?: { caminoUsb?: boolean }) => TerminalPresence[];
  'db:access-control:record-terminal-topology': (params: { ip: string; link?: object | null }) => TopologySnapshot;
  'db:access-control:get-terminal-topology': () => TopologySnapshot | null;
}

export interface TerminalStatusEvents {
  'access-control:terminal-status': TerminalStatusPush;
}
