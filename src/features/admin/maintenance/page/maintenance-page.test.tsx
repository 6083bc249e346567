/*
 * Renders the whole maintenance page in a browser over seeded rows and checks it through what a
 * user can see and press. The rows are shared by the tests, and their dates count back from the
 * current moment, so the expected day counts hold on any date. The tests cover the figures and
 * lists of one branch, asking for several machines at once, and a read of the equipment that
 * fails.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DAY_MS } from '@/common/days/time-zones';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import { MaintenancePage } from './maintenance-page';

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
/**
 * With an interval of 30 days, lastService decides the state: 40 days ago is 10 days overdue, 2
 * days ago is well within the cycle. The last argument overrides any of these defaults.
 */
const machine = (id: string, name: string, lastService: number, more: object = {}) => ({
  id,
  name,
  category: 'CARDIO',
  maintenance_interval_days: 30,
  baseline_maintenance_at: daysAgo(lastService),
  branch_id: 'b1',
  ...more,
});
const order = (id: string, equipment_id: string, more: object = {}) => ({
  id,
  equipment_id,
  type: 'CORRECTIVE',
  status: 'REQUESTED',
  requested_at: daysAgo(1),
  ...more,
});

/**
 * Each machine stands for one case: overdue without an order, overdue with an order, within its
 * cycle and tied to no branch, without an interval, retired, and of another branch. The last two
 * must stay out of the figures.
 */
const rows = {
  equipment: [
    machine('late', 'Elíptica', 40),
    machine('asked', 'Caminadora', 50),
    machine('good', 'Remo', 2, { branch_id: null }),
    machine('none', 'Banco', 0, { maintenance_interval_days: null }),
    machine('old', 'Prensa', 99, { status: 'RETIRED' }),
    machine('other', 'Polea', 99, { branch_id: 'b2' }),
  ],
  maintenanceProviders: [{ id: 'p', name: 'Ramiro', phone: '4420311908', user_id: 'u-ramiro' }],
  maintenanceOrders: [
    order('declined', 'asked', { problem_comment: 'No enciende' }),
    order('done', 'good', {
      provider_id: 'p',
      status: 'COMPLETED',
      completed_by: 'PROVIDER',
      completed_at: daysAgo(0),
    }),
  ],
  maintenanceOrderEvents: [
    { id: 'e1', order_id: 'declined', kind: 'CREATED', actor_kind: 'STAFF', created_at: daysAgo(1) },
    { id: 'e2', order_id: 'declined', kind: 'DECLINED', actor_kind: 'PROVIDER', created_at: daysAgo(0) },
  ],
};

/**
 * Reads the text at once, without waiting for it, so the first use in a test has to be polled
 * until the data arrives.
 */
const figure = (name: string) => page.getByRole('group', { name }).element().textContent;

test('the figures, what waits for the user, and what is due are of this branch', async () => {
  await renderScreen(<MaintenancePage />, { rows });
  const waiting = page.getByRole('region', { name: 'Requieren tu atención' });
  // The pattern also checks the order: the declined order has to come before the one that waits
  // for a check.
  await expect.element(waiting).toHaveTextContent(/Caminadora.*Rechazada: reasígnala.*Remo.*Por revisar/);
  // The two are Elíptica and Caminadora. Prensa and Polea were serviced 99 days ago and would make
  // it four if the retired machine and the other branch were counted.
  await expect.poll(() => figure('Vencidos')).toContain('2');
  expect(figure('Al día')).toMatch(/1.*1 sin programa aparte/);
  // Caminadora: 50 days since its service less the interval of 30 leaves 20.
  await expectText('Venció hace 20 días · ya solicitado');
  await expectNoText('Polea');
  // Only the one without an order can be asked for here.
  await expect.element(button('Solicitar mantenimiento de Elíptica')).toBeVisible();
  // The button of Elíptica was awaited just before, so this absence isn't merely a list that has
  // yet to load.
  await expect.element(button('Solicitar mantenimiento de Caminadora')).not.toBeInTheDocument();
});

test('machines marked on the table are asked for together', async () => {
  // Starts without orders, so that any row found at the end could only come from this dialog.
  const { replica } = await renderScreen(<MaintenancePage />, { rows: { ...rows, maintenanceOrders: [] } });
  await page.getByRole('checkbox', { name: 'Seleccionar Elíptica' }).click();
  await page.getByRole('checkbox', { name: 'Seleccionar Banco' }).click();
  await button('Solicitar mantenimiento (2)').click();
  // Banco has no interval, yet it can be asked for when it is marked by hand.
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/Banco/);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancelar' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(await replica.rows('maintenanceOrders')).toEqual([]);
});

// The failure must show its own message, and the text for having nothing due must stay away.
test('a failed read never looks like a gym without machines', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<MaintenancePage />, { rows, unreadable: ['equipment'] });
  await expectText('No se pudieron leer los equipos');
  await expectNoText('Ningún equipo requiere mantenimiento ahora mismo.');
});
