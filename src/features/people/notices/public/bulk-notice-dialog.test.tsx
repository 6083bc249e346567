/*
 * Drives the bulk notice dialog in a real browser page against a fake server. Each test supplies
 * the answers to the preview, which says who can be reached, and where needed to the send, then
 * checks the texts shown and the requests made. Several tests swap an answer halfway by changing
 * the object they passed in.
 */
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { audience, PREVIEW, recentSends, SEND, setGymTime, startNoticeTest } from '../testing/notice-setup';
import { BulkNoticeDialog } from './bulk-notice-dialog';

beforeEach(startNoticeTest);

/**
 * Keeps the open state outside the dialog, so a test can close it and open it again within the
 * same mounted parent.
 */
function List({ candidatos = ['ana', 'luis', 'eva'] }) {
  const [open, setOpen] = useState(true);
  return (
    <>
      <button onClick={() => setOpen(true)}>Abrir</button>
      <BulkNoticeDialog open={open} onOpenChange={setOpen} candidatos={candidatos} descripcionFiltro="que elegiste" />
    </>
  );
}

/**
 * The server is installed before rendering, since the dialog asks for its preview without any
 * action from the test. sends is a function because the list of requests keeps growing and has to
 * be filtered anew at each check.
 */
async function open(answers: Parameters<typeof installFakeServer>[0], options?: ScreenOptions) {
  const requests = installFakeServer(answers);
  const screen = await renderScreen(<List />, options);
  return { ...screen, sends: () => requests.filter(({ name }) => name === SEND) };
}

const [title, body] = [page.getByLabelText('Título'), page.getByLabelText('Mensaje')];
/**
 * Matched by its beginning because the name carries the number of recipients, as in "Enviar a 1".
 */
const sendButton = page.getByRole('button', { name: /^Envia/ });
const users = (count: number) => Array.from({ length: count }, (_, index) => `u${index}`);

/**
 * The default texts have spaces at their ends, which lets the first test check that they are
 * trimmed before sending.
 */
async function write(titleText = ' Cerramos ', bodyText = 'Mañana no abrimos. ') {
  await title.fill(titleText);
  await body.fill(bodyText);
}

test('every attempt of one opening is the same notice, to the eligible only; the next opening is a new one', async () => {
  // The return type is widened to unknown so that the lost answer can later be replaced by a
  // successful one.
  const answers = { [PREVIEW]: () => audience(['ana', 'eva']), [SEND]: (): unknown => lostAnswer() };
  const { sends } = await open(answers);
  await expect.element(title).toHaveFocus();
  await write();
  await sendButton.click();
  await expectText('Sin conexión. El aviso no se envió — vuelve a intentar.');
  expect(recentSends()).toEqual([]);

  answers[SEND] = () => ({ delivered: 2 });
  await title.click();
  // Enter is pressed twice to check that an impatient user causes one request, not two; the empty
  // rest in the checks below proves it.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(title).not.toBeInTheDocument();
  const [first, second, ...more] = sends();
  expect(first!.body).toMatchObject({ title: 'Cerramos', body: 'Mañana no abrimos.', userIds: ['ana', 'eva'] });
  // The retry repeats the whole body, including its announcementId, but under a different request
  // key. The id in the body is thus what ties the attempts of one opening together.
  expect([second!.body, second!.key === first!.key, more]).toEqual([first!.body, false, []]);
  expect(recentSends()).toEqual(['eva nubo', 'ana nubo']);

  await page.getByRole('button', { name: 'Abrir' }).click();
  await expect.element(title).toHaveValue('');
  await write();
  await sendButton.click();
  await expect.poll(sends).toHaveLength(3);
  expect(sends()[2]!.body.announcementId).not.toBe(first!.body.announcementId);
});

// Covers a full audience, a truncated one and an empty one. In the last, a reset at 15:00 UTC has
// to read 09:00, the gym's clock being six hours behind, and the reason with a count of 0 must not
// be listed.
test.each([
  [audience(users(20)), ['Le llegará a 20 de los 20 socios.', 'Tardará menos de un minuto en salir.']],
  [
    audience(users(45), { truncated: true }),
    ['Tardará unos 3 minutos en salir a todos.', 'Se mandará a los primeros 45;'],
  ],
  [
    audience([], { skipped: { QUOTA_EXHAUSTED: 2, NOT_IN_GYM: 0 }, quotaResetsAt: '2026-08-11T15:00:00Z' }),
    [
      'No le llegará a ninguno de estos socios.',
      '· 2 que ya recibieron sus avisos de esta semana',
      'El primero de ellos vuelve a estar disponible mañana a las 09:00.',
    ],
  ],
])('the audience is explained (%#)', async (answer, texts) => {
  await open({ [PREVIEW]: () => answer });
  for (const text of texts) await expectText(text);
  // query does not wait, so this check makes sense only after the expected texts have appeared.
  expect(page.getByText('que no pertenecen').query()).toBeNull();
  // The fields are blocked exactly when nobody is eligible; a truncated audience can still be
  // written to.
  expect(title.element().matches(':disabled')).toBe(answer.eligible.length === 0);
});

test('a failed preview is tried again on request', async () => {
  const answers = { [PREVIEW]: (): unknown => lostAnswer() };
  await open(answers);
  await expectText('No se pudo calcular a cuántos socios les llegaría. Sin conexión.');
  await expect.element(title).toBeDisabled();
  answers[PREVIEW] = () => audience(['ana']);
  await page.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(sendButton).toHaveTextContent('Enviar a 1');
});

// The first preview, for three candidates, is held back while the list changes to "noe" alone. Its
// answer arrives after the newer one and must not alter the recipients.
test('a slow answer about earlier candidates decides nothing', async () => {
  let answerLate = (_: unknown) => {};
  // The promise runs its executor at once, so answerLate already holds the real resolve function
  // before the dialog opens.
  const late = new Promise((resolve) => (answerLate = resolve));
  const { rerender, sends } = await open({
    // The number of ids tells the two previews apart: three candidates get the pending promise,
    // one gets an immediate answer.
    [PREVIEW]: ({ body }) => (body.userIds.length > 1 ? late : audience(['noe'])),
  });
  await expectText('Calculando a cuántos les llegaría…');
  await rerender(<List candidatos={['noe']} />);
  await expectText('Le llegará a 1 de los 1 socios.');
  answerLate(audience(['ana', 'luis']));
  await write();
  await sendButton.click();
  await expect.poll(() => sends()[0]?.body.userIds).toEqual(['noe']);
});

// One case for each obstacle: a placeholder left in the text, recognised despite its capital
// letter; a title of 51 characters, one over the limit; and a clock five minutes past the end of
// the sending hours.
test.each([
  ['12:00', 'Hola {{Nombre}}', 'Falta resolver: nombre del socio.'],
  ['12:00', 'a'.repeat(51), 'El título tiene 51 caracteres; el máximo es 50.'],
  ['21:05', 'Hola', 'Son las 21:05 en el gimnasio. Los avisos se envían de 8:00 a 21:00.'],
])('at %s the title "%s" cannot be sent', async (time, text, reason) => {
  // Set before opening, so the dialog sees this hour from its first render.
  setGymTime(time);
  await open({ [PREVIEW]: () => audience(['ana']) });
  await write(text);
  await expectText(reason);
  await expect.element(sendButton).toBeDisabled();
});

test('without the right to change members there is no send button', async () => {
  await open({ [PREVIEW]: () => audience(['ana']) }, { grants: { members: 'on' } });
  // Waiting for the audience text first shows that the preview has arrived; otherwise the button
  // could be absent merely because it was too early.
  await expectText('Le llegará a 1');
  expect(sendButton.query()).toBeNull();
});
