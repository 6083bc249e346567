/** Other programs mark codes as text, so that a spreadsheet changes no digit: '0012 or ="0012". */
import type { FilaDeExcel } from './read-spreadsheet';

/** With a second apostrophe, the first one begins a quotation: 'Light' 600 ml. */
const LEADING_APOSTROPHE = /^\s*'(?=[^']*$)/;
const TEXT_FORMULA = /^\s*="([^"]*)"\s*$/;

export const withoutTextMarks = (cell: string): string =>
  cell.replace(LEADING_APOSTROPHE, '').replace(TEXT_FORMULA, '$1');

/** Some programs mark every cell, dates and prices too. */
export const rowsWithoutTextMarks = (rows: readonly FilaDeExcel[]): FilaDeExcel[] =>
  rows.map((row) => {
    const cells = Object.entries(row).map(([key, cell]) => [
      key,
      typeof cell === 'string' ? withoutTextMarks(cell) : cell,
    ]);
    return { ...Object.fromEntries(cells), __fila: row.__fila };
  });
