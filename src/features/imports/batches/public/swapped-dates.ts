/**
 * Finds dates whose day and month a spreadsheet program may have swapped. Where its language has the day first, it turns
 * 02/03/2027 into 2 March, whoever wrote it, and leaves 02/13/2027 as text; in English it is the other way round.
 */
import { esFechaDeCalendario } from '@/common/days/calendar-days';
import { normalizarFechaDeCelda } from '@/common/spreadsheets/cell-dates';

const MONTH_FIRST = /^\s*((?:0?[1-9]|1[0-2])([/-])(?:1[3-9]|2\d|3[01])\2\d{2,4})(?![^\s,])/;
const DAY_FIRST = /^\s*((?:1[3-9]|2\d|3[01])([/-])(?:0?[1-9]|1[0-2])\2\d{2,4})(?![^\s,])/;

const MONTHS = 12;

/** Undefined for what is no day. */
function dayOfMonth(cell: string): number | undefined {
  const day = normalizarFechaDeCelda(cell);
  return esFechaDeCalendario(day) ? Number(day.slice(-2)) : undefined;
}

export function avisosDeFechasCambiadas(
  rows: readonly Readonly<Record<string, unknown>>[],
  dateColumns: readonly string[],
): string[] {
  const columns = dateColumns
    .map((column) => rows.map(({ [column]: cell }) => (typeof cell === 'string' ? cell : '')))
    // A day after the 12th can't have been a month.
    .filter((cells) => cells.every((cell) => (dayOfMonth(cell) ?? 0) <= MONTHS));
  const cells = columns.flat();
  if (!cells.some((cell) => dayOfMonth(cell) !== undefined)) return [];

  const firstMatch = (pattern: RegExp) => cells.map((cell) => pattern.exec(cell)?.[1]).find(Boolean);
  const monthFirst = firstMatch(MONTH_FIRST);
  const written = monthFirst ?? firstMatch(DAY_FIRST);
  return written === undefined
    ? []
    : [
        `El archivo trae fechas con el ${monthFirst ? 'mes' : 'día'} primero («${written}»). En las demás, Excel pudo cambiar el día por el mes: revísalas antes de importar.`,
      ];
}
