/** Capture and guided enrolment. Each gives the daemon's own answer, or a failure of the same form; none rejects. */
import type {
  EnrollmentStart,
  EnrollmentStatus,
  FingerprintCapture,
  FingerprintServiceStatus,
  ReaderAnswer,
} from '@main/bridge/types/fingerprint.types';
import { messageOf } from '../access/message-of';
import type { AuditLog } from '../audit/audit-log';
import { answerOf } from '../isapi/http-exchange';
import type { DaemonApi } from './daemon-api';
import type { ReaderWatch } from './reader-watch';

export const WINDOWS_ONLY = 'El lector de huellas Hikvision solo está disponible en Windows.';
export const DAEMON_SILENT = 'El servicio de huellas no responde.';
/**
 * A status in one of these states makes getEnrollmentStatus clear the watch's enrolment flag. With
 * any other state the flag stays set and captures stay refused.
 */
const ENROLLMENT_END_STATES = new Set(['COMPLETE', 'ERROR', 'CANCELLED']);

const failure = (errorCode: string, error: string) => ({ success: false, error, errorCode });

/**
 * The fallback uses `||`, so an empty text from the daemon is replaced as well as a missing one.
 */
const enrollmentInProgress = (text?: string) =>
  failure('ENROLLMENT_IN_PROGRESS', text || 'Ya hay un enrollment en progreso');

/**
 * With one argument, `message` and `error` carry the same text. The state is 'ERROR', which is
 * among the end states, so a status built here also ends the enrolment when it passes through
 * getEnrollmentStatus.
 */
const failedStatus = (message: string, error = message): EnrollmentStatus => ({
  success: false,
  sessionId: null,
  state: 'ERROR',
  message,
  captureCount: 0,
  totalCaptures: 3,
  error,
});

/**
 * `status` is read again at each call and not copied, so a change made by its owner counts from
 * the next call on. `Readonly` only keeps this code from writing to it.
 */
export function readerOperations(
  auditLog: AuditLog,
  daemon: DaemonApi,
  watch: ReaderWatch,
  status: Readonly<FingerprintServiceStatus>,
) {
  // The platform is asked first: both cases get here with `isRunning` false, and the more specific
  // reason has to win.
  const notRunning = () =>
    status.unsupportedPlatform
      ? failure('PLATFORM_UNSUPPORTED', WINDOWS_ONLY)
      : failure('SERVICE_NOT_RUNNING', 'Servicio de huellas no está corriendo');

  /** The network's own text is English, and goes only to the log. */
  function audited(action: string, errorCode: string, caught: unknown) {
    auditLog(action, { error: messageOf(caught) });
    // An HTTP error may carry the daemon's own refusal, whose text then goes to the window. With
    // no answer, a null body or an empty text, DAEMON_SILENT is used instead.
    const refusal = answerOf(caught)?.body as ReaderAnswer | null | undefined;
    return failure(errorCode, refusal?.error || DAEMON_SILENT);
  }

  return {
    async capture(): Promise<FingerprintCapture> {
      if (!status.isRunning) return notRunning();
      // Any other use of the reader would abort the enrolment.
      if (watch.isEnrolling()) return enrollmentInProgress();
      auditLog('FINGERPRINT_CAPTURE_START', {});
      try {
        const answer = await daemon.capture();
        auditLog('FINGERPRINT_CAPTURE_RESULT', { success: answer.success, quality: answer.quality });
        return answer;
      } catch (error) {
        return audited('FINGERPRINT_CAPTURE_ERROR', 'CAPTURE_ERROR', error);
      }
    },

    async startEnrollment(): Promise<EnrollmentStart> {
      if (!status.isRunning) return notRunning();
      auditLog('FINGERPRINT_ENROLLMENT_START', {});
      try {
        const answer = await daemon.startEnrollment();
        auditLog('FINGERPRINT_ENROLLMENT_STARTED', { sessionId: answer.sessionId });
        // Only an accepted start sets the flag. From then on capture is refused and the periodic
        // checks ask only whether the daemon is alive.
        if (answer.success) watch.beginEnrollment();
        return answer;
      } catch (error) {
        // The failure is logged before the status code is looked at, so a 409 leaves an error
        // entry too, although the window receives ENROLLMENT_IN_PROGRESS.
        const failed = audited('FINGERPRINT_ENROLLMENT_START_ERROR', 'ENROLLMENT_START_ERROR', error);
        const refusal = answerOf(error);
        return refusal?.status === 409 ? enrollmentInProgress((refusal.body as ReaderAnswer | null)?.error) : failed;
      }
    },

    async getEnrollmentStatus(): Promise<EnrollmentStatus> {
      if (!status.isRunning) {
        const { error, errorCode } = notRunning();
        // Here the two texts differ: `message` gets the readable sentence and `error` the code,
        // such as 'SERVICE_NOT_RUNNING'.
        return failedStatus(error, errorCode);
      }
      const answer = await daemon
        .getEnrollmentStatus()
        .catch((error: unknown) =>
          failedStatus(audited('FINGERPRINT_ENROLLMENT_STATUS_ERROR', 'ENROLLMENT_STATUS_ERROR', error).error),
        );
      // A failed request arrives here as state 'ERROR', so it clears the flag just as a finished
      // enrolment does.
      if (ENROLLMENT_END_STATES.has(answer.state)) watch.endEnrollment();
      return answer;
    },

    async cancelEnrollment(): Promise<ReaderAnswer> {
      if (!status.isRunning) return notRunning();
      auditLog('FINGERPRINT_ENROLLMENT_CANCEL', {});
      try {
        const answer = await daemon.cancelEnrollment();
        auditLog('FINGERPRINT_ENROLLMENT_CANCELLED', {});
        return answer;
      } catch (error) {
        return audited('FINGERPRINT_ENROLLMENT_CANCEL_ERROR', 'CANCEL_ERROR', error);
      } finally {
        // Runs after a failed cancel too. Otherwise the flag would go on blocking captures until
        // it expired.
        watch.endEnrollment();
      }
    },
  };
}
