/** The spreadsheet of one order. */
import { fromCents, multiplyCents, roundMoney, sumMoney, toCents } from '@/common/money/cents';
import { isMaskedAmount, MASKED_AMOUNT_TEXT, type MaybeMasked } from '@/common/money/money-display';
import type { CellValue } from '@/common/spreadsheets/workbook-types';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import type { PedidoParaExportar, RenglonParaExportar } from './exported-order';

/**
 * Each key is a column's heading and each value its width. The order of the keys is the order of
 * the columns in the sheet, and the row type is derived from them, so a new column must also be
 * filled in NO_CELLS and in the product rows to compile.
 */
const COLUMNS = {
  'Cantidad pedida': 16,
  Producto: 48,
  SKU: 14,
  Código: 16,
  Surtido: 10,
  Llegó: 10,
  'Precio c/u': 12,
  Subtotal: 14,
};

const HEADERS = Object.keys(COLUMNS) as (keyof typeof COLUMNS)[];

type FilaDelLibro = Record<keyof typeof COLUMNS, CellValue>;

export interface LibroDePedido {
  fileName: string;
  encabezado: { Campo: string; Valor: string }[];
  filas: FilaDelLibro[];
  notas: string[];
}

/**
 * Base for the shipping and total rows, which fill only some columns.
 */
const NO_CELLS: FilaDelLibro = {
  'Cantidad pedida': '',
  Producto: '',
  SKU: '',
  Código: '',
  Surtido: '',
  Llegó: '',
  'Precio c/u': '',
  Subtotal: '',
};

/** Without what Windows refuses in a file name. */
const sanearNombreDeArchivo = (text: string): string =>
  text
    .replace(/[\\/:*?"<>|]+/g, '-')
    .replace(/\s+/g, ' ')
    .trim();

/**
 * Only null becomes an empty cell; an amount of 0 is written as 0.
 */
const textoDeImporte = (amount: MaybeMasked | null): CellValue =>
  isMaskedAmount(amount) ? MASKED_AMOUNT_TEXT : (amount ?? '');

/** By what arrived, even if nothing did; before that by what the supplier confirmed, else by what was asked for. */
function subtotalDelRenglon({ precio, llego, surtida, pedida }: RenglonParaExportar): MaybeMasked | null {
  // A missing or hidden price makes the subtotal missing or hidden as well, and must leave before
  // the arithmetic.
  if (precio === null || isMaskedAmount(precio)) return precio;
  // Worked out in cents to avoid decimal drift: 12.5 is 1250 cents, times 8 is 10000, which gives
  // 100. The ?? lets an arrived quantity of 0 stand.
  return fromCents(multiplyCents(toCents(precio), llego ?? surtida ?? pedida));
}

/** Empty while no line has a quantity of this kind. */
function sumOfQuantities(quantities: readonly (number | null)[]): CellValue {
  // Holds for an order without lines too. With at least one known quantity, the nulls count as 0:
  // 8 and null give 8.
  if (quantities.every((quantity) => quantity === null)) return '';
  return quantities.reduce<number>((sum, quantity) => sum + (quantity ?? 0), 0);
}

const unpricedNote = (count: number): string =>
  count === 1
    ? '1 producto no tiene precio todavía: el total no lo incluye.'
    : `${count} productos no tienen precio todavía: el total no los incluye.`;

export function exportarPedidoXlsx({ folio, proveedor, sucursal, fecha, renglones, envio }: PedidoParaExportar) {
  // Hidden shipping counts as 0 here, so it gets no row of its own; the total is masked through
  // isMasked instead.
  const shipping = isMaskedAmount(envio) ? 0 : roundMoney(envio);
  // A single hidden amount hides the total, as a sum of the visible ones would pass for the whole.
  const isMasked = isMaskedAmount(envio) || renglones.some(({ precio }) => isMaskedAmount(precio));
  // Keeps the numbers only, so lines without a price add nothing to the total; the note built from
  // unpriced says so.
  const subtotals = renglones.map(subtotalDelRenglon).filter((amount) => typeof amount === 'number');
  const unpriced = renglones.filter(({ precio }) => precio === null).length;
  // The rows run products, shipping if there is any, then the total. The quantity asked for is
  // always summed, since no line lacks it, while the other two sums may stay empty.
  return {
    fileName: `${sanearNombreDeArchivo(`Pedido ${folio} · ${proveedor}`)}.xlsx`,
    encabezado: [
      { Campo: 'Pedido', Valor: folio },
      { Campo: 'Proveedor', Valor: proveedor },
      { Campo: 'Entregar en', Valor: sucursal },
      { Campo: 'Fecha', Valor: fecha },
    ],
    filas: [
      ...renglones.map((line) => ({
        'Cantidad pedida': line.pedida,
        Producto: line.nombre,
        SKU: line.sku ?? '',
        Código: line.codigo ?? '',
        Surtido: line.surtida ?? '',
        Llegó: line.llego ?? '',
        'Precio c/u': textoDeImporte(line.precio),
        Subtotal: textoDeImporte(subtotalDelRenglon(line)),
      })),
      ...(shipping > 0 ? [{ ...NO_CELLS, Producto: 'Envío', Subtotal: shipping }] : []),
      {
        ...NO_CELLS,
        'Cantidad pedida': renglones.reduce((sum, { pedida }) => sum + pedida, 0),
        Producto: 'Total',
        Surtido: sumOfQuantities(renglones.map(({ surtida }) => surtida)),
        Llegó: sumOfQuantities(renglones.map(({ llego }) => llego)),
        Subtotal: isMasked ? MASKED_AMOUNT_TEXT : sumMoney([...subtotals, shipping]),
      },
    ],
    notas: unpriced > 0 ? [unpricedNote(unpriced)] : [],
  } satisfies LibroDePedido;
}

/**
 * Lays the book out on one sheet: the order's data, a blank row, the headings, the rows and then
 * the notes. Cells are picked by going through HEADERS, so they line up with their headings
 * whatever the order of keys in a row.
 */
export async function descargarLibroDePedido({ fileName, encabezado, filas, notas }: LibroDePedido) {
  await saveSpreadsheet(fileName, [
    {
      name: 'Pedido',
      widths: Object.values(COLUMNS),
      rows: [
        ...encabezado.map(({ Campo, Valor }) => [Campo, Valor]),
        [],
        HEADERS,
        ...filas.map((row) => HEADERS.map((header) => row[header])),
        ...notas.map((note) => [note]),
      ],
    },
  ]);
  // Counts shipping and total as rows, but not the headings or notes: two products with shipping
  // give 4.
  return { fileName, rowCount: filas.length };
}
