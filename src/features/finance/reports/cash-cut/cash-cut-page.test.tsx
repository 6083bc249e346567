/*
 * Runs the whole cash cut page in a browser against a test replica, with the clock fixed in the
 * middle of March 2026. Most tests load rows, act on the page as a user would and wait for texts
 * in its tiles, history or dialog. Those about reading order hold the replica's reads, look at
 * what has been asked for meanwhile, and then let the reads go on. The expected amounts follow
 * from the shared month of rows, so a change to those rows moves figures in several tests at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renewCashSessions } from '@/common/cash-session-queries';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { card, cut, march, monthRows, setClock, tile } from '../testing/report-rows';
import { CashCutPage } from './cash-cut-page';

/**
 * A plain string also matches part of a name; a regular expression anchors it where the start
 * matters.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name });
const history = card('Historial de Sesiones');

// Every preset counts back from today, so the expected dates hold only with this clock.
beforeEach(() => setClock(march(15)));

test('a cancelled cash sale stays as income and as a return; figures compare with as many days before', async () => {
  await renderScreen(<CashCutPage />, { rows: monthRows() });
  await expect.element(page.getByText('Histórico de cortes del 1 mar al 15 mar 2026 · Gimnasio Ánimo')).toBeVisible();
  // 1,250 against 500 in the period before: (1,250 − 500) / 500 = +150%. Both periods have fifteen
  // days.
  await expect.element(tile('Ingreso Bruto Total')).toHaveTextContent('+150.0% vs. 14 feb – 28 feb$1,250.00');
  await expect.element(tile('Egresos Totales')).toHaveTextContent(/^Egresos Totales\$250.00/);
  await expect.element(tile('Balance Neto')).toHaveTextContent('$965.00');
  // 746 taken in cash less 250 paid out leaves 496.
  await expect.element(tile('Efectivo')).toHaveTextContent('Bruto $746.00Egresos -$250.00Ingreso Neto $496.003 trans');
  await expect.element(tile('Transferencia')).toHaveTextContent('Sin movimientos');
});

// "7 días" is stored as fixed dates, 9 to 15 March. "Este mes" is stored as no dates at all, so it
// is worked out again from each new today.
test('"7 días" keeps its days after midnight, "Este mes" moves with today', async () => {
  const { rerender } = await renderScreen(<CashCutPage />);
  await button('7 días').click();
  vi.setSystemTime(march(16));
  await rerender(<CashCutPage />);
  await expect.element(page.getByText(/del 9 mar al 15 mar/)).toBeVisible();
  // On the 16th the preset would mean 10 to 16 March, which no longer equals the dates on screen.
  await expect.element(button('7 días')).toHaveAttribute('aria-pressed', 'false');
  expect(page.getByText(/Incluye hoy/).query()).toBeNull();
  await button('Este mes').click();
  vi.setSystemTime(march(17));
  await rerender(<CashCutPage />);
  await expect.element(page.getByText(/del 1 mar al 17 mar/)).toBeVisible();
});

test('the period before is read beside this one, and again when one of its payments comes late', async () => {
  const rows = monthRows();
  const replica = await openTestReplica(rows);
  const resume = replica.holdReads();
  const { cache } = await renderScreen(<CashCutPage />, { replica });
  // With the reads held, both summaries must be under way together. If the second waited for the
  // first, the count would stay at 1.
  await expect.poll(() => cache.isFetching({ queryKey: ['cashRegisterSessions', 'rangeSummary'] })).toBe(2);
  resume();
  await expect.element(tile('Ingreso Bruto Total')).toHaveTextContent('+150.0% vs. 14 feb – 28 feb$1,250.00');
  // A copy of the last payment with its own id, so it falls in the period before: 500 + 125 = 625,
  // and 1,250 is +100% of that.
  await replica.sync({ salePayments: [{ ...rows.salePayments.at(-1)!, id: 'late', amount: 125 }] });
  await expect.element(tile('Ingreso Bruto Total')).toHaveTextContent('+100.0% vs. 14 feb – 28 feb$1,250.00');
});

test('a period that is left while it loads is read no further', async () => {
  const replica = await openTestReplica(monthRows());
  const query = vi.spyOn(replica.adapter, 'query');
  // Counts the queries with a parameter that begins with this day, which tells the reads of one
  // period from those of another.
  const readsFrom = (firstDay: string) =>
    query.mock.calls.filter(([, params = []]) => params.some((value) => String(value).startsWith(firstDay))).length;
  const resume = replica.holdReads();
  await renderScreen(<CashCutPage />, { replica });
  // The first period must have begun to read before it is left, or the test would prove nothing.
  await expect.poll(() => readsFrom('2026-03-01')).toBeGreaterThan(0);
  await button('Año').click();
  resume();
  await expect.element(tile('Ingreso Bruto Total')).toHaveTextContent('$1,750.00');
  expect(readsFrom('2026-01-01')).toBeGreaterThan(5);
  // The full read of the year passes five such queries; fewer than three for March shows that its
  // read stopped early.
  expect(readsFrom('2026-03-01')).toBeLessThan(3);
});

test('another period returns to the first page and keeps the anomaly switch', async () => {
  // On the 15th, "7 días" covers the 9th to the 15th, so all six sessions lie in both periods.
  // With five to a page, the sixth stands alone on the second.
  const cashRegisterSessions = [9, 10, 11, 12, 13, 14].map((day) => cut(`s${day}`, day));
  await renderScreen(<CashCutPage />, { rows: { cashRegisterSessions } });
  await page.getByRole('switch', { name: 'Detectar anomalias' }).click();
  await button('7 días').click();
  await expect.element(page.getByText('Hay 6 sesiones cerradas que no han sido conciliadas.')).toBeVisible();
  await button('Página siguiente').click();
  await expect.element(history).toHaveTextContent('Mostrando 6–6 de 6 sesiones');
  // Still in the cache, so the card stays mounted.
  await button('Este mes').click();
  await expect.element(history).toHaveTextContent('Mostrando 1–5 de 6 sesiones');
});

// The drawer was signed with 1,026 counted against 996 expected, +30. A cash payment of 50 that
// came later raises what was due to 1,046, which leaves −20.
test('a cut shows what was signed, what came later, and its sales', async () => {
  const rows = monthRows();
  await renderScreen(<CashCutPage />, {
    rows: {
      ...rows,
      cashRegisterSessions: [
        { ...rows.cashRegisterSessions[0], actual_closing_balance: 1026, discrepancy: 30, adjusted_discrepancy: -20 },
      ],
      cashRegisterTransactions: [
        { session_id: 'tenth', transaction_type: 'SALE_PAYMENT', amount: 50, is_post_close_adjustment: true },
      ],
    },
  });
  await expect
    .element(history)
    .toHaveTextContent(/Martes, 10 mar8:00 a.\s?m. — 3:00 p.\s?m. • Laura Cerrado.*-\$20.00Firmado: \+\$30.00/);
  await button('Detalles de caja').dblClick();
  await expect.element(history).toHaveTextContent('$996.00Cobros llegados tras la firma: +$50.00');
  const dialog = page.getByRole('dialog', { name: 'Detalle del Corte' });
  expect(dialog.query()).toBeNull();

  await button(/^Martes, 10 mar/).click();
  await expect
    .element(dialog)
    .toHaveTextContent(/10 de marzo de 2026.*7h 0m.*−\$250.00.*Faltan \$20.00Firmado: \+\$30.00/);
  await expect.element(dialog).toHaveTextContent('Después del cierre llegó un cobro en efectivo de $50.00.');
  await expect.element(dialog.getByText('V-water')).toBeVisible();
  // `query()` does not wait, so this comes after the wait for "V-water", when the dialog's sales
  // are there.
  expect(dialog.getByText(/V-cancelled|V-february|Entradas de efectivo/).query()).toBeNull();
  await expect.element(dialog.getByRole('button', { name: 'Cerrar', exact: true })).toBeInViewport({ ratio: 1 });
  await userEvent.keyboard('{Escape}');
  // Closing with the keyboard must return the focus to the card that opened the dialog.
  await expect.element(button(/^Martes, 10 mar/)).toHaveFocus();
});

test.for([
  ['OPEN', 'Sin contarTurno abierto'],
  ['PAUSED', /Sin contar$/],
] as const)('a session that is %s has no count yet', async ([status, counted]) => {
  // A session without a count has null here, not 0, which would read as a drawer that was counted
  // and matched.
  const uncounted = {
    closed_at: null,
    expected_closing_balance: null,
    actual_closing_balance: null,
    discrepancy: null,
  };
  await renderScreen(<CashCutPage />, { rows: { cashRegisterSessions: [cut('s', 15, { status, ...uncounted })] } });
  await expect.element(history).toHaveTextContent(/Abierto.*Diferencia—/);
  await button(/^Domingo, 15 mar/).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/Sin cerrar.*2h 0m/);
  await expect.element(tile('Contado al cerrar')).toHaveTextContent(counted);
});

test('a failed read shows no figure, and leaves the period to be chosen', async () => {
  const { container } = await renderScreen(<CashCutPage />, { rows: monthRows(), unreadable: ['salePayments'] });
  await expect.element(page.getByRole('alert')).toHaveTextContent(/^ErrorNo se pudieron leer los cortes/);
  await expect.element(button('Hoy')).toBeEnabled();
  // One unreadable table is enough to hold back all amounts, also those that the other tables
  // could give.
  expect(container.textContent).not.toContain('$');
});

test('opening or closing a drawer does not wait for a report that is no longer on screen', async () => {
  const { rerender, cache, replica } = await renderScreen(<CashCutPage />, { rows: monthRows() });
  await expect.element(tile('Ingreso Bruto Total')).toHaveTextContent('+150.0%');
  await rerender(null);
  // Held after the page is gone, so that any read the renewal started would still be under way in
  // the next check.
  const resume = replica.holdReads();
  const renewed = renewCashSessions(cache);
  expect(cache.isFetching()).toBe(0);
  // Released before the wait, so that a failure above is not followed by a promise that cannot
  // settle.
  resume();
  await renewed;
});
