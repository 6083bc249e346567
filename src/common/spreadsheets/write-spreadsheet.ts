/** Writes .xlsx files: exports and templates. */
import { downloadFile } from '../files/download-file';
import { runWorkbookJob } from './run-workbook-job';
import type { CellValue, SheetToWrite } from './workbook-types';

const XLSX_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

export interface SheetColumn<Item> {
  header: string;
  /** In characters. */
  width: number;
  value: (item: Item) => CellValue | null | undefined;
}

/** The usual sheet: a header row, then one row for each item. */
export function tableSheet<Item>(name: string, columns: readonly SheetColumn<Item>[], items: readonly Item[]) {
  return {
    name,
    widths: columns.map(({ width }) => width),
    rows: [columns.map(({ header }) => header), ...items.map((item) => columns.map(({ value }) => value(item)))],
  } satisfies SheetToWrite;
}

export async function writeSpreadsheet(sheets: readonly SheetToWrite[]): Promise<Blob> {
  try {
    return new Blob([await runWorkbookJob('buildWorkbook', sheets)], { type: XLSX_TYPE });
  } catch (cause) {
    throw new Error('No se pudo generar el archivo de Excel.', { cause });
  }
}

/** Resolves once the file is handed to the save dialog, which doesn't report whether the user saved it. */
export async function saveSpreadsheet(fileName: string, sheets: readonly SheetToWrite[]): Promise<void> {
  downloadFile(fileName, await writeSpreadsheet(sheets));
}
