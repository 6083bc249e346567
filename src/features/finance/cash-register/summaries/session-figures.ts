/** The drawer of one session in a report: as its cut was signed, or as reckoned while it isn't. */
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { cashDifference, expectedCash } from '@/common/rules/sales/drawer-cash';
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

/** What reached the server after the signature, and what it hasn't seen yet. The session's totals hold only the former. */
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
  const common = {
    openingBalance: roundMoney(session.openingBalance),
    actualCash: session.actualClosingBalance === null ? null : roundMoney(session.actualClosingBalance),
    cashIn: sumMoney([session.totalCashIn, others.waitingIn]),
    cashOut: sumMoney([session.totalCashOut, others.waitingOut]),
    returns: sumMoney([session.totalReturns, others.waitingReturns]),
  };
  if (!isSignedSession(session)) {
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
