/** What of a cut leaves the desk: the ticket that the cashier signs, and the report that is mailed to the branch. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { formatDayTime, formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { expenseCategoryLabel } from '@/features/finance/expenses/public/expense-labels';
import type { CashDaySummary, CashSummary } from '@/features/sales/drawer/public/cash-day-summary';
import { wageConceptName } from '@/features/sales/drawer/public/drawer-wages';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { CashCutTicketData } from '@main/bridge/types/printer.types';

/**
 * What was signed, in one piece. The ticket and the report are both built from it, so they tell
 * the same amounts.
 */
export interface CashCut {
  /** As it stood when the drawer was counted. */
  figures: CashDaySummary;
  counted: Pesos;
  /** Counted minus expected. */
  difference: Pesos;
  /**
   * Null when there was nothing to tell; the report then leaves the key out, while the ticket
   * carries the null.
   */
  notes: string | null;
  closedBy: string;
  /** The gym's. */
  zone: string;
}

/** Phone top-ups show only where some were sold. */
const withoutEmptyTopupCost = ({ topupCost, ...summary }: CashSummary) => ({
  ...summary,
  ...(topupCost > 0 && { topupCost }),
});

const amountsOf = (outlays: readonly { amount: Pesos }[]) => sumMoney(outlays.map(({ amount }) => amount));

/**
 * Lists what left the drawer so that the parts add up to `summary.cashExpense`. With 460 out and
 * 90 of expenses, 300 of wages, 50 of returns and 15 of withdrawals, a line of 5 closes the gap.
 * Groups without lines are left out together with their totals.
 */
export function buildCashCutTicketData({ figures, counted, ...cut }: CashCut): CashCutTicketData {
  const { session, summary, cashDrawer, salesStats, drawerExpenses, totalDrawerExpenses, drawerPayroll } = figures;
  // The moment the ticket is built, read once so that the ISO text and its label agree.
  const closedAt = new Date();
  // Returns come as a total only, so they make a single line; the withdrawals keep their own.
  const named = [
    ...(cashDrawer.totalReturns > 0 ? [{ concept: 'Devoluciones', amount: cashDrawer.totalReturns }] : []),
    ...figures.drawerCashOuts.map(({ concept, amount }) => ({ concept, amount })),
  ];
  // Expenses that changed after the money left make the parts and the whole differ.
  const rest = subtractMoney(
    summary.cashExpense,
    sumMoney([totalDrawerExpenses, cashDrawer.totalPayrollOut, amountsOf(named)]),
  );
  // Any remainder but zero gets a line, also a negative one when the parts exceed the whole, so
  // the total still matches.
  const otherCashOuts = rest === 0 ? named : [...named, { concept: 'Otros egresos', amount: rest }];
  // The date is the day of opening in the gym's zone, so a session that runs past midnight keeps
  // it. Today stands in when the timestamp can't be read.
  return {
    date: formatInZone(leerMarcaDeTiempo(session.openedAt) ?? Date.now(), { dateStyle: 'long' }, cut.zone),
    closedAt: closedAt.toISOString(),
    closedAtLabel: formatDayTime(closedAt, cut.zone),
    summary: withoutEmptyTopupCost(summary),
    salesStats: {
      completedCount: salesStats.completed.count,
      completedTotal: salesStats.completed.total,
      partialCount: salesStats.partial.count,
      pendingCount: salesStats.pending.count,
    },
    cashDrawer: {
      initialAmount: cashDrawer.initialAmount,
      expectedCash: cashDrawer.expectedCash,
      countedCash: counted,
      difference: cut.difference,
    },
    pettyCashExpenses: drawerExpenses.map((expense) => ({
      concept: expense.concept,
      category: expenseCategoryLabel(expense) || null,
      amount: expense.amount,
    })),
    totalPettyCash: totalDrawerExpenses,
    ...(drawerPayroll.length > 0 && {
      payrollPayouts: drawerPayroll.map((line) => ({ employeeName: wageConceptName(line), amount: line.amount })),
      totalPayroll: cashDrawer.totalPayrollOut,
    }),
    ...(otherCashOuts.length > 0 && { otherCashOuts, totalOtherCashOuts: amountsOf(otherCashOuts) }),
    closedBy: cut.closedBy,
    notes: cut.notes,
  };
}

/**
 * Dates the cut by its opening, as the ticket does, but as a plain calendar day.
 */
export function buildCashCutReport(cut: CashCut, branchId: string, logoR2Key: string | null) {
  const { session, summary, cashDrawer, salesStats, totalDrawerExpenses } = cut.figures;
  // Takes one field out and lets the rest through, so a field added to `cashDrawer` is sent to the
  // server too.
  const { totalPayrollOut: _, ...drawer } = cashDrawer;
  return {
    branchId,
    date: dayStringInZone(leerMarcaDeTiempo(session.openedAt) ?? Date.now(), cut.zone),
    generatedBy: cut.closedBy,
    logoR2Key,
    cashCut: {
      summary: withoutEmptyTopupCost(summary),
      cashDrawer: drawer,
      salesStats,
      actualCash: cut.counted,
      difference: cut.difference,
      totalPettyCash: totalDrawerExpenses,
      ...(cut.notes && { notes: cut.notes }),
    },
  };
}

/**
 * Taken from the builder, so the request can't drift from what is built.
 */
export type CashCutReportRequest = ReturnType<typeof buildCashCutReport>;

interface CashCutReportOutcome {
  /** Whom it reached. */
  sent: number;
  failed: number;
  messageId: string | null;
}

const reports = createApiClient('/reports');

export const cashCutReportService = {
  // Resolves to an envelope that the caller has to check: `mailReport` reads `success` and the
  // error code.
  send: (report: CashCutReportRequest): Promise<ResultEnvelope<CashCutReportOutcome, null>> =>
    restCall(reports, 'post', '/cash-cut/send', report, 'Failed to send cash-cut report email'),
};
