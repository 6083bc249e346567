/*
 * Renders the status panel and the whole page against a window.api made of mocks, and checks what
 * the user sees after failed reads, with few permissions and after a refused reset. The setup
 * before each test gives good answers by default; a test then queues its failures in front of them
 * or replaces them. Permissions are set through signInWith before the page is opened.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { signInWith } from '@/common/testing/fake-session';
import { renderScreen } from '@/common/testing/render-screen';
import { SystemStatusPanel } from '@/features/system/health/public/system-status-panel';
import { errorResult, okResult } from '@main/bridge/envelope';
import { DiagnosticsPage } from './diagnostics-page';

const row = (level: string, detail: string) => ({ level, detail });
/**
 * Seven rows, which the first test counts as list items, with each of the four levels present;
 * capturedAt is not a row.
 */
const SNAPSHOT = {
  app: row('ok', 'Versión 1.0.0'),
  backend: row('error', 'Sin conexión con el servidor'),
  replica: row('warn', 'Datos locales disponibles (sin conexión)'),
  terminal: row('unknown', 'Sin terminal configurado'),
  fingerprint: row('warn', 'Servicio detenido'),
  printer: row('ok', 'POS-58'),
  clock: row('ok', 'America/Mexico_City — coincide con esta máquina'),
  capturedAt: '2026-01-15T10:00:00.000Z',
};

const getSnapshot = vi.fn();
const reset = vi.fn();
const listDevices = vi.fn();

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  // mockReset also drops the call count and leftover one-time answers, so the count of three
  // further down starts from zero.
  getSnapshot.mockReset().mockResolvedValue(okResult(SNAPSHOT));
  listDevices.mockResolvedValue(okResult([]));
  Object.assign(window, { api: { health: { getSnapshot }, onboarding: { reset }, accessControl: { listDevices } } });
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => delete window.api;
});

const open = (page: React.ReactNode) => renderScreen(page, { session: 'untouched' });

test('a failed look at the health says so, and later leaves what is known', async () => {
  // Only the first look fails; the retry gets the default snapshot.
  getSnapshot.mockResolvedValueOnce(errorResult('HEALTH_ERROR', 'no answer'));
  const screen = await open(<SystemStatusPanel />);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('no answer');
  await screen.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(screen.getByText('Sin conexión con el servidor')).toBeVisible();
  expect(screen.getByRole('listitem').elements()).toHaveLength(7);

  // This time the call itself rejects instead of answering with an error, and the rows already
  // shown must survive it.
  getSnapshot.mockRejectedValueOnce(new Error('gone'));
  await screen.getByRole('button', { name: 'Actualizar' }).click();
  // The failed look, the retry and this refresh make three. Without the wait, the old text could
  // pass the next check before the refresh was even asked for.
  await vi.waitFor(() => expect(getSnapshot).toHaveBeenCalledTimes(3));
  await expect.element(screen.getByText('Sin conexión con el servidor')).toBeVisible();
});

test('each button shows to those who may press it', async () => {
  signInWith({ 'settings.diagnostics': 'on' });
  const screen = await open(<DiagnosticsPage />);
  // Waits for the page first: the queries below look only once, and would find nothing on a page
  // not yet drawn.
  await expect.element(screen.getByText('Asistente de configuración')).toBeVisible();
  expect(screen.getByText('Capacidad de los terminales').query()).toBeNull();
  expect(screen.getByText('Re-ejecutar asistente').query()).toBeNull();
  expect(screen.getByText('Reiniciar configuración inicial').query()).toBeNull();
});

test('the capacity section tells a failed read, then lists the active terminals with the gym’s retention', async () => {
  // 1400 of 1500 persons is about 93 %, which has to read "Casi lleno".
  const terminal = { isActive: true, currentPersons: 1400, maxPersons: 1500, capacityCheckedAt: SNAPSHOT.capturedAt };
  // The first read fails and later ones succeed, so the same test covers the error and the list
  // after the retry.
  listDevices.mockResolvedValueOnce(errorResult('DATABASE_ERROR', 'locked')).mockResolvedValue(
    okResult([
      { ...terminal, id: 'a', name: 'Entrada' },
      { ...terminal, id: 'b', name: 'Bodega', isActive: false },
    ]),
  );
  // The 45 days come from this row and must turn up in the section's text.
  const screen = await renderScreen(<DiagnosticsPage />, {
    rows: { gymConfigurations: [{ id: 'c', gym_id: 'g1', terminal_retention_days: 45 }] },
  });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('No se pudieron leer los terminales');
  await screen.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(screen.getByText('más de 45 días vencido')).toBeVisible();
  await expect.element(screen.getByRole('listitem').filter({ hasText: 'Entrada' })).toHaveTextContent('Casi lleno');
  // Looked for only after the active terminal is on screen, so its absence is due to isActive and
  // not to a list still loading.
  expect(screen.getByText('Bodega').query()).toBeNull();
});

// Had it started anew all the same, the test would be gone with its page.
test('a refused reset says so and does not start the program anew', async () => {
  signInWith('all');
  reset.mockResolvedValue(errorResult('ONBOARDING_ERROR', 'disk full'));
  const screen = await open(<DiagnosticsPage />);
  await screen.getByRole('button', { name: 'Reiniciar configuración inicial' }).click();
  const confirm = screen.getByRole('button', { name: 'Sí, reiniciar' });
  await confirm.click();
  // The text may stand in more than one place, and a locator with several matches would fail.
  await expect.element(screen.getByText('No se pudo reiniciar la configuración inicial.').first()).toBeVisible();
  // The confirmation stays open with its button usable, so the reset can be tried again.
  await expect.element(confirm).toBeEnabled();
});
