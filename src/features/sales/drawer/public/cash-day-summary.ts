/**
 * What a cash session took in and paid out, and what its drawer should hold. Computed on this computer from the rows
 * themselves, so that it also counts what the server hasn't seen yet.
 */
import { type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { parseDateTime } from '@/common/days/date-texts';
import { diaEntre } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { SCHEDULED_DUE_BY_CLAUSE } from '@/common/rules/expenses/expense-clauses';
import { expectedCash, subtractMoney } from '@/common/rules/sales/drawer-cash';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { EXPENSE_COUNTED_CLAUSE } from './cash-clauses';
import { CASH_SESSION_SELECT_SQL, type CashRegisterSession, cashSessionOf } from './cash-sessions';
import { type DrawerPayrollLine, mapDrawerPayrollRow, SESSION_WAGE_OUTS_SQL, sumWagePayouts } from './drawer-wages';
import { readSessionMoney, type SalesCount, type SalesStats } from './session-money';

export interface CashSummary {
  /** Without what phone top-ups cost the gym. */
  totalIncome: Pesos;
  totalExpense: Pesos;
  balance: Pesos;
  topupCost: Pesos;
  cashIncome: Pesos;
  cardIncome: Pesos;
  transferIncome: Pesos;
  cashExpense: Pesos;
  cardExpense: Pesos;
  transferExpense: Pesos;
}

interface CashDrawerFigures {
  initialAmount: Pesos;
  expectedCash: Pesos;
  /** Money put in besides sales. */
  totalCashIn: Pesos;
  /** Whatever it paid, wages included. */
  totalCashOut: Pesos;
  totalReturns: Pesos;
  /** The part of the cash out that paid wages. */
  totalPayrollOut: Pesos;
}

interface ExpenseLine {
  id: string;
  concept: string;
  amount: Pesos;
}

export interface CashDaySummary {
  sessionId: string;
  session: CashRegisterSession;
  summary: CashSummary;
  cashDrawer: CashDrawerFigures;
  /** Of kinds that only a newer server knows: in or out can't be told, so the expected cash is without them. */
  otherMovements: { type: string; total: Pesos }[];
  salesStats: SalesStats;
  paymentsByMethod: Record<PaymentMethod, SalesCount>;
  /** Paid from the drawer, the latest first. */
  drawerExpenses: (ExpenseLine & { category: string | null; pettyCashCategory: string | null })[];
  totalDrawerExpenses: Pesos;
  /** The latest first. */
  drawerPayroll: DrawerPayrollLine[];
  /** Cash taken out for neither a wage nor an expense, the earliest first. */
  drawerCashOuts: ExpenseLine[];
  /** Of the branch, dated on the session's days. */
  recordedExpensesToday: ExpenseLine[];
  totalRecordedToday: Pesos;
  /** Of the branch, due by the session's last day and not paid. */
  scheduledExpenses: (ExpenseLine & { dueDate: DayString })[];
}

const DRAWER_EXPENSES_SQL = `
  SELECT id, concept, amount, category, petty_cash_category FROM "EXPENSES"
  WHERE session_id = ? AND transaction_id IS NOT NULL AND ${EXPENSE_COUNTED_CLAUSE} AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at', 'DESC')}`;

const OTHER_CASH_OUTS_SQL = `
  SELECT t.id, t.amount, t.reason FROM cash_register_transactions t
  WHERE t.session_id = ? AND +t.transaction_type = 'CASH_OUT' AND +t.deleted_at IS NULL
    AND COALESCE(t.related_payroll_payout_id, '') = '' AND NOT EXISTS (
      SELECT 1 FROM "EXPENSES" x WHERE x.transaction_id = t.id AND x.session_id = t.session_id
        AND x.${EXPENSE_COUNTED_CLAUSE} AND x.deleted_at IS NULL)
  ORDER BY ${expresionDeInstante('t.date_time')}`;

const lineOf = (row: SqlRow): ExpenseLine => ({
  id: String(row.id),
  concept: String(row.concept),
  amount: Number(row.amount ?? 0),
});

const totalOf = (lines: readonly ExpenseLine[]) => sumMoney(lines.map(({ amount }) => amount));

/** Expenses of the branch around the session, whoever paid them and from where. */
async function readBranchExpenses({ branchId, openedAt, closedAt }: CashRegisterSession, zone: string) {
  const dayOf = (instant: string | null) => dayStringInZone(parseDateTime(instant) ?? new Date(), zone);
  const onItsDays = diaEntre('date', dayOf(openedAt), dayOf(closedAt));
  const [recorded, scheduled] = await Promise.all([
    readRows(
      `SELECT id, concept, amount FROM "EXPENSES" WHERE branch_id = ? AND ${onItsDays.clause}
        AND ${EXPENSE_COUNTED_CLAUSE} AND deleted_at IS NULL ORDER BY ${expresionDeInstante('date', 'DESC')}`,
      [branchId, ...onItsDays.params],
    ),
    readRows(
      `SELECT id, concept, amount, due_date FROM "EXPENSES" WHERE branch_id = ? AND ${SCHEDULED_DUE_BY_CLAUSE}
        AND deleted_at IS NULL ORDER BY due_date`,
      [branchId, dayOf(closedAt)],
    ),
  ]);
  const recordedExpensesToday = recorded.map(lineOf);
  return {
    recordedExpensesToday,
    totalRecordedToday: totalOf(recordedExpensesToday),
    scheduledExpenses: scheduled.map((row) => ({ ...lineOf(row), dueDate: String(row.due_date) })),
  };
}

/** Fails where the session isn't on this computer, and where any part of it can't be read. */
export async function loadCashSessionDaySummary(sessionId: string, zone: string): Promise<CashDaySummary> {
  const [[sessionRow], money, expenseRows, wageRows, cashOutRows] = await Promise.all([
    readRows(`${CASH_SESSION_SELECT_SQL} WHERE s.id = ? AND s.deleted_at IS NULL LIMIT 1`, [sessionId]),
    readSessionMoney(sessionId),
    readRows(DRAWER_EXPENSES_SQL, [sessionId]),
    readRows(SESSION_WAGE_OUTS_SQL, [sessionId]),
    readRows(OTHER_CASH_OUTS_SQL, [sessionId]),
  ]);
  if (!sessionRow) throw new Error(`Session with ID '${sessionId}' not found`);
  const session = cashSessionOf(sessionRow);
  const { openingBalance } = session;
  const { paymentsByMethod, salesStats, topupCost, totalCashIn, totalCashOut, totalReturns } = money;
  const { CASH, CARD, TRANSFER } = paymentsByMethod;
  const totalIncome = subtractMoney(sumMoney(Object.values(paymentsByMethod).map(({ total }) => total)), topupCost);
  const totalExpense = sumMoney([totalCashOut, totalReturns]);
  const drawerExpenses = expenseRows.map((row) => ({
    ...lineOf(row),
    category: row.category as string | null,
    pettyCashCategory: row.petty_cash_category as string | null,
  }));
  const drawerPayroll = wageRows.map(mapDrawerPayrollRow);

  return {
    sessionId,
    session,
    summary: {
      totalIncome,
      totalExpense,
      balance: subtractMoney(totalIncome, totalExpense),
      topupCost,
      cashIncome: CASH.total,
      cardIncome: CARD.total,
      transferIncome: TRANSFER.total,
      cashExpense: totalExpense,
      cardExpense: 0,
      transferExpense: 0,
    },
    cashDrawer: {
      initialAmount: openingBalance,
      expectedCash: expectedCash({ openingBalance, totalSales: CASH.total, totalCashIn, totalReturns, totalCashOut }),
      totalCashIn,
      totalCashOut,
      totalReturns,
      totalPayrollOut: sumWagePayouts(drawerPayroll),
    },
    otherMovements: money.otherMovements,
    salesStats,
    paymentsByMethod,
    drawerExpenses,
    totalDrawerExpenses: totalOf(drawerExpenses),
    drawerPayroll,
    drawerCashOuts: cashOutRows.map((row) => ({
      id: String(row.id),
      concept: (row.reason as string | null)?.trim() || 'Salida de efectivo',
      amount: Math.abs(Number(row.amount ?? 0)),
    })),
    ...(await readBranchExpenses(session, zone)),
  };
}
