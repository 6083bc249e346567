/*
 * Checks the table declarations against each other, then tries the resulting schema in a real
 * SQLite database. The first group only walks the declared objects: counts, references, defaults
 * and the fixed lists of exceptional tables. The last test builds a JSON table with a casting view
 * for each schema entry in memory, and reads rows back through the views. Several checks collect
 * the offenders and expect an empty list, so a failure shows the offending entries.
 */
import Database from 'better-sqlite3';
import { describe, expect, test } from 'vitest';
import { allTables, replicaSchema, tableByName } from './replica-schema';
import { replicaTables } from './replica-tables';

/**
 * An unknown table gives an empty list instead of throwing, so its columns are reported as
 * missing.
 */
const columnsOf = (table: string) => Object.keys(tableByName(table)?.columns ?? {});
const columns = allTables.flatMap((table) =>
  Object.entries(table.columns).map(([name, column]) => ({ at: `${table.name}.${name}`, ...column })),
);

describe('the declared tables', () => {
  // SQLite ignores case in table names, so `EMPLOYEES` and `employees` would clash; lower-casing
  // before the count brings that out.
  test('are the 112 of the replica, each under a name of its own', () => {
    expect(Object.keys(replicaTables)).toHaveLength(105);
    expect(new Set(replicaSchema.map(({ name }) => name.toLowerCase())).size).toBe(112);
    expect(replicaSchema.filter(({ localOnly }) => localOnly).map(({ name }) => name)).toEqual([
      'upload_dead_letters',
      'replica_owner',
    ]);
  });

  test('point only to tables and columns that exist', () => {
    const targets = allTables.flatMap((table) => [
      ...Object.values(table.columns).flatMap(({ references, idOf }) => [references?.table, idOf]),
      ...Object.values(table.relations ?? {}).map((relation) => relation.table),
      table.mirrorOf?.table,
    ]);
    // Columns without a reference and tables without a mirror leave undefined in the list, which
    // the first condition drops.
    expect(targets.filter((name) => name && !tableByName(name))).toEqual([]);

    // `link[0]` is the column on the table's own side; `link[1]`, on the other table, is checked
    // further down. Relations without columns are skipped in both places.
    const missing = allTables.flatMap((table) =>
      [
        ...table.indexes.flatMap((index) => index.columns),
        ...Object.values(table.relations ?? {}).flatMap(({ columns: link }) => (link ? [link[0]] : [])),
        ...(table.mirrorOf ? [table.mirrorOf.key] : []),
      ]
        .filter((column) => !columnsOf(table.name).includes(column))
        .map((column) => `${table.name}.${column}`),
    );
    expect(missing).toEqual([]);

    const links = allTables.flatMap((table) => Object.values(table.relations ?? {}));
    expect(links.filter(({ table, columns: link }) => link && !columnsOf(table).includes(link[1]))).toEqual([]);
  });

  test('default to values that their column allows', () => {
    // Comparing with undefined keeps defaults such as 0 and false in the check.
    const outside = columns.filter(
      ({ default: value, values }) => value !== undefined && values && !values.includes(String(value)),
    );
    expect(outside).toEqual([]);
  });

  test('carry the sync flag, but for those that are never edited here', () => {
    // The plain sort puts upper case before lower case, so a new name must be entered in that
    // order.
    const withoutFlag = Object.values(replicaTables).filter((table) => !('is_synced' in table.columns));
    expect(withoutFlag.map(({ name }) => name).sort()).toEqual([
      'GYM_ACCESS_LOGS',
      'USER_CREDENTIALS',
      'applied_discount_amounts',
      'cash_payable_employees',
      'cash_payroll_payouts',
      'employee_payment_disbursements',
      'employee_salaries',
      'inventory_count_classes',
      'inventory_count_costs',
      'inventory_count_line_costs',
      'locker_rental_amounts',
      'maintenance_order_costs',
      'maintenance_order_event_amounts',
      'member_document_signatures',
      'member_fee_amounts',
      'membership_history_amounts',
      'product_costs',
      'purchase_order_costs',
      'purchase_order_event_amounts',
      'purchase_order_line_costs',
      'return_amounts',
      'return_item_amounts',
    ]);
  });

  test('take over an id only where the row belongs to another one', () => {
    // `employee_salaries` is absent because it points to its employee through `employee_id`, while
    // `cash_payable_employees` uses the employee's id as its own.
    const borrowed = Object.values(replicaTables).filter((table) => !table.columns.id.generated);
    expect(borrowed.map(({ name }) => name).sort()).toEqual([
      'cash_payable_employees',
      'inventory_count_classes',
      'inventory_count_costs',
      'inventory_count_line_costs',
      'maintenance_order_costs',
      'maintenance_order_event_amounts',
      'product_costs',
      'purchase_order_costs',
      'purchase_order_event_amounts',
      'purchase_order_line_costs',
    ]);
  });
});

test('the schema reads what the sync delivers as documents: money sent as text, names as text, new columns as NULL', () => {
  const replica = new Database(':memory:');
  for (const { name, columns: declared, indexes } of replicaSchema) {
    // `->>` gives NULL for a key that the document lacks, and the cast leaves it NULL.
    const reads = Object.entries(declared).map(
      ([column, type]) => `CAST(data ->> '${column}' AS ${type}) AS "${column}"`,
    );
    replica.exec(`CREATE TABLE "data_${name}" (id TEXT PRIMARY KEY, data TEXT)`);
    replica.exec(`CREATE VIEW "${name}" AS SELECT id, ${reads.join(', ')} FROM "data_${name}"`);
    for (const [index, on] of Object.entries(indexes))
      replica.exec(
        `CREATE INDEX "${index}" ON "data_${name}" (${on.map((column) => `data ->> '${column}'`).join(', ')})`,
      );
  }
  const put = (table: string, id: string, data: object) =>
    replica.prepare(`INSERT INTO "data_${table}" VALUES (?, ?)`).run(id, JSON.stringify(data));

  // As text, '9.00' would come before '10.50' in descending order; the cast to a number puts 10.5
  // first.
  put('sale_payments', 'cheap', { amount: '9.00' });
  put('sale_payments', 'dear', { amount: '10.50' });
  expect(replica.prepare('SELECT amount, net_amount FROM sale_payments ORDER BY amount DESC').all()).toEqual([
    { amount: 10.5, net_amount: null },
    { amount: 9, net_amount: null },
  ]);

  put('employee_schedules', 'slot', { day_of_week: 'FRIDAY', break_minutes: 30 });
  expect(replica.prepare('SELECT day_of_week, break_minutes FROM employee_schedules').all()).toEqual([
    { day_of_week: 'FRIDAY', break_minutes: 30 },
  ]);
});
