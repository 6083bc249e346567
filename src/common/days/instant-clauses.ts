/**
 * SQL conditions on columns that hold instants. `datetime()` brings every way of writing one to the same form; because
 * no index serves it, the one-sided clauses first narrow by the raw text, with a day to spare for offsets.
 */
import { addDaysToDay, type DayString, daysBetween, zonedDayStartUtc } from './calendar-days';
import type { ClauseWithParams } from './day-clauses';

/** SQLite reads every form but an offset of hours alone, as in "2026-03-09 02:16:50+00". */
const inAnyForm = (column: string, read: (text: string) => string) =>
  `coalesce(${read(column)}, ${read(`${column} || ':00'`)})`;

const momentOf = (column: string) => inAnyForm(column, (text) => `datetime(${text})`);

/**
 * The column as ISO text with milliseconds, whatever form it is stored in: for ORDER BY, MAX, MIN and cursors. `rest` is
 * what follows, as "DESC". No index serves it, so narrow a large table first, as `instanteDesde` does.
 */
export function expresionDeInstante(column: string, rest = ''): string {
  return `${inAnyForm(column, (text) => `strftime('%Y-%m-%dT%H:%M:%fZ', ${text})`)} ${rest}`.trimEnd();
}

export function instanteDesde(column: string, instant: string): ClauseWithParams {
  return {
    clause: `(${column} >= date(?, '-1 day') AND ${momentOf(column)} >= datetime(?))`,
    params: [instant, instant],
  };
}

export function instanteHasta(column: string, instant: string): ClauseWithParams {
  return {
    clause: `(${column} < date(?, '+2 days') AND ${momentOf(column)} <= datetime(?))`,
    params: [instant, instant],
  };
}

/** Both ends included. Text that lies well inside the range needs no `datetime()`, which matters over a year of rows. */
export function instanteEnRango(column: string, from: string, to: string): ClauseWithParams {
  return {
    clause: `(${column} >= date(?, '-1 day') AND ${column} < date(?, '+2 days') AND (
      +${column} BETWEEN date(?, '+2 days') AND date(?, '-1 day')
      OR ${momentOf(column)} BETWEEN datetime(?) AND datetime(?)))`,
    params: [from, to, from, to, from, to],
  };
}

/** The zone's day of a column whose instants lie in the days `from` to `to`. SQLite knows no zone but the computer's. */
export function dayInZoneSql(column: string, from: DayString, to: DayString, zone: string): string {
  const startOf = (day: DayString) => zonedDayStartUtc(day, zone) / 1000;
  const shiftOf = (day: DayString) => `'${daysBetween('1970-01-01', day) * 86_400 - startOf(day)} seconds'`;
  const changes: { noon: number; before: string }[] = [];
  let shift = shiftOf(from);
  for (let day = from; day <= to; day = addDaysToDay(day, 1)) {
    const next = shiftOf(addDaysToDay(day, 1));
    // On the day that the clocks change, both offsets give that day at noon.
    if (next !== shift) changes.push({ noon: startOf(day) + 12 * 3600, before: shift });
    shift = next;
  }
  return inAnyForm(column, (text) => {
    const cases = changes.map(({ noon, before }) => ` WHEN unixepoch(${text}) < ${noon} THEN ${before}`).join('');
    return `date(${text}, ${cases ? `CASE${cases} ELSE ${shift} END` : shift})`;
  });
}

/** After `from`, up to and including `to`: spans that follow one another share no row. */
export function instanteEntre(column: string, from: string, to: string): ClauseWithParams {
  return {
    clause: `(${momentOf(column)} > datetime(?) AND ${momentOf(column)} <= datetime(?))`,
    params: [from, to],
  };
}

/** A span that overlaps the window; with `from` equal to `to`, one in force at that instant. No end means still open. */
export function vigenteEn(start: string, end: string, from: string, to: string): ClauseWithParams {
  return {
    clause: `(${momentOf(start)} <= datetime(?) AND (${end} IS NULL OR ${momentOf(end)} >= datetime(?)))`,
    params: [to, from],
  };
}
