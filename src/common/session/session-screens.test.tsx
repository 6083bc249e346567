/*
 * Mounts the sign-in gate, the re-login dialog and the session notices in a browser and drives
 * them by keyboard and click. The screens follow state shared by the whole page, so a test steers
 * them by setting useAuthStore and the token in authTokenService, and then reads what appears.
 * Requests are met by a replaced window.fetch. Since store and token outlive a test, they are put
 * back to a signed-out start before each one and after the last.
 */
import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clearReplicaAdapter } from '../replica/adapter';
import { renderScreen } from '../testing/render-screen';
import { openTestReplica } from '../testing/test-replica';
import { AuthGate } from './auth-gate';
import { LocalSessionBanner } from './local-session-banner';
import { PermissionsPendingNotice } from './permissions-pending-notice';
import { authTokenService, useAuthStore, useVolverAEntrar } from './session';
import { SessionExpiryNotice } from './session-expiry-notice';
import { VolverAEntrarDialog } from './volver-a-entrar-dialog';

const user = { id: 'u', email: 'caja@animo.example', name: 'Mariana', lastName: 'Soto' };
const DAY = 24 * 3600;

/**
 * Only the middle part carries content. The claims come last, so they override the defaults, and
 * JSON.stringify drops a key that is undefined: passing aud: undefined yields a token without aud,
 * which the banner takes for an offline session.
 */
const tokenWith = (claims: object) => `x.${btoa(JSON.stringify({ sub: 'u', gym_id: 'g', aud: 'api', ...claims }))}.x`;

/**
 * Sets token and store together, because the notices read the token's claims while the gate goes
 * by the store. A permissionsLoadedAt other than null means that the permissions have arrived.
 */
const signIn = (claims: object = {}) => {
  authTokenService.setToken(tokenWith(claims));
  const currentGymContext = { gymId: 'g', branchId: 'b', role: 'Cajero' };
  useAuthStore.setState({ user, isAuthenticated: true, isLoading: false, currentGymContext, permissionsLoadedAt: 1 });
};

/**
 * Builds a new Response for each call, since a body can be read only once. Called again within a
 * test, it gives the same spy a new answer.
 */
const answer = (status: number, body: unknown) =>
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json(body, { status }));

/**
 * The UPDATE leaves one change waiting for upload per row, so pendingUploads = 3 makes the sign-in
 * screen speak of three changes. With 0 there is no row to touch.
 */
async function show(screen: ReactNode, pendingUploads = 0) {
  const replica = await openTestReplica({ users: Array.from({ length: pendingUploads }, () => ({})) });
  await replica.adapter.execute(`UPDATE "USERS" SET name = 'Ana'`);
  return renderScreen(screen, { replica, session: 'untouched' });
}

function signOut() {
  authTokenService.clearToken();
  // The second argument replaces the state instead of merging it, so a flag set by a test, such as
  // wasRefused, does not reach the next one.
  useAuthStore.setState(useAuthStore.getInitialState(), true);
}
// The next file of the page begins without a session.
afterAll(signOut);

beforeEach(async () => {
  for (const method of ['warn', 'error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  clearReplicaAdapter();
  signOut();
  // Comes after signOut, so that it finds no token and settles on being signed out.
  await useAuthStore.getState().checkExistingSession();
});

test('the sign-in screen is filled in without a mouse and says what is wrong', async () => {
  const fetched = answer(401, { message: 'Invalid credentials' });
  const screen = await show(<AuthGate>Aplicación</AuthGate>, 3);
  expect(screen.getByText('Tu sesión se cerró').query()).toBeNull();
  useAuthStore.setState({ wasRefused: true });
  await expect.element(screen.getByText('Tu sesión se cerró')).toBeVisible();
  await expect.element(screen.getByText('Hay 3 cambio(s) hechos sin conexión')).toBeVisible();

  // Nothing is clicked first: typing works only if the email field has the focus when the screen
  // opens.
  await userEvent.keyboard('peña@animo.example{Tab}12345{Enter}');
  await expect.element(screen.getByText('La contraseña debe tener al menos 6 caracteres')).toBeVisible();
  expect(fetched).not.toHaveBeenCalled();
  // Is added to the five characters still in the field. 123456 has the required six, so this is
  // the first attempt that reaches fetch.
  await userEvent.keyboard('6{Enter}');
  await expect.element(screen.getByText('Email o contraseña incorrectos')).toBeVisible();
  await expect.element(screen.getByLabelText('Contraseña', { exact: true })).toHaveFocus();
  expect(JSON.parse(fetched.mock.lastCall![1]!.body as string)).toMatchObject({
    email: 'peña@animo.example',
    password: '123456',
    clientType: 'web',
  });
});

test.each([
  ['none', {}, true],
  ['one of the two', { 'nubo-api': 'https://api.gym.test', 'nubo-lacks-sync': 'true' }, true],
  ['both', { 'nubo-api': 'https://api.gym.test' }, false],
])(
  "of the server's addresses the installation has %s: whoever signs in learns of a missing one",
  async (_, settings, isTold) => {
    // Present in all three cases, so that the meta elements alone make the difference.
    vi.stubGlobal('rawChannelBridge', {});
    const metas = Object.entries(settings).map(([name, content]) =>
      Object.assign(document.createElement('meta'), { name, content }),
    );
    document.head.append(...metas);
    // The elements sit in the document's head, outside the rendered screen, and would configure
    // the following tests if they stayed.
    onTestFinished(() => {
      vi.unstubAllGlobals();
      for (const meta of metas) meta.remove();
    });
    const screen = await show(<AuthGate>Aplicación</AuthGate>);
    // The next line looks just once and does not wait. Without the form on screen, a missing
    // notice would prove nothing.
    await expect.element(screen.getByLabelText('Email')).toBeVisible();
    expect(screen.getByText('Falta la configuración del gimnasio').query() !== null).toBe(isTold);
  },
);

test('nothing can be typed while a stored session is being restored', async () => {
  useAuthStore.setState({ isLoading: true });
  const screen = await show(<AuthGate>Aplicación</AuthGate>);
  await expect.element(screen.getByLabelText('Email')).toBeDisabled();
  await expect.element(screen.getByRole('button', { name: 'Iniciando sesión...' })).toBeDisabled();
});

test('a password that was reset must be changed before anything else opens', async () => {
  signIn();
  useAuthStore.getState().setUser({ ...user, mustChangePassword: true });
  const fetched = answer(400, { message: 'La contraseña actual no es correcta' });
  const screen = await show(<AuthGate>Aplicación</AuthGate>);
  const field = (name: string) => screen.getByRole('textbox', { name });
  await screen.getByRole('button', { name: 'Mostrar contraseña' }).first().click();
  await userEvent.keyboard('{Escape}');
  // An input of type password has no textbox role. Finding it by that role proves that the click
  // made it readable, and that Escape did not close the form.
  await expect.element(field('Contraseña Actual *')).toBeVisible();

  // Fills the three fields by label, whether their text is shown or hidden, and submits with Enter
  // from the last one.
  const change = async (current: string, next: string, repeated: string) => {
    const passwords = [current, next, repeated];
    const fields = ['Contraseña Actual *', 'Nueva Contraseña *', 'Confirmar Contraseña *'];
    for (const [index, label] of fields.entries()) await screen.getByLabelText(label).fill(passwords[index]!);
    await userEvent.keyboard('{Enter}');
  };
  await change('', '', '');
  await expect.poll(() => document.querySelectorAll('input[aria-invalid=true]').length).toBe(3);
  // The blanks around the new password do not count: the last entry has 9 characters but 5 without
  // them. The entry about equal passwords stands between the two that expect the same message, so
  // the last message cannot be one left over from before.
  for (const [passwords, problem] of [
    [['temporal1', 'nueva', ''], 'Todos los campos son requeridos'],
    [['temporal1', 'nueva12', 'nueva12'], 'La nueva contraseña debe tener al menos 8 caracteres'],
    [['temporal1', 'temporal1', 'temporal1'], 'La nueva contraseña no puede ser igual a la actual'],
    [['temporal1', '  corta  ', '  corta  '], 'La nueva contraseña debe tener al menos 8 caracteres'],
  ] as const) {
    await change(...(passwords as unknown as [string, string, string]));
    await expect.element(screen.getByText(problem)).toBeVisible();
  }
  expect(fetched).not.toHaveBeenCalled();
  await change('temporal2', 'nueva1234', 'nueva1234');
  await expect.element(screen.getByText('La contraseña actual no es correcta')).toBeVisible();
  // The fields still hold the values that were just refused, so Enter alone sends them again and
  // meets the new answer.
  answer(201, { mustChangePassword: false });
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Aplicación')).toBeVisible();
});

test('a password to be changed in the middle of the work hides what was typed, and gives it back', async () => {
  signIn();
  // The dialog is rendered into the body, outside the gate's own elements, so hiding the gate's
  // content would not be enough to hide it.
  const work = (
    <>
      <input aria-label="Notas" />
      {createPortal(<p>Diálogo abierto</p>, document.body)}
    </>
  );
  const screen = await show(<AuthGate>{work}</AuthGate>);
  await screen.getByLabelText('Notas').fill('sin azúcar');
  const { setUser } = useAuthStore.getState();
  setUser({ ...user, mustChangePassword: true });
  await expect.element(screen.getByText('Tu contraseña fue reiniciada')).toBeVisible();
  await expect.element(screen.getByText('Diálogo abierto')).not.toBeVisible();
  setUser(user);
  // The input keeps its text in the DOM alone. It survives only if the gate hid its children
  // without unmounting them.
  await expect.element(screen.getByLabelText('Notas')).toHaveValue('sin azúcar');
  await expect.element(screen.getByText('Diálogo abierto')).toBeVisible();
});

test('a wrong password at the re-login is shown at its field; a postponed dialog stays closed for that token', async () => {
  signIn();
  answer(401, {});
  const screen = await show(<VolverAEntrarDialog />);
  const { pedir } = useVolverAEntrar.getState();
  pedir(authTokenService.getToken());
  await expect.element(screen.getByLabelText('Contraseña', { exact: true })).toHaveFocus();
  await userEvent.keyboard('secreto{Enter}');
  await expect.element(screen.getByText('No se pudo entrar: la contraseña no es correcta')).toBeVisible();
  // One more character is enough to take the message away, as it spoke of the password before.
  await userEvent.keyboard('s');
  await expect.element(screen.getByText('No se pudo entrar')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();

  // Closing the dialog with Escape counts for the token it was opened for. Asking again with that
  // token is ignored, while a different token opens it.
  pedir(authTokenService.getToken());
  expect(useVolverAEntrar.getState().abierto).toBe(false);
  pedir('another token');
  expect(useVolverAEntrar.getState().abierto).toBe(true);
});

test('the expiry notice stays dismissed until the expiry changes; an offline session says so', async () => {
  const now = Math.floor(Date.now() / 1000);
  signIn({ exp: now + DAY, sid_exp: now + DAY });
  const screen = await show(
    <>
      <LocalSessionBanner />
      <SessionExpiryNotice />
    </>,
  );
  await screen.getByRole('button', { name: 'Cerrar aviso' }).click();
  await expect.element(screen.getByText('Tu sesión vence')).not.toBeInTheDocument();
  // Moves the end from one day ahead to two. Both lie within the three days of notice, so the
  // notice comes back because the date changed and not because the period began.
  signIn({ exp: now + DAY, sid_exp: now + 2 * DAY });
  await expect.element(screen.getByText('Tu sesión vence')).toBeVisible();
  signIn({ exp: now + DAY, aud: undefined });
  await expect.element(screen.getByText('Sesión local sin conexión con el servidor')).toBeVisible();
});

test('a session opened offline is renewed from its banner, which says so while the line is away', async () => {
  signIn({ aud: undefined });
  const screen = await show(
    <>
      <LocalSessionBanner />
      <main tabIndex={-1}>Ventas</main>
      <VolverAEntrarDialog />
    </>,
  );
  // fetch rejects with a TypeError when no connection comes about, as opposed to answering with an
  // error status.
  const fetched = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  await screen.getByRole('button', { name: 'Volver a entrar' }).click();
  await userEvent.keyboard('secreto{Enter}');
  await expect.element(screen.getByText('No hay conexión con el servidor. Tu sesión sigue como estaba')).toBeVisible();
  await expect.element(screen.getByLabelText('Contraseña', { exact: true })).toHaveFocus();

  const answers = { accessToken: tokenWith({}), refreshToken: tokenWith({ use: 'refresh' }), user };
  fetched.mockImplementation(async () => Response.json(answers));
  // The password typed before the failure is still in the field, so Enter is enough for the second
  // attempt.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Listo: tu sesión se renovó.').first()).toBeVisible();
  await expect.element(screen.getByText('Sesión local sin conexión')).not.toBeInTheDocument();
  expect(authTokenService.getToken()).toBe(answers.accessToken);
  await expect.element(screen.getByRole('main')).toHaveFocus();
});

test('permissions that take longer than ten seconds can be asked for again', async () => {
  // The clock is replaced before the notice is mounted, so that its waiting time runs on the fake
  // one. 9,900 ms stay below the ten seconds, and 200 more make 10,100.
  vi.useFakeTimers();
  signIn();
  useAuthStore.setState({ permissionsLoadedAt: null });
  const screen = await show(<PermissionsPendingNotice />);
  await vi.advanceTimersByTimeAsync(9_900);
  expect(screen.container.textContent).toContain('Cargando tus permisos…');
  await vi.advanceTimersByTimeAsync(200);
  vi.useRealTimers();
  await expect.element(screen.getByRole('button', { name: 'Reintentar' })).toBeVisible();
  useAuthStore.setState({ permissionsLoadedAt: 1 });
  await expect.element(screen.getByText('Tus permisos no han llegado')).not.toBeInTheDocument();
});
