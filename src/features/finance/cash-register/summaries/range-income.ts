/** The money that came in during a span, by payment method, and how its sales stand. */
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { sumsByMethod } from '@/common/money/payment-methods';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import {
  type SalesCount,
  type SalesGroup,
  type SalesStats,
  salesStatsOf,
} from '@/features/sales/drawer/public/session-money';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { PaymentGroup, SpanReads } from './range-reads';
import { centsOf, countOf } from './sums';

interface MethodMoney {
  income: Pesos;
  commission: Pesos;
  netIncome: Pesos;
  expense: Pesos;
  count: number;
}

export interface RangeIncome {
  financials: {
    /** This and `totalNetIncome` are without what top-ups cost. */
    totalIncome: Pesos;
    totalCardCommission: Pesos;
    totalNetIncome: Pesos;
    topupCost: Pesos;
    byPaymentMethod: Record<PaymentMethod, MethodMoney>;
    /** Cash that was paid in the span and given back since. The income holds it: it did enter a drawer. */
    returnedCash: SalesCount;
    /** The payments of each method on each of the gym's days. */
    cobros?: (Pick<MethodMoney, 'income' | 'commission' | 'netIncome'> & { day: DayString; metodo: string })[];
    topupCostByDay?: { day: DayString; cost: Pesos }[];
  };
  /** Paid in these days in no session of these days. */
  cashIncomeOutsideSessions: Pesos;
  salesStats: SalesStats & { totalSalesCount: number; totalSalesAmount: Pesos; avgTicket: Pesos };
}

const moneyOf = (groups: readonly PaymentGroup[]) => ({
  income: centsOf(groups, ({ income }) => income),
  commission: centsOf(groups, ({ commission }) => commission),
  netIncome: centsOf(groups, ({ net }) => net),
});

function salesOf(groups: readonly SalesGroup[]): RangeIncome['salesStats'] {
  const [totalSalesCount, totalSalesAmount] = [countOf(groups), centsOf(groups, ({ total }) => total)];
  const avgTicket = totalSalesCount === 0 ? 0 : roundMoney(totalSalesAmount / totalSalesCount);
  return { ...salesStatsOf(groups), totalSalesCount, totalSalesAmount, avgTicket };
}

/** `byDay`: also the payments and top-up costs of every day. */
export async function readRangeMoney(read: SpanReads, byDay = false): Promise<Omit<RangeIncome, 'salesStats'>> {
  const [payments, topupCosts, reversed] = await Promise.all([
    read.payments(byDay),
    read.topupCostByDay(),
    read.reversedCash(),
  ]);
  const givenBack = reversed.filter(({ isGivenBack }) => isGivenBack);
  const paidBy = (method: string) => payments.filter((group) => group.method === method);
  const methodMoney = (groups: PaymentGroup[]): MethodMoney => ({
    ...moneyOf(groups),
    expense: 0,
    count: countOf(groups),
  });
  const byPaymentMethod = sumsByMethod(
    payments.map(({ method }) => method),
    (method) => methodMoney(paidBy(method)),
  );
  const topupCost = centsOf(topupCosts, ({ cost }) => cost);
  const totalOf = (amount: 'income' | 'netIncome') =>
    subtractMoney(sumMoney(Object.values(byPaymentMethod).map((money) => money[amount])), topupCost);

  return {
    financials: {
      totalIncome: totalOf('income'),
      totalCardCommission: byPaymentMethod.CARD.commission,
      totalNetIncome: totalOf('netIncome'),
      topupCost,
      byPaymentMethod,
      returnedCash: { total: sumMoney(givenBack.map(({ amount }) => amount)), count: givenBack.length },
      ...(byDay && {
        cobros: payments.flatMap((group) =>
          group.method in byPaymentMethod ? { day: group.day!, metodo: group.method, ...moneyOf([group]) } : [],
        ),
        topupCostByDay: topupCosts.map(({ day, cost }) => ({ day, cost: fromCents(cost) })),
      }),
    },
    cashIncomeOutsideSessions: centsOf(paidBy('CASH'), ({ outside }) => outside),
  };
}

export async function readRangeIncome(read: SpanReads, byDay = false): Promise<RangeIncome> {
  const [money, sales] = await Promise.all([readRangeMoney(read, byDay), read.salesGroups()]);
  return { ...money, salesStats: salesOf(sales) };
}
