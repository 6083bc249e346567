/** What the window asks of the `fingerprint` namespace and what comes back, channel by channel. */

export interface FingerprintRequests {
  'fingerprint:start-service': () => unknown;
  'fingerprint:stop-service': () => unknown;
  'fingerprint:restart-service': () => unknown;
  'fingerprint:get-status': (refresh?: unknown) => unknown;
  'fingerprint:capture': () => unknown;
  'fingerprint:upload-to-device': (memberId: string, fingerprint: unknown, fingerPrintID?: unknown) => unknown;
  'fingerprint:start-enrollment': () => unknown;
  'fingerprint:get-enrollment-status': () => unknown;
  'fingerprint:cancel-enrollment': () => unknown;
}
