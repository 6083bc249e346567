/** The drawer of one session in a report: as its cut was signed, or as reckoned while it isn't. */
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { cashDifference, expectedCash } from '@/features/sales/drawer/public/drawer-cash';
import type { CashRegisterSession } from '@main/powersync/tables/row-types';

export interface SessionDrawer {
  openingBalance: Pesos;
  expectedCash: Pesos;
  /** Null until it was counted. */
  actualCash: Pesos | null;
  /** Counted minus expected. */
  discrepancy: Pesos | null;
  /** What was signed, where movements that came later corrected it. */
  signedDiscrepancy: Pesos | null;
  cashIn: Pesos;
  cashOut: Pesos;
  returns: Pesos;
  inflowsAfterSignature: Pesos;
  outflowsAfterSignature: Pesos;
}

/** Movements that the session's totals don't hold: those after its signature, and those the server hasn't seen. */
export interface OtherMovements {
  inflowsAfterSignature: Pesos;
  outflowsAfterSignature: Pesos;
  waitingIn: Pesos;
  waitingOut: Pesos;
  waitingReturns: Pesos;
}

export const isClosedStatus = (status: string): boolean => status === 'CLOSED' || status === 'RECONCILED';

const isSignedSession = (session: CashRegisterSession) =>
  session.closedAt !== null &&
  session.expectedClosingBalance !== null &&
  session.discrepancy !== null &&
  session.status !== 'OPEN';

export function cashDrawerFigures(
  session: CashRegisterSession,
  cashSales: Pesos,
  others: OtherMovements,
): SessionDrawer {
  const isSigned = isSignedSession(session);
  const withWaiting = (total: Pesos, waiting: Pesos) => sumMoney([total, isSigned ? 0 : waiting]);
  const common = {
    openingBalance: roundMoney(session.openingBalance),
    actualCash: session.actualClosingBalance === null ? null : roundMoney(session.actualClosingBalance),
    cashIn: withWaiting(session.totalCashIn, others.waitingIn),
    cashOut: withWaiting(session.totalCashOut, others.waitingOut),
    returns: withWaiting(session.totalReturns, others.waitingReturns),
  };
  if (!isSigned) {
    const drawer = {
      openingBalance: common.openingBalance,
      totalSales: cashSales,
      totalCashIn: common.cashIn,
      totalCashOut: common.cashOut,
      totalReturns: common.returns,
    };
    return {
      ...common,
      expectedCash: expectedCash(drawer),
      discrepancy: cashDifference(common.actualCash, drawer),
      signedDiscrepancy: null,
      inflowsAfterSignature: 0,
      outflowsAfterSignature: 0,
    };
  }
  const signed = roundMoney(session.discrepancy!);
  const discrepancy = roundMoney(session.adjustedDiscrepancy ?? signed);
  return {
    ...common,
    expectedCash: roundMoney(session.expectedClosingBalance!),
    discrepancy,
    signedDiscrepancy: signed === discrepancy ? null : signed,
    inflowsAfterSignature: others.inflowsAfterSignature,
    outflowsAfterSignature: others.outflowsAfterSignature,
  };
}
