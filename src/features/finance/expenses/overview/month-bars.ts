/** The bars of the chart by month: each is a whole month's total, also where the range only touches the month. */
import { twoDigits } from '@/common/days/clock-times';
import { SHORT_MONTHS } from '@/common/days/date-texts';
import { capitalized } from '@/common/text/words';
import type { ExpenseMonthTotal, ExpenseRange, LabelledTotal } from '../public/expense-statistics';

const MONTHS = SHORT_MONTHS.map(capitalized);

/** Of a longer range, the chart shows the last two calendar years. */
export function chartYears({ dateFrom, dateTo }: ExpenseRange): [first: number, last: number] {
  const last = Number(dateTo.slice(0, 4));
  return [Math.max(Number(dateFrom.slice(0, 4)), last - 1), last];
}

export function monthBars(
  range: ExpenseRange,
  totalsOf: (year: number) => readonly ExpenseMonthTotal[],
): LabelledTotal[] {
  const years = [...new Set(chartYears(range))];
  return years.flatMap((year) =>
    MONTHS.flatMap((name, index) => {
      const key = `${year}-${twoDigits(index + 1)}`;
      if (key < range.dateFrom.slice(0, 7) || key > range.dateTo.slice(0, 7)) return [];
      const total = totalsOf(year).find(({ month }) => month === index + 1)?.total ?? 0;
      return { label: years.length > 1 ? `${name} ${year}` : name, total };
    }),
  );
}
