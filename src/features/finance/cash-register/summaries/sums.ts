/** Adding up the rows that SQL has grouped. */
import { type Cents, fromCents, type Pesos, sumCents } from '@/common/money/cents';

export const centsOf = <Row>(rows: readonly Row[], amountOf: (row: Row) => Cents): Pesos =>
  fromCents(sumCents(rows.map(amountOf)));

export const countOf = (rows: readonly { count: number }[]): number => rows.reduce((sum, { count }) => sum + count, 0);
