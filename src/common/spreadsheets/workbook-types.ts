/** What the window and the workbook worker hand each other. */

export type CellValue = string | number | boolean;

export interface ParsedSheet {
  /** One distinct key for each column of the used area. */
  keys: string[];
  /** `number` counts from 1, as a spreadsheet program shows it. */
  rows: { number: number; values: CellValue[] }[];
  is1904: boolean;
}

export interface SheetToWrite {
  name: string;
  /** Null leaves a cell out. `{ text }` has the Text format, so that digits typed there keep their leading zeros. */
  rows: readonly (readonly (CellValue | { text: string } | null | undefined)[])[];
  /** In characters, from the first column on. */
  widths?: readonly number[];
  hidden?: boolean;
  dropDowns?: readonly DropDown[];
}

/** Cells that offer a list and refuse anything else. */
export interface DropDown {
  /** "C2" or "C2:C21". */
  cells: string;
  /** A formula: a list in double quotes of at most 255 characters (`"Mensual,Anual"`), or a range. */
  source: string;
  errorTitle: string;
  errorText: string;
}
