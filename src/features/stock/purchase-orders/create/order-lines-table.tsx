/** The products of the order that is being built, with a field for each quantity. */
import { Trash2 } from 'lucide-react';
import { memo, type RefObject, useMemo } from 'react';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import {
  cantidadesDelRenglon,
  importeConfirmadoDelRenglon,
  leerCantidadDelRenglon,
} from '@/common/rules/purchase-orders/order-money';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { LongTable, type LongTableColumn, LongTableRow, TwoLines } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import type { ProductoDelCatalogo } from '../records/order-rows';
import {
  type ChosenSupplier,
  coincideConBusqueda,
  notaDeProveedor,
  type RenglonDelPedidoNuevo,
  wholePieces,
} from './order-lines';
import { QuantityField } from './quantity-field';

/**
 * The cells of OrderLineRow follow this order, one per column, so a column that is added, moved or
 * dropped here needs the same change there.
 */
const COLUMNS: readonly LongTableColumn[] = [
  { header: 'Producto' },
  { header: 'Cantidad', width: '164px' },
  { header: 'Costo c/u', width: '116px', className: 'text-right' },
  { header: 'Subtotal', width: '128px', className: 'text-right' },
  { header: <span className="sr-only">Quitar</span>, width: '56px' },
];

interface OrderLinesTableProps {
  /**
   * In the order in which they are drawn; a search hides lines but doesn't sort them.
   */
  lines: readonly RenglonDelPedidoNuevo[];
  search: string;
  /**
   * Used only to renew the notes of lines whose origin is "agregado".
   */
  catalogue: readonly ProductoDelCatalogo[];
  /**
   * While it is null, the renewed note of a product that has a supplier reads "su proveedor es
   * otro".
   */
  supplier: ChosenSupplier | null;
  scroller: RefObject<HTMLElement | null>;
  /** These keep their identity, so that a typed quantity draws one row. */
  onQuantity: (productId: string, text: string) => void;
  onRemove: (productId: string) => void;
}

export function OrderLinesTable(props: OrderLinesTableProps) {
  const { lines, search, catalogue, supplier, scroller, onQuantity, onRemove } = props;
  // One lookup by id for all the lines, built again only when the catalogue is another array. The
  // caller should therefore pass the same array between draws.
  const products = useMemo(() => new Map(catalogue.map((product) => [product.id, product])), [catalogue]);
  // A blank search has to be told apart here, because coincideConBusqueda finds nothing for an
  // empty query and the table would look empty. A search of "-" isn't blank, but it has no word
  // left once normalized, so it shows a line only if the barcode contains "-".
  const shown = search.trim()
    ? lines.filter(({ nombre, sku, codigo }) => coincideConBusqueda({ name: nombre, sku, barcode: codigo }, search))
    : lines;

  /** What the supplier has to do with the product follows a change of supplier. */
  const noteOf = ({ productId, origen, nota }: RenglonDelPedidoNuevo) => {
    // A line from a sheet keeps the note it was made with, such as "fila 2 del Excel". An added
    // line also falls back to its stored note when its product isn't in the catalogue, for example
    // while that can't be read.
    const product = origen === 'agregado' && products.get(productId);
    return product ? notaDeProveedor(product, supplier) : nota;
  };
  return (
    <LongTable
      label="Productos del pedido"
      columns={COLUMNS}
      rows={shown}
      scroller={scroller}
      emptyText={`Nada en el pedido coincide con «${search.trim()}».`}
    >
      {(line) => (
        <OrderLineRow
          key={line.productId}
          line={line}
          note={noteOf(line)}
          onQuantity={onQuantity}
          onRemove={onRemove}
        />
      )}
    </LongTable>
  );
}

interface OrderLineRowProps {
  line: RenglonDelPedidoNuevo;
  note: string | null;
  onQuantity: (productId: string, text: string) => void;
  onRemove: (productId: string) => void;
}

/**
 * Drawn again only when a prop differs by identity. The note is a string and compares by its text,
 * so working it out on each draw of the table costs no row a redraw; a line must be replaced by a
 * new object when it changes, not altered in place.
 */
const OrderLineRow = memo(function OrderLineRow({ line, note, onQuantity, onRemove }: OrderLineRowProps) {
  const { productId, nombre, cantidad, costo, origen, sugerida, existencia } = line;
  const quantity = leerCantidadDelRenglon(cantidad);
  // Built for each origin but shown only for "sugerencia", so a null suggestion of the other
  // origins doesn't reach the screen. Stock of 4.7 reads "quedan 4"; unknown or negative stock
  // reads "quedan 0".
  const suggestion = `Sugerido ${sugerida} · quedan ${wholePieces(existencia)}`;
  // Text that can't be read isn't a change: with a suggestion of 12, "40" adds "lo cambiaste",
  // while a field emptied halfway through typing doesn't.
  const isChanged = quantity !== null && quantity !== sugerida;
  return (
    <LongTableRow>
      <TableCell title={nombre}>
        <TwoLines
          first={<span className="font-medium">{nombre}</span>}
          second={
            origen === 'sugerencia' ? (
              `${suggestion}${isChanged ? ' · lo cambiaste' : ''}`
            ) : (
              <>
                <Badge className="mr-1.5 h-4 px-1.5">{origen === 'excel' ? 'Excel' : 'Agregado'}</Badge>
                {note}
              </>
            )
          }
        />
      </TableCell>
      <TableCell>
        <QuantityField
          label={`Cantidad de ${nombre}`}
          value={cantidad}
          onChange={(text) => onQuantity(productId, text)}
        />
      </TableCell>
      <TableCell className="text-right">
        {costo === null ? <span className="text-secondary">Sin costo</span> : formatMoney(costo)}
      </TableCell>
      <TableCell className="text-right">{subtotalOf(quantity, costo)}</TableCell>
      <TableCell>
        <IconButton
          label={`Quitar ${nombre} del pedido`}
          title="Quitar"
          icon={<Trash2 aria-hidden />}
          onClick={() => onRemove(productId)}
        />
      </TableCell>
    </LongTableRow>
  );
});

/**
 * An unreadable quantity or an absent cost gives a dash, even where the cost is masked. The mask
 * is tested before the calculation, which needs a real number as unit cost.
 */
function subtotalOf(quantity: number | null, cost: RenglonDelPedidoNuevo['costo']): string {
  if (quantity === null || cost === null) return '—';
  if (isMaskedAmount(cost)) return MASKED_AMOUNT_TEXT;
  return formatMoney(importeConfirmadoDelRenglon(cantidadesDelRenglon({ qtyRequested: quantity, unitCost: cost })));
}
