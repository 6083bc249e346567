/** Turns the bytes of an .xlsx, .xls or .csv file into the stored values of one sheet. Runs in the worker. */
import { type CellObject, read, utils, type WorkBook } from '@e965/xlsx';
import { unzipSync } from 'fflate';
import { formatCount } from '@/common/text/counts';
import { distinctKeys } from './column-keys';
import { prepareXlsx } from './prepare-xlsx';
import type { CellValue, ParsedSheet } from './workbook-types';

const startsWith = (bytes: Uint8Array, ...first: number[]) => first.every((byte, at) => bytes[at] === byte);

const isZip = (bytes: Uint8Array) => startsWith(bytes, 0x50, 0x4b) && bytes[2]! < 9 && bytes[3]! < 9;
const isCompoundDocument = (bytes: Uint8Array) => startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0);
const isWorksheetStream = (bytes: Uint8Array) => bytes[0] === 0x09 && bytes[1]! <= 0x08;

/** The text of a file that the parser would take for single bytes: UTF-8 without a mark, and big-endian UTF-16. */
function decodedText(bytes: Uint8Array): string | null {
  if (startsWith(bytes, 0xfe, 0xff)) return new TextDecoder('utf-16be').decode(bytes);
  if (startsWith(bytes, 0xef, 0xbb, 0xbf) || bytes.every((byte) => byte < 0x80)) return null;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}

const windows1252 = new TextDecoder('windows-1252');

/**
 * The parser reads single bytes as Latin-1, which has control characters where Windows has “ ” ’ – and €. Text from a PDF
 * may hold each accent as a character of its own; stored like that, no search in SQL would find the name.
 */
const repairedText = (text: string) =>
  text.replace(/[\x80-\x9f]/g, (control) => windows1252.decode(Uint8Array.of(control.charCodeAt(0)))).normalize('NFC');

/** From the header line alone: the parser's own guess counts the data too, where "19,90" outnumbers the semicolons. */
function separatorOf(start: string): string {
  const header = /[^\r\n]+/.exec(start.replace(/"[^"]*"/g, ''))?.[0] ?? '';
  const count = (separator: string) => header.split(separator).length;
  return [',', ';', '\t', '|'].reduce((best, other) => (count(other) > count(best) ? other : best));
}

/** A small file can unpack into more than the window's memory holds. */
const MAX_UNPACKED_BYTES = 250 * 1024 * 1024;

function unpackedSize(zip: Uint8Array): number {
  let size = 0;
  unzipSync(zip, {
    filter: ({ originalSize }) => {
      size += originalSize;
      return false;
    },
  });
  return size;
}

/** Its message is Spanish, and goes on in the sentence "Error al leer el archivo Excel: …". */
class UnreadableFile extends Error {}

/** The parser's own messages are English, and tell what broke in it rather than in the file. */
function reasonOf(error: unknown): string {
  if (error instanceof UnreadableFile) return error.message;
  return /password|encrypt/i.test(String(error))
    ? 'el archivo tiene contraseña. Guárdalo sin ella y vuelve a subirlo'
    : 'el archivo está dañado o no es una hoja de cálculo';
}

function readWorkbook(bytes: Uint8Array): WorkBook {
  try {
    return parseWorkbook(bytes);
  } catch (error) {
    throw new Error(reasonOf(error), { cause: error });
  }
}

function parseWorkbook(bytes: Uint8Array): WorkBook {
  // `raw` keeps csv cells as written: "0123" stays text. A formula would be written out anew for each cell that shares it.
  const options = { raw: true, dense: true, cellHTML: false, cellFormula: false, type: 'array' } as const;
  if (isZip(bytes)) {
    if (unpackedSize(bytes) > MAX_UNPACKED_BYTES) throw new UnreadableFile('el archivo tiene demasiados datos');
    return read(prepareXlsx(bytes), options);
  }
  if (isCompoundDocument(bytes) || isWorksheetStream(bytes)) return read(bytes, options);

  const start = windows1252.decode(bytes.subarray(0, 4096));
  // The parser takes whatever it doesn't know for a csv, even a picture.
  const isUtf16 = startsWith(bytes, 0xff, 0xfe) || startsWith(bytes, 0xfe, 0xff);
  if (!isUtf16 && start.includes('\0')) throw new UnreadableFile('el archivo no es una hoja de cálculo');
  const text = decodedText(bytes);
  return read(text ?? bytes, { ...options, type: text === null ? 'array' : 'string', FS: separatorOf(start) });
}

const MAX_EMPTY_COLUMNS = 100;
/** The window checks every row while somebody waits, and no gym has as many members or products. */
const MAX_ROWS = 20_000;
/** Every row gets all columns, so a long heading over many short rows would grow far beyond the file's size. */
const MAX_CELLS = 5_000_000;
/** A file holds a text once, however many cells show it; the window gets a copy for each. */
const MAX_CHARACTERS = 50_000_000;

/**
 * Measured from the cells. The area that the file declares may be too small, which would lose rows, or cover the whole
 * sheet because of one coloured cell.
 */
function usedArea(grid: readonly (readonly CellObject[])[]): { rows: number[]; columns: number[] } {
  // The arrays are sparse: `Object.keys` visits only what exists, in ascending order.
  const indexesOf = (cells: readonly unknown[] = []) => Object.keys(cells).map(Number);
  const rows = indexesOf(grid).filter((row) => indexesOf(grid[row]).length > 0);
  const filled = [...new Set(rows.flatMap((row) => indexesOf(grid[row])))].toSorted((a, b) => a - b);
  const [first = 0, last = -1] = [filled[0], filled.at(-1)];
  // One stray value in the sheet's last column would add 16,000 empty entries to every row.
  if (last - first + 1 - filled.length > MAX_EMPTY_COLUMNS) return { rows, columns: filled };
  return { rows, columns: Array.from({ length: last - first + 1 }, (_, at) => first + at) };
}

const lengthOf = (cell: CellObject | undefined) => (typeof cell?.v === 'string' ? cell.v.length : 0);

function valueOf(cell: CellObject | undefined): CellValue {
  if (cell?.v === undefined || cell.t === 'e') return '';
  return typeof cell.v === 'string' ? repairedText(cell.v) : (cell.v as CellValue);
}

const headerOf = (cell: CellObject | undefined) => (cell ? repairedText(utils.format_cell(cell)) : '');

const comparable = (name: string) => name.trim().toLowerCase();

/** The sheet of that name, else the first. */
export function parseSheet(bytes: Uint8Array, wanted?: string): ParsedSheet {
  const { SheetNames, Sheets, Workbook } = readWorkbook(bytes);
  const is1904 = (isZip(bytes) || isCompoundDocument(bytes)) && Boolean(Workbook?.WBProps?.date1904);
  const name = SheetNames.find((one) => wanted !== undefined && comparable(one) === comparable(wanted));
  const grid = Sheets[name ?? SheetNames[0] ?? '']?.['!data'] ?? [];

  const { rows, columns } = usedArea(grid);
  if (rows.length > MAX_ROWS + 1)
    throw new Error(`el archivo tiene más de ${formatCount(MAX_ROWS)} filas. Divídelo en varios`);
  const cellsOf = (row: number) => columns.map((column) => grid[row]![column]);
  const charactersIn = (sum: number, row: number) => cellsOf(row).reduce((all, cell) => all + lengthOf(cell), sum);
  if (rows.length * columns.length > MAX_CELLS || rows.reduce(charactersIn, 0) > MAX_CHARACTERS)
    throw new Error('el archivo tiene demasiados datos');
  return {
    keys: rows.length > 0 ? distinctKeys(cellsOf(rows[0]!).map(headerOf)) : [],
    rows: rows.slice(1).map((row) => ({ number: row + 1, values: cellsOf(row).map(valueOf) })),
    is1904,
  };
}
