/** The HTTP interface of the local program that drives the USB fingerprint reader. */
import type {
  EnrollmentStart,
  EnrollmentStatus,
  FingerprintCapture,
  ReaderAnswer,
} from '@main/bridge/types/fingerprint.types';
import type { Host } from '../../../platform/host/host';
import { exchange, requireSuccess } from '../isapi/http-exchange';

/**
 * Exported because the launcher writes it to its audit entry; requests here go to this port on the
 * loopback address.
 */
export const DAEMON_PORT = 5000;
const TIMEOUT_MS = 5000;
/**
 * Used by `capture` alone. The other requests get five seconds unless the caller of `isAlive` or
 * `readReader` passes a time of its own.
 */
const CAPTURE_TIMEOUT_MS = 30_000;

export interface ReaderReading {
  deviceConnected: boolean;
  deviceBusy: boolean;
  lastDeviceError: string | null;
}

/**
 * What the daemon is expected to send, not what has been checked: the fields are `unknown` so that
 * `readReader` has to test them.
 */
interface StatusAnswer {
  success?: boolean;
  status?: { device_connected?: unknown; busy?: unknown; last_error?: string | null };
}

export function createDaemonApi(host: Pick<Host, 'connect'>) {
  // Rejects when the exchange fails. `Body` is only a cast, so callers that depend on a field must
  // check it.
  async function ask<Body>(method: 'GET' | 'POST', url: string, timeoutMs = TIMEOUT_MS): Promise<Body> {
    const target = { host, ipAddress: '127.0.0.1', port: DAEMON_PORT, timeoutMs };
    // A POST carries an empty object and a GET no body at all.
    const answer = await exchange(target, { method, url, data: method === 'POST' ? {} : undefined });
    return requireSuccess(answer).body as Body;
  }

  return {
    /** The one question that is safe during an enrolment: it doesn't touch the reader. */
    isAlive: (timeoutMs?: number): Promise<boolean> =>
      ask('GET', '/health', timeoutMs).then(
        () => true,
        () => false,
      ),

    /** Null when nothing answers, or something that isn't the daemon. */
    async readReader(timeoutMs?: number): Promise<ReaderReading | null> {
      // A failed request becomes null here, so that the next line covers silence and a foreign
      // answer in one test.
      const answer = await ask<StatusAnswer | null>('GET', '/status', timeoutMs).catch(() => null);
      if (answer?.success !== true) return null;
      // Only a literal `true` counts. `{ success: true }` without a `status` reads as not
      // connected, not busy and without an error.
      return {
        deviceConnected: answer.status?.device_connected === true,
        deviceBusy: answer.status?.busy === true,
        lastDeviceError: answer.status?.last_error ?? null,
      };
    },

    // These four let a failure reject, unlike `isAlive` and `readReader`, so their callers have to
    // handle a silent daemon.
    capture: () => ask<FingerprintCapture>('GET', '/capture', CAPTURE_TIMEOUT_MS),
    startEnrollment: () => ask<EnrollmentStart>('POST', '/enroll/start'),
    getEnrollmentStatus: () => ask<EnrollmentStatus>('GET', '/enroll/status'),
    cancelEnrollment: () => ask<ReaderAnswer>('POST', '/enroll/cancel'),
  };
}

export type DaemonApi = ReturnType<typeof createDaemonApi>;
