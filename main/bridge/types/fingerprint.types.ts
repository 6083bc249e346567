/** What the window asks of the `fingerprint` namespace and what comes back, channel by channel. */

export interface FingerprintServiceStatus {
  /** The daemon answers and may be used. */
  isRunning: boolean;
  /** Null when the daemon was adopted or is stopped. */
  pythonProcessId: number | null;
  port: number;
  lastHealthCheck: string | null;
  /** The current problem, for the user. */
  error: string | null;
  /** Null while there is no reading. */
  deviceConnected: boolean | null;
  deviceBusy: boolean;
  lastDeviceError: string | null;
  unsupportedPlatform: boolean;
}

export interface FingerprintAnswer {
  success: boolean;
  error?: string;
  errorCode?: string;
}

export interface FingerprintCapture extends FingerprintAnswer {
  /** The template, in base64. */
  fingerprint?: string;
  /** Percent. */
  quality?: number;
}

export type FingerprintEnrollmentState =
  | 'IDLE'
  | 'WAITING_FINGER'
  | 'CAPTURING'
  | 'LIFT_FINGER'
  | 'COMPLETE'
  | 'ERROR'
  | 'CANCELLED';

export interface FingerprintEnrollmentStatus extends FingerprintAnswer {
  sessionId: string | null;
  state: FingerprintEnrollmentState;
  message: string;
  /** The touch in progress, from 1. */
  captureCount: number;
  totalCaptures: number;
  /** These two come with "COMPLETE". */
  template?: string;
  quality?: number;
}

export interface FingerprintTerminalResult extends FingerprintAnswer {
  deviceId: string;
  deviceName: string;
  /** The person had to be registered again on this terminal. */
  resincronizado?: boolean;
}

export interface FingerprintUpload {
  message: string;
  /** One for each terminal of the branch; at least one is a success. */
  results: FingerprintTerminalResult[];
}

export interface FingerprintRequests {
  'fingerprint:start-service': () => { message: string };
  'fingerprint:stop-service': () => { message: string };
  'fingerprint:restart-service': () => { message: string };
  /** With `refresh` the reader is asked now. */
  'fingerprint:get-status': (refresh?: boolean) => FingerprintServiceStatus;
  'fingerprint:capture': () => FingerprintCapture;
  'fingerprint:upload-to-device': (memberId: string, fingerprint: string, fingerPrintID?: number) => FingerprintUpload;
  'fingerprint:start-enrollment': () => FingerprintAnswer & { sessionId?: string };
  'fingerprint:get-enrollment-status': () => FingerprintEnrollmentStatus;
  'fingerprint:cancel-enrollment': () => FingerprintAnswer;
}
