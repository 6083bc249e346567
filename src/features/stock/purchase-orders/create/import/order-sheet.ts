/** Reads the product rows of a supplier's price list or of a hand-made sheet. */
import { MAX_RENGLONES_POR_PEDIDO } from '@/common/rules/purchase-orders/order-states';
import { leerEntero, limpiarTexto } from '@/common/spreadsheets/cell-values';
import { type FilaDeExcel, leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import { rowsWithoutTextMarks } from '@/common/spreadsheets/text-marks';
import { formatCount } from '@/common/text/counts';
import { normalizarTexto } from '../order-lines';

/** By field, as `normalizarTexto` writes them. */
const SINONIMOS_DE_COLUMNAS = {
  cantidad: ['cantidad', 'cant', 'cant.', 'piezas', 'pzas', 'pz', 'unidades', 'qty', 'cantidad pedida', 'pedido'],
  producto: ['producto', 'productos', 'descripcion', 'nombre', 'articulo', 'concepto', 'nombre del producto'],
  sku: ['sku', 'clave', 'clave del producto', 'codigo interno'],
  codigo: ['codigo', 'codigo de barras', 'cod. barras', 'cod barras', 'barcode', 'ean', 'upc'],
} as const satisfies Record<string, readonly string[]>;

/**
 * A new field takes a new key in the synonyms table. The type and the list below follow from it,
 * but `columnsOf` and the row reader name the fields they need one by one.
 */
type Field = keyof typeof SINONIMOS_DE_COLUMNAS;
const FIELDS = Object.keys(SINONIMOS_DE_COLUMNAS) as Field[];

/** Rows that close a sheet instead of naming a product. */
const FILAS_DE_TOTALES = ['total', 'envio'] as const;

export interface RenglonDelExcel {
  /** The row's number in the sheet, from 1. */
  fila: number;
  /**
   * Null when the cell holds no whole number above zero. The row is kept all the same, so that
   * `empatarRenglones` can mark it as invalid instead of losing it.
   */
  cantidad: number | null;
  /**
   * Empty, not null, when the sheet has no such column or the cell is blank.
   */
  producto: string;
  sku: string | null;
  codigo: string | null;
}

export interface LecturaDelExcel {
  renglones: RenglonDelExcel[];
  /** Any of them refuses the file. */
  errores: string[];
  avisos: string[];
}

/**
 * The whole header has to equal a synonym once normalized, so a longer header that merely contains
 * «cantidad» gives null.
 */
function campoDeColumna(header: string): Field | null {
  const name = normalizarTexto(header);
  return FIELDS.find((field) => (SINONIMOS_DE_COLUMNAS[field] as readonly string[]).includes(name)) ?? null;
}

/** Their long codes would lose digits as numbers. */
export const isCodeColumn = (header: string): boolean => /sku|c[oó]digo|barras|clave/i.test(header);

type Cell = FilaDeExcel[string];
const textOf = (cell: Cell): string => limpiarTexto(Array.isArray(cell) ? cell.join(' ') : cell);

/**
 * Thousands separators and a zero fraction pass: '1,200' gives 1200 and '12.0' gives 12, while 0,
 * 2.5 and 'doce' give null.
 */
export function cantidadDelExcel(cell: Cell): number | null {
  const read = leerEntero(textOf(cell));
  return read.ok && read.valor > 0 ? read.valor : null;
}

/** The gym's own order sheets begin with the order's folio and supplier. */
function isHeading(cells: readonly string[]): boolean {
  // A row counts as the heading only if it names a quantity and at least one column that
  // identifies the product, which the lines with folio and supplier don't.
  const fields = new Set(cells.map(campoDeColumna));
  return fields.has('cantidad') && (['producto', 'sku', 'codigo'] as const).some((field) => fields.has(field));
}

/** Fails when the file is no spreadsheet. */
export const leerPedidoDeExcel = async (file: Blob): Promise<LecturaDelExcel> =>
  leerRenglonesDelExcel(
    rowsWithoutTextMarks(await leerArchivoExcel(file, { columnasDeTexto: isCodeColumn, esEncabezado: isHeading })),
  );

/**
 * `__fila` is optional here, so rows that carry no number of their own can be read too.
 */
type SheetRow = Omit<FilaDeExcel, '__fila'> & { __fila?: number };

function columnsOf(rows: readonly SheetRow[]) {
  // The headers come from all rows, because a row may lack some of the keys. The set keeps them in
  // the order in which they first appear, and that order decides between two columns of one field.
  const headers = new Set(rows.flatMap((row) => Object.keys(row)));
  const columns: Partial<Record<Field, string>> = {};
  const ignored: string[] = [];
  for (const header of headers) {
    // Keys that begin with `__` carry data about the row, such as its number, and are no columns
    // of the sheet.
    if (header.startsWith('__')) continue;
    const field = campoDeColumna(header);
    // The first column of a field wins. With «Cant.» before «Cantidad», the quantity is read from
    // «Cant.» and «Cantidad» is reported as ignored.
    if (field && columns[field] === undefined) columns[field] = header;
    else if (header.trim() !== '') ignored.push(header);
  }
  return { columns, ignored };
}

/**
 * Counts the cells of ignored columns too, so a name with a price beside it is no lone note.
 */
const hasOneCell = (row: SheetRow): boolean =>
  Object.entries(row).filter(([key, cell]) => !key.startsWith('__') && textOf(cell) !== '').length === 1;

const refused = (errores: string[]): LecturaDelExcel => ({ renglones: [], errores, avisos: [] });

export function leerRenglonesDelExcel(rows: readonly SheetRow[]): LecturaDelExcel {
  const { columns, ignored } = columnsOf(rows);
  // The checks are independent, so the user learns of each problem at once: a sheet without rows
  // gets all three messages, as it has no columns either.
  const errores = [
    rows.length === 0 && 'El archivo no trae filas.',
    !columns.cantidad && 'Falta la columna «Cantidad».',
    !columns.producto && !columns.sku && !columns.codigo && 'Falta la columna «Producto» (o «SKU», o «Código»).',
  ].filter((error) => error !== false);
  if (errores.length > 0) return refused(errores);

  const renglones: RenglonDelExcel[] = [];
  const totals = new Set<string>();
  let empty = 0;
  rows.forEach((row, at) => {
    const cellOf = (field: Field) => (columns[field] === undefined ? undefined : row[columns[field]]);
    const [producto, sku, codigo] = [textOf(cellOf('producto')), textOf(cellOf('sku')), textOf(cellOf('codigo'))];
    const name = normalizarTexto(producto);
    // Only the columns in use decide whether a row is empty: one that holds just a price counts as
    // empty. This test comes first because a blank row would otherwise become a line without
    // product or quantity. The next one asks for no code, so that a product called «Total» with a
    // code stays a line.
    if (!producto && !sku && !codigo && !textOf(cellOf('cantidad'))) empty++;
    else if (!sku && !codigo && FILAS_DE_TOTALES.some((total) => total === name)) totals.add(name);
    // What stands alone under the total is a note.
    else if (!totals.has('total') || !hasOneCell(row))
      renglones.push({
        fila: row.__fila ?? at + 2,
        cantidad: cantidadDelExcel(cellOf('cantidad')),
        producto,
        sku: sku || null,
        codigo: codigo || null,
      });
  });

  // The limit is checked after empty, total and shipping rows are gone, but lines with an unusable
  // quantity still count towards it.
  if (renglones.length > MAX_RENGLONES_POR_PEDIDO)
    return refused([
      `El archivo trae ${formatCount(renglones.length)} productos y un pedido admite ${MAX_RENGLONES_POR_PEDIDO}: pártelo en dos.`,
    ]);
  // Unlike the errors, these accompany the lines and don't stop the import.
  const avisos = [
    ignored.length > 0 && `Se ignoran las columnas: ${ignored.join(', ')}.`,
    empty > 0 && (empty === 1 ? 'Se saltó 1 fila vacía.' : `Se saltaron ${empty} filas vacías.`),
    totals.has('envio') && 'El envío del Excel no se importa: si lo cobra, márcalo en «Agregar costo de envío».',
    totals.has('total') && 'Se saltó la fila «Total»: el total lo calcula el pedido.',
  ].filter((notice) => notice !== false);
  return { renglones, errores: [], avisos };
}
