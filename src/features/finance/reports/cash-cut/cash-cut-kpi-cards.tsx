/** The headline figures of a period, each compared with the period before it. */
import { useMemo } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatMoney } from '@/common/money/money-display';
import { Sparkline } from '@/common/ui/charts/sparkline';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { periodChange } from '@/common/ui/display/period-change';
import type { CashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import { dayAndMonth } from '../parts/period-texts';
import { FIGURE_ROW } from '../parts/report-card';
import { CASH_CUT_KPIS } from './kpis';
import { previousPeriod } from './period';

interface CashCutKpiCardsProps {
  data: CashSessionsRangeSummary;
  /** Of the period before; absent while it is read. */
  previous: CashSessionsRangeSummary['financials'] | undefined;
}

/**
 * The label, the sparklines and the figures come from the same `data`. `previous` adds nothing but
 * the comparison, so the tiles can be shown before it arrives.
 */
export function CashCutKpiCards({ data, previous }: CashCutKpiCardsProps) {
  const zone = useGymTimeZone();
  // Reckoned from the dates inside `data`, so that the label belongs to the figures on screen:
  // 1–15 March gives 14–28 February, fifteen days each.
  const { desde, hasta } = previousPeriod({ desde: data.dateFrom, hasta: data.dateTo });
  const changeLabel = `vs. ${dayAndMonth(desde)} – ${dayAndMonth(hasta)}`;
  // Built in the order of CASH_CUT_KPIS and read below by index, so both loops must run over the
  // same unfiltered list. Neither dependency changes when `previous` arrives, so the series are
  // not worked out again for it.
  const series = useMemo(() => CASH_CUT_KPIS.map((kpi) => kpi.serieDelResumen(data, zone)), [data, zone]);

  return (
    <div className={FIGURE_ROW}>
      {CASH_CUT_KPIS.map(({ title, figure, tone, sentido, description }, index) => {
        const value = data.financials[figure];
        // Without `previous` the second argument is undefined. When there is no change to show,
        // the label below the description is left out too.
        const change = periodChange(value, previous?.[figure], sentido);
        // Only the balance is coloured by its sign: −40 turns tile and text to danger, while
        // exactly 0 still reads as success.
        const isBalance = figure === 'balance';
        return (
          <FigureTile
            key={title}
            large
            label={title}
            tone={isBalance && value < 0 ? 'danger' : tone}
            value={
              <span className={isBalance ? (value < 0 ? 'text-danger' : 'text-success') : undefined}>
                {formatMoney(value)}
              </span>
            }
            change={change}
            changeLabel={changeLabel}
          >
            <Sparkline values={series[index]} color={tone === 'accent' ? 'chart-1' : tone} />
            {/* Room for two lines, so that nothing moves when the comparison arrives. */}
            <p className="min-h-8 text-xs text-secondary max-lg:hidden">
              {description}
              {change && (
                <>
                  {' · '}
                  <span className="whitespace-nowrap">{changeLabel}</span>
                </>
              )}
            </p>
          </FigureTile>
        );
      })}
    </div>
  );
}
