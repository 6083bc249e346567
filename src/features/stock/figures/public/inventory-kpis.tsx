/** The inventory page's key figures: what the stock is worth, how many products there are, and what runs out. */
import { TrendingDown, TrendingUp } from 'lucide-react';
import type { ReactNode } from 'react';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Card } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { perishableThresholdsNote } from '@/features/inventory/projections/public/projection-texts';
import {
  type InventorySummary,
  useInventorySummary,
} from '@/features/inventory/projections/public/use-inventory-summary';
import { useRestockProjection } from '@/features/inventory/projections/public/use-restock-projection';

/**
 * Used both for the mode of the card and for the figure that SensitiveValue guards, so the two
 * can't drift apart.
 */
const VALUE = 'resources.inventory.value';

interface InventoryKpiCardProps {
  title: string;
  value: ReactNode;
  footer: ReactNode;
  /** Of the value. */
  className?: string;
}

/**
 * The title is also the accessible name of the group, by which the tests find a card; changing a
 * title changes that name.
 */
const InventoryKpiCard = ({ title, value, footer, className }: InventoryKpiCardProps) => (
  <Card role="group" aria-label={title} className="px-4 py-2.5">
    <p className="text-secondary">{title}</p>
    <div className={mergeClassNames('font-display text-xl font-semibold tabular-nums', className)}>{value}</div>
    <div className="mt-0.5 text-xs text-secondary">{footer}</div>
  </Card>
);

/** The cards alone: the page places them in its grid. */
export function InventoryKpis() {
  // A failed summary replaces all the cards with one notice across the grid, the restock cards
  // included, although they read from another source. While the summary is only loading, the cards
  // stand in place with skeletons.
  const { data: summary, error, refetch } = useInventorySummary();
  if (error)
    return (
      <Card className="col-span-full">
        <FailedNotice title={`Error al cargar resumen: ${error.message}`} message=" " retry={() => void refetch()} />
      </Card>
    );
  return (
    <>
      <InventoryValueCard summary={summary} />
      <InventoryKpiCard
        title="Total de Productos"
        value={summary ? summary.totalProducts : <Skeleton className="inline-block h-3.5 w-12" />}
        footer="productos activos"
      />
      <RestockCards />
    </>
  );
}

/**
 * The parts of this card obey different permissions. The amount goes through SensitiveValue, the
 * change is told whether it may be shown, and the margin checks the permission for product costs
 * by itself. The note on products without a cost appears only when the value is shown.
 */
function InventoryValueCard({ summary }: { summary: InventorySummary | undefined }) {
  // Hidden drops the whole card, and the margin in its footer with it, even for someone who may
  // see costs.
  const mode = useFigure(VALUE);
  if (mode === 'hide') return null;
  return (
    <InventoryKpiCard
      title="Valor del Inventario"
      value={
        summary ? (
          <SensitiveValue figure={VALUE}>{formatMoney(summary.inventoryValue)}</SensitiveValue>
        ) : (
          <Skeleton className="inline-block h-3.5 w-24" />
        )
      }
      footer={
        summary && (
          <>
            <div className="flex flex-wrap justify-between gap-x-3">
              <span>
                <ValueChange percent={summary.valueChangePercent} isShown={mode === 'show'} />
              </span>
              <span>
                <Margin percent={summary.averageMargin} />
              </span>
            </div>
            {mode === 'show' && summary.productsWithoutCost > 0 && (
              <p>
                A costo ·{' '}
                {countOf(summary.productsWithoutCost, 'producto sin costo no suma', 'productos sin costo no suman')}
              </p>
            )}
          </>
        )
      }
    />
  );
}

const COMPARED = 'vs. hace 30 días';

/**
 * Turns the percentage into one of four texts. The order matters: the mask is tested first, so
 * that a viewer without access doesn't learn that there is no base or that nothing changed.
 */
function ValueChange({ percent, isShown }: { percent: InventorySummary['valueChangePercent']; isShown: boolean }) {
  if (!isShown || isMaskedAmount(percent)) return `${MASKED_AMOUNT_TEXT} ${COMPARED}`;
  // Null means that there is nothing to compare with, so it must not fall through to the
  // arithmetic or be read as no change.
  if (percent === null) return 'Sin base para comparar';
  if (percent === 0) return 'Sin cambios en 30 días';
  // Only a rise needs its sign added, since a negative number brings its own: 100 becomes +100.0%
  // and -12.34 becomes -12.3%.
  const [Icon, tone, sign] = percent > 0 ? [TrendingUp, 'text-success', '+'] : [TrendingDown, 'text-danger', ''];
  return (
    <span className={mergeClassNames('inline-flex items-center gap-1', tone)}>
      <Icon aria-hidden className="size-3.5" />
      {`${sign}${percent.toFixed(1)}% ${COMPARED}`}
    </span>
  );
}

/**
 * Follows the permission for costs, not the one for the inventory value: a margin next to a sale
 * price gives away the cost. It can therefore stay readable under a masked value. A null margin
 * leaves its place empty.
 */
function Margin({ percent }: { percent: InventorySummary['averageMargin'] }) {
  const mode = useFigure('resources.inventory.products.costs');
  if (percent === null || mode === 'hide') return null;
  return `Margen: ${mode !== 'show' || isMaskedAmount(percent) ? MASKED_AMOUNT_TEXT : `${percent}%`}`;
}

/** They come later than the others: the projection takes longer to read. */
function RestockCards() {
  // Data goes before the error: if a projection is at hand it is shown, and the error only changes
  // the footer of the cards that have none.
  const { data: projection, error } = useRestockProjection();
  const waiting = error ? 'No se pudo calcular' : 'Calculando…';
  // The placeholders carry the same titles as the final cards, so the grid keeps its places when
  // the numbers arrive.
  if (!projection)
    return ['Reabastecer ya', 'Reabastecer pronto'].map((title) => (
      <InventoryKpiCard key={title} title={title} value="—" footer={waiting} />
    ));
  const { items, summary, meta } = projection;
  const note = perishableThresholdsNote(items);
  // Sold out and urgent products share the first card: 1 sold out and 2 urgent show 3, while the
  // footer names only the 1. The products of the second card are not included.
  const now = summary.agotado + summary.urgente;
  return (
    <>
      <InventoryKpiCard
        title="Reabastecer ya"
        value={now}
        className={now > 0 ? 'text-danger' : undefined}
        footer={`${summary.agotado} agotados · bajo mínimo o ≤${meta.criticalThreshold} días${note}`}
      />
      <InventoryKpiCard
        title="Reabastecer pronto"
        value={summary.pronto}
        className={summary.pronto > 0 ? 'text-warning' : undefined}
        footer={`En su mínimo o ≤${meta.warningThreshold} días${note}`}
      />
    </>
  );
}
