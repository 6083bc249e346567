/** Adding up and regrouping the rows that SQL has grouped. */
import { type Cents, fromCents, type Pesos, sumCents } from '@/common/money/cents';

export const centsOf = <Row>(rows: readonly Row[], amountOf: (row: Row) => Cents): Pesos =>
  fromCents(sumCents(rows.map(amountOf)));

export const countOf = (rows: readonly { count: number }[]): number => rows.reduce((sum, { count }) => sum + count, 0);

/** In the order of each key's first row. */
export function groupBy<Row>(rows: readonly Row[], keyOf: (row: Row) => string): Map<string, [Row, ...Row[]]> {
  const groups = new Map<string, [Row, ...Row[]]>();
  for (const row of rows) {
    const key = keyOf(row);
    const group = groups.get(key);
    if (group) group.push(row);
    else groups.set(key, [row]);
  }
  return groups;
}
