/** The products of an order: what was asked for, what the supplier confirmed and what arrived. */
import { useDeferredValue, useState } from 'react';
import { formatMoney, hasAmountToShow, isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import {
  cantidadesDelRenglon,
  cantidadVigenteDelRenglon,
  renglonCambiado,
} from '@/common/rules/purchase-orders/order-money';
import { countOf, formatCount } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '@/common/ui/class-names';
import { Input } from '@/common/ui/fields/input';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { FilaDeRenglon } from '../records/order-rows';
import { precioDelRenglon, type PurchaseOrderView } from '../records/order-view';

/** Enough for the tallest window; the others are drawn right after them. */
const FIRST_LINES = 30;

/**
 * Has to follow the order of the cells in OrderLine. The length is also the colSpan of the empty
 * row, and the titles serve as React keys, so they must stay different from each other. The first
 * column is aligned left and the rest right.
 */
const COLUMNS = ['Producto', 'Pidió', 'Confirmó', 'Llegó', 'Costo c/u', 'Subtotal'];

interface OrderLinesProps {
  pedido: PurchaseOrderView;
  /** Leaves out the lines that the supplier confirmed as they were. */
  onlyChanged: boolean;
}

/**
 * Holds the search text itself but gets onlyChanged from the sheet, because the button that
 * switches it is in the notices. Filtering happens on every render, and the totals below the table
 * take no part in it.
 */
export function OrderLines({ pedido, onlyChanged }: OrderLinesProps) {
  const [search, setSearch] = useState('');
  const isReceived = pedido.status === 'RECEIVED';
  // Both filters must pass. The search also covers the barcode, which the row doesn't show, so a
  // line can match by something that isn't visible in the table.
  const kept = pedido.renglones.filter(
    (line) =>
      (!onlyChanged || renglonCambiado(cantidadesDelRenglon(line))) &&
      matchesSearch([line.productName, line.productSku, line.productBarcode], search),
  );
  // The first render uses 30 and React then renders again with the full count: of 80 lines, 30 are
  // drawn first and all 80 right after. When the list changes later, the count may lag one render
  // behind. A count above the length does no harm, because slice stops at the end: 10 lines with a
  // count of 30 give 10.
  const drawn = useDeferredValue(kept.length, FIRST_LINES);
  // When costs are hidden, the text says that it speaks of quantities alone, so that nobody reads
  // it as proof that the prices stayed the same.
  const nothing = !onlyChanged
    ? 'Nada coincide con la búsqueda.'
    : pedido.conCostos
      ? 'No hay cambios del proveedor.'
      : 'No cambió ninguna cantidad (los precios no se ven).';
  return (
    <section aria-label="Productos" className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold">Productos</h3>
        <Input
          type="search"
          aria-label="Buscar en el pedido"
          placeholder="Buscar en el pedido"
          className="w-56"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
      </div>
      <Table aria-label="Productos del pedido">
        <TableHeader>
          <tr>
            {COLUMNS.map((title, index) => (
              <TableHead key={title} className={index > 0 ? 'text-right' : undefined}>
                {title}
              </TableHead>
            ))}
          </tr>
        </TableHeader>
        <TableBody>
          {kept.slice(0, drawn).map((line) => (
            <OrderLine key={line.id} line={line} isReceived={isReceived} />
          ))}
          {kept.length === 0 && (
            <TableRow>
              <TableCell colSpan={COLUMNS.length} className="text-center text-secondary">
                {nothing}
              </TableCell>
            </TableRow>
          )}
        </TableBody>
      </Table>
      <OrderTotals pedido={pedido} />
    </section>
  );
}

/**
 * The same quantities decide the tint of the row and fill its columns. isReceived goes on to
 * precioDelRenglon, which returns the old price, the price in force and the subtotal together.
 */
function OrderLine({ line, isReceived }: { line: FilaDeRenglon; isReceived: boolean }) {
  const quantities = cantidadesDelRenglon(line);
  const { qtyRequested, qtyConfirmed, qtyReceived } = quantities;
  // The column shows the quantity in force and not the raw qtyConfirmed. It turns bold when it
  // differs from what was asked for: 10 requested and 8 in force draws a bold 8.
  const confirmed = cantidadVigenteDelRenglon(quantities);
  const price = precioDelRenglon(line, isReceived);
  // Only an exact zero counts as out of stock; a missing quantity adds no note.
  const notes = [line.productSku, qtyConfirmed === 0 && 'Sin existencia'].filter(Boolean).join(' · ');
  return (
    <TableRow
      data-testid="renglon-de-la-hoja"
      className={renglonCambiado(quantities) ? '[--row-tint:var(--color-warning-soft)]' : undefined}
    >
      <TableCell minWidth="12rem" className="w-full font-medium">
        <CellText note={notes}>{line.productName}</CellText>
      </TableCell>
      <TableCell className="text-right">{qtyRequested}</TableCell>
      <TableCell className={mergeClassNames('text-right', confirmed !== qtyRequested && 'font-semibold')}>
        {confirmed}
      </TableCell>
      <TableCell className="text-right">{qtyReceived ?? '—'}</TableCell>
      <TableCell className="text-right">
        <UnitPrice {...price} />
      </TableCell>
      <TableCell className="text-right">{formatMoney(price.subtotal)}</TableCell>
    </TableRow>
  );
}

/**
 * The order of the checks matters: a masked price and a missing one have to be ruled out before
 * the subtraction. Prices less than 0.005 apart count as equal, so 10 and 10.004 show one price,
 * while 10 and 10.5 show the old one struck through beside the new.
 */
function UnitPrice({ original, vigente }: Pick<ReturnType<typeof precioDelRenglon>, 'original' | 'vigente'>) {
  if (isMaskedAmount(vigente)) return MASKED_AMOUNT_TEXT;
  if (vigente === null) return <span className="text-secondary">Sin precio</span>;
  if (original === null || Math.abs(original - vigente) < 0.005) return formatMoney(vigente);
  return (
    <>
      <s className="text-xs text-secondary">{formatMoney(original)}</s>{' '}
      <span className="font-semibold">{formatMoney(vigente)}</span>
    </>
  );
}

/**
 * Reads its figures from the order and not from the rows on screen, so neither the search nor the
 * filter of changed lines alters them.
 */
function OrderTotals({ pedido }: { pedido: PurchaseOrderView }) {
  // Nothing is added up here: productos, envio and aPagar come ready from the view. With 100, 20
  // and 120 the line reads as 100 plus shipping of 20 equals 120. Without visible costs, or
  // without shipping to show, only the last amount is printed.
  const { status, totales, conCostos, productos, envio, aPagar } = pedido;
  const isReceived = status === 'RECEIVED';
  // The arrived pieces are false until the order is received, and the filter below removes that
  // before joining.
  const pieces = [
    countOf(totales.renglones, 'producto', 'productos'),
    `pidió ${formatCount(totales.piezasPedidas)} piezas`,
    `confirmó ${formatCount(totales.piezasConfirmadas)}`,
    isReceived && `llegaron ${formatCount(totales.piezasRecibidas)}`,
  ];
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4 gap-y-1 text-sm text-secondary">
      <p>{pieces.filter(Boolean).join(' · ')}</p>
      <p data-testid="total-de-la-hoja" className="tabular-nums">
        {status === 'CANCELLED' ? (
          <>
            Cancelado · se pidió por <s>{formatMoney(totales.pedido)}</s>
          </>
        ) : (
          <>
            {isReceived ? 'Recibido' : 'Confirmado'}{' '}
            {conCostos && hasAmountToShow(envio) && `${formatMoney(productos)} + envío ${formatMoney(envio)} = `}
            <span className="text-base font-semibold text-main">{formatMoney(aPagar)}</span>
          </>
        )}
      </p>
    </div>
  );
}
