/*
 * Drives the whole integrations page in a real browser against a fake server, and checks both what
 * the operator sees and what was sent. Each test renders through `open`, which takes answers by
 * method and path and gives back the requests that were made. Some tests change an answer halfway,
 * to play a failure and then a success on the same screen. The secrets get the closest look: how
 * they are masked, when their dialog may be closed and whether anything still holds them
 * afterwards.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import { IntegrationsAdminPage } from './integrations-admin-page';

const PATH = '/admin/partner-credentials';
/**
 * 64 characters, more than the 40 dots looked for while it is masked, and unlike any other text on
 * the page, so that a search for it can't match by chance.
 */
const SECRET = `cs_${'k'.repeat(61)}`;
const CREDENTIAL = {
  id: 'c1',
  name: 'Tablero',
  gymId: 'g1',
  gymName: 'Ánimo',
  clientId: 'partner_1',
  scopes: ['read:classes'],
  webhookUrl: null,
  status: 'active',
  createdAt: '2026-03-09T18:00:00Z',
  revokedAt: null,
};
const REVOKED = { ...CREDENTIAL, id: 'c2', name: 'Báscula', status: 'revoked', revokedAt: '2026-05-01T18:00:00Z' };

type Answers = Parameters<typeof installFakeServer>[0];

/**
 * The server must be in place before the page renders, as the page reads its list at once. A
 * test's own answers come last and so replace the default list. `writes` is a function because
 * `requests` goes on growing after this returns.
 */
async function open(answers: Answers = {}) {
  const requests = installFakeServer({ [`GET ${PATH}`]: () => [CREDENTIAL, REVOKED], ...answers });
  const screen = await renderScreen(<IntegrationsAdminPage />);
  return { ...screen, requests, writes: () => requests.filter(({ name }) => !name.startsWith('GET')) };
}

/** What the browser finds out when the window is closed or reloaded. */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
/**
 * The row's button and the one that confirms can have the same name, so the search is limited to
 * the open question.
 */
const inDialog = (name: string) => page.getByRole('alertdialog').getByRole('button', { name });

test('a secret can only be put away once it is secured, and then nothing holds it', async () => {
  const { cache, writes } = await open({ [`POST ${PATH}`]: () => ({ ...CREDENTIAL, clientSecret: SECRET }) });
  // The first copy fails, to show that an attempt alone doesn't count as having secured the
  // secret.
  const clipboard = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('Not focused'));
  await press(button('Nueva credencial'));
  await field('Nombre del partner *').fill(' Tablero ');
  await userEvent.keyboard('{Enter}');
  await expectText('Credencial creada');
  expect(writes()).toMatchObject([{ body: { gymId: 'g1', name: 'Tablero' } }]);
  // An empty webhook address is left out of the request, not sent as an empty text.
  expect(writes()[0]!.body).not.toHaveProperty('webhookUrl');
  expect(writes()[0]!.body.scopes).toHaveLength(8);

  const shown = field('Client Secret (uso único)');
  await expect.element(shown).toHaveTextContent('•'.repeat(40));
  await press(button('Copiar'));
  await expectText('No pudimos copiarlo. Vuelve a intentarlo.');
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cerrar')).toHaveAttribute('aria-disabled');
  // Going to another screen is held back too: the address is the same after the push as before it.
  const { href } = location;
  history.pushState(null, '', '#/sales/day-sales');
  expect(location.href).toBe(href);
  expect(asksBeforeClosing()).toBe(true);
  await press(button('Mostrar'));
  await expect.element(shown).toHaveTextContent(SECRET);

  clipboard.mockResolvedValue();
  await press(button('Copiar'));
  expect(clipboard).toHaveBeenLastCalledWith(SECRET);
  await press(button('Cerrar'));
  await expectNoText('Credencial creada');
  expect(asksBeforeClosing()).toBe(false);
  // Looks through the page's markup and the state of both query caches, since a mutation keeps its
  // answer, secret included, after the dialog is gone. It is polled because the caches may let go
  // a moment later than the screen.
  const held = () =>
    JSON.stringify([
      document.documentElement.outerHTML,
      cache
        .getQueryCache()
        .getAll()
        .map(({ state }) => state),
      cache
        .getMutationCache()
        .getAll()
        .map(({ state }) => state),
    ]);
  await expect.poll(held).not.toContain(SECRET);
});

test('a rotation without an answer is told as possibly done, and the next one gives a valid secret', async () => {
  // One mock for the three attempts, so that its answer can change while the question stays open.
  const answer = vi.fn<() => unknown>(lostAnswer);
  const { requests } = await open({ [`POST ${PATH}/c1/rotate-webhook-secret`]: answer });
  await press(button('Rotar webhook secret'));
  await press(inDialog('Rotar webhook secret'));
  await expectText('Puede que el secret sí se haya rotado');
  await expectNoText('No se pudo rotar');
  // One read when the page opened and one after the lost answer, as the list may have changed on
  // the server.
  await expect.poll(() => requests.filter(({ name }) => name.startsWith('GET /admin'))).toHaveLength(2);

  // A refusal is an answer, so this time the rotation is told as not done.
  answer.mockImplementation(() => refusal(409, 'Espera un momento.'));
  await press(inDialog('Rotar webhook secret'));
  await expectText('No se pudo rotar el webhook signing secret');
  answer.mockReturnValue({ ...CREDENTIAL, webhookSigningSecret: 'whsec_1' });
  await press(inDialog('Rotar webhook secret'));
  // "whsec_1" has seven characters, hence seven dots.
  await expect.element(field('Webhook Signing Secret')).toHaveTextContent('•'.repeat(7));
});

test('in "Ver como" a rotation is told as not done', async () => {
  const { writes } = await open();
  await press(button('Rotar secret'));
  // Set after the question has opened, so it is the write itself that is stopped. The label is
  // kept outside the page and has to be reset for the tests that follow.
  setPreviewLabel('Caja');
  onTestFinished(() => setPreviewLabel(null));
  await press(inDialog('Rotar secret'));
  await expectText('No se pudo rotar el client secret');
  await expectText('Estás viendo la app como «Caja»: los cambios no se guardan.');
  expect(writes()).toEqual([]);
});

test('what the server would refuse is not sent, and a name that is taken shows at its field', async () => {
  const { writes } = await open({ [`POST ${PATH}`]: () => refusal(409, 'Ya existe una credencial con ese nombre.') });
  await press(button('Nueva credencial'));
  await userEvent.keyboard('{Enter}');
  await expectText('El nombre es obligatorio');
  await field('Nombre del partner *').fill('Tablero');
  // The first has a scheme other than http(s), the second a space in its path.
  for (const url of ['ftp://tablero.example', 'https://tablero.example/a b']) {
    await field('URL de webhooks del partner · opcional').fill(url);
    await userEvent.keyboard('{Enter}');
    await expectText('Debe ser una URL http(s) válida');
  }
  // Capitals are accepted, and the address is sent as it was typed.
  await field('URL de webhooks del partner · opcional').fill('HTTPS://TABLERO.example');
  const boxes = page.getByRole('checkbox').all();
  // All the boxes start ticked, so one press on each leaves none.
  for (const box of boxes) await press(box, ' ');
  await press(button('Crear credencial'));
  await expectText('Selecciona al menos un permiso (scope)');
  expect(writes()).toEqual([]);

  // The fourth box is "read:classes", as the request below shows. Another order of the scopes
  // would change this index.
  await press(boxes[3]!, ' ');
  await press(button('Crear credencial'));
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Ya existe una credencial con ese nombre.');
  expect(writes()).toMatchObject([{ body: { scopes: ['read:classes'], webhookUrl: 'HTTPS://TABLERO.example' } }]);
});

test('a webhook address is set, a credential revoked, and a revoked one offers nothing', async () => {
  // A copy, because the answers below write into it and the constant is shared with other tests.
  const credential = { ...CREDENTIAL };
  const { writes } = await open({
    [`GET ${PATH}`]: () => [credential],
    [`PATCH ${PATH}/c1`]: ({ body }) => Object.assign(credential, body),
    // Changes the object that the list returns, so the next read brings the revoked state. `void`
    // leaves the answer itself without a body. The name changes too, yet the toast still has the
    // one that was asked about.
    [`POST ${PATH}/c1/revoke`]: () => void Object.assign(credential, REVOKED),
  });
  await expectText('Webhooks sin configurar');
  await press(button('Configurar webhooks'));
  // Unlike at creation, an empty address is refused here.
  await userEvent.keyboard('{Enter}');
  await expectText('La URL es obligatoria (para deshabilitar webhooks, contacta al equipo)');
  await field('URL de webhooks *').fill('https://tablero.example/hooks');
  await userEvent.keyboard('{Enter}');
  await expectText('Webhooks configurados');
  await press(button('Revocar'));
  await press(inDialog('Revocar'));
  await expectText('Credencial "Tablero" revocada');
  await expectText('Creada el 9 de mar 2026 · Revocada el 1 de may 2026');
  await expectText('Sin acciones disponibles');
  await expectNoText(/^Webhooks/);
  // Revoking sends an empty object, and the refused empty address sent nothing.
  expect(writes().map(({ body }) => body)).toEqual([{ webhookUrl: 'https://tablero.example/hooks' }, {}]);
});

test('a list that could not be read is not shown as empty', async () => {
  // Fails until the answer is replaced, so the empty text may appear only after a read that
  // worked.
  const answer = vi.fn<() => unknown>(() => refusal(503, 'En mantenimiento.'));
  await open({ [`GET ${PATH}`]: answer });
  await expectText('En mantenimiento.');
  await expectNoText('Sin integraciones configuradas');
  answer.mockReturnValue([]);
  await press(button('Reintentar'));
  await expectText('Sin integraciones configuradas');
});
