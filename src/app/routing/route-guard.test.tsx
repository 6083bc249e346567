/*
 * Checks what the guard shows for a given session: the page, a denial, the loading screen, the
 * desktop notice or a redirect. Each test first puts a session into the auth store and then
 * renders the guard around a short text, with the store left as it is. The route is passed as a
 * property, so the address `/start` plays no part in the verdict.
 */
import { expect, test, vi } from 'vitest';
import { useAuthStore } from '@/common/session/session';
import { signInWith } from '@/common/testing/fake-session';
import { renderScreen } from '@/common/testing/render-screen';
import { RouteGuard } from './route-guard';

/** A plain browser: there is no bridge. */
async function open(path: string, requiresDesktop = false) {
  const screen = await renderScreen(
    <RouteGuard path={path} requiresDesktop={requiresDesktop}>
      The page
    </RouteGuard>,
    { path: '/start', session: 'untouched' },
  );
  return { screen, history: screen.history };
}

const MEMBER = '/members/:id';
const OPEN = 'The page';
const DENIED = 'No tienes permisos para acceder a esta página';
const LOADING = 'Cargando tu sesión…';
/**
 * Signed in, but with the permissions still on their way.
 */
const NOT_YET = { permissionsLoadedAt: null, accessGrants: null };

// `/components` opens even without permissions because it has no key in the access tree, and that
// is asked first. `/` with no grants is denied, since there is no other screen to lead to.
test.each([
  [MEMBER, () => signInWith({ 'members.detail': 'on' }), OPEN],
  [MEMBER, () => signInWith({ dashboard: 'on' }), DENIED],
  [MEMBER, () => signInWith({}, { isAuthenticated: false }), DENIED],
  [MEMBER, () => signInWith({}, { isLoading: true }), LOADING],
  [MEMBER, () => signInWith({}, NOT_YET), LOADING],
  ['/components', () => signInWith({}, NOT_YET), OPEN],
  ['/', () => signInWith({}), DENIED],
])('%s, case %#', async (path, signIn, text) => {
  signIn();
  const { screen } = await open(path);
  await expect.element(screen.getByText(text)).toBeInTheDocument();
});

test('in a plain browser a page of the desk stays closed to everybody', async () => {
  // With every right granted, only the missing desktop program can be what keeps the page closed.
  signInWith('all');
  const { screen } = await open('/admin/diagnostics', true);
  await expect.element(screen.getByText('Disponible solo en la app de escritorio')).toBeVisible();
});

test('who may not open the dashboard is taken from the home path to their first screen, and back leads past it', async () => {
  signInWith({ 'sales.day_sales': 'on' });
  const { history } = await open('/');
  // The single entry shows that the redirect replaced the address instead of adding one.
  await expect.poll(() => history).toEqual(['/day-sales']);
});

test('a page opens when the permissions arrive, and the wait for them ends', async () => {
  // The clock is moved 10 seconds on so that the wait for permissions runs out, which turns
  // "loading" into a denial. Real timers must be back before the render, as the checks poll with
  // them.
  vi.useFakeTimers();
  signInWith({}, NOT_YET);
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  const { screen } = await open(MEMBER);
  await expect.element(screen.getByText(DENIED)).toBeVisible();
  // The grant for `members` also opens the detail page below it.
  useAuthStore.setState({ permissionsLoadedAt: 1, accessGrants: { members: 'on' } });
  await expect.element(screen.getByText(OPEN)).toBeVisible();
});
