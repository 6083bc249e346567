/** What the other access services may ask about this computer's network. The pure rules are in `nic-rules.ts`. */
import type {
  HostNetworkProfile,
  ProvisionRequest,
  ProvisionResult,
  SadpProbeResult,
} from '@main/bridge/types/terminal-network.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';

export interface SadpOptions {
  windowMs?: number;
  /** The adapter's own address: only what is on its cable hears the inquiry. By default every adapter sends it. */
  from?: string;
}

export interface LocalAddressProbe {
  /** This computer's end of the connection; null when there was none. */
  localAddress: string | null;
  error?: string;
  elapsedMs: number;
}

export type EventHostIpResult =
  | { ok: true; ip: string }
  | { ok: false; code: 'EVENT_HOST_ERROR' | 'DEVICE_OFFLINE'; message: string };

export interface TerminalNetwork {
  /** Kept for 30 s unless forced, since reading it starts a PowerShell. */
  hostNetworkProfile(force?: boolean): Promise<HostNetworkProfile>;
  clearHostProfileCache(): void;
  isLocalAddress(ip: string): boolean;
  /** Never rejects. */
  probeLocalAddress(ip: string, port?: number, timeoutMs?: number): Promise<LocalAddressProbe>;
  /** The address that this terminal must post its events to. Never rejects. */
  resolveEventHostIp(ip: string, port: number): Promise<EventHostIpResult>;
  /** Never rejects: every problem is a warning. */
  runSadpProbe(options?: SadpOptions): Promise<SadpProbeResult>;
  /** Rejects only when the registry or the stored password can't be read; every other failure is an outcome. */
  provisionTerminalAddress(request?: ProvisionRequest): Promise<ProvisionResult>;
  /** Looks for a silent terminal at the address that it was last given. Whether its record now has that address. */
  followTerminal(device: AccessControlDevice): Promise<boolean>;
}
