/** What the chosen supplier sells: the user ticks products into the order and says how many of each. */
import { LoaderCircle } from 'lucide-react';
import { memo, type RefObject, useId, useMemo, useState } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Status } from '@/common/ui/display/status';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { Input } from '@/common/ui/fields/input';
import { LongTable, type LongTableColumn, LongTableRow, TwoLines } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import { RESTOCK_LEVEL_LABELS, RESTOCK_LEVEL_TONES } from '@/features/inventory/projections/public/projection-texts';
import type { ChosenSupplier, RenglonDelPedidoNuevo } from './order-lines';
import { QuantityField } from './quantity-field';
import {
  buscarEnElCatalogo,
  type FilaDelCatalogoDelProveedor,
  FILTROS_DEL_CATALOGO,
  type FiltroDelCatalogo,
} from './supplier-catalogue';

/**
 * The six cells of CatalogueRow follow this order and have to change together with it.
 */
const COLUMNS: readonly LongTableColumn[] = [
  { header: <span className="sr-only">Pedir</span>, width: '44px' },
  { header: 'Producto' },
  { header: 'Existencia', width: '240px' },
  { header: 'Sugerido', width: '104px' },
  { header: 'Costo c/u', width: '104px', className: 'text-right' },
  { header: 'Le pides', width: '164px' },
];

interface CatalogoDelProveedorProps {
  proveedor: ChosenSupplier;
  /**
   * The whole catalogue of the supplier, before the filter and search of this tab.
   */
  filas: readonly FilaDelCatalogoDelProveedor[];
  /**
   * May hold products of other suppliers too; they match no row here and are passed over.
   */
  renglones: readonly RenglonDelPedidoNuevo[];
  /**
   * Tells an empty list that is still arriving from a supplier without products.
   */
  cargando: boolean;
  /** The projection is still being computed. */
  calculandoSugerencia: boolean;
  /** The projection could not be computed. */
  sinSugerencia: boolean;
  /**
   * Shown on the button, which is disabled at 0 and while the projection is being computed.
   */
  urgentesPorMarcar: number;
  /** These keep their identity, so that a typed quantity draws one row. */
  onAlternar: (row: FilaDelCatalogoDelProveedor) => void;
  /**
   * Gets the text as typed, which may not be a readable quantity yet.
   */
  onCambiarCantidad: (productId: string, text: string) => void;
  onMarcarUrgente: () => void;
  scroller: RefObject<HTMLElement | null>;
}

/**
 * Joins two sources that change at different times: the rows of the catalogue and the lines of the
 * order. A row carries the product, its stock and its suggestion; whether it is ticked, and with
 * what quantity, comes only from the lines. Ticking and typing go out through the callbacks and
 * come back as new lines, so this component keeps no copy of the order, just its filter and
 * search.
 */
export function CatalogoDelProveedor(props: CatalogoDelProveedorProps) {
  const { proveedor, filas, renglones, cargando, calculandoSugerencia, sinSugerencia, urgentesPorMarcar } = props;
  const [filter, setFilter] = useState<FiltroDelCatalogo>('todos');
  const [search, setSearch] = useState('');
  // The counts cover all the rows, whatever is typed in the search, so they can exceed what the
  // table shows. With 4 of 7 rows suggested, that filter still ends in "· 4" when the search
  // leaves one row.
  const filters = useMemo(
    () =>
      FILTROS_DEL_CATALOGO.map(({ clave, etiqueta, pasa }) => ({
        key: clave,
        label: `${etiqueta} · ${filas.filter(pasa).length}`,
      })),
    [filas],
  );
  const shown = useMemo(
    () => buscarEnElCatalogo(filas.filter(FILTROS_DEL_CATALOGO.find(({ clave }) => clave === filter)!.pasa), search),
    [filas, filter, search],
  );
  // A product that isn't in the order has no entry and gives undefined, which draws its row
  // unticked. The map is new after each keystroke, but the rows receive only the text out of it,
  // and equal texts don't redraw them.
  const typed = useMemo(() => new Map(renglones.map((line) => [line.productId, line.cantidad])), [renglones]);

  // Has to stay below the hooks, because React needs the same hooks to run on each draw. During
  // loading the table is drawn instead, with its own text for the wait.
  if (!cargando && filas.length === 0)
    return (
      <p className="py-6 text-center text-sm text-balance text-secondary">
        {proveedor.name} no tiene productos asignados. Asígnaselos en Inventario → Productos, o agrega lo que le pides
        en la pestaña «Pedido».
      </p>
    );
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <Input
          type="search"
          aria-label="Buscar en su catálogo"
          placeholder="Buscar en su catálogo: nombre, SKU, código o categoría"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          className="min-w-60 flex-1"
        />
        <ToggleGroup
          label="Qué productos se muestran"
          options={filters}
          isPressed={(key) => key === filter}
          onPress={setFilter}
        />
        <Button
          variant="neutral"
          size="small"
          icon={calculandoSugerencia && <LoaderCircle aria-hidden className="animate-spin" />}
          disabled={calculandoSugerencia || urgentesPorMarcar === 0}
          onClick={props.onMarcarUrgente}
        >
          Marcar lo urgente ({calculandoSugerencia ? '…' : urgentesPorMarcar})
        </Button>
      </div>
      <p className="text-xs text-secondary">
        {sinSugerencia
          ? 'No se pudo calcular lo que sugiere la lista de compras: marca a mano lo que le pides.'
          : '«Sugerido» es lo que propone la lista de compras. «Marcar lo urgente» marca, como ella, los urgentes y los agotados que aún se venden; lo de «Pronto», «Revisar» o sin ventas lo decides tú.'}
      </p>
      <LongTable
        label={`Catálogo de ${proveedor.name}`}
        columns={COLUMNS}
        rows={shown}
        scroller={props.scroller}
        emptyText={cargando ? 'Cargando su catálogo…' : 'Ningún producto de su catálogo coincide.'}
      >
        {(row) => (
          <CatalogueRow
            key={row.producto.id}
            row={row}
            quantity={typed.get(row.producto.id)}
            onToggle={props.onAlternar}
            onQuantity={props.onCambiarCantidad}
          />
        )}
      </LongTable>
    </div>
  );
}

interface CatalogueRowProps {
  /**
   * Compared by identity, so the rows should be rebuilt only when their facts change.
   */
  row: FilaDelCatalogoDelProveedor;
  /** As typed; undefined while the product is not in the order. */
  quantity: string | undefined;
  /**
   * Takes the whole row rather than an id, since a tick turns its product and suggestion into a
   * line: 12 pieces where 12 are suggested, 1 where nothing is.
   */
  onToggle: (row: FilaDelCatalogoDelProveedor) => void;
  onQuantity: (productId: string, text: string) => void;
}

/**
 * Gets the quantity as a string, not the line, so that when "1" becomes "12" for one product the
 * props of the other rows stay equal and memo skips them.
 */
const CatalogueRow = memo(function CatalogueRow({ row, quantity, onToggle, onQuantity }: CatalogueRowProps) {
  const { producto, existencia, minimo, agotado, enMinimo, enCamino, sugerida, nivel, motivo } = row;
  const { id, name, categoryName, sku, cost } = producto;
  // Links the name in the second cell to the checkbox in the first, so that pressing the name
  // ticks the product too. It has to differ between rows, or a label would act on another product.
  const tick = useId();
  // Leaves out whichever part is null or empty, so no separator is left dangling: a product with
  // only the SKU "PV-1" shows "PV-1", and one with neither shows a dash.
  const details = [categoryName, sku].filter(Boolean).join(' · ') || '—';
  // Compares with undefined on purpose: a field that was just emptied holds "", and a test for
  // truth would untick the row and take the field away while the user is typing.
  const isOrdered = quantity !== undefined;
  // Being out of stock outranks being at the minimum, in both text and color, and a minimum of 0
  // isn't mentioned. The suggestion needs both an amount and a level, otherwise a dash stands
  // there; the reason in its tooltip is kept even then. For a product that doesn't sell, the
  // reason also appears beside the name, where it is seen before ticking.
  return (
    <LongTableRow isMarked={isOrdered}>
      <TableCell>
        <Checkbox id={tick} aria-label={`Pedir ${name}`} checked={isOrdered} onCheckedChange={() => onToggle(row)} />
      </TableCell>
      <TableCell title={[name, details, row.noSeVende && motivo].filter(Boolean).join(' · ')}>
        <TwoLines
          first={
            <label htmlFor={tick} className="font-medium">
              {name}
            </label>
          }
          second={
            <>
              {details}
              {row.noSeVende && motivo && <span className="text-warning"> · {motivo}</span>}
            </>
          }
        />
      </TableCell>
      <TableCell title={enCamino?.texto}>
        <span className={mergeClassNames(agotado ? 'text-danger' : enMinimo && 'text-warning')}>
          {agotado ? 'Agotado' : `Quedan ${existencia}`}
          {minimo > 0 && ` · mín ${minimo}`}
        </span>
        {enCamino && (
          <span
            className={mergeClassNames('block truncate text-xs', enCamino.cubre ? 'text-success' : 'text-secondary')}
          >
            {enCamino.texto}
            {enCamino.cubre && ' · lo cubre'}
          </span>
        )}
      </TableCell>
      <TableCell title={motivo ?? undefined}>
        {sugerida === null || nivel === null ? (
          '—'
        ) : (
          <div className="flex flex-col items-start">
            <span>{sugerida}</span>
            <Status tone={RESTOCK_LEVEL_TONES[nivel]}>{RESTOCK_LEVEL_LABELS[nivel]}</Status>
          </div>
        )}
      </TableCell>
      <TableCell className="text-right">
        {cost === null ? <i className="text-secondary">Sin costo</i> : formatMoney(cost)}
      </TableCell>
      <TableCell>
        {isOrdered ? (
          <QuantityField label={`Cuántas de ${name}`} value={quantity} onChange={(text) => onQuantity(id, text)} />
        ) : (
          '—'
        )}
      </TableCell>
    </LongTableRow>
  );
});
