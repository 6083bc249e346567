/** Keeps the status of the daemon and its reader up to date, and stays away from the reader during an enrolment. */
import type { FingerprintServiceStatus } from '@main/bridge/types/fingerprint.types';
import type { AccessContext } from '../access/access-context';
import type { DaemonApi, ReaderReading } from './daemon-api';

export const READER_NOT_PLUGGED = 'Lector de huellas no detectado. Conéctalo por USB — se detectará automáticamente.';

const HEALTH_CHECK_INTERVAL_MS = 30_000;
/**
 * With a check each 30 seconds, one lost answer only sets an error text. The second in a row marks
 * the daemon down.
 */
const HEALTH_FAILURES_TO_MARK_DOWN = 2;
const DEVICE_MISSES_TO_ANNOUNCE = 2;
const DEVICE_CHECK_RETRIES = 3;
const DEVICE_CHECK_INTERVAL_MS = 5000;
/** In case the window never reads the enrolment's end. */
const ENROLLMENT_FLAG_MAX_MS = 120_000;

/**
 * Writes into the caller's `status` object and never replaces it, so whoever holds that object
 * sees each change. The counters and the enrolment start stay private to this closure.
 */
export function createReaderWatch(
  { clock, auditLog, broadcastToWindows }: Pick<AccessContext, 'clock' | 'auditLog' | 'broadcastToWindows'>,
  daemon: DaemonApi,
  status: FingerprintServiceStatus,
) {
  // Cancels the next planned check, not one already waiting for its answer. That one is stopped by
  // `isCurrent`.
  let cancelTimer: (() => void) | null = null;
  let consecutiveHealthFailures = 0;
  let consecutiveDeviceMisses = 0;
  // Remembered at the first miss, because that miss already sets `deviceConnected` to false and a
  // later one could no longer tell.
  let wasPresentBeforeMisses = false;
  let enrollmentStartedAt: number | null = null;

  const toast = (type: 'info' | 'warning', message: string) =>
    broadcastToWindows('notifications:show-toast', { type, message });

  const isEnrolling = () => enrollmentStartedAt !== null;

  // The flag and `deviceBusy` are set and cleared together. Calling this when no enrolment is
  // running does no harm.
  function endEnrollment(): void {
    enrollmentStartedAt = null;
    status.deviceBusy = false;
  }

  function noteAnswer(): void {
    consecutiveHealthFailures = 0;
    status.lastHealthCheck = new Date(clock.now()).toISOString();
  }

  /** Only a start or a restart makes a daemon that was marked down usable again. */
  function noteSilence(): void {
    const consecutiveFailures = ++consecutiveHealthFailures;
    auditLog('FINGERPRINT_HEALTH_CHECK_FAILED', { consecutiveFailures });
    status.error = 'Health check failed';
    if (consecutiveFailures < HEALTH_FAILURES_TO_MARK_DOWN) return;
    // The enrolment can't go on without its daemon, and `deviceBusy` would otherwise stay true on
    // a service that is down.
    endEnrollment();
    status.isRunning = false;
    // Null means unknown. The first reading after a restart then isn't taken for a reconnection,
    // which needs a previous false.
    status.deviceConnected = null;
    status.error = 'El servicio de huellas dejó de responder. Usa "Reintentar servicio".';
    auditLog('FINGERPRINT_SERVICE_MARKED_DOWN', { consecutiveFailures });
  }

  function noteReading(reading: ReaderReading): void {
    // Must be read before the assignment below overwrites it, since both announcements depend on
    // the change from the old value to the new one.
    const wasConnected = status.deviceConnected;
    Object.assign(status, reading, { error: reading.deviceConnected ? null : READER_NOT_PLUGGED });
    if (reading.deviceConnected) {
      consecutiveDeviceMisses = 0;
      // Only a change from false to true is announced. A reader that was present already, or whose
      // state was still null, stays quiet.
      if (wasConnected !== false) return;
      auditLog('FINGERPRINT_DEVICE_RECONNECTED', {});
      toast('info', 'Lector de huellas detectado');
      return;
    }
    // Readings of true, false, false, false: the first miss stores that the reader was present,
    // the second makes the count 2 and shows the warning, and the third makes it 3 and stays
    // silent. For a reader that wasn't there before the first miss, no warning is shown.
    if (++consecutiveDeviceMisses === 1) wasPresentBeforeMisses = wasConnected === true;
    if (consecutiveDeviceMisses !== DEVICE_MISSES_TO_ANNOUNCE || !wasPresentBeforeMisses) return;
    auditLog('FINGERPRINT_DEVICE_DISCONNECTED', { misses: consecutiveDeviceMisses });
    toast('warning', 'Lector de huellas desconectado');
  }

  async function checkHealth(isCurrent: () => boolean): Promise<void> {
    // The age is only looked at during a health check, so the flag falls at the first check after
    // the two minutes and not at the exact moment.
    if (enrollmentStartedAt !== null && clock.now() - enrollmentStartedAt > ENROLLMENT_FLAG_MAX_MS) {
      auditLog('FINGERPRINT_ENROLLMENT_FLAG_EXPIRED', { startedAt: enrollmentStartedAt });
      endEnrollment();
    }
    // During an enrolment the reader itself isn't touched. `isAlive` then gives a plain true,
    // which proves that the daemon answers but holds no reading to note.
    const answer = isEnrolling() ? await daemon.isAlive() : await daemon.readReader();
    // Asked after the wait, because the service may have been stopped meanwhile. A late silence
    // would otherwise count against it.
    if (!isCurrent()) return;
    if (!answer) return noteSilence();
    noteAnswer();
    if (answer !== true) noteReading(answer);
  }

  /** `isCurrent` turns false when the service is stopped, so that a late answer changes nothing. */
  function startHealthChecks(isCurrent: () => boolean): void {
    // Drops the timer of an earlier start, so that two series never run side by side.
    cancelTimer?.();
    cancelTimer = clock.after(HEALTH_CHECK_INTERVAL_MS, () => {
      // The next check is planned before this one runs, so a slow or failing check can't break the
      // series.
      startHealthChecks(isCurrent);
      void checkHealth(isCurrent);
    });
  }

  return {
    isEnrolling,
    endEnrollment,

    beginEnrollment(): void {
      enrollmentStartedAt = clock.now();
      status.deviceBusy = true;
    },

    startHealthChecks,
    stopHealthChecks: () => cancelTimer?.(),

    // `wasPresentBeforeMisses` needs no reset: with the count at 0, the next miss writes it anew
    // before it is read.
    resetCounters(): void {
      consecutiveHealthFailures = 0;
      consecutiveDeviceMisses = 0;
      endEnrollment();
    },

    /** The reader may need some seconds after the daemon has started. */
    async detectReader(isCurrent: () => boolean): Promise<void> {
      // Three attempts with a 5 second pause between them, so the pauses add up to 10 seconds at
      // most.
      for (let attempt = 1; attempt <= DEVICE_CHECK_RETRIES; attempt++) {
        if (isEnrolling()) return;
        auditLog('FINGERPRINT_DEVICE_CHECK_ATTEMPT', { attempt, maxRetries: DEVICE_CHECK_RETRIES });
        const reading = await daemon.readReader();
        if (!isCurrent()) return;
        // The false comes first as a default that a reading overrides. Object.assign skips a
        // missing reading, so no answer counts as no reader.
        Object.assign(status, { deviceConnected: false }, reading);
        if (reading?.deviceConnected) return auditLog('FINGERPRINT_DEVICE_DETECTED', { attempt });
        if (attempt === DEVICE_CHECK_RETRIES) break;
        console.log(
          `[FingerprintService] Dispositivo no detectado, reintento ${attempt}/${DEVICE_CHECK_RETRIES} en ${DEVICE_CHECK_INTERVAL_MS / 1000}s...`,
        );
        await clock.sleep(DEVICE_CHECK_INTERVAL_MS);
      }
      auditLog('FINGERPRINT_DEVICE_NOT_DETECTED', { attempts: DEVICE_CHECK_RETRIES });
    },

    async refresh(): Promise<void> {
      if (!status.isRunning || isEnrolling()) return;
      const reading = await daemon.readReader();
      // The daemon may have been marked down during the wait, and a late reading mustn't fill in
      // its status again.
      if (!status.isRunning) return;
      Object.assign(status, { deviceConnected: false }, reading);
      // A miss seen here isn't added to the count and leaves the error text alone. Only the
      // periodic checks count towards the disconnection warning.
      if (!reading?.deviceConnected) return;
      status.error = null;
      consecutiveDeviceMisses = 0;
    },
  };
}

export type ReaderWatch = ReturnType<typeof createReaderWatch>;
