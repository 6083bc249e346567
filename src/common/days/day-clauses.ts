/**
 * SQL conditions on columns that hold a calendar day (an expiration, a start date), whatever time follows it.
 * Never use them on a column of UTC instants, where a sale of the evening already carries the next day: those take the
 * instant clauses with the bounds of the gym's day.
 */
import type { SqlValue } from '@main/bridge/types/db.types';
import { type DayString, esDiaValido } from './calendar-days';

export interface ClauseWithParams {
  clause: string;
  params: SqlValue[];
}

const ORDER_OPERATORS = ['>=', '>', '<=', '<'] as const;
export type OrderOperator = (typeof ORDER_OPERATORS)[number];

/** The column is always program text, never input; `rest` is what follows, as "DESC" in an ORDER BY. */
export function expresionDeDia(column: string, rest: string): string {
  return `substr(${column}, 1, 10) ${rest}`;
}

function requireDay(day: unknown, label: string) {
  if (!esDiaValido(day)) throw new RangeError(`${label}: se esperaba un día YYYY-MM-DD y llegó ${JSON.stringify(day)}`);
}

export function diaComparado(column: string, operator: OrderOperator, day: DayString): ClauseWithParams {
  if (!ORDER_OPERATORS.includes(operator))
    throw new RangeError(`diaComparado(${column}): orden ${JSON.stringify(operator)}`);
  requireDay(day, `diaComparado(${column} ${operator})`);
  return { clause: expresionDeDia(column, `${operator} ?`), params: [day] };
}

/** Both days included. */
export function diaEntre(column: string, from: DayString, to: DayString): ClauseWithParams {
  requireDay(from, `diaEntre(${column}) desde`);
  requireDay(to, `diaEntre(${column}) hasta`);
  return { clause: expresionDeDia(column, 'BETWEEN ? AND ?'), params: [from, to] };
}

/** Adds a condition to the parts of a WHERE and its values to their parameters. */
export function agregarClausula(clauses: string[], params: SqlValue[], added: ClauseWithParams): void {
  clauses.push(added.clause);
  params.push(...added.params);
}
