/** How the value of the stock is spread over the categories. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import { formatWholePesos, isMaskedAmount, MASKED_AMOUNT_TEXT, type MaybeMasked } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { cssColor } from '@/common/ui/charts/chart-colors';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import {
  compareCategoriesBySize,
  useInventorySummary,
} from '@/features/inventory/projections/public/use-inventory-summary';

/**
 * Takes the summary and the viewer's mode for the inventory value, then decides in turn the order
 * of the rows, whether there is a card at all, and which amounts are written out. Names and
 * product counts appear under a mask too.
 */
export function CategoryValueCard() {
  const { data: summary, isLoading } = useInventorySummary();
  const mode = useFigure('resources.inventory.value');
  const breakdown = summary?.categoryBreakdown ?? [];
  // The summary's own order is kept only for those who may see the values. For others the rows are
  // sorted by size, since their order would otherwise hint at the amounts. toSorted returns a
  // copy, so the summary that other components read stays as it is.
  const rows = mode === 'show' ? breakdown : breakdown.toSorted(compareCategoriesBySize);
  // Hidden means no card at all, not even the names. Without rows the card stays only while
  // loading, to hold the skeleton. The hooks stand above this return because React needs them
  // called on every render.
  if (mode === 'hide' || (!isLoading && rows.length === 0)) return null;

  // An amount is written out only if the viewer's mode is show and the value itself did not arrive
  // masked; either one alone is enough to mask it.
  const textOf = (value: MaybeMasked, format: (value: number) => string) =>
    mode !== 'show' || isMaskedAmount(value) ? MASKED_AMOUNT_TEXT : format(value);
  // The widths and titles of the bar would give away the shares that the text masks. One masked
  // share is enough to leave the whole bar as an empty track, as the remaining segments would
  // reveal its size.
  const hasShares = mode === 'show' && !rows.some(({ percentage }) => isMaskedAmount(percentage));

  return (
    <Card>
      <CardHeader>
        <CardTitle>Valor por Categoría</CardTitle>
        {rows.length > 0 && <CardDescription className="ml-auto">{rows.length} categorías</CardDescription>}
      </CardHeader>
      <CardContent className="gap-3">
        {isLoading && <SkeletonLines />}
        {rows.length > 0 && (
          <div aria-hidden className="flex h-2 overflow-hidden rounded-full bg-recessed">
            {hasShares &&
              rows.map(({ categoryId, categoryName, percentage }, index) => (
                <span
                  key={categoryId}
                  title={`${categoryName}: ${Number(percentage)}%`}
                  style={{ width: `${Number(percentage)}%`, backgroundColor: cssColor(undefined, index) }}
                />
              ))}
          </div>
        )}
        <ul className="grid gap-x-8 gap-y-1.5 md:grid-cols-2">
          {rows.map(({ categoryId, categoryName, productCount, inventoryValue, percentage }, index) => (
            <li key={categoryId} className="flex min-w-0 items-baseline gap-2 tabular-nums">
              <span
                aria-hidden
                className="size-2 shrink-0 rounded-full"
                style={{ backgroundColor: cssColor(undefined, index) }}
              />
              <span className="truncate font-medium">{categoryName}</span>
              <span className="text-secondary">{textOf(percentage, (share) => `${share}%`)}</span>
              <span className="ml-auto shrink-0 text-xs text-secondary">{formatCount(productCount)} productos</span>
              <span className="w-20 shrink-0 text-right">{textOf(inventoryValue, formatWholePesos)}</span>
            </li>
          ))}
        </ul>
      </CardContent>
    </Card>
  );
}
