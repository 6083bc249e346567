/*
 * Renders the whole dashboard in a browser against made-up rows and reads the text of its tiles
 * and cards. The clock is set to 15 March before each test, so "this month" and "the next 7 days"
 * are fixed. The tests share one set of rows and vary what can be read and what the role may see:
 * on, masked or absent.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { signInWith } from '@/common/testing/fake-session';
import { renderScreen } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { card, march, monthRows, setClock, spent, tile } from '../testing/report-rows';
import { DashboardPage } from './dashboard-page';

const active = { status: 'ACTIVE', membership_status: 'ACTIVE', membership_expiration_date: '2026-03-20' } as const;
/**
 * Only the expense of 1200.6 should count: the second is pending and the third belongs to
 * February. Two members expire on 20 March, within 7 days of the 15th, and one joined this month.
 * The third has no plan.
 */
const rows: TestRows = {
  ...monthRows(),
  expenses: [spent(1200.6), spent(70, { status: 'PENDING' }), spent(90, { date: '2026-02-28' })],
  memberships: [{ id: 'monthly', name: 'Mensual' }],
  members: [
    { ...active, join_date: '2026-03-02', current_membership_id: 'monthly' },
    { ...active, join_date: '2025-03-02', current_membership_id: 'monthly' },
    { ...active, join_date: '2025-03-02', membership_expiration_date: '2026-09-01' },
  ],
};

beforeEach(() => setClock(march(15)));

test('the month in whole pesos, without the cash of a cancelled sale', async () => {
  await renderScreen(<DashboardPage />, { rows });
  // The texts of a tile run together: "$1,000" is followed by "4 ventas".
  await expect.element(tile('Ingresos del Mes')).toHaveTextContent('$1,0004 ventas');
  await expect.element(tile('Gastos registrados del Mes')).toHaveTextContent('$1,2011 gastos');
  // 1,000 less 1,200.60 is -200.60, shown as -$201.
  await expect.element(tile('Utilidad del Mes')).toHaveTextContent('-$201Negativa');
  // 496 in cash plus 600 by card, less 96 for top-ups, makes the 1,000 of the first tile.
  await expect
    .element(card('Resumen Financiero'))
    .toHaveTextContent(/Efectivo 2 \$496Tarjeta 1 \$600.*Costo de recargas -\$96Ingresos Totales \$1,000.*Neta -\$201/);
  await expect.element(tile('Socios Activos')).toHaveTextContent('3+1 nuevos');
  await expect.element(tile('Por Vencer')).toHaveTextContent('2Próx. 7 días');
  await expect.element(card('Distribución por Plan')).toHaveTextContent('Mensual2 socios (66.7%)Sin plan1 socios');
});

// Each case gives the table that can't be read, the tiles and the card that must fail, and a tile
// that must still show an amount.
test.for([
  ['expenses', ['Utilidad del Mes', 'Gastos registrados del Mes'], 'Resumen Financiero', 'Ingresos del Mes'],
  ['salePayments', ['Utilidad del Mes', 'Ingresos del Mes'], 'Resumen Financiero', 'Gastos registrados del Mes'],
  ['members', ['Socios Activos', 'Membresías Vencidas'], 'Distribución por Plan', 'Utilidad del Mes'],
] as const)('unreadable %s fail the cards that need them, and no other', async ([table, tiles, failedCard, intact]) => {
  await renderScreen(<DashboardPage />, { rows, unreadable: [table] });
  // `\D+` on both sides allows no digit anywhere in the tile, so a partial figure or a 0 beside
  // the message fails the test.
  for (const name of tiles) await expect.element(tile(name)).toHaveTextContent(/^\D+No se pudo calcular\D+$/);
  await expect.element(card(failedCard)).toHaveTextContent(/^\D+No se pudieron leer\D+$/);
  await expect.element(tile(intact)).toHaveTextContent(/\$\d/);
});

test('masked figures show no amount, count or sign', async () => {
  const grants = { dashboard: 'on', 'dashboard.money': 'mask', 'dashboard.members': 'mask' } as const;
  const { container } = await renderScreen(<DashboardPage />, { rows, grants });
  await expect.element(card('Resumen Financiero')).toHaveTextContent('Utilidad Neta *****');
  // The month's name is taken out first because its year has digits of its own. After that, any
  // digit on the page is a leak.
  expect(container.textContent.replace('marzo 2026', '')).not.toMatch(/\d|Negativa|Distribución por Plan|Ver Reportes/);
  // The colour for a loss would give away the sign even with the amount masked.
  expect(tile('Utilidad del Mes').element().innerHTML).not.toContain('danger');
  expect(container.querySelectorAll('[data-figure-masked="dashboard.members"]')).toHaveLength(4);
});

test('hidden money leaves only the members; without any figure the page says so', async () => {
  const grants = { dashboard: 'on', 'dashboard.members': 'on' } as const;
  await renderScreen(<DashboardPage />, { rows, grants });
  await expect.element(tile('Socios Activos')).toBeVisible();
  // `query` doesn't wait, so the visible tile awaited above is what shows that the page has
  // loaded.
  expect(page.getByText(/Utilidad|Resumen Financiero/).query()).toBeNull();
  // Changes the role while the page is mounted, so the page must react without being rendered
  // again by the test.
  signInWith({ dashboard: 'on' });
  await expectText('Tu rol no incluye las cifras de este panel');
  expect(page.getByText(/Resumen de/).query()).toBeNull();
});
