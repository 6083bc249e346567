/** What stands in the storeroom without selling, and the money that it ties up. */
import { PackageCheck } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import {
  formatWholePesos,
  isMaskedAmount,
  MASKED_AMOUNT,
  MASKED_AMOUNT_TEXT,
  type MaybeMasked,
} from '@/common/money/money-display';
import { ROUTES } from '@/common/routing/routes';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { PROJECTION_DEFAULTS } from '@/features/inventory/projections/public/projection-config';
import {
  compareDeadStockByIdleDays,
  type DeadStockItem,
  useDeadStock,
} from '@/features/inventory/projections/public/use-restock-projection';

/**
 * Limits the rows only. The sentence above them and the badge cover the whole report: with 9 idle
 * products the card says 9 and lists four.
 */
const SHOWN = 4;

/**
 * Null means that no cost is known, which is not the same as a value of zero: that one is
 * formatted as money.
 */
function formatFrozenValue(value: MaybeMasked | null): string {
  if (value === null) return 'Sin costo';
  return isMaskedAmount(value) ? MASKED_AMOUNT_TEXT : formatWholePesos(value);
}

/**
 * A hidden value removes the badge and the amount in each row, but the products and their count
 * remain, because idle stock is worth knowing without its price.
 */
export function DeadStockCard() {
  const { data: report, isLoading, error, refetch } = useDeadStock();
  const mode = useFigure('resources.inventory.value');
  // Unless values may be shown, the real value is replaced before formatting. A product without a
  // cost then reads as masked like the rest, instead of revealing itself as Sin costo.
  const textOf = (value: MaybeMasked | null) => formatFrozenValue(mode === 'show' ? value : MASKED_AMOUNT);
  // An order by hidden values would betray them.
  const shown = mode === 'show' ? report?.products : report?.products.toSorted(compareDeadStockByIdleDays);
  // Without a report the count is 0, just as when nothing is idle. The notice that all stock is
  // moving therefore also checks that loading is over and that there is no error; on the count
  // alone, a failed read would show it.
  const { deadStockCount: count = 0, thresholdDays = PROJECTION_DEFAULTS.DEAD_STOCK_THRESHOLD_DAYS } = report ?? {};

  return (
    <Card>
      <CardHeader>
        <CardTitle>Stock Muerto</CardTitle>
        {report && count > 0 && mode !== 'hide' && (
          <Badge color="orange" className="ml-auto tabular-nums">
            {textOf(report.totalFrozenValue)} congelados
          </Badge>
        )}
      </CardHeader>
      <CardContent>
        {isLoading && <SkeletonLines />}
        {error && (
          <FailedNotice
            title={`Error al cargar stock muerto: ${error.message}`}
            message=" "
            retry={() => void refetch()}
          />
        )}
        {!isLoading && !error && count === 0 && (
          <Notice
            icon={<PackageCheck aria-hidden className="text-success!" />}
            title="Todo el inventario se está moviendo"
            description={`No hay productos sin ventas en los últimos ${thresholdDays} días`}
          />
        )}
        {shown && count > 0 && (
          <>
            <p className="text-secondary">
              {countOf(count, 'producto', 'productos')} sin ventas en {thresholdDays}+ días
            </p>
            <ul className="flex flex-col divide-y divide-line">
              {shown.slice(0, SHOWN).map((item) => (
                <DeadStockRow key={item.id} item={item} value={mode === 'hide' ? null : textOf(item.frozenValue)} />
              ))}
            </ul>
            <PermissionGuard access="resources.inventory.projections.dead_stock">
              <Button
                text
                size="small"
                className="mt-auto self-start"
                linkTo={`${ROUTES.INVENTORY.PROJECTIONS}?tab=stock-muerto`}
              >
                Ver Detalle Completo →
              </Button>
            </PermissionGuard>
          </>
        )}
      </CardContent>
    </Card>
  );
}

/** `value` is null where it may not even be asked for. */
function DeadStockRow({ item, value }: { item: DeadStockItem; value: string | null }) {
  // The value comes already formatted: an unknown cost is the text Sin costo, so null is left to
  // mean that the amount is not shown at all.
  const { name, category, currentStock, daysSinceLastSale } = item;
  // Null means that there is no recorded sale to count from. It is compared explicitly because 0
  // days is a real answer and would be lost in a plain truth test.
  const lastSale =
    daysSinceLastSale === null ? 'Sin ventas registradas' : `Última venta hace ${daysSinceLastSale} días`;
  return (
    <li className="flex items-center gap-3 py-2">
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{name}</p>
        <p className="truncate text-xs text-secondary">{category ? `${lastSale} · ${category.name}` : lastSale}</p>
      </div>
      <div className="text-right tabular-nums">
        {value !== null && <p className="font-medium">{value}</p>}
        <p className="text-xs text-secondary">Quedan {currentStock}</p>
      </div>
    </li>
  );
}
