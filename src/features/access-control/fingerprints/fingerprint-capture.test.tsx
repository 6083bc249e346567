/*
 * Drives the fingerprint dialog in a browser, by keyboard and clicks, against a fake bridge, and
 * checks what the user reads and which calls reach the reader. A test first calls stubReader and
 * then, where needed, replaces the answer of one fake to choose its case. openDialog renders the
 * dialog and asks for a finger, and captureAndSend builds on it to go through both steps. Two
 * tests skip the dialog and call the upload functions directly, to look at their notices and their
 * timing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pause } from '@/common/async/pause';
import { requestFingerprint } from '@/common/people/fingerprint-request';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { renderScreen } from '@/common/testing/render-screen';
import { untilRead } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { toast } from '@/common/ui/feedback/toast';
import { errorResult, okResult } from '@main/bridge/envelope';
import { FingerprintCaptureDialog } from './fingerprint-capture-dialog';
import { tellUploaded, uploadWhenRegistered } from './upload-fingerprint';

const READY = { isRunning: true, deviceConnected: true, unsupportedPlatform: false, lastDeviceError: null };
/**
 * The state is left out, so each fake adds its own: 'COMPLETE' to end the capture,
 * 'WAITING_FINGER' to keep it running.
 */
const TOUCHES = { success: true, message: '', captureCount: 3, totalCaptures: 3 };
const STORED = okResult({ results: [{ deviceName: 'Entrada', success: true }] });

/**
 * `status` overrides single fields of READY, so `{ isRunning: false }` still reports a connected
 * reader. Enrollment is complete at the first question, with a quality of 49: one below the card's
 * limit, so the default capture also brings up the low-quality advice. The fakes typed as
 * `Promise<unknown>` can be given error answers by a test.
 */
function stubReader(status: object = {}) {
  const fingerprint = {
    getStatus: vi.fn(async (_refresh?: boolean) => okResult({ ...READY, ...status })),
    restartService: vi.fn(async () => okResult({})),
    startEnrollment: vi.fn(async () => okResult({ success: true })),
    getEnrollmentStatus: vi.fn(async (): Promise<unknown> =>
      okResult({ ...TOUCHES, state: 'COMPLETE', template: 'QUJD', quality: 49 }),
    ),
    cancelEnrollment: vi.fn(async () => okResult({ success: true })),
    uploadToDevice: vi.fn(async (): Promise<unknown> => STORED),
  };
  // This one belongs to accessControl in the bridge, but is returned beside the others so that a
  // test finds all its fakes in one object.
  const syncMember = vi.fn(async () => okResult({}));
  installFakeBridge({ fingerprint, accessControl: { syncMember } });
  return { ...fingerprint, syncMember };
}

/**
 * The request comes after the render, as in the application, where the dialog is mounted before
 * any screen asks for a finger.
 */
async function openDialog(rows?: TestRows) {
  const screen = await renderScreen(<FingerprintCaptureDialog />, { rows });
  requestFingerprint({ memberId: 'm1', memberName: 'Ana Ruiz' });
  return screen;
}

/**
 * A locator searches anew at each use, so it can be made before any dialog exists and still fits
 * the one of the next test.
 */
const dialog = page.getByRole('dialog', { name: 'Captura de Huella' });
const button = (name: string) => dialog.getByRole('button', { name });
/**
 * Searches the whole page because toasts lie outside the dialog, and takes the first match because
 * a text may stand there more than once.
 */
const see = (text: string) => expect.element(page.getByText(text).first()).toBeInTheDocument();

/**
 * Returns right after the second Enter, without waiting for the upload, so the caller can look at
 * what happens while it runs.
 */
async function captureAndSend(rows?: TestRows) {
  await openDialog(rows);
  await untilRead();
  for (const name of ['Capturar Huella', 'Registrar en Dispositivo']) {
    // Enter goes to whatever has the focus. Waiting for it proves that the card moved it by
    // itself, and that the second step has been reached before the key is pressed.
    await expect.element(button(name)).toHaveFocus();
    await userEvent.keyboard('{Enter}');
  }
}

// Restored here and not inside the test, so that a failed assertion can't leave later tests with a
// stopped clock.
afterEach(() => void vi.useRealTimers());

test('Enter captures, Enter stores; a terminal that missed the finger is named', async () => {
  const reader = stubReader();
  const results = [
    { deviceName: 'Entrada', success: true, resincronizado: true },
    { deviceName: 'Lateral', success: false, errorCode: 'DEVICE_OFFLINE', error: 'No se pudo conectar.' },
  ];
  // One terminal of two failed, yet the answer as a whole is a success: the dialog must close, and
  // the notices must name the terminal without the finger.
  reader.uploadToDevice.mockResolvedValue(okResult({ results }));
  await captureAndSend();
  await see('La persona ya no estaba registrada en «Entrada»; se volvió a dar de alta');
  await see('«Lateral»: No se pudo conectar.');
  await expect.element(dialog).not.toBeInTheDocument();
  // Comparing the whole list of calls also proves that the finger was sent just once.
  expect(reader.uploadToDevice.mock.calls).toEqual([['m1', 'QUJD', 1]]);
  // A finished capture has nothing left to cancel when the dialog closes.
  expect(reader.cancelEnrollment).not.toHaveBeenCalled();
});

test('the notice of a terminal that missed the finger goes once that person is sent again and every one has it', async () => {
  const side = { deviceId: 'side', deviceName: 'Lateral' };
  const missed = { message: '', results: [{ ...side, success: false, error: 'No se pudo conectar.' }] };
  await renderScreen(null);
  // The same text for two people must give two notices: they are kept per person, not per message
  // or terminal.
  for (const memberId of ['m1', 'm2']) tellUploaded(memberId, missed);
  await expect.poll(() => page.getByText('«Lateral»: No se pudo conectar.').all()).toHaveLength(2);
  tellUploaded('m1', { message: '', results: [{ ...side, success: true }] });
  // Only the notice of 'm1' has gone. The one of 'm2' stays, though it concerns the same terminal.
  await expect.poll(() => page.getByText('«Lateral»: No se pudo conectar.').all()).toHaveLength(1);
});

test('a person missing from the terminal is registered again, and the same capture is sent', async () => {
  const reader = stubReader();
  // Only the first upload fails; the one after the resync falls back to STORED.
  reader.uploadToDevice.mockResolvedValueOnce(errorResult('PERSON_NOT_ON_DEVICE', ''));
  await captureAndSend();
  await see('Ana Ruiz no está registrado en el terminal');
  await see('Calidad baja. Se recomienda recapturar.');
  await button('Volver a sincronizar y registrar').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(reader.syncMember).toHaveBeenCalledWith('m1');
  expect(reader.uploadToDevice).toHaveBeenLastCalledWith('m1', 'QUJD', 1);
  // One enrollment for two uploads: the second one reused the held capture.
  expect(reader.startEnrollment).toHaveBeenCalledOnce();
});

test('after any other failure the dialog goes on saying that the finger is not registered, until it is sent again', async () => {
  const told = 'No hay dispositivos de control de acceso configurados para esta sucursal';
  const reader = stubReader();
  // The three uploads of this test end differently: this error, then a call that throws, then
  // STORED, which closes the dialog.
  reader.uploadToDevice.mockResolvedValueOnce(errorResult('NO_DEVICES', told));
  await captureAndSend({
    branches: [{ id: 'b2', name: 'Norte' }],
    members: [{ id: 'm1', preferred_branch_id: 'b2' }],
  });
  const failure = dialog.getByRole('alert');
  await expect.element(failure).toHaveTextContent('La huella todavía no está registrada');
  // The two texts touch without a space because they stand in separate paragraphs, and text
  // content joins those directly. The second comes from the member's preferred branch in the rows
  // above.
  await expect.element(failure).toHaveTextContent(`${told}Su sucursal es Norte, y esta computadora`);
  reader.uploadToDevice.mockRejectedValueOnce(new Error('Se cortó.'));
  await button('Registrar en Dispositivo').click();
  // A call that throws ends in the same alert as an error answer, with the new reason.
  await expect.element(failure).toHaveTextContent('Error al registrar huella: Se cortó.');
  await button('Registrar en Dispositivo').click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test.each(['UPLOAD_FAILED', 'DEVICE_UNREACHABLE'])(
  'a failure %s that comes after the dialog has closed stays until somebody has read it',
  async (code) => {
    // Holds the upload's answer back until the test calls it, so that the dialog can be closed
    // first.
    let fail = () => {};
    stubReader().uploadToDevice.mockReturnValue(
      new Promise((resolve) => (fail = () => resolve(errorResult(code, 'Entrada no responde.')))),
    );
    const error = vi.spyOn(toast, 'error');
    await captureAndSend();
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog).not.toBeInTheDocument();
    fail();
    await see('Entrada no responde.');
    // With the dialog gone the toast is the only place that tells of the failure, so it must not
    // go away by itself.
    expect(error).toHaveBeenLastCalledWith('Entrada no responde.', expect.objectContaining({ duration: Infinity }));
  },
);

test("somebody else's finger can't be sent again, only captured anew", async () => {
  stubReader().uploadToDevice.mockResolvedValue(errorResult('FINGERPRINT_DUPLICATE', 'Es de Beto Paz.'));
  await captureAndSend();
  await see('Es de Beto Paz.');
  await expect.element(button('Registrar en Dispositivo')).toBeDisabled();
  // Clearing the capture must clear the verdict on it too, or the next finger would start out
  // blocked.
  await button('Recapturar').click();
  await see('Presione "Capturar" para iniciar');
  await expect.element(page.getByText('Es de Beto Paz.')).not.toBeInTheDocument();
});

test('closing frees the reader, also when the start is answered only afterwards', async () => {
  const reader = stubReader();
  let answerStart = () => {};
  // The start stays unanswered until after the dialog has closed.
  reader.startEnrollment.mockReturnValue(
    new Promise((resolve) => (answerStart = () => resolve(okResult({ success: true })))),
  );
  await openDialog();
  await button('Capturar Huella').click();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => reader.cancelEnrollment).toHaveBeenCalledTimes(1);
  answerStart();
  // The first cancel may have reached the reader before the enrollment had begun, so the late
  // answer to the start must bring a second one.
  await expect.poll(() => reader.cancelEnrollment).toHaveBeenCalledTimes(2);
  // A closed dialog must not begin to ask for the progress of that enrollment.
  expect(reader.getEnrollmentStatus).not.toHaveBeenCalled();
});

test('a second request waits for the capture that runs, and a new user starts without any', async () => {
  stubReader();
  const { unmount } = await openDialog();
  requestFingerprint({ memberId: 'm2', memberName: 'Beto Paz' });
  // Asking again for the person on screen must not put them ahead of Beto: cancelling leads on to
  // him.
  requestFingerprint({ memberId: 'm1', memberName: 'Ana Ruiz' });
  await expect.element(dialog).toHaveTextContent('Ana Ruiz');
  await button('Cancelar').click();
  await expect.element(dialog).toHaveTextContent('Beto Paz');
  // Beto's request is still open here. Unmounting drops it; otherwise he would be shown before Ana
  // after the next render.
  await unmount();
  await openDialog();
  await expect.element(dialog).toHaveTextContent('Ana Ruiz');
});

test.each(['Cancelar', 'Close'])(
  'a double click on "%s" during a capture leaves the next request open',
  async (name) => {
    const reader = stubReader();
    // The finger is never completed, so both clicks fall into a running capture.
    reader.getEnrollmentStatus.mockResolvedValue(okResult({ ...TOUCHES, state: 'WAITING_FINGER' }));
    // The delay keeps the first person's dialog in place for the second click. Both clicks then
    // end a request, the later one when Beto's may already be open, and it must end only Ana's.
    reader.cancelEnrollment.mockImplementation(async () => {
      await pause(300);
      return okResult({ success: true });
    });
    await openDialog();
    requestFingerprint({ memberId: 'm2', memberName: 'Beto Paz' });
    await button('Capturar Huella').click();
    await expect.element(button('Capturar Huella')).toBeDisabled();
    await userEvent.dblClick(button(name));
    await expect.element(dialog).toHaveTextContent('Beto Paz');
    // The text alone isn't enough, as a dialog still holds its text while it fades out.
    await expect.element(dialog).toHaveAttribute('data-open');
  },
);

test.each([
  [{ isRunning: false }, 'Servicio Inactivo', 'Reintentar servicio'],
  [{ deviceConnected: false, lastDeviceError: 'USB' }, 'Sin Lector', 'Buscar lector ahora'],
])('with %j nothing is captured until a restart brings the reader back', async (status, badge, remedy) => {
  const reader = stubReader(status);
  await openDialog();
  await see(badge);
  await expect.element(button('Capturar Huella')).toBeDisabled();
  // Set before the click, so that the status read after the restart finds a working reader.
  reader.getStatus.mockResolvedValue(okResult(READY));
  await button(remedy).click();
  await expect.element(button('Capturar Huella')).toBeEnabled();
});

test('a registration on its way is waited for with six calls in 15 s and one notice', async () => {
  const reader = stubReader();
  reader.uploadToDevice.mockResolvedValue(errorResult('MEMBER_NOT_SYNCED', 'Aún no.'));
  const [loading, dismiss] = [vi.spyOn(toast, 'loading'), vi.spyOn(toast, 'dismiss')];
  // The async advance used below also lets pending promises settle between timers, which a wait
  // made of calls and pauses needs to go on.
  vi.useFakeTimers();
  const upload = uploadWhenRegistered('m1', 'QUJD', 1);
  // Stops 1 ms short of the limit, with five calls made. The last millisecond brings the final
  // attempt, whose error is what the caller gets.
  await vi.advanceTimersByTimeAsync(14_999);
  expect(reader.uploadToDevice).toHaveBeenCalledTimes(5);
  await vi.advanceTimersByTimeAsync(1);
  expect(await upload).toMatchObject({ error: { message: 'Aún no.' } });
  // Whatever the loading toast returned must be handed to dismiss, so the notice that was opened
  // is also the one closed.
  expect(dismiss.mock.calls).toEqual(loading.mock.results.map(({ value }) => [value]));
  expect(loading).toHaveBeenCalledOnce();
});
