/** What was sold to whom, whichever desk sold it. */
import type { ClauseWithParams } from '@/common/days/day-clauses';
import type { SqlStatement } from '@main/bridge/types/db.types';

/**
 * The lines `d` of all sales `s` that stand. The replica has a user's own sales whole, and everybody's for whoever may see
 * the gym's money; the rest, or all of them again, are in the tables without amounts. Equal rows come once.
 */
export function soldLinesQuery(columns: string, { clause, params }: ClauseWithParams): Required<SqlStatement> {
  const from = (lines: string, sales: string, isLive = '') =>
    `SELECT ${columns} FROM ${lines} d JOIN ${sales} s ON s.id = d.sale_id
     WHERE ${clause} AND +s.status <> 'CANCELLED' ${isLive}`;
  return {
    sql: `${from('sale_details', 'sales', 'AND +d.deleted_at IS NULL AND +s.deleted_at IS NULL')}
      UNION ${from('sale_details_public', 'sales_public')}`,
    params: [...params, ...params],
  };
}
