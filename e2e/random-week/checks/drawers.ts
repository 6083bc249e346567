/** The server's cut, the cashier's figures and the report of the period, against what lies in the drawers. */
import { expect } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { sumCents, toCents } from '@/common/money/cents';
import { loadCashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { loadCashSessionDaySummary } from '../../../src/features/sales/drawer/public/cash-day-summary';
import { type Gym, ZONE } from '../gym';

/**
 * Holds the report of the period, the summary of each session and the stored cut against the gym's
 * own books, which know what was really taken and returned.
 */
export async function expectDrawers({ store, branchId, sales, drawers, back }: Gym): Promise<void> {
  await back.sitDown();
  const today = todayInZone(ZONE);
  const span = { dateFrom: addDaysToDay(today, -60), dateTo: addDaysToDay(today, 1), branchId, timeZone: ZONE };
  const report = await loadCashSessionsRangeSummary(span);
  const taken = (method: PaymentMethod) =>
    sumCents(
      [...sales.values()].flatMap(({ payments }) =>
        // Reversed cash came in all the same, and left as a return.
        payments.map((one) => (one.method === method && (method === 'CASH' || !one.isReversed) ? one.cents : 0)),
      ),
    );
  // A reversed card payment drops out of the income, but a reversed cash payment stays in and must
  // show up among the returns below.
  for (const method of ['CASH', 'CARD', 'TRANSFER'] as const)
    expect(toCents(report.financials.byPaymentMethod[method].income)).toBe(taken(method));
  expect(toCents(report.cashDrawer.totalReturns)).toBe(sumCents([...drawers.values()].map(({ returned }) => returned)));
  // The equal count rules out extra sessions in the report, which the loop over the known drawers
  // would not notice.
  expect(report.sessionsList).toHaveLength(drawers.size);

  for (const [id, { status, cash, counted }] of drawers) {
    // Null as long as nobody has counted the drawer. With 9,500 counted and 10,000 expected, the
    // difference is -500, a shortage.
    const difference = counted === null ? null : counted - cash;
    const { cashDrawer } = await loadCashSessionDaySummary(id, ZONE);
    const { expectedCash, inflowsAfterSignature, outflowsAfterSignature, discrepancy } = report.sessionsList.find(
      (session) => session.id === id,
    )!.cashDrawer;
    // An adjusted discrepancy takes the place of the first one. The report keeps movements after
    // the signature apart, so they are added back: 10,000 expected, 500 in and 200 out must equal
    // 10,300 in the drawer.
    expect({
      ...store.get(
        `SELECT status, ROUND(COALESCE(adjusted_discrepancy, discrepancy) * 100) AS difference
         FROM cash_register_sessions WHERE id = ?`,
        id,
      ),
      summary: toCents(cashDrawer.expectedCash),
      report: toCents(expectedCash) + toCents(inflowsAfterSignature) - toCents(outflowsAfterSignature),
      discrepancy: discrepancy === null ? null : toCents(discrepancy),
    }).toEqual({
      status,
      difference,
      summary: cash,
      report: cash,
      discrepancy: difference,
    });
  }
}
