/** What the window asks of the `fingerprint` namespace and what comes back, channel by channel. */

export interface FingerprintServiceStatus {
  /** The reader's daemon answers and may be used. */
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

/** What every answer of the daemon holds. `errorCode` is set when the desk answers in its place. */
export interface ReaderAnswer {
  success: boolean;
  error?: string;
  errorCode?: string;
}

export interface FingerprintCapture extends ReaderAnswer {
  /** The template, in Base64. */
  fingerprint?: string;
  /** In percent. */
  quality?: number;
}

export interface EnrollmentStart extends ReaderAnswer {
  sessionId?: string;
}

export type FingerprintEnrollmentState =
  | 'IDLE'
  | 'WAITING_FINGER'
  | 'CAPTURING'
  | 'LIFT_FINGER'
  | 'COMPLETE'
  | 'ERROR'
  | 'CANCELLED';

export interface EnrollmentStatus extends ReaderAnswer {
  sessionId: string | null;
  state: FingerprintEnrollmentState;
  message: string;
  captureCount: number;
  totalCaptures: number;
  /** Only when complete. */
  template?: string;
  quality?: number;
}

export interface FingerprintTerminalResult {
  deviceId: string;
  deviceName: string;
  success: boolean;
  /** On success: the person was missing on this terminal and was registered again. */
  resincronizado?: boolean;
  errorCode?: string;
  error?: string;
}

/** At least one terminal took the fingerprint. */
export interface FingerprintUpload {
  message: string;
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
  'fingerprint:start-enrollment': () => EnrollmentStart;
  'fingerprint:get-enrollment-status': () => EnrollmentStatus;
  'fingerprint:cancel-enrollment': () => ReaderAnswer;
}
