/**
 * Cash that was paid and then given back counts in a cut, as income and as a return. Reports that don't subtract returns
 * must leave it out of the income.
 */
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import type { RangeIncome } from '@/features/finance/cash-register/public/cash-range-summary';

type Financials = RangeIncome['financials'];

export type KeptIncome = Pick<Financials, 'totalIncome' | 'totalCardCommission' | 'topupCost' | 'byPaymentMethod'>;

export function keptIncomeOf(financials: Financials): KeptIncome {
  const { totalIncome, totalCardCommission, topupCost, byPaymentMethod, returnedCash } = financials;
  const { CASH } = byPaymentMethod;
  return {
    totalIncome: subtractMoney(totalIncome, returnedCash.total),
    totalCardCommission,
    topupCost,
    byPaymentMethod: {
      ...byPaymentMethod,
      CASH: {
        ...CASH,
        income: subtractMoney(CASH.income, returnedCash.total),
        netIncome: subtractMoney(CASH.netIncome, returnedCash.total),
        count: CASH.count - returnedCash.count,
      },
    },
  };
}
