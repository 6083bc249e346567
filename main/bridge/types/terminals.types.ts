/** The registered terminals. In the `accessControl` namespace. */

/** "direct": cabled straight to this computer; "lan": on the gym's network. */
export type ConnectionMode = 'direct' | 'lan';

/** An address that this computer gave a terminal. Its record follows once the terminal is seen there. */
export interface SentAddress {
  ipAddress: string;
  /** Of the terminal: somebody else may answer there. */
  serialNumber: string;
  /** What the record's becomes. */
  connectionMode?: 'lan';
}

/** A terminal as this computer's registry holds it. Instants are ISO texts. */
export interface AccessControlDevice {
  id: string;
  /** The branch whose members it admits. */
  branchId: string | null;
  name: string;
  deviceType: string;
  model: string | null;
  ipAddress: string;
  port: number;
  macAddress: string | null;
  connectionMode: ConnectionMode | null;
  /** Until its address is next saved. */
  sentTo?: SentAddress;
  username: string;
  /** Encrypted. It never leaves the main process. */
  password: string;
  isActive: boolean;
  lastConnectedAt: string | null;
  maxPersons: number;
  currentPersons: number;
  maxFingerprints?: number | null;
  currentFingerprints?: number | null;
  /** Absent until the capacity was first read. */
  capacityCheckedAt?: string | null;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

export type DeviceWithoutPassword = Omit<AccessControlDevice, 'password'>;

export interface DeviceWithBranch extends DeviceWithoutPassword {
  branch: { id: string; name: string } | null;
}

type RequiredField = 'name' | 'ipAddress' | 'username' | 'password';
type OptionalField = 'branchId' | 'deviceType' | 'model' | 'port' | 'macAddress' | 'connectionMode' | 'isActive';

/** From the window the password comes in plain text. */
export type NewDevice = Pick<AccessControlDevice, RequiredField> &
  Partial<Pick<AccessControlDevice, OptionalField | 'maxPersons' | 'currentPersons'>>;

/** A field that is left out stays as it is; a null is stored. */
export type DeviceChanges = Partial<Omit<AccessControlDevice, 'id' | 'createdAt'>>;

/** `responseTime` is in milliseconds. */
export type ConnectionTestResult =
  | { connected: true; responseTime: number; deviceInfo: { ip: string; port: number; type: string } }
  | { connected: false; responseTime: number; error: string };

/** A figure that the terminal didn't tell is null. */
export interface TerminalCapacity {
  maxPersons: number | null;
  currentPersons: number;
  maxFingerprints: number | null;
  currentFingerprints: number | null;
}

export interface TerminalCapacityReading extends TerminalCapacity {
  maxPersons: number;
  deviceId: string;
  checkedAt: string;
}

export interface TerminalRequests {
  'db:access-control:add-device': (deviceData: NewDevice) => DeviceWithoutPassword;
  'db:access-control:list-devices': (branchId?: string) => DeviceWithBranch[];
  'db:access-control:get-device': (deviceId: string) => DeviceWithBranch;
  'db:access-control:update-device': (deviceId: string, updates: DeviceChanges) => DeviceWithoutPassword;
  'db:access-control:delete-device': (deviceId: string) => { message: string };
  'db:access-control:test-connection': (deviceId: string) => ConnectionTestResult;
  'db:access-control:read-capacity': (deviceId: string) => TerminalCapacityReading;
}
