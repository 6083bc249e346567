import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { useAuthStore } from '@/common/session/session';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import { ROUTE_ORDER } from './route-order';
import { RouteSwitch } from './route-switch';
import { OFFERED_PAGES } from './route-table';

const { wrapper } = createFakeReplica(() => rowsOf());

/** A plain browser: there is no bridge. */
async function open(path: string) {
  const { hook, history, navigate } = memoryLocation({ path, record: true });
  const screen = await render(
    <Router hook={hook}>
      <RouteSwitch />
    </Router>,
    { wrapper },
  );
  return { screen, history, navigate };
}

const DENIED = 'No tienes permisos para acceder a esta página';
const LOADING = 'Cargando tu sesión…';
const COMING = 'Esta pantalla llega en una próxima versión.';
const NOT_YET = { permissionsLoadedAt: null, accessGrants: null };

test.each([
  ['/members/7', () => signInWith({ 'members.detail': 'on' }), COMING],
  ['/members/7', () => signInWith({ dashboard: 'on' }), DENIED],
  ['/members/7', () => signInWith({}, { isAuthenticated: false }), DENIED],
  ['/members/7', () => signInWith({}, { isLoading: true }), LOADING],
  ['/members/7', () => signInWith({}, NOT_YET), LOADING],
  ['/components', () => signInWith({}, NOT_YET), 'Botones'],
  ['/admin/diagnostics', () => signInWith('all'), 'Disponible solo en la app de escritorio'],
  ['/', () => signInWith({}), DENIED],
  ['/admin', () => signInWith('all'), '404, Sorry the page /admin does not exist!'],
])('%s, case %#', async (path, signIn, text) => {
  signIn();
  const { screen } = await open(path);
  await expect.element(screen.getByText(text)).toBeInTheDocument();
});

test('who may not open the dashboard is taken from the home path to his first screen, and back leads past it', async () => {
  signInWith({ 'sales.day_sales': 'on' });
  const { screen, history } = await open('/');
  await expect.element(screen.getByRole('heading', { name: 'Ventas del Corte' })).toBeVisible();
  expect(history).toEqual(['/day-sales']);
});

test('a page opens when the permissions arrive, and the wait for them ends', async () => {
  vi.useFakeTimers();
  signInWith({}, NOT_YET);
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  const { screen } = await open('/members');
  await expect.element(screen.getByText(DENIED)).toBeVisible();
  useAuthStore.setState({ permissionsLoadedAt: 1, accessGrants: { members: 'on' } });
  await expect.element(screen.getByText(COMING)).toBeVisible();
});

test('every page that a feature offers has its place among the routes', () => {
  const places = new Set(ROUTE_ORDER.map(({ path }) => path));
  expect(Object.keys(OFFERED_PAGES).filter((path) => !places.has(path))).toEqual([]);
});
