/** What the desks receive of a row: the row itself, and excerpts of it for those who may not see all. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { purchaseOrderPayments, saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import type { Queries, Row } from '../core/rows';
import { serverColumns } from '../core/tables';
import { bucketsForRow } from './buckets';
import { sentValue } from './value-forms';

export interface Output {
  type: string;
  buckets: string[];
  /** The row as JSON. */
  data: string;
}

/**
 * `of` is the table the row is stored in; `table` gives the excerpt its name, columns and buckets.
 */
interface Excerpt {
  table: TableDefinition;
  of: string;
  includes: (row: Row) => boolean;
}

/** Parts of a row for those who may not have all of it. */
const excerpts: readonly Excerpt[] = [
  { table: salesPublic, of: 'sales', includes: (row) => row.deleted_at === null },
  { table: saleDetailsPublic, of: 'sale_details', includes: (row) => row.deleted_at === null },
  {
    table: purchaseOrderPayments,
    of: 'EXPENSES',
    // Only null is tested, so the row must carry both columns: an undefined purchase_order_id
    // would count as present.
    includes: (row) => row.purchase_order_id !== null && row.deleted_at === null,
  },
];

const excerptsOf = (tableName: string) => excerpts.filter(({ of }) => of === tableName);

/**
 * Names the types a row could go out under, whether or not an excerpt's condition holds for a
 * given row.
 */
export const outputTypesOf = (tableName: string) => [
  tableName,
  ...excerptsOf(tableName).map(({ table }) => table.name),
];

/**
 * Takes only the server columns of the given table, which is what makes an excerpt smaller than
 * its row. Null and missing values are left out, and so is the id.
 */
function documentOf(table: TableDefinition, row: Row): string {
  const document: Row = {};
  for (const [name, column] of serverColumns(table)) {
    const value = row[name] ?? null;
    if (value !== null && name !== 'id') document[name] = sentValue(column, value);
  }
  return JSON.stringify(document);
}

/**
 * The whole comes first and is never filtered. A sale with deleted_at set gives the whole alone,
 * without its public excerpt.
 */
export function outputsOf(table: TableDefinition, row: Row, store: Queries): Output[] {
  const whole = { type: table.name, buckets: bucketsForRow(table, row, store), data: documentOf(table, row) };
  const parts = excerptsOf(table.name)
    .filter(({ includes }) => includes(row))
    .map((excerpt) => ({
      type: excerpt.table.name,
      buckets: bucketsForRow(excerpt.table, row, store),
      data: documentOf(excerpt.table, row),
    }));
  return [whole, ...parts];
}
