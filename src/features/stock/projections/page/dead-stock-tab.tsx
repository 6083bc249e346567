/** What stands in the storeroom without selling. */
import { PackageCheck } from 'lucide-react';
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { sortRows } from '@/common/data-table/rows-in-memory';
import { formatMoney, hasAmountToShow, isMaskedAmount, MASKED_AMOUNT } from '@/common/money/money-display';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import { compareSpanish } from '@/common/text/collation';
import { formatCount } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { Badge } from '@/common/ui/display/badge';
import { Notice } from '@/common/ui/feedback/notice';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { LongTable, LongTableRow } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import {
  compareDeadStockByIdleDays,
  type DeadStockItem,
  type DeadStockReport,
} from '@/features/inventory/projections/public/use-restock-projection';
import { type SortedColumn, sortedColumns, type Sorting } from './sorted-columns';
import { SearchField, TabCard, Totals } from './tab-card';

/**
 * Lists the products that don't sell, with search, a category filter, sortable columns and the
 * money they tie up. The parent keeps the view, so each change is merged into it and handed back.
 * The viewer's access to the figures acts first: amounts are replaced before the rows are
 * filtered, sorted and drawn, so the later steps work on what the viewer may see.
 */
const ALL = 'ALL';
/**
 * Serves both as the filter's label and as its value, so a real category of this same name would
 * fall into the same group.
 */
const NO_CATEGORY = 'Sin categoría';

export interface DeadStockView {
  search: string;
  /** `ALL` or a name. */
  category: string;
  sorting: Sorting;
}

/**
 * The largest frozen value comes first. A viewer who may not see amounts gets the order by idle
 * days from this same view, through selectRows.
 */
export const FIRST_DEAD_STOCK_VIEW: DeadStockView = {
  search: '',
  category: ALL,
  sorting: { id: 'frozenValue', desc: true },
};

/**
 * An empty name counts as no category, just like a missing one. The filter and its list of options
 * both use this function, so each option finds the products it came from.
 */
const categoryOf = ({ category }: DeadStockItem) => category?.name || NO_CATEGORY;

/**
 * Kept apart because both columns vanish together when values are hidden. DeadStockRow drops the
 * two matching cells on the same flag; headers and cells would shift apart if one changed alone.
 */
const VALUE_COLUMNS: readonly SortedColumn[] = [
  { title: 'Valor congelado', sortId: 'frozenValue', tooltip: 'Existencia × costo unitario', width: '136px' },
  { title: 'Costo', sortId: 'cost', tooltip: 'Costo unitario del producto', width: '100px' },
];

const columnsFor = (hasValues: boolean): SortedColumn[] => [
  { title: 'Producto', sortId: 'name', tooltip: 'Producto sin ventas recientes' },
  { title: 'Categoría', width: '140px' },
  { title: 'Existencia', sortId: 'currentStock', tooltip: 'Unidades almacenadas sin movimiento', width: '100px' },
  ...(hasValues ? VALUE_COLUMNS : []),
  {
    title: 'Última venta',
    sortId: 'daysSinceLastSale',
    tooltip: 'Días desde la última venta registrada',
    width: '170px',
  },
];

/**
 * In descending order, idle days of 40, null and 90 are read as 40, Infinity and 90, and so come
 * out as null, 90, 40.
 */
function sortValue(item: DeadStockItem, id: string): unknown {
  // What never sold has stood the longest.
  if (id === 'daysSinceLastSale') return item.daysSinceLastSale ?? Infinity;
  // The cost goes through usableUnitCost, as it does in the cell, so that the order agrees with
  // what is printed. Another id is read as a field of the item; the cast hides a misspelt one from
  // the type checker.
  return id === 'cost' ? usableUnitCost(item.cost) : item[id as keyof DeadStockItem];
}

/**
 * Filters first, then sorts. Since filter returns a new array, the in-place sort for masked values
 * leaves the report's own list untouched. In that case the direction asked for is ignored too.
 */
function selectRows(items: readonly DeadStockItem[], isMasked: boolean, { search, category, sorting }: DeadStockView) {
  const found = items.filter(
    (item) => (category === ALL || categoryOf(item) === category) && matchesSearch(item.name, search),
  );
  // An order by hidden values would betray them.
  if (isMasked && (sorting.id === 'frozenValue' || sorting.id === 'cost'))
    return found.sort(compareDeadStockByIdleDays);
  return sortRows(found, [sorting], sortValue);
}

interface DeadStockTabProps {
  report: DeadStockReport;
  view: DeadStockView;
  onViewChange: (view: DeadStockView) => void;
}

export function DeadStockTab({ report, view, onViewChange }: DeadStockTabProps) {
  // 'show' gives the real amounts and 'hide' removes the columns and the total; otherwise the
  // columns stay with masked amounts.
  const mode = useFigure('resources.inventory.projections.dead_stock.value');
  const { thresholdDays, deadStockCount } = report;
  // The total is masked along with the items, and isMasked is derived from it, so the sorting rule
  // follows the same access mode.
  const total = mode === 'show' ? report.totalFrozenValue : MASKED_AMOUNT;
  const isMasked = isMaskedAmount(total);
  // Masking copies each item and leaves the report as it was. A null frozen value is masked too,
  // so the row doesn't tell that the cost is missing.
  const items = useMemo(
    () =>
      mode === 'show'
        ? report.products
        : report.products.map((item) => ({ ...item, cost: MASKED_AMOUNT, frozenValue: MASKED_AMOUNT })),
    [report, mode],
  );
  const rows = useMemo(() => selectRows(items, isMasked, view), [items, isMasked, view]);
  // Merges a partial change into the current view: a new search keeps the category and the
  // sorting.
  const change = (changes: Partial<DeadStockView>) => onViewChange({ ...view, ...changes });
  const hasValues = mode !== 'hide';

  return (
    <TabCard
      toolbar={
        <>
          <SearchField placeholder="Buscar producto…" value={view.search} onChange={(search) => change({ search })} />
          <SelectField
            aria-label="Filtrar por categoría"
            placeholder="Categoría"
            value={view.category}
            onValueChange={(category) => change({ category })}
            className="h-9 w-52"
          >
            <SelectItem value={ALL}>Todas las categorías</SelectItem>
            {[...new Set(items.map(categoryOf))].sort(compareSpanish).map((name) => (
              <SelectItem key={name} value={name}>
                {name}
              </SelectItem>
            ))}
          </SelectField>
          <Totals>
            {hasValues && hasAmountToShow(total) && <Badge color="orange">{formatMoney(total)} congelados</Badge>}
            <span>
              {formatCount(rows.length)} de {formatCount(deadStockCount)} productos
            </span>
          </Totals>
        </>
      }
    >
      {(scroller) =>
        deadStockCount === 0 ? (
          <Notice
            icon={<PackageCheck aria-hidden className="text-success!" />}
            title="Todo el inventario se está moviendo"
            description={`No hay productos sin ventas en los últimos ${thresholdDays} días`}
          />
        ) : (
          <LongTable
            label="Stock muerto"
            className="min-w-[920px]"
            columns={sortedColumns(columnsFor(hasValues), view.sorting, (sorting) => change({ sorting }))}
            rows={rows}
            rowHeight={36}
            scroller={scroller}
            emptyText="Ningún producto coincide con los filtros"
          >
            {(item) => <DeadStockRow key={item.id} item={item} hasValues={hasValues} />}
          </LongTable>
        )
      }
    </TabCard>
  );
}

/**
 * Null means that there is no cost, which is told apart from an amount of zero.
 */
const costText = (value: DeadStockItem['cost']) => (value === null ? 'Sin costo' : formatMoney(value));

const DeadStockRow = ({ item, hasValues }: { item: DeadStockItem; hasValues: boolean }) => (
  <LongTableRow>
    <TableCell title={item.name} className="truncate font-medium">
      {item.name}
    </TableCell>
    <TableCell className="truncate">{item.category?.name || '—'}</TableCell>
    <TableCell>{item.currentStock}</TableCell>
    {hasValues && (
      <>
        <TableCell>{costText(item.frozenValue)}</TableCell>
        <TableCell>{costText(usableUnitCost(item.cost))}</TableCell>
      </>
    )}
    <TableCell>
      <Badge>
        {item.daysSinceLastSale === null ? 'Sin ventas registradas' : `Hace ${item.daysSinceLastSale} días`}
      </Badge>
    </TableCell>
  </LongTableRow>
);
