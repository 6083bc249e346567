import { beforeAll, expect, test } from 'vitest';
import { Store } from '../core/store';
import { serverColumns, serviceTables } from '../core/tables';
import { fillDemo } from './fill-demo';

// Half past midnight in the gym: nothing of today has happened yet.
const now = Date.parse('2026-03-11T06:30:00.000Z');
let store: Store;

beforeAll(() => {
  store = new Store(':memory:', () => new Date(now).toISOString());
  fillDemo(store, now, 150);
});

test('every row points to rows that exist and holds only declared codes', () => {
  const faults: string[] = [];
  const report = (table: string, column: string, what: string, sql: string) => {
    const { n } = store.get<{ n: number }>(
      `SELECT count(*) AS n FROM "${table}" t WHERE t."${column}" IS NOT NULL AND ${sql}`,
    )!;
    if (n > 0) faults.push(`${table}.${column}: ${n} ${what}`);
  };
  for (const table of serviceTables)
    for (const [column, { references, idOf, values, maxLength, format }] of serverColumns(table)) {
      const target = references?.table ?? idOf;
      if (target)
        report(
          table.name,
          column,
          `not in ${target}`,
          `NOT EXISTS (SELECT 1 FROM "${target}" r WHERE r.id = t."${column}")`,
        );
      if (values)
        report(
          table.name,
          column,
          'unknown codes',
          `t."${column}" NOT IN (${values.map((value) => `'${value}'`).join()})`,
        );
      if (maxLength) report(table.name, column, 'too long', `length(t."${column}") > ${maxLength}`);
      if (format === 'instant')
        report(table.name, column, 'no instants', `t."${column}" NOT GLOB '????-??-??T??:??:??.???Z'`);
      if (format === 'day') report(table.name, column, 'no days', `t."${column}" NOT GLOB '????-??-??'`);
      if (column === 'created_at')
        report(table.name, column, 'in the future', `t.created_at > '${new Date(now).toISOString()}'`);
      if (format === 'json') report(table.name, column, 'no JSON', `NOT json_valid(t."${column}")`);
    }
  expect(faults).toEqual([]);
});

test.each([
  [
    'a sale costs what its lines cost',
    `SELECT folio FROM sales s WHERE abs(total - (SELECT sum(total) FROM sale_details d WHERE d.sale_id = s.id)) > 0.001`,
  ],
  [
    'what is paid and what is owed make up the total',
    `SELECT folio FROM sales s WHERE abs(total - remaining_amount
     - (SELECT coalesce(sum(amount), 0) FROM sale_payments p WHERE p.sale_id = s.id)) > 0.001`,
  ],
  [
    'a cut expects the cash that its shift took in',
    `SELECT id FROM cash_register_sessions c WHERE status <> 'OPEN' AND abs(total_sales -
     (SELECT coalesce(sum(amount), 0) FROM sale_payments p WHERE p.session_id = c.id AND payment_method = 'CASH')) > 0.001`,
  ],
  ['nothing was sold in the future', `SELECT folio FROM sales WHERE created_at > '2026-03-11T06:30:00.000Z'`],
  [
    'folios run in the order of time',
    `SELECT a.folio FROM sales a JOIN sales b ON a.branch_id = b.branch_id AND a.folio < b.folio AND a.created_at > b.created_at`,
  ],
  [
    'a member is current as long as the last period lasts',
    `SELECT member_number FROM members m WHERE membership_expiration_date <>
     (SELECT max(expiration_date) FROM MEMBERSHIP_HISTORY h WHERE h.user_id = m.user_id)`,
  ],
  [
    'the stock book ends at the stock at hand',
    `SELECT name FROM products p WHERE current_stock <> (SELECT quantity_after FROM inventory_adjustments a
     WHERE a.product_id = p.id ORDER BY date_time DESC LIMIT 1)`,
  ],
])('%s', (_, sql) => {
  expect(store.all(sql)).toEqual([]);
});
