/** What attendance has earned an employee and no payment covers, in the dialogs that register one. */
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureKey } from '@/common/access/access-tree';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatMoney } from '@/common/money/money-display';
import type { UnpaidPeriod } from '@/common/rules/payroll/unpaid-days';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { countOf } from '@/common/text/counts';
import { sumOfPeriods } from './unpaid-wages';

/** Payments that always leave out the same weekday can leave one for each week of a year. */
const MOST_NAMED = 4;

interface OwedDaysProps {
  periods: readonly UnpaidPeriod[];
  figure: FigureKey;
}

/** "16 – 31 dic 2025, 3 ene: $1,200.00" */
export function OwedDays({ periods, figure }: OwedDaysProps) {
  const thisYear = useTodayDateString().slice(0, 4);
  const isHidden = useFigure(figure) === 'hide';
  const others = periods.length - MOST_NAMED;
  return (
    <>
      {periods
        .slice(-MOST_NAMED)
        .map(({ periodStart, periodEnd }) =>
          formatPayPeriodRange(periodStart, periodEnd, !periodEnd.startsWith(thisYear)),
        )
        .join(', ')}
      {others > 0 && ` y ${countOf(others, 'periodo anterior', 'periodos anteriores')}`}
      {!isHidden && ': '}
      <SensitiveValue figure={figure}>{formatMoney(sumOfPeriods(periods))}</SensitiveValue>
    </>
  );
}

/** Any payment of later days takes these off what reception is offered, so whoever registers one must know of them. */
export const EarlierOwedDays = ({ periods, figure }: OwedDaysProps) =>
  periods.length > 0 && (
    <p>
      Antes de este periodo se le deben <OwedDays periods={periods} figure={figure} />. Regístralos aparte: caja ya no
      los ofrecerá.
    </p>
  );
