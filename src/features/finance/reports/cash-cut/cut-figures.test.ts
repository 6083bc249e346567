/*
 * Checks the pure calculations behind the cash cut: the period to compare with, the daily series
 * and the list of findings. No screen is rendered; plain values go in and plain values are
 * compared. The findings are built from a small period with nothing wrong in it, which each case
 * changes in a few places.
 */
import { expect, test } from 'vitest';
import { type FindingsInput, findingsOf } from './findings';
import { dailySeries, dayOfInstant } from './kpis';
import { previousPeriod } from './period';

// 1 to 21 December is 21 days, so the period before it is the 21 days that end on 30 November. The
// single day shows that the length counts both ends and that the step crosses into February.
test.for([
  ['2026-12-01', '2026-12-21', '2026-11-10', '2026-11-30'],
  ['2026-03-01', '2026-03-01', '2026-02-28', '2026-02-28'],
])('%s to %s compares with %s to %s', ([desde, hasta, ...previous]) => {
  // `Object.values` follows the order in which the properties were written, so `previousPeriod`
  // must build `desde` before `hasta`.
  expect(Object.values(previousPeriod({ desde: desde!, hasta: hasta! }))).toEqual(previous);
});

test("a series has every day of the gym, and is absent when a row lies outside them or can't be dated", () => {
  // Each instant is a row worth 0.1, so a day's sum tells how many rows fell on it.
  const seriesOf = (...instants: string[]) =>
    dailySeries(
      instants,
      (instant) => dayOfInstant(instant, 'America/Mexico_City'),
      () => 0.1,
      { desde: '2026-03-01', hasta: '2026-03-03' },
    );
  // Mexico City is six hours behind UTC, so this is 23:45 on 1 March there, though its text says
  // the 2nd.
  const lateOnFirst = '2026-03-02T05:45:00.000Z';
  // Adding 0.1 three times as floating point gives 0.30000000000000004; the exact 0.3 holds
  // because the sum is made in cents. The last instant is midnight on the 3rd at the gym, and the
  // 2nd keeps its 0.
  expect(seriesOf(lateOnFirst, lateOnFirst, lateOnFirst, '2026-03-03 06:00:00Z')).toEqual([0.3, 0, 0.1]);
  // The second instant is 23:45 on 28 February at the gym, one day too early, and that single row
  // voids the whole series.
  expect(seriesOf(lateOnFirst, '2026-03-01T05:45:00.000Z')).toBeUndefined();
  expect(seriesOf(lateOnFirst, '')).toBeUndefined();
});

/**
 * With the defaults all three sessions are reconciled, and 4 sales is one short of the count that
 * brings in the average.
 */
function titlesOf({ difference = 0, open = 0, closed = 0, pending = 0, partial = 0, balance = 0, sales = 4 }) {
  const input: FindingsInput = {
    sessions: { total: 3 + open + closed, open, closed, reconciled: 3 },
    cashDrawer: { totalDiscrepancy: difference },
    financials: { balance },
    salesStats: {
      totalSalesCount: sales,
      totalSalesAmount: sales * 10,
      avgTicket: 10,
      completed: { count: sales, total: sales * 10 },
      pending: { count: pending, total: 10 },
      partial: { count: partial, total: 10, paidAmount: 5 },
    },
  };
  return findingsOf(input).map(({ title }) => title);
}

// The lists are compared in order, so moving a check in `findingsOf` breaks the last case.
test.for([
  [{}, ['Todo en orden']],
  [{ sales: 5 }, ['Todo en orden', 'Ticket promedio']],
  [{ open: 1 }, ['Sesiones sin cerrar']],
  [{ difference: 0.5 }, ['Sobrante en caja']],
  [
    { difference: -1, pending: 1, partial: 1, balance: -1, closed: 2 },
    [
      'Faltante en caja',
      'Ventas pendientes de pago',
      'Ventas con pago parcial',
      'Balance negativo',
      'Sesiones pendientes de conciliar',
    ],
  ],
] as const)('findings of %o', ([period, titles]) => expect(titlesOf(period)).toEqual(titles));
