/*
 * Checks how the notice service words and classifies its failures, which requests carry an
 * idempotency key, and how two hooks read the automatic notices. The service tests run the calls
 * of one table against a fake server and look at the result envelope or at the recorded requests.
 * The hook tests change the replica's rows or the server's reachability while the hook stays
 * mounted, and wait for its value to follow.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useAutomaticNotices, useDisponibilidadDeAvisos } from '../public/use-automatic-notices';
import { gymAnnouncementsService as service } from './gym-announcements-service';

/**
 * Each key is the method and the path below the service's base. The order matters: the test of the
 * idempotency keys compares the requests by position.
 */
const CALLS = {
  'POST ': () => service.send({ announcementId: 'n1', title: 'a', body: 'b', audience: 'member', userIds: ['ana'] }),
  'POST /preview': () => service.previewAudience(['ana']),
  'PATCH /window': () => service.updateWindow({ start: 8, end: 21 }),
  'PATCH /email-reply': () => service.updateEmailReply({ enabled: false, email: ' ' }),
  'GET /automatic-notices': () => service.getAutomaticNotices(),
  'PATCH /automatic-notices': () =>
    service.updateAutomaticNotices({ membershipReminder: true, birthdayGreeting: false }),
};
type Call = keyof typeof CALLS;

/**
 * "PATCH /window" becomes "PATCH /gym-announcements/window". The trailing space in "POST " is what
 * gets replaced for the base path itself.
 */
const nameOf = (call: string) => call.replace(' ', ' /gym-announcements');

// "Uno, Dos" marks the rows where the service has no wording of its own for the status and shows
// the server's. Only the e-mail reply validates fields, so its 400 gives the first reason and
// VALIDATION_ERROR, whereas the same 400 for the window gives both reasons and NETWORK_ERROR.
test.each<[Call, number | 'nothing', string, string]>([
  ['POST ', 409, 'VALIDATION_ERROR', 'Este socio ya no tiene Nubo vinculado.'],
  ['POST ', 422, 'VALIDATION_ERROR', 'El aviso excede el límite permitido.'],
  ['POST ', 429, 'NETWORK_ERROR', 'Ya se alcanzó el límite de avisos de esta semana.'],
  ['POST ', 501, 'SERVICE_UNAVAILABLE', 'El envío de avisos todavía no está disponible.'],
  ['POST ', 403, 'NETWORK_ERROR', 'Uno, Dos'],
  ['POST ', 'nothing', 'NETWORK_ERROR', 'Sin conexión. El aviso no se envió — vuelve a intentar.'],
  ['POST /preview', 403, 'NETWORK_ERROR', 'No tienes permiso para calcular el alcance del aviso.'],
  ['PATCH /window', 422, 'VALIDATION_ERROR', 'Uno, Dos'],
  ['PATCH /window', 400, 'NETWORK_ERROR', 'Uno, Dos'],
  ['PATCH /email-reply', 400, 'VALIDATION_ERROR', 'Uno'],
  [
    'GET /automatic-notices',
    404,
    'SERVICE_UNAVAILABLE',
    'Esta versión del servidor todavía no permite leer el estado de los avisos.',
  ],
  ['PATCH /automatic-notices', 'nothing', 'NETWORK_ERROR', 'Sin conexión. No se pudo guardar los avisos automáticos.'],
])('%s answered with %s fails as %s', async (call, status, code, message) => {
  // Every refusal has the same two reasons in its body, so the expected text tells which source
  // won.
  installFakeServer({
    [nameOf(call)]: () => (status === 'nothing' ? lostAnswer() : refusal(status, '', { message: ['Uno', 'Dos'] })),
  });
  expect(await CALLS[call]()).toMatchObject({ success: false, error: { code, message } });
});

test('a success without a body is a failure', async () => {
  // The status is a success, but there is no data to hand on.
  installFakeServer({ [nameOf('POST ')]: () => new Response() });
  expect(await CALLS['POST ']()).toMatchObject({ success: false, error: { message: 'No se pudo enviar el aviso' } });
});

test('writes carry a key, the preview and the read none, and a blank address is left out', async () => {
  const requests = installFakeServer({});
  // Awaited one by one, so that the requests are recorded in the order of `CALLS`.
  for (const call of Object.values(CALLS)) await call();
  expect(requests.map(({ key }) => key !== null)).toEqual([true, false, true, true, false, true]);
  // Index 3 is the e-mail reply. Its address of one space is trimmed to nothing and therefore does
  // not appear in the body.
  expect(requests[3]!.body).toEqual({ enabled: false });
});

test('a slow server and "Ver como" are not called a lost connection', async () => {
  const requests = installFakeServer({});
  // Only the next request gets this already aborted signal, so it ends at once as if its time had
  // run out.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
  expect(await CALLS['POST /preview']()).toMatchObject({
    error: { message: 'El servidor tardó demasiado en responder. Vuelve a intentarlo en un momento.' },
  });
  // Empties the record, so that the last check speaks for the "Ver como" call alone.
  requests.length = 0;
  setPreviewLabel('Caja');
  onTestFinished(() => setPreviewLabel(null));
  expect(await CALLS['POST /preview']()).toMatchObject({
    error: { message: expect.stringContaining('Estás viendo la app como «Caja»') },
  });
  expect(requests).toEqual([]);
});

test('an automatic notice is on until the gym switches it off', async () => {
  const { result, replica } = await renderScreenHook(useAutomaticNotices);
  // No row has been synced for the gym yet, and still `isRead` is true: having looked and found
  // none counts as read, and both notices default to on.
  await expect
    .poll(() => result.current)
    .toEqual({ membershipReminder: true, birthdayGreeting: true, isLoading: false, isRead: true });
  // Null means never decided and stays on; only an explicit false switches a notice off.
  await replica.sync({ gymConfigurations: [{ membership_reminder_enabled: null, birthday_greeting_enabled: false }] });
  await expect.poll(() => result.current).toMatchObject({ membershipReminder: true, birthdayGreeting: false });
});

test('the availability is trusted for an hour after the last answer, and again with the next', async () => {
  const partner = { connected: true, acceptsRenewalReminder: true, acceptsBirthdayGreeting: false };
  let isReachable = true;
  installFakeServer({ [nameOf('GET /automatic-notices')]: () => (isReachable ? { partner } : lostAnswer()) });
  // `shouldAdvanceTime` lets the faked clock move along with real time, so that waits during
  // polling do not stall.
  vi.useFakeTimers({
    shouldAdvanceTime: true,
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  });
  onTestFinished(() => void vi.useRealTimers());
  const { result } = await renderScreenHook(useDisponibilidadDeAvisos);
  // The minutes add up from call to call: the checks stand at about 0, 58, 61 and 67.
  const after = async (minutes: number, expected: object | null) => {
    await vi.advanceTimersByTimeAsync(minutes * MINUTE_MS);
    await expect.poll(() => result.current.disponibilidad).toEqual(expected);
  };
  await after(0, partner);
  isReachable = false;
  await after(58, partner);
  // The last good answer came at the start, so its hour has passed by minute 61. The hook's own
  // timer has to notice this, since the refetches in between all failed.
  await after(3, null);
  isReachable = true;
  // Six minutes are enough for one more of the five-minute refetches.
  await after(6, partner);
});
