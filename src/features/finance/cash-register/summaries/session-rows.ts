/** One line for each cash session of a report. */
import { groupBy } from '@/common/group-by';
import { fromCents, type Pesos, sumMoney } from '@/common/money/cents';
import { sumsByMethod } from '@/common/money/payment-methods';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { currentStatusOf } from '@/features/sales/drawer/public/sale-state';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { SpanReads } from './range-reads';
import { cashDrawerFigures, type OtherMovements, type SessionDrawer } from './session-figures';
import { centsOf } from './sums';

/**
 * Amounts are in pesos and already rounded. `totalIncome` is what all payment methods brought in
 * minus `topupCost`, and `balance` is `totalIncome` minus `totalExpense`, so the cost must not be
 * subtracted again by whoever shows the row.
 */
export interface CashSessionRangeRow {
  id: string;
  openedAt: string;
  closedAt: string | null;
  status: string;
  userName: string;
  byPaymentMethod: Record<PaymentMethod, Pesos>;
  totalIncome: Pesos;
  totalExpense: Pesos;
  balance: Pesos;
  topupCost: Pesos;
  cashDrawer: SessionDrawer;
  salesStats: { totalSales: number; completedCount: number; pendingCount: number; partialCount: number };
  hasPendingSales: boolean;
}

/**
 * Groups the rows once and returns a lookup by session id, so the rows aren't searched again for
 * each session. A session without rows gets an empty list, which lets the sums below come out as 0
 * without a null check.
 */
function bySession<Row extends { sessionId: string }>(rows: readonly Row[]) {
  const groups = groupBy(rows, ({ sessionId }) => sessionId);
  return (id: string): readonly Row[] => groups.get(id) ?? [];
}

/**
 * Splits each session's movements by `isLate`: late ones go to the figures after the signature,
 * the others to the waiting ones. A sale payment counts only when it is late, as `OtherMovements`
 * has no field for waiting payments.
 */
function othersOf(movements: Awaited<ReturnType<SpanReads['otherMovements']>>) {
  const movementsOf = bySession(movements);
  return (id: string): OtherMovements => {
    // `Boolean()` lets a flag stored as 0 or 1 compare with `===`. A late CASH_OUT of 30 and a
    // late RETURN of 20 give `outflowsAfterSignature` 50, and leave `waitingOut` and
    // `waitingReturns` at 0.
    const moved = (isLate: boolean, ...types: string[]) =>
      centsOf(
        movementsOf(id).filter((row) => Boolean(row.isLate) === isLate && types.includes(row.type)),
        ({ total }) => total,
      );
    return {
      inflowsAfterSignature: moved(true, 'SALE_PAYMENT', 'CASH_IN'),
      outflowsAfterSignature: moved(true, 'CASH_OUT', 'RETURN'),
      waitingIn: moved(false, 'CASH_IN'),
      waitingOut: moved(false, 'CASH_OUT'),
      waitingReturns: moved(false, 'RETURN'),
    };
  };
}

/**
 * Both terms already hold the waiting movements, added in `cashDrawerFigures`. The rows and
 * `readSessionExpense` share this sum, which keeps their totals equal.
 */
const expenseOf = ({ returns, cashOut }: SessionDrawer) => sumMoney([returns, cashOut]);

/** What `totalExpense` of all the rows adds up to, without reading their sales. */
export async function readSessionExpense(read: SpanReads): Promise<Pesos> {
  const [sessions, movements] = await Promise.all([read.sessions(), read.otherMovements()]);
  const others = othersOf(movements);
  // The cash of the sales changes nothing in what left the drawer.
  return sumMoney(sessions.map((session) => expenseOf(cashDrawerFigures(session, 0, others(session.id)))));
}

export async function readSessionRows(read: SpanReads): Promise<CashSessionRangeRow[]> {
  const [sessions, payments, sales, costs, movements] = await Promise.all([
    read.sessions(),
    read.sessionPayments(),
    read.sessionSales(),
    read.sessionTopupCost(),
    read.otherMovements(),
  ]);
  const [paymentsOf, salesOf, others] = [bySession(payments), bySession(sales), othersOf(movements)];
  // Keyed by session id, in pesos. A session without a cost row is missing here and falls back to
  // 0 below.
  const costById = new Map(costs.map(({ grupo, cost }) => [grupo, fromCents(cost)]));

  return sessions.map((session) => {
    const { id, openedAt, closedAt, status, userName } = session;
    const paid = paymentsOf(id);
    const byPaymentMethod = sumsByMethod(
      paid.map(({ method }) => method),
      (method) =>
        centsOf(
          paid.filter((row) => row.method === method),
          ({ total }) => total,
        ),
    );
    // Only the CASH share goes to the drawer, since card and transfer payments put no money in it.
    // It matters to the expected cash of an unsigned session; a signed one keeps the expected cash
    // it was signed with.
    const cashDrawer = cashDrawerFigures(session, byPaymentMethod.CASH, others(id));
    const topupCost = costById.get(id) ?? 0;
    // With 500 in cash, 300 by card and a top-up cost of 100, the income is 700. If returns of 50
    // and cash out of 20 follow, the expense is 70 and the balance 630.
    const totalIncome = subtractMoney(sumMoney(Object.values(byPaymentMethod)), topupCost);
    const totalExpense = expenseOf(cashDrawer);
    const sales = salesOf(id);
    // Each row stands for a group of sales, so the counts are added up; the number of rows would
    // be too low.
    const countOf = (some: typeof sales) => some.reduce((sum, { count }) => sum + count, 0);
    const completedCount = countOf(
      sales.filter((one) => one.paymentStatus === 'paid' && currentStatusOf(one) === 'COMPLETED'),
    );
    // Of those that were sold on credit, the others count as pending even if a part was paid.
    const partialCount = countOf(sales.filter((one) => one.status === 'COMPLETED' && one.paymentStatus === 'partial'));
    // Partly paid sales are among the pending ones, and are taken out so that no sale is counted
    // in both. With 5 pending, 2 of them partly paid, this gives 3 and 2. It relies on
    // `currentStatusOf` giving PENDING for every sale counted in `partialCount`.
    const pendingCount = countOf(sales.filter((one) => currentStatusOf(one) === 'PENDING')) - partialCount;
    return {
      id,
      openedAt,
      closedAt,
      status,
      userName,
      byPaymentMethod,
      totalIncome,
      totalExpense,
      balance: subtractMoney(totalIncome, totalExpense),
      topupCost,
      cashDrawer,
      salesStats: { totalSales: countOf(sales), completedCount, pendingCount, partialCount },
      hasPendingSales: pendingCount + partialCount > 0,
    };
  });
}
