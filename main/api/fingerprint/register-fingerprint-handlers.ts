/** Answers the requests of the `fingerprint` namespace. */
import { errorResult, okResult } from '@main/bridge/envelope';
import type { ReaderAnswer } from '@main/bridge/types/fingerprint.types';
import type { FingerprintService } from '@main/services/fingerprint/fingerprint-service';
import type { UploadMemberFingerprint } from '@main/services/fingerprint/fingerprint-upload';
import type { RequestHandlers } from '@main/shell/handle';

const UNKNOWN = 'Unknown error';

/**
 * The reader can report a failure in its answer instead of throwing, so this turns the answer into
 * an envelope. The answer's own `errorCode` and `error` win; because of `||`, an empty string
 * gives way to `code` or `text` too. On success the whole answer becomes `data`, its `success`
 * flag included.
 */
const envelopeOf = <Answer extends ReaderAnswer>(answer: Answer, code: string, text: string) =>
  answer.success ? okResult(answer) : errorResult(answer.errorCode || code, answer.error || text);

export function registerFingerprintHandlers(
  requests: RequestHandlers,
  service: FingerprintService,
  upload: UploadMemberFingerprint,
): void {
  console.log('Initializing fingerprint IPC handlers...');

  requests.handleSafely('fingerprint:start-service', 'FINGERPRINT_START_ERROR', UNKNOWN, async () => {
    await service.start();
    const { isRunning, error } = service.getStatus();
    // `start` can come back without a running service, so the status read after it decides.
    // Throwing is what makes `handleSafely` answer with a failure; a plain return would be wrapped
    // as a success.
    if (!isRunning) throw new Error(error || 'No se pudo iniciar el servicio de huellas');
    return { message: 'Servicio iniciado correctamente' };
  });

  requests.handleSafely('fingerprint:stop-service', 'FINGERPRINT_STOP_ERROR', UNKNOWN, async () => {
    await service.stop();
    return { message: 'Servicio detenido correctamente' };
  });

  requests.handle('fingerprint:restart-service', async () => {
    // `restartService` returns its verdict, so the envelope is built by hand here and `handle`
    // passes it on unwrapped.
    const result = await service.restartService();
    return result.success
      ? okResult({ message: 'Servicio reiniciado correctamente' })
      : errorResult('FINGERPRINT_RESTART_ERROR', result.error || 'Error al reiniciar servicio');
  });

  requests.handleSafely('fingerprint:get-status', 'FINGERPRINT_STATUS_ERROR', UNKNOWN, (refresh) =>
    refresh ? service.refreshStatus() : service.getStatus(),
  );

  requests.handle('fingerprint:capture', async () =>
    envelopeOf(await service.capture(), 'CAPTURE_ERROR', 'Error desconocido'),
  );

  // `handle` passes the event first, while `handleSafely` callbacks get only the window's
  // arguments. A missing or null finger number becomes 1; a 0 is kept, as `??` does not replace
  // it.
  requests.handle('fingerprint:upload-to-device', (_event, memberId, template, fingerPrintID) =>
    upload(memberId, template, fingerPrintID ?? 1),
  );

  requests.handle('fingerprint:start-enrollment', async () =>
    envelopeOf(await service.startEnrollment(), 'ENROLLMENT_START_ERROR', 'Error al iniciar enrollment'),
  );

  requests.handleSafely('fingerprint:get-enrollment-status', 'ENROLLMENT_STATUS_ERROR', UNKNOWN, () =>
    service.getEnrollmentStatus(),
  );

  requests.handle('fingerprint:cancel-enrollment', async () =>
    envelopeOf(await service.cancelEnrollment(), 'CANCEL_ERROR', 'Error al cancelar enrollment'),
  );

  console.log('Fingerprint handlers initialized');
}
