/** One month of a small gym for the tests of the reports, and a clock that stands in it. */
import { onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { TestRow, TestRows } from '@/common/testing/test-rows';

/** An instant of March 2026 by the gym's clock; 0 is the last day of February. */
export const march = (day: number, hour = 10): string => new Date(Date.UTC(2026, 2, day, hour + 6)).toISOString();

/**
 * Call it inside a running test, since onTestFinished needs one to attach the clean-up to. Only
 * Date is replaced: setTimeout and the like keep running, so the waits of the browser tests still
 * end.
 */
export function setClock(instant: string): void {
  vi.useFakeTimers({ now: new Date(instant), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
}

/**
 * A closed session that balances, open from 8 to 15 on the given day. The changes are spread last
 * and win over the defaults, but nothing is recalculated: a test that changes one balance must
 * also set the others and the discrepancy that follow from it.
 */
export const cut = (
  id: string,
  day: number,
  changes: TestRow<'cashRegisterSessions'> = {},
): TestRow<'cashRegisterSessions'> => ({
  id,
  user_id: 'laura',
  status: 'CLOSED',
  opening_balance: 500,
  opened_at: march(day, 8),
  closed_at: march(day, 15),
  expected_closing_balance: 500,
  actual_closing_balance: 500,
  discrepancy: 0,
  ...changes,
});

/**
 * The date is fixed and does not follow setClock, so a test about another day or month must pass
 * its own date.
 */
export const spent = (amount: number, changes: TestRow<'expenses'> = {}): TestRow<'expenses'> => ({
  amount,
  date: '2026-03-05',
  status: 'PAID',
  category: 'SERVICES',
  payment_method: 'TRANSFER',
  ...changes,
});

/**
 * The kept $1,000.00 is 600.40 + 396.00 + (100.00 - 96.40): a top-up counts for what is left after
 * its cost. The cancelled sale and the one of day 0 stay out of the sum, and are there to show up
 * in a total that wrongly takes them in. Change an amount and the sum in the comment of monthRows
 * changes too.
 */
const SOLD = [
  { id: 'plan', day: 10, total: 600.4, method: 'CARD', type: 'MEMBERSHIP', commission: 35 },
  { id: 'water', day: 10, total: 396, method: 'CASH', type: 'PRODUCT' },
  { id: 'topup', day: 10, total: 100, method: 'CASH', type: 'TOPUP', cost: 96.4 },
  { id: 'cancelled', day: 10, total: 250, method: 'CASH', type: 'PRODUCT', isCancelled: true },
  { id: 'february', day: 0, total: 500, method: 'CASH', type: 'PRODUCT' },
] as const;

/** In March the gym keeps $1,000.00 before $35.00 of commission. A cash sale of $250.00 was cancelled and returned. */
export function monthRows(): Required<
  Pick<TestRows, 'users' | 'cashRegisterSessions' | 'sales' | 'saleDetails' | 'salePayments'>
> {
  // In the literal types of SOLD some rows lack commission, cost or isCancelled, and destructuring
  // them would not compile. The wider type makes the three optional on all rows.
  const sold: readonly ((typeof SOLD)[number] & { commission?: number; cost?: number; isCancelled?: boolean })[] = SOLD;
  // Must return the id given to cut below, or the sales lose their session. The sale of February
  // has none.
  const sessionOf = (day: number) => (day === 10 ? 'tenth' : null);
  // The session expects 500 + 396 + 100 = 996 in cash: the card payment never enters the drawer,
  // and the cancelled 250 came in and went out again as total_returns. The commission is taken
  // from the payment alone, so the plan has 600.40 as amount and 565.40 as net_amount.
  return {
    users: [{ id: 'laura', name: 'Laura' }],
    cashRegisterSessions: [
      cut('tenth', 10, { total_returns: 250, expected_closing_balance: 996, actual_closing_balance: 996 }),
    ],
    sales: sold.map(({ id, day, total, isCancelled }) => ({
      id,
      folio: `V-${id}`,
      total,
      session_id: sessionOf(day),
      created_at: march(day),
      ...(isCancelled ? { status: 'CANCELLED' } : { status: 'COMPLETED', payment_status: 'paid', paid_amount: total }),
    })),
    saleDetails: sold.map(({ id, type, total, cost }) => ({
      sale_id: id,
      item_type: type,
      item_reference_id: type === 'TOPUP' ? null : id,
      description: id,
      quantity: 1,
      total,
      cost_amount: cost,
    })),
    salePayments: sold.map(({ id, day, total, method, commission = 0, isCancelled }) => ({
      sale_id: id,
      session_id: sessionOf(day),
      payment_method: method,
      amount: total,
      commission_amount: commission,
      net_amount: total - commission,
      payment_date_time: march(day),
      ...(isCancelled && { deleted_at: march(day, 11), is_reversal: true }),
    })),
  };
}

/**
 * Exact, because a name would otherwise also match longer names that contain it. It returns a
 * locator, which looks the element up when it is used, so it can be made before the element is on
 * the screen.
 */
export const tile = (name: string) => page.getByRole('group', { name, exact: true });

export const card = (name: string) => page.getByRole('region', { name, exact: true });
