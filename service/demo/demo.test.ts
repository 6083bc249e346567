import { beforeAll, expect, test } from 'vitest';
import { recountDrawer } from '../books/drawer';
import { expireMemberships, projectMember } from '../books/memberships';
import { settleBalance } from '../books/sales';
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

const CENT = 0.001;

test.each([
  [
    'a sale costs what its lines cost',
    `SELECT folio FROM sales s
     WHERE abs(total - (SELECT sum(total) FROM sale_details d WHERE d.sale_id = s.id)) > ${CENT}`,
  ],
  [
    'VAT and what it is charged on make up the total',
    `SELECT folio FROM sales WHERE abs(total - vat - subtotal_exempt - subtotal_taxed) > ${CENT}
       OR abs(vat - json_extract(vat_breakdown, '$.general.tax') - json_extract(vat_breakdown, '$.border.tax')) > ${CENT}`,
  ],
  [
    'what is paid and what is owed make up the total',
    `SELECT folio FROM sales s WHERE abs(total - remaining_amount
     - (SELECT coalesce(sum(amount), 0) FROM sale_payments p WHERE p.sale_id = s.id)) > ${CENT}`,
  ],
  [
    'a shift has the cash that was paid in it, and a cut what was counted',
    `SELECT id FROM cash_register_sessions c WHERE abs(total_sales -
       (SELECT coalesce(sum(amount), 0) FROM sale_payments p WHERE p.session_id = c.id AND payment_method = 'CASH')) > ${CENT}
     OR abs(opening_balance + total_sales + total_cash_in - total_cash_out - total_returns - expected_closing_balance) > ${CENT}
     OR abs(actual_closing_balance - expected_closing_balance - discrepancy) > ${CENT}`,
  ],
  ['no cash came after the cut', 'SELECT id FROM cash_register_transactions WHERE is_post_close_adjustment = 1'],
  ['nothing was sold in the future', `SELECT folio FROM sales WHERE created_at > '2026-03-11T06:30:00.000Z'`],
  [
    'folios run in the order of time',
    `SELECT a.folio FROM sales a JOIN sales b ON a.branch_id = b.branch_id AND a.folio < b.folio AND a.created_at > b.created_at`,
  ],
  [
    'what left the stock is what was sold',
    `SELECT s.folio FROM sales s JOIN sale_details d ON d.sale_id = s.id AND d.item_type = 'PRODUCT'
     JOIN products p ON p.id = d.item_reference_id AND p.is_service = 0
     WHERE CASE s.status WHEN 'CANCELLED' THEN 0 ELSE d.quantity END <> -(SELECT total(quantity_adjustment) FROM inventory_adjustments a
       WHERE a.product_id = p.id AND a.notes = 'sale:' || s.id)`,
  ],
  [
    'the stock book has no gap and ends at the stock at hand',
    `SELECT p.name FROM products p JOIN (SELECT product_id, quantity_after,
         lead(quantity_before) OVER (PARTITION BY product_id ORDER BY rowid) AS next FROM inventory_adjustments) a
       ON a.product_id = p.id AND a.quantity_after <> coalesce(a.next, p.current_stock)`,
  ],
  [
    'every membership that was paid has its period',
    `SELECT folio FROM sales s WHERE
       (SELECT total(quantity) FROM sale_details d WHERE d.sale_id = s.id AND item_type = 'MEMBERSHIP') <>
       (SELECT count(*) FROM MEMBERSHIP_HISTORY h WHERE h.sale_id = s.id)`,
  ],
  [
    'nobody has two periods on one day',
    `SELECT a.user_id FROM MEMBERSHIP_HISTORY a JOIN MEMBERSHIP_HISTORY b ON a.user_id = b.user_id AND a.id <> b.id
       AND a.start_date <= b.start_date AND b.start_date <= a.expiration_date`,
  ],
  [
    'a member is current as long as the last period lasts',
    `SELECT member_number FROM members m WHERE membership_expiration_date <>
     (SELECT max(expiration_date) FROM MEMBERSHIP_HISTORY h WHERE h.user_id = m.user_id)`,
  ],
  [
    'who joined has paid to join',
    `SELECT member_number FROM members m WHERE inscription_paid_at IS NOT (SELECT created_at FROM member_fee_amounts f
       WHERE f.member_id = m.id AND fee = 'inscription' AND deleted_at IS NULL)`,
  ],
])('%s', (_, sql) => {
  expect(store.all(sql)).toEqual([]);
});

test('the service, asked to reckon everything again, comes to the same', () => {
  const clock = { now: () => now, iso: () => new Date(now).toISOString() };
  const keeper = { store, clock, session: { gymId: String(store.get('SELECT id FROM "GYMS"')!.id), userId: '' } };
  const books = ['members', 'MEMBERSHIP_HISTORY', 'member_fee_amounts', 'sales', 'cash_register_sessions'];
  const written = () =>
    books.flatMap((table) => store.all(`SELECT * FROM "${table}"`).map(({ updated_at: _, ...row }) => row));
  const before = written();
  for (const { user_id } of store.all('SELECT user_id FROM members')) projectMember(keeper, String(user_id));
  for (const { id } of store.all('SELECT id FROM sales')) settleBalance(keeper, String(id));
  for (const { id } of store.all('SELECT id FROM cash_register_sessions WHERE closed_at IS NULL'))
    recountDrawer(keeper, String(id));
  expect(written()).toEqual(before);
});

test('a month later, whose membership ran out meanwhile has run out', () => {
  const later = now + 30 * 86_400_000;
  const clock = { now: () => later, iso: () => new Date(later).toISOString() };
  const gymId = String(store.get('SELECT id FROM "GYMS"')!.id);
  const standing = () =>
    store.all(
      `SELECT membership_status AS status, count(*) AS members FROM members
       WHERE membership_expiration_date < '2026-04-10' AND membership_status <> 'FROZEN' GROUP BY 1 ORDER BY 1`,
    );
  const [current, expired] = standing() as { members: number }[];
  store.transaction(() => expireMemberships({ store, clock, session: { gymId, userId: '' } }));
  expect(standing()).toEqual([{ status: 'EXPIRED', members: current!.members + expired!.members }]);
});
