/** What to buy, how much of it and by when. */
import { TrendingDown, TrendingUp } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { sortRows } from '@/common/data-table/rows-in-memory';
import { compareSpanish } from '@/common/text/collation';
import { formatCount } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { badgeVariants } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { LongTable, LongTableRow } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import {
  confidenceLabel,
  describeConfidence,
  describeOnOrder,
  describeRestockReason,
  describeShelfLifeCap,
  formatCoverageDays,
  formatIsoDateDmy,
  formatOrderByDate,
  formatRateNumber,
  RESTOCK_LEVEL_LABELS,
  RESTOCK_LEVEL_TONES,
} from '@/features/inventory/projections/public/projection-texts';
import {
  isUrgentRestockLevel,
  type RestockLevel,
  type RestockSuggestion,
  type SalesTrend,
} from '@/features/inventory/projections/public/restock';
import type { RestockProjection } from '@/features/inventory/projections/public/use-restock-projection';
import { type SortedColumn, sortedColumns, type Sorting } from './sorted-columns';
import { SearchField, TabCard, Totals } from './tab-card';

/**
 * Lists what to buy, with the quantity, the date to order by and the reason for each suggestion.
 * The suggestions come computed in the projection; this code filters, sorts and words them. The
 * parent holds the view, and each control hands back a changed copy of it, from which the rows are
 * selected again. The small components at the end draw the notes and marks of a row, and some draw
 * nothing when there is nothing to say.
 */
export type LevelFilter = 'ALL' | 'ACTIONABLE' | RestockLevel;

/**
 * The whole state of the toolbar and the headers. It is held by the parent, so the tab itself
 * keeps no copy that could differ from it.
 */
export interface RestockView {
  search: string;
  level: LevelFilter;
  /** `ALL`, `NONE` or a supplier's id. */
  supplier: string;
  sorting: Sorting;
}

/**
 * Leaves the sorting out on purpose of its two uses: the first view adds its own, and the reset
 * button merges these three fields into the view, which keeps the order the user chose.
 */
const UNFILTERED = { search: '', level: 'ACTIONABLE', supplier: 'ALL' } as const;

export const FIRST_RESTOCK_VIEW: RestockView = { ...UNFILTERED, sorting: { id: 'level', desc: false } };

/**
 * 'ALL' and 'ACTIONABLE' are handled apart in selectRows; the other values must equal the level
 * names, because they are compared with the level of each item.
 */
const LEVEL_FILTERS: readonly (readonly [LevelFilter, string])[] = [
  ['ALL', 'Todos los productos'],
  ['ACTIONABLE', 'Por reabastecer'],
  ['agotado', 'Agotados'],
  ['urgente', 'Urgentes'],
  ['pronto', 'Pronto'],
  ['revisar', 'Por revisar'],
  ['ok', 'Al día'],
];

/**
 * An item must pass the level, the supplier and the search. One without a supplier is compared as
 * 'NONE', so it is found under that choice and under 'ALL'. Sorting by level keeps the incoming
 * order or reverses it whole, including the items within one level; the reversal acts on the array
 * made by filter, so the projection stays as it was.
 */
function selectRows(items: readonly RestockSuggestion[], { search, level, supplier, sorting }: RestockView) {
  const found = items.filter(
    (item) =>
      (level === 'ALL' || (level === 'ACTIONABLE' ? isUrgentRestockLevel(item.level) : item.level === level)) &&
      (supplier === 'ALL' || supplier === (item.supplier?.id ?? 'NONE')) &&
      matchesSearch([item.name, item.sku], search),
  );
  // The engine's own order is by urgency.
  if (sorting.id === 'level') return sorting.desc ? found.reverse() : found;
  // No reader of values is passed here, unlike in the dead stock tab. The sort ids other than
  // 'level' are names of fields of the suggestion, and a new sortable column should follow that.
  return sortRows(found, [sorting]);
}

/**
 * A function and not a constant, because two tooltips quote the projection's own settings: a
 * buffer of 7 days makes the tooltip of the order date say 7. The order must match the cells of
 * RestockRow.
 */
const columnsFor = ({ safetyBufferDays, historicalDays }: RestockProjection['meta']): SortedColumn[] => [
  { title: 'Producto', sortId: 'name', tooltip: 'Nombre, motivo del estado y proveedor' },
  { title: 'Existencia', sortId: 'stock', tooltip: 'Lo que queda y el mínimo configurado', width: '94px' },
  {
    title: 'Vende/día',
    sortId: 'dailyRate',
    tooltip: 'Venta diaria promedio, contando sólo los días en que hubo existencias',
    width: '94px',
  },
  {
    title: 'Alcanza',
    sortId: 'coverageDays',
    tooltip: 'Días que alcanza lo que queda al ritmo de venta actual',
    width: '112px',
  },
  {
    title: 'Pedir antes del',
    sortId: 'orderByDate',
    tooltip: `Cuándo pedir para que llegue a tiempo (se acaba − ${safetyBufferDays} días de anticipación)`,
    width: '132px',
  },
  {
    title: 'Sugerido',
    sortId: 'suggestedQty',
    tooltip: 'Piezas para cubrir el punto de reorden más los días de cobertura configurados',
    width: '132px',
  },
  {
    title: 'Vendidas',
    sortId: 'soldInWindow',
    tooltip: `Unidades vendidas en los últimos ${historicalDays} días (sin canceladas ni devueltas)`,
    width: '86px',
  },
  { title: 'Confianza', width: '92px' },
  { title: 'Estado', sortId: 'level', tooltip: 'Del más al menos urgente', width: '104px' },
];

interface RestockTabProps {
  projection: RestockProjection;
  view: RestockView;
  onViewChange: (view: RestockView) => void;
}

export function RestockTab({ projection: { items, meta }, view, onViewChange }: RestockTabProps) {
  // Copies the view with the given fields replaced, so one control can't wipe what another has
  // set.
  const change = (changes: Partial<RestockView>) => onViewChange({ ...view, ...changes });
  // Recomputed when the items or the view change, which includes each letter typed in the search.
  const rows = useMemo(() => selectRows(items, view), [items, view]);
  // Built from all the items, not the filtered rows, so choosing one supplier doesn't remove the
  // others from the select. With no suppliers at all, the select isn't drawn.
  const suppliers = useMemo(() => {
    // The map keeps one entry per id: 40 items from 3 suppliers give 3 options. If an id comes
    // with two names, the later one stays. Items without a supplier add nothing, since 'NONE' has
    // an option of its own.
    const byId = new Map(items.flatMap(({ supplier }) => (supplier ? [[supplier.id, supplier.name]] : [])));
    return [...byId].sort(([, a], [, b]) => compareSpanish(a, b));
  }, [items]);
  const isActionable = view.level === 'ACTIONABLE';
  // The default level counts as unfiltered, though it hides rows; choosing 'ALL' counts as
  // filtered and brings up the reset button.
  const isFiltered = view.search !== '' || !isActionable || view.supplier !== 'ALL';

  // Separates three kinds of emptiness: no products at all, none that match the filters, and
  // nothing to restock. The button appears just for the default level, where other levels may
  // still have rows, and it keeps the search and the supplier.
  function emptyText() {
    if (items.length === 0) return 'No hay productos físicos activos';
    return (
      <>
        {isFiltered ? 'Ningún producto coincide con los filtros' : 'Nada por reabastecer ahora mismo'}
        {isActionable && (
          <Button text className="mx-auto mt-1 flex" onClick={() => change({ level: 'ALL' })}>
            Ver todos los productos
          </Button>
        )}
      </>
    );
  }

  return (
    <TabCard
      toolbar={
        <>
          <SearchField
            placeholder="Buscar producto o SKU…"
            value={view.search}
            onChange={(search) => change({ search })}
          />
          <SelectField
            aria-label="Filtrar por estado"
            value={view.level}
            onValueChange={(level) => change({ level: level as LevelFilter })}
            className="h-9 w-44"
          >
            {LEVEL_FILTERS.map(([value, label]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
          {suppliers.length > 0 && (
            <SelectField
              aria-label="Filtrar por proveedor"
              value={view.supplier}
              onValueChange={(supplier) => change({ supplier })}
              className="h-9 w-52"
            >
              <SelectItem value="ALL">Todos los proveedores</SelectItem>
              {suppliers.map(([id, name]) => (
                <SelectItem key={id} value={id!}>
                  {name}
                </SelectItem>
              ))}
              <SelectItem value="NONE">Sin proveedor</SelectItem>
            </SelectField>
          )}
          {isFiltered && (
            <Button variant="secondary" size="small" outline onClick={() => change(UNFILTERED)}>
              Restablecer filtros
            </Button>
          )}
          <Totals>
            {formatCount(rows.length)} de {formatCount(items.length)} productos
          </Totals>
        </>
      }
    >
      {(scroller) => (
        <LongTable
          label="Reabastecimiento"
          className="min-w-[1040px]"
          columns={sortedColumns(columnsFor(meta), view.sorting, (sorting) => change({ sorting }))}
          rows={rows}
          scroller={scroller}
          emptyText={emptyText()}
        >
          {(row) => <RestockRow key={row.id} row={row} today={meta.hoy} />}
        </LongTable>
      )}
    </TabCard>
  );
}

/**
 * The children must be one string because they also serve as the tooltip that shows the cut text
 * in full. That is why callers build them with a template.
 */
const Note = ({ className, children }: { className?: string; children: string }) => (
  <p title={children} className={mergeClassNames('truncate text-xs font-normal text-secondary', className)}>
    {children}
  </p>
);

/** The browser's own tooltip: dozens of ours would hold up the drawing of the rows. */
const Explained = ({ text, className, children }: { text: string; className: string; children: ReactNode }) => (
  <span title={text} className={mergeClassNames('cursor-help', className)}>
    {children}
  </span>
);

/**
 * Draws one suggestion. Its figures are printed as dashes where they say nothing: a daily rate or
 * a suggested quantity of 0, or an unknown coverage.
 */
function RestockRow({ row, today }: { row: RestockSuggestion; today: string }) {
  const { name, supplier, stock, minimumStock, coverageDays, runOutDate, suggestedQty, level } = row;
  // The reason and the supplier share one line, and a missing part is dropped along with its
  // separator. The cell clamps the text, so the tooltip repeats it whole under the name.
  const about = [describeRestockReason(row), supplier?.name].filter(Boolean).join(' · ');
  // When there is something to explain, the label becomes a badge with a tooltip; otherwise it is
  // plain text.
  const confidence = describeConfidence(row);
  // Compares text, which follows the calendar only while both dates are written year first and
  // with padded months and days. An order due today already counts. The result isn't used when
  // open orders cover the need, because the cell then says 'Ya pedido'.
  const isDue = row.orderByDate !== null && row.orderByDate <= today;
  return (
    <LongTableRow>
      <TableCell className="whitespace-normal">
        {/* Flavours and sizes end the name, so it may take a second line. */}
        <div title={`${name}\n${about}`} className="line-clamp-3 leading-tight">
          <p className="font-medium">{name}</p>
          <p className="text-xs leading-tight text-secondary">{about}</p>
        </div>
      </TableCell>
      <TableCell>
        {stock}
        {minimumStock > 0 && <Note>{`mín. ${minimumStock}`}</Note>}
      </TableCell>
      <TableCell>
        <span className="inline-flex items-center gap-1.5">
          {row.dailyRate > 0 ? formatRateNumber(row.dailyRate) : '—'}
          <Trend trend={row.trend} />
        </span>
      </TableCell>
      <TableCell>{coverageDays === null ? '—' : formatCoverageDays(coverageDays, row.coverageCapped)}</TableCell>
      <TableCell>
        {row.coveredByOrders ? (
          <span className="text-secondary">Ya pedido</span>
        ) : (
          <span className={isDue ? 'font-semibold text-danger' : undefined}>{formatOrderByDate(row, today)}</span>
        )}
        {runOutDate && <Note>{`se acaba ${formatIsoDateDmy(runOutDate)}`}</Note>}
      </TableCell>
      <TableCell>
        <span className="font-medium">{suggestedQty > 0 ? suggestedQty : '—'}</span>
        <ShelfLifeMark row={row} />
        <OnOrderNote row={row} />
      </TableCell>
      <TableCell>{row.soldInWindow}</TableCell>
      <TableCell>
        {confidence ? (
          <Explained text={confidence} className={badgeVariants()}>
            {confidenceLabel(row.confidence)}
          </Explained>
        ) : (
          <span className="text-xs">{confidenceLabel(row.confidence)}</span>
        )}
      </TableCell>
      <TableCell>
        <Status tone={RESTOCK_LEVEL_TONES[level]}>{RESTOCK_LEVEL_LABELS[level]}</Status>
      </TableCell>
    </LongTableRow>
  );
}

/**
 * Rising sales take the danger tone and falling ones the success tone, as seen from the stock: the
 * faster it sells, the sooner it runs out.
 */
const TRENDS = {
  increasing: [TrendingUp, 'Subiendo', 'text-danger'],
  decreasing: [TrendingDown, 'Bajando', 'text-success'],
} as const;

function Trend({ trend }: { trend: SalesTrend }) {
  // Must come before the lookup: TRENDS has no entry for 'stable', and taking undefined apart
  // would throw.
  if (trend === 'stable') return null;
  const [Icon, label, tone] = TRENDS[trend];
  // Used twice, as the tooltip and as the icon's accessible name, because the arrow has no visible
  // text.
  const text = `Tendencia: ${label.toLowerCase()} (últimas 2 semanas contra las 2 anteriores)`;
  return (
    <Explained text={text} className={tone}>
      <Icon aria-label={text} className="size-3.5" />
    </Explained>
  );
}

/**
 * Marks a suggestion limited by shelf life. Without a description of the cap nothing is drawn, and
 * the description itself is the tooltip.
 */
function ShelfLifeMark({ row }: { row: RestockSuggestion }) {
  const cap = describeShelfLifeCap(row);
  return (
    cap && (
      <Explained text={`${cap}.`} className="ml-1.5 text-xs text-warning">
        tope por caducidad
      </Explained>
    )
  );
}

/**
 * Tells what is already on order. When that covers the need, the note says so and takes the
 * success tone, in step with the 'Ya pedido' that RestockRow prints from the same flag; otherwise
 * it just states the order.
 */
function OnOrderNote({ row }: { row: RestockSuggestion }) {
  const onOrder = describeOnOrder(row);
  if (!onOrder) return null;
  return row.coveredByOrders ? <Note className="text-success">{`${onOrder} · lo cubre`}</Note> : <Note>{onOrder}</Note>;
}
