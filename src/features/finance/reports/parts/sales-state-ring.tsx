/** What was sold, by how far it has been paid. */
import { formatMoney } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { MONEY_FORMAT } from '@/common/ui/charts/chart-values';
import { RingChart } from '@/common/ui/charts/ring-chart';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import type { RangeSales } from '@/features/finance/cash-register/public/cash-range-summary';
import { CardSection } from './report-card';

/**
 * Draws a ring of the amounts sold, divided into completed, partly paid and pending sales. Each
 * entry pairs a key of the statistics with its name and colour, and the order here is the order of
 * the slices.
 */
const STATES = [
  ['completed', 'Completadas', 'chart-1'],
  ['partial', 'Pago Parcial', 'warning'],
  ['pending', 'Pendientes', 'danger'],
] as const;

interface SalesStateRingProps {
  title: string;
  stats: RangeSales['salesStats'];
  /** The tooltip also tells the number of sales. */
  withCounts?: boolean;
}

export function SalesStateRing({ title, stats, withCounts }: SalesStateRingProps) {
  // States without an amount are dropped: totals of 500, 0 and 120 leave two slices. If none
  // remains, the notice takes the ring's place. The filter looks at the amount, not the count, so
  // sales that add up to 0 don't appear.
  const slices = STATES.map(([state, name, color]) => {
    const { total, count } = stats[state];
    return {
      name,
      color,
      value: total,
      tooltip: withCounts ? `${formatMoney(total)} (${formatCount(count)} ventas)` : undefined,
    };
  }).filter(({ value }) => value > 0);
  return (
    <CardSection title={title}>
      {slices.length === 0 ? (
        <EmptyNotice title="Sin ventas en este período" />
      ) : (
        <RingChart label={title} valueName="Monto" slices={slices} format={MONEY_FORMAT} className="my-auto" />
      )}
    </CardSection>
  );
}
