/** Which days of an employee earned pay that no payment covers. Every screen that pays, or ends what is owed, asks here. */
import type { DayString } from '@/common/days/calendar-days';
import { type Pesos, roundMoney } from '@/common/money/cents';
import { type PayrollDayBreakdown, type PayrollPeriod, summarizePeriod } from './period-pay';

/** Days in a row that can be paid as a period of their own: it begins and ends with one that earned pay. */
export interface UnpaidPeriod extends PayrollPeriod {
  pay: Pesos;
}

const earnsPay = ({ dayTotalPay }: PayrollDayBreakdown) => roundMoney(dayTotalPay) > 0;

const isWithin = (day: DayString, { periodStart, periodEnd }: PayrollPeriod) => periodStart <= day && day <= periodEnd;

/**
 * `days` are consecutive. A payment stands for all days of its period, whatever it paid for them: those that aren't
 * cancelled count, and wages from the drawer that aren't voided.
 */
export function unpaidPeriods(
  days: readonly PayrollDayBreakdown[],
  payments: readonly PayrollPeriod[],
  hourlyRate: number,
): UnpaidPeriod[] {
  const runs: PayrollDayBreakdown[][] = [[]];
  for (const day of days) {
    if (payments.some((payment) => isWithin(day.date, payment))) runs.push([]);
    else runs.at(-1)!.push(day);
  }
  return runs
    .filter((run) => run.some(earnsPay))
    .map((run) => {
      const owed = run.slice(run.findIndex(earnsPay), run.findLastIndex(earnsPay) + 1);
      return {
        periodStart: owed[0]!.date,
        periodEnd: owed.at(-1)!.date,
        pay: summarizePeriod(owed, hourlyRate).totalSalary,
      };
    });
}
