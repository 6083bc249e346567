/** The movements of a cash session, and what its drawer should hold. */
import { compareInstants } from '@/common/days/timestamps';
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { expectedCash } from '@/common/rules/sales/drawer-cash';
import { cashRegisterSessions, cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { reportDegradation } from '../core/drops';
import type { RowInput, RowOf } from '../core/rows';

export type CashSession = RowOf<typeof cashRegisterSessions>;

/** The caller's own session, if it is open. */
export const openDrawerOf = ({ store, session }: Bookkeeper): CashSession | undefined =>
  store.get<CashSession>(
    `SELECT * FROM cash_register_sessions
     WHERE user_id = ? AND gym_id = ? AND status = 'OPEN' AND deleted_at IS NULL ORDER BY opened_at DESC`,
    session.userId,
    session.gymId,
  );

/** The session with that id, if it is open. */
export function openDrawer({ store }: Bookkeeper, id: string | null): CashSession | undefined {
  const drawer = id === null ? undefined : store.find(cashRegisterSessions, id);
  return drawer?.status === 'OPEN' && drawer.deleted_at === null ? drawer : undefined;
}

/** Writes a movement. One that arrives after the cut was signed is reported, unless it was meant for a signed cut. */
export function addCashMovement(
  keeper: Bookkeeper,
  movement: RowInput<typeof cashRegisterTransactions> & { session_id: string; amount: number },
  mayBeSigned = false,
): string {
  const { store, session } = keeper;
  const drawer = store.find(cashRegisterSessions, movement.session_id)!;
  const isLate = drawer.closed_at !== null;
  const id = store.insert(cashRegisterTransactions, {
    ...movement,
    gym_id: session.gymId,
    user_id: drawer.user_id,
    is_post_close_adjustment: isLate,
  });
  recountDrawer(keeper, drawer.id);
  if (isLate && !mayBeSigned) {
    const where = `Turno ${drawer.id}, cerrado ${drawer.closed_at}`;
    reportDegradation(keeper, 'CASH_SESSION_NOT_OPEN', cashRegisterTransactions.name, id, where);
  }
  return id;
}

/**
 * Call it after any change of the movements. A signed cut keeps what was expected and its difference; the adjusted one
 * also knows what had moved before the count and was reported later.
 */
export function recountDrawer(keeper: Bookkeeper, id: string): void {
  const drawer = keeper.store.find(cashRegisterSessions, id)!;
  const { expected_closing_balance: expected, ...totals } = countDrawer(keeper, drawer);
  const adjusted = roundMoney((drawer.actual_closing_balance ?? 0) - expected);
  keeper.store.update(cashRegisterSessions, id, {
    ...totals,
    ...(drawer.closed_at && { adjusted_discrepancy: adjusted }),
  });
}

type Movement = Pick<
  RowOf<typeof cashRegisterTransactions>,
  'transaction_type' | 'date_time' | 'is_post_close_adjustment'
> & { amount: number };

function totalsOf(movements: readonly Movement[]) {
  const sumOf = (type: string) =>
    sumMoney(movements.filter((movement) => movement.transaction_type === type).map(({ amount }) => Math.abs(amount)));
  return {
    total_sales: sumOf('SALE_PAYMENT'),
    total_returns: sumOf('RETURN'),
    total_cash_in: sumOf('CASH_IN'),
    total_cash_out: sumOf('CASH_OUT'),
    transaction_count: movements.length,
  };
}

/** All that moved, and what the drawer should hold. For a signed cut that is what it should have held when counted. */
export function countDrawer({ store }: Bookkeeper, { id, opening_balance, closed_at }: CashSession) {
  const movements = store.all<Movement>(
    `SELECT transaction_type, amount, date_time, is_post_close_adjustment FROM cash_register_transactions
     WHERE session_id = ? AND deleted_at IS NULL`,
    id,
  );
  const counted = totalsOf(
    movements.filter(
      // What had arrived by the close was in the drawer, even if a fast clock gave it a later time.
      ({ date_time, is_post_close_adjustment: isLate }) =>
        closed_at === null || !isLate || compareInstants(date_time, closed_at) < 0,
    ),
  );
  const expected = expectedCash({
    openingBalance: opening_balance,
    totalSales: counted.total_sales,
    totalCashIn: counted.total_cash_in,
    totalReturns: counted.total_returns,
    totalCashOut: counted.total_cash_out,
  });
  return { ...totalsOf(movements), expected_closing_balance: expected };
}

/** The session's columns at its close. */
export function cutOf(keeper: Bookkeeper, drawer: CashSession, counted: Pesos) {
  const totals = countDrawer(keeper, drawer);
  return {
    ...totals,
    actual_closing_balance: counted,
    discrepancy: roundMoney(counted - totals.expected_closing_balance),
    closed_at: keeper.clock.iso(),
  };
}
