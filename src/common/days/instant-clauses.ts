/**
 * SQL conditions on columns that hold instants. `datetime()` brings every way of writing one to the same form; because
 * no index serves it, the one-sided clauses first narrow by the raw text, with a day to spare for offsets.
 */
import type { ClauseWithParams } from './day-clauses';

/**
 * The column as ISO text with milliseconds, whatever form it is stored in: for ORDER BY, MAX, MIN and cursors. `rest` is
 * what follows, as "DESC". No index serves it, so narrow a large table first, as `instanteDesde` does.
 */
export function expresionDeInstante(column: string, rest = ''): string {
  return `strftime('%Y-%m-%dT%H:%M:%fZ', ${column}) ${rest}`.trimEnd();
}

export function instanteDesde(column: string, instant: string): ClauseWithParams {
  return {
    clause: `(${column} >= date(?, '-1 day') AND datetime(${column}) >= datetime(?))`,
    params: [instant, instant],
  };
}

export function instanteHasta(column: string, instant: string): ClauseWithParams {
  return {
    clause: `(${column} < date(?, '+2 days') AND datetime(${column}) <= datetime(?))`,
    params: [instant, instant],
  };
}

/** Both ends included. */
export function instanteEnRango(column: string, from: string, to: string): ClauseWithParams {
  const [start, end] = [instanteDesde(column, from), instanteHasta(column, to)];
  return { clause: `(${start.clause} AND ${end.clause})`, params: [...start.params, ...end.params] };
}

/** After `from`, up to and including `to`: spans that follow one another share no row. */
export function instanteEntre(column: string, from: string, to: string): ClauseWithParams {
  return {
    clause: `(datetime(${column}) > datetime(?) AND datetime(${column}) <= datetime(?))`,
    params: [from, to],
  };
}

/** A span that overlaps the window; with `from` equal to `to`, one in force at that instant. No end means still open. */
export function vigenteEn(start: string, end: string, from: string, to: string): ClauseWithParams {
  return {
    clause: `(datetime(${start}) <= datetime(?) AND (${end} IS NULL OR datetime(${end}) >= datetime(?)))`,
    params: [to, from],
  };
}
