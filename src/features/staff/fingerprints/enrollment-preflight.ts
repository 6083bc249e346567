/** What a fingerprint needs, checked before anything is created for it: the reader, then a terminal. */
import { messageForUser } from '@/common/async/action-error';
import { whyNoTerminalAnswers } from '@/features/access-control/public/terminal-availability';

export interface EnrollmentPreflightProblem {
  message: string;
  /** The next attempt restarts the reader's service first. */
  canRestartService: boolean;
}

const problem = (message: string, canRestartService = false): EnrollmentPreflightProblem => ({
  message,
  canRestartService,
});

/**
 * The first condition that fails gives the message, so their order matters: with both `isRunning`
 * and `deviceConnected` false, the user reads about the stopped service and not about the USB
 * cable. Null means that the reader is ready.
 */
async function checkReader(restartsService: boolean): Promise<EnrollmentPreflightProblem | null> {
  const reader = window.api?.fingerprint;
  if (!reader)
    return problem('El registro de huella solo está disponible desde la aplicación de escritorio conectada al lector.');
  // Awaited before the status is read, so that the answer describes the service after its restart.
  if (restartsService) await reader.restartService();
  const answer = await reader.getStatus(true);
  if (!answer.success) return problem('No se pudo consultar el estado del lector de huellas. Inténtalo de nuevo.');
  const { unsupportedPlatform, isRunning, deviceBusy, deviceConnected, lastDeviceError } = answer.data;
  if (unsupportedPlatform)
    return problem('El lector de huellas solo funciona en Windows: su SDK no tiene versión para este sistema.');
  // The one problem that sets `canRestartService`; the dialog passes it back as `restartsService`
  // on the next attempt.
  if (!isRunning)
    return problem('El servicio de huellas no está en marcha. Puedes reintentar sin cerrar la aplicación.', true);
  if (deviceBusy) return problem('El lector está ocupado con otra captura. Espera a que termine e inténtalo de nuevo.');
  if (deviceConnected) return null;
  const reason = lastDeviceError ? ` (${lastDeviceError})` : '';
  return problem(`No se detecta el lector de huellas${reason}. Conéctalo por USB e inténtalo de nuevo.`);
}

/**
 * The terminals are asked once the reader has passed. Whatever either check throws becomes a
 * problem too, so the caller gets an answer to show instead of a rejection.
 */
export async function findEnrollmentProblem(restartsService: boolean): Promise<EnrollmentPreflightProblem | null> {
  try {
    const readerProblem = await checkReader(restartsService);
    if (readerProblem) return readerProblem;
    const message = await whyNoTerminalAnswers();
    return message === null ? null : problem(message);
  } catch (error) {
    console.error('[Fingerprints] The check failed:', error);
    return problem(messageForUser(error, 'No se pudo comprobar el lector ni el terminal.'));
  }
}
