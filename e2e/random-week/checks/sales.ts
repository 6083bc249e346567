/** What the backend's books say of each sale and membership, and what they should. */
import { expect } from 'vitest';
import { addDaysToDay, daysBetween } from '@/common/days/calendar-days';
import { sumCents, toCents } from '@/common/money/cents';
import type { Gym } from '../gym';
import { byId } from './by-id';

/**
 * Compares the books with the test's own record in both directions: a sale that is missing, or
 * booked without having happened, fails as much as a wrong amount.
 */
export function expectSales({ store, sales }: Gym): void {
  const booked = store.all<
    Record<'id' | 'status', string> & Record<'total' | 'paid_amount' | 'remaining_amount', number>
  >('SELECT id, status, total, paid_amount, remaining_amount FROM sales');
  const lines = `SELECT sale_id AS id, ROUND(SUM(d.total) * 100) AS total, ROUND(SUM(d.tax_amount) * 100) AS tax,
    ROUND(s.vat * 100) AS vat, ROUND((s.subtotal_taxed + s.subtotal_exempt + s.vat) * 100) AS parts
    FROM sale_details d JOIN sales s ON s.id = d.sale_id GROUP BY sale_id`;
  // The tax of the lines must add up to the sale's VAT, and the subtotals plus VAT to the lines:
  // 100 taxed, 50 exempt and 16 VAT need lines of 166.
  for (const { total, tax, vat, parts } of store.all(lines)) expect([tax, parts]).toEqual([vat, total]);
  const totals = new Map(store.all(lines).map(({ id, total }) => [id, total]));
  expect(
    byId(booked).map(({ id, status, ...sale }) => ({
      id,
      isCancelled: status === 'CANCELLED',
      total: toCents(sale.total),
      lines: totals.get(id),
      paid: toCents(sale.paid_amount),
      owed: toCents(sale.remaining_amount),
    })),
  ).toEqual(
    byId([...sales].map(([id, sale]) => ({ id, ...sale }))).map(({ id, total, payments, isCancelled }) => {
      const paid = sumCents(payments.map(({ cents, isReversed }) => (isReversed ? 0 : cents)));
      // Of a total of 100.00 with payments of 60.00 and a reversed 40.00, 60.00 is paid and 40.00
      // owed. Nobody owes less than nothing, and a cancelled sale leaves no debt.
      return { id, isCancelled, total, lines: total, paid, owed: isCancelled ? 0 : Math.max(0, total - paid) };
    }),
  );
  // Two sales with the same folio, or one without any, would make this count smaller than the
  // number of sales.
  expect(store.get('SELECT COUNT(DISTINCT folio) AS folios FROM sales')).toEqual({ folios: sales.size });
  const { counted, used } = store.get<Record<'counted' | 'used', number>>(
    `SELECT current_usage_count AS counted,
       (SELECT COUNT(*) FROM sales s WHERE s.discount_id = d.id AND s.status <> 'CANCELLED') AS used FROM discounts d`,
  )!;
  // A cancelled sale has to give back its use of the coupon.
  expect(counted).toBe(used);
}

/** Each membership sold counts once, after the one before it. */
export function expectMemberships({ store, sales, buyers }: Gym): void {
  for (const buyer of buyers) {
    const bought = [...sales.values()].filter((sale) => sale.buyer === buyer && sale.periods.length > 0);
    const periods = store.all<Record<'start_date' | 'expiration_date', string>>(
      `SELECT start_date, expiration_date FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND status <> 'CANCELLED'
       ORDER BY start_date`,
      buyer,
    );
    const standing = bought.filter(({ isCancelled }) => !isCancelled).flatMap((sale) => sale.periods);
    expect(periods).toHaveLength(standing.length);
    // The first period is compared with an empty string, which sorts before any date. For the
    // others a shared day is already too much, as the start must be later than the previous end.
    for (const [at, { start_date }] of periods.entries())
      expect(start_date > (periods[at - 1]?.expiration_date ?? '')).toBe(true);
    // A cancellation moves the periods after it.
    if (bought.some(({ isCancelled }) => isCancelled)) continue;
    const given = store.all<{ days: number }>(
      'SELECT days FROM membership_adjustments WHERE user_id = ? AND reverted_at IS NULL',
      buyer,
    );
    const sumOf = (days: readonly number[]) => days.reduce((sum, one) => sum + one, 0);
    // Only the sums are compared, so days that were given may lie in any period. Thirty days from
    // 1 May end on 31 May, which counts as 30.
    expect(sumOf(periods.map(({ start_date, expiration_date }) => daysBetween(start_date, expiration_date)))).toBe(
      sumOf([...standing, ...given].map(({ days }) => days)),
    );
    // Days given to the member shift the end, so the exact date is foretold just for those who got
    // none.
    if (standing.length === 0 || given.length > 0) continue;
    let end = '';
    // Thirty days bought on 1 May end on 31 May. Seven more bought on 10 May, or even on 31 May,
    // begin on 1 June and end on 8 June. Bought on 3 June, after a gap, they begin that same day.
    for (const { days, boughtOn } of standing)
      end = addDaysToDay(end >= boughtOn ? addDaysToDay(end, 1) : boughtOn, days);
    expect(periods.at(-1)!.expiration_date).toBe(end);
  }
}
