/** The period's income by type of item, beside the items that brought the most. */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { sumMoney } from '@/common/money/cents';
import { MONEY_FORMAT } from '@/common/ui/charts/chart-values';
import { RingChart } from '@/common/ui/charts/ring-chart';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import type { RangeSales } from '@/features/finance/cash-register/public/cash-range-summary';
import { TopupIncomeLine } from '@/features/finance/cash-register/public/topup-cost-note';
import { styleOfType } from './item-types';
import { CardSection, Columns, ReportCard } from './report-card';
import { percentText, Rank, ShareList, shareOf, ShareRow } from './shares';

/**
 * Shows the period's income twice: as a ring by type of item, and as a ranked list of single
 * items. Both halves look up the style of a type and leave out the types that have none, so a type
 * unknown to this program breaks neither. The list keeps its own expanded state, and its key is
 * built from the period's dates, so a change of dates mounts it anew.
 */
const TITLE = 'Distribución de Ingresos';
const TOP_TITLE = 'Top por Ingresos';
/**
 * With 13 items the list shows 10 and the button offers 3 more; with 10 or fewer there is no
 * button.
 */
const COLLAPSED_ROWS = 10;

/**
 * Only the fields used here, so that a caller needn't have the whole sales summary.
 */
type Sold = Pick<RangeSales, 'dateFrom' | 'dateTo' | 'incomeByType' | 'revenueByItem'>;

export function IncomeDistributionCard({ data: { dateFrom, dateTo, incomeByType, revenueByItem } }: { data: Sold }) {
  // Sorts a copy, since the array belongs to the caller. Returning an empty array from flatMap
  // drops a type without a style in the same pass that maps the others.
  const slices = incomeByType
    .toSorted((a, b) => b.total - a.total)
    .flatMap(({ type, total }) => {
      const style = styleOfType(type);
      return style ? { name: style.label, color: style.color, value: total } : [];
    });
  // Sums every type, including those without a slice: 600 and 300 of known types plus 100 of an
  // unknown one give a total of 1,000 beside slices worth 900.
  const total = sumMoney(incomeByType.map((entry) => entry.total));
  return (
    <ReportCard title={TITLE}>
      {slices.length === 0 ? (
        <EmptyNotice title="No hay datos de ingresos disponibles" />
      ) : (
        <Columns className="gap-8">
          <div className="flex flex-col justify-center gap-4">
            <RingChart label={TITLE} slices={slices} total={total} format={MONEY_FORMAT} />
            <TopupIncomeLine incomeByType={incomeByType} className="text-center" />
          </div>
          {/* Another period starts collapsed. */}
          <TopItems key={`${dateFrom} ${dateTo}`} sold={revenueByItem} />
        </Columns>
      )}
    </ReportCard>
  );
}

/**
 * The rank shown is the position in the list as received. Nothing here sorts, so the items must
 * arrive with the highest income first.
 */
function TopItems({ sold }: { sold: Sold['revenueByItem'] }) {
  const [isExpanded, setExpanded] = useState(false);
  // Filtered before the list is cut and counted, so the ranks have no gaps and the button's number
  // matches the rows it reveals.
  const items = sold.filter(({ type }) => styleOfType(type));
  // The sum of all listed items, not just of the visible rows, so expanding the list doesn't
  // change the percentages already shown. An item with 250 of 1,000 has 25.0% either way.
  const whole = sumMoney(items.map(({ total }) => total));
  return (
    <CardSection title={TOP_TITLE}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard must be able to scroll it */}
      <div role="group" aria-label={TOP_TITLE} tabIndex={0} className="max-h-105 overflow-y-auto rounded-sm pr-1">
        <ShareList>
          {(isExpanded ? items : items.slice(0, COLLAPSED_ROWS)).map(({ itemId, itemName, type, total }, index) => {
            // The assertion holds because the items were filtered with this same lookup.
            const { label, color } = styleOfType(type)!;
            const share = shareOf(total, whole);
            return (
              <ShareRow
                key={`${type} ${itemId} ${itemName}`}
                lead={
                  <>
                    {/* In a narrow column the name needs its place; the bar has the type's colour. */}
                    <Rank place={index + 1} /> <Badge className="max-xl:hidden">{label}</Badge>
                  </>
                }
                name={itemName}
                amount={total}
                share={share}
                shareText={`(${percentText(share)})`}
                color={color}
              />
            );
          })}
        </ShareList>
      </div>
      {items.length > COLLAPSED_ROWS && (
        <Button
          variant="neutral"
          text
          size="small"
          icon={isExpanded ? <ChevronUp aria-hidden /> : <ChevronDown aria-hidden />}
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? 'Ver menos' : `Ver ${items.length - COLLAPSED_ROWS} más`}
        </Button>
      )}
    </CardSection>
  );
}
