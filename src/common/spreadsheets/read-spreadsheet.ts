/** Reads a picked spreadsheet into rows, protecting what spreadsheets damage most: dates and codes made of digits. */
import { errorMessageOr } from '@main/bridge/envelope';
import { normalizarFechaDeCelda } from './cell-dates';
import { distinctKeys } from './column-keys';
import { runWorkbookJob } from './run-workbook-job';
import type { CellValue, ParsedSheet } from './workbook-types';

/** Cell values by header text. Keys that begin with two underscores are never data; "__EMPTY" has no header. */
export interface FilaDeExcel {
  [header: string]: CellValue | string[] | undefined;
  /** The row's number in the sheet, from 1. */
  __fila: number;
  /** The text columns that held a number, which may have lost leading zeros or last digits. */
  __numericas?: string[];
}

type Columns = readonly string[] | ((header: string) => boolean);

export interface OpcionesDeLectura {
  /** Their numbers become days. */
  columnasDeFecha?: Columns;
  /** Their numbers become digits. */
  columnasDeTexto?: Columns;
  /** The sheet to read; the first when none has this name. */
  hoja?: string;
  /** Knows the headings where other rows may stand above them. By default, and when it knows none, they are the first row. */
  esEncabezado?: (cells: readonly string[]) => boolean;
}

const isData = (key: string) => !key.startsWith('__');

const isNamedBy = (columns: Columns | undefined, key: string) =>
  isData(key) && (typeof columns === 'function' ? columns(key) : Boolean(columns?.includes(key)));

/** Only at the start: a product may have either word in its name. */
const isTemplateHint = (first: CellValue | undefined) =>
  typeof first === 'string' && /^\((Requerido|Opcional)\)/.test(first);

function tableOf({ keys, rows }: ParsedSheet, isHeading: OpcionesDeLectura['esEncabezado']) {
  const at = isHeading && !isHeading(keys) ? rows.findIndex(({ values }) => isHeading(values.map(String))) : -1;
  return at < 0 ? { keys, rows } : { keys: distinctKeys(rows[at]!.values.map(String)), rows: rows.slice(at + 1) };
}

function rowsOf(sheet: ParsedSheet, options: OpcionesDeLectura): FilaDeExcel[] {
  const { keys, rows } = tableOf(sheet, options.esEncabezado);
  const columns = keys.map((key) => ({
    key,
    isDate: isNamedBy(options.columnasDeFecha, key),
    isText: isNamedBy(options.columnasDeTexto, key),
  }));
  return rows
    .filter(({ values }) => !isTemplateHint(values[0]) && keys.some((key, at) => isData(key) && values[at] !== ''))
    .map(({ number, values }) => {
      const numeric: string[] = [];
      const entries = columns.map(({ key, isDate, isText }, at) => {
        const value = values[at];
        if (typeof value !== 'number' || !(isDate || isText)) return [key, value];
        if (isDate) return [key, normalizarFechaDeCelda(value, sheet.is1904)];
        numeric.push(key);
        return [key, String(value)];
      });
      return { ...Object.fromEntries(entries), __fila: number, ...(numeric.length > 0 && { __numericas: numeric }) };
    });
}

const MAX_FILE_BYTES = 10 * 1024 * 1024;

/** All rows with data, in sheet order, or a failure: never a partial list. */
export async function leerArchivoExcel(file: Blob, options: OpcionesDeLectura = {}): Promise<FilaDeExcel[]> {
  if (file.size > MAX_FILE_BYTES) throw new Error('El archivo es demasiado grande (máximo 10MB)');
  const bytes = await file.arrayBuffer().catch((cause: unknown) => {
    throw new Error('Error al leer el archivo', { cause });
  });
  try {
    return rowsOf(await runWorkbookJob('parseSheet', new Uint8Array(bytes), options.hoja), options);
  } catch (cause) {
    throw new Error(`Error al leer el archivo Excel: ${errorMessageOr(cause, String(cause))}`, { cause });
  }
}
