/** What the window asks of the `health` namespace and what comes back, channel by channel. */

export type HealthLevel = 'ok' | 'warn' | 'error' | 'unknown';

export interface HealthCheck {
  level: HealthLevel;
  /** A sentence for the user. */
  detail: string;
}

export interface ReplicaHealth extends HealthCheck {
  connected: boolean;
  hasSynced: boolean;
  lastSyncedAt: string | null;
}

export interface TerminalHealth extends HealthCheck {
  /** How many terminals are active. */
  devices: number;
  eventServerRunning: boolean;
  lastEventAt: string | null;
  clockDriftSeconds: number | null;
}

export interface FingerprintHealth extends HealthCheck {
  deviceConnected: boolean;
}

export interface PrinterHealth extends HealthCheck {
  printerName: string | null;
}

export interface ClockHealth extends HealthCheck {
  gymTimeZone: string;
  systemTimeZone: string;
  /** Positive when this computer's clock is ahead of the gym's. */
  offsetDeltaMinutes: number;
}

export interface HealthSnapshot {
  app: HealthCheck & { version: string };
  backend: HealthCheck;
  replica: ReplicaHealth;
  terminal: TerminalHealth;
  fingerprint: FingerprintHealth;
  printer: PrinterHealth;
  clock: ClockHealth;
  /** When the snapshot was finished. */
  capturedAt: string;
}

export interface HealthRequests {
  'health:get-snapshot': () => HealthSnapshot;
}
