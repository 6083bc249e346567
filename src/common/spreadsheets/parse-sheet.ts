/** Turns the bytes of an .xlsx, .xls or .csv file into the stored values of one sheet. Runs in the worker. */
import { type CellObject, read, utils, type WorkBook } from '@e965/xlsx';
import { withDateCellsAsText } from './date-typed-cells';
import type { CellValue, ParsedSheet } from './workbook-types';

const startsWith = (bytes: Uint8Array, ...first: number[]) => first.every((byte, at) => bytes[at] === byte);

const isZip = (bytes: Uint8Array) => startsWith(bytes, 0x50, 0x4b) && bytes[2]! < 9 && bytes[3]! < 9;
const isCompoundDocument = (bytes: Uint8Array) => startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0);

/** The parser takes unmarked bytes for a single-byte code page, which would break the accents of UTF-8. */
function unmarkedUtf8Text(bytes: Uint8Array): string | null {
  const isWorksheetStream = bytes[0] === 0x09 && bytes[1]! <= 0x08;
  if (isWorksheetStream || startsWith(bytes, 0xef, 0xbb, 0xbf) || bytes.every((byte) => byte < 0x80)) return null;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Also a compound document and UTF-16, whose first bytes are never valid UTF-8.
    return null;
  }
}

function parseWorkbook(bytes: Uint8Array): WorkBook {
  // `raw` keeps csv cells as written: "0123" stays text.
  const options = { raw: true, dense: true, cellHTML: false };
  if (isZip(bytes)) return read(withDateCellsAsText(bytes), { ...options, type: 'array' });
  const text = unmarkedUtf8Text(bytes);
  return text === null ? read(bytes, { ...options, type: 'array' }) : read(text, { ...options, type: 'string' });
}

function distinctKeys(headers: readonly string[]): string[] {
  const keys = new Set<string>();
  const repeats = new Map<string, number>();
  for (const header of headers) {
    const base = header === '' ? '__EMPTY' : header;
    let key = base;
    while (keys.has(key)) {
      repeats.set(base, (repeats.get(base) ?? 0) + 1);
      key = `${base}_${repeats.get(base)}`;
    }
    keys.add(key);
  }
  return [...keys];
}

const valueOf = (cell: CellObject | undefined): CellValue =>
  cell?.v === undefined || cell.t === 'e' ? '' : (cell.v as CellValue);

const comparable = (name: string) => name.trim().toLowerCase();

/** The sheet of that name, else the first. */
export function parseSheet(bytes: Uint8Array, wanted?: string): ParsedSheet {
  const { SheetNames, Sheets, Workbook } = parseWorkbook(bytes);
  const is1904 = (isZip(bytes) || isCompoundDocument(bytes)) && Boolean(Workbook?.WBProps?.date1904);
  const name = SheetNames.find((one) => wanted !== undefined && comparable(one) === comparable(wanted));
  const sheet = Sheets[name ?? SheetNames[0] ?? ''];
  if (!sheet?.['!ref']) return { keys: [], rows: [], is1904 };

  const { s: first, e: last } = utils.decode_range(sheet['!ref']);
  const grid = sheet['!data'] ?? [];
  const cellsOf = (row: number) => Array.from({ length: last.c - first.c + 1 }, (_, at) => grid[row]?.[first.c + at]);
  const keys = distinctKeys(cellsOf(first.r).map((cell) => (cell ? utils.format_cell(cell) : '')));
  const rows = grid.flatMap((cells, row) =>
    cells && row > first.r && row <= last.r ? { number: row + 1, values: cellsOf(row).map(valueOf) } : [],
  );
  return { keys, rows, is1904 };
}
