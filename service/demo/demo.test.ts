/*
 * Builds demo gyms in an in-memory database as of a chosen local time, then checks the result
 * mostly with SQL. `generate` fills a new gym, `restart` repeats a start of the service at a later
 * time, and `keeperOf` gives the bookkeeping functions a clock that stands still at one instant.
 * The main group runs the same tests for eleven histories; its tests share one store per history,
 * and the last of them alters it, so their order matters. The tests after the group each generate
 * a gym of their own.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { TOPUP_LINE_NAME } from '@/common/rules/sales/phone-topups';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { sales } from '@main/powersync/tables/sales.tables';
import { continueClasses } from '../books/class-sessions';
import { addCashMovement, recountDrawer } from '../books/drawer';
import { expireMemberships, projectMember } from '../books/memberships';
import { cancelSale, settleBalance } from '../books/sales';
import { Store } from '../core/store';
import { serverColumns, serviceTables } from '../core/tables';
import { catchUp } from './catch-up';
import { fillDemo } from './fill-demo';

const MEMBERS = 80;

/** The gym is six hours behind UTC all year. */
const gymTime = (text: string) => Date.parse(`${text.replace(' ', 'T')}-06:00`);
/**
 * The same fixed-width UTC form that the tests demand of stored instants, so its results can be
 * compared with columns as plain strings in SQL.
 */
const iso = (instant: number) => new Date(instant).toISOString();

/**
 * The store's clock and the filling get the same instant, so what the store stamps by itself
 * agrees with the generated history. The clock stays there even when `restart` is later given
 * another time.
 */
function generate(at: string, members = MEMBERS): Store {
  const store = new Store(':memory:', () => iso(gymTime(at)));
  fillDemo(store, gymTime(at), members);
  return store;
}

/**
 * Takes the part of the address before the @, such as 'caja' or 'gerencia'. An unknown account
 * makes the lookup throw instead of returning an empty id.
 */
const userOf = (store: Store, account: string) =>
  String(store.get('SELECT id FROM "USERS" WHERE email = ?', `${account}@animo.example`)!.id);

/**
 * Assumes the database holds a single gym, since it takes the first row. Pass `userId` when the
 * operation is done on behalf of somebody, as in the cancellation of a sale.
 */
const keeperOf = (store: Store, now: number, userId = '') => ({
  store,
  clock: { now: () => now, iso: () => iso(now) },
  session: { gymId: String(store.get('SELECT id FROM "GYMS"')!.id), userId },
});

/** What the service does when it starts on an existing gym. */
function restart(store: Store, at: string): void {
  const keeper = keeperOf(store, gymTime(at));
  // Memberships and classes are brought up to date in one transaction, before `catchUp` adds the
  // history of the time in between.
  store.transaction(() => {
    expireMemberships(keeper);
    continueClasses(keeper);
  });
  catchUp(store, gymTime(at));
}

/**
 * Returns a list rather than one row, so a test can tell no open drawer from one or several.
 */
const openDrawersOf = (store: Store, account: string) =>
  store.all<{ id: string }>(
    'SELECT id FROM cash_register_sessions WHERE closed_at IS NULL AND user_id = ?',
    userOf(store, account),
  );

/** Columns that hold a plan or a deadline rather than an event. */
const PLANNED = /^(starts_at|ends_at|valid_until|reserved_until|.*expires_at)$/;

/**
 * Sums of floating-point amounts rarely match to the last digit: 0.1 + 0.2 gives
 * 0.30000000000000004. A tenth of a cent absorbs that while a difference of one cent still breaks
 * the rule.
 */
const CENT = 0.001;

/** Each query finds the rows that break its rule. */
const RULES = [
  [
    "the logs of maintenance orders show every step but a technician's removal",
    'SELECT count(DISTINCT kind) AS kinds FROM maintenance_order_events HAVING kinds < 18',
  ],
  [
    'a sale costs what its lines cost',
    `SELECT folio FROM sales s
     WHERE abs(total - (SELECT sum(total) FROM sale_details d WHERE d.sale_id = s.id)) > ${CENT}`,
  ],
  [
    'a line is named as the desk names it, so that reports list each thing once',
    `SELECT d.description FROM sale_details d LEFT JOIN MEMBERSHIPS m ON m.id = d.item_reference_id
       LEFT JOIN products p ON p.id = d.item_reference_id
     WHERE d.description <> CASE d.item_type WHEN 'TOPUP' THEN '${TOPUP_LINE_NAME}' WHEN 'VISIT' THEN 'Visita'
       WHEN 'MAINTENANCE' THEN 'Mantenimiento' WHEN 'INSCRIPTION' THEN 'Inscripción' ELSE coalesce(m.name, p.name) END`,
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
  [
    'what left a drawer is what its expenses and wages cost',
    `SELECT id FROM cash_register_sessions c WHERE abs(total_cash_out -
       (SELECT total(amount) FROM EXPENSES e WHERE e.session_id = c.id AND e.status <> 'CANCELLED') -
       (SELECT total(cash_amount) FROM cash_payroll_payouts p WHERE p.session_id = c.id)) > ${CENT}`,
  ],
  [
    'a wage from the drawer is paid in its parts',
    `SELECT id FROM employee_payments p WHERE source = 'CASH_REGISTER' AND abs(paid_amount -
       (SELECT total(amount) FROM employee_payment_disbursements d WHERE d.employee_payment_id = p.id)) > ${CENT}
       OR (status = 'PAID') <> (paid_amount >= net_amount OR source = 'PAYROLL' AND paid_at IS NOT NULL)`,
  ],
  [
    'nobody is paid twice for a day',
    `SELECT a.id FROM employee_payments a JOIN employee_payments b ON a.employee_id = b.employee_id AND a.id <> b.id
       AND a.period_start <= b.period_start AND b.period_start <= a.period_end`,
  ],
  [
    "an expense's history ends in its status",
    `SELECT concept FROM EXPENSES e WHERE status IS NOT
       (SELECT new_status FROM EXPENSE_HISTORY h WHERE h.expense_id = e.id ORDER BY change_date DESC, rowid DESC)`,
  ],
  [
    'no bill is registered twice or left unpaid for more than a week',
    `SELECT concept FROM EXPENSES WHERE due_date IS NOT NULL GROUP BY concept, branch_id, due_date HAVING count(*) > 1
       OR (paid_at IS NULL AND due_date < (SELECT date(max(created_at), '-8 days') FROM sales))`,
  ],
  [
    'every attachment has its file',
    `SELECT file_name FROM EXPENSE_ATTACHMENTS a WHERE NOT EXISTS
       (SELECT 1 FROM _objects o WHERE a.file_url LIKE '%/' || o.key AND length(o.bytes) = a.file_size)`,
  ],
  [
    'every file of an order is in the storage',
    'SELECT id FROM purchase_order_attachments WHERE r2_key NOT IN (SELECT key FROM _objects)',
  ],
  [
    'what arrived by order is in the stock ledger',
    `SELECT o.folio FROM purchase_orders o JOIN purchase_order_lines l ON l.order_id = o.id
     WHERE l.qty_received > 0 AND NOT EXISTS (SELECT 1 FROM inventory_adjustments a WHERE a.product_id = l.product_id
       AND a.reason LIKE printf('%%P-%04d', o.folio) AND a.quantity_adjustment = l.qty_received)`,
  ],
  [
    'the lines of a sale and the log of discounts hold its discount',
    `SELECT folio FROM sales s WHERE abs(discount - (SELECT sum(discount) FROM sale_details d WHERE d.sale_id = s.id)) > ${CENT}
       OR iif(status = 'CANCELLED', 0, discount) <> (SELECT total(discount_amount) FROM applied_discounts a
         JOIN applied_discount_amounts m ON m.id = a.id WHERE a.sale_id = s.id AND a.deleted_at IS NULL)`,
  ],
  [
    'a coupon counts the sales that used it, within its limit',
    `SELECT code FROM discounts d WHERE current_usage_count > max_usage_count OR current_usage_count <>
       (SELECT count(*) FROM sales s WHERE s.discount_id = d.id AND s.status <> 'CANCELLED')`,
  ],
  ['no cash came after the cut', 'SELECT id FROM cash_register_transactions WHERE is_post_close_adjustment = 1'],
  [
    'every sale was made while its drawer was open',
    `SELECT folio FROM sales s JOIN cash_register_sessions c ON c.id = s.session_id
     WHERE s.created_at < c.opened_at OR s.created_at > c.closed_at OR s.cashier_user_id <> c.user_id`,
  ],
  [
    'nobody has two drawers at once',
    `SELECT a.id FROM cash_register_sessions a JOIN cash_register_sessions b ON a.user_id = b.user_id AND a.id <> b.id
       AND a.opened_at <= b.opened_at AND b.opened_at < coalesce(a.closed_at, '9999')`,
  ],
  ['no stock is below zero', 'SELECT name FROM products WHERE current_stock < 0'],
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
    'the stock ledger begins at zero, has no gap and ends at the current stock',
    `SELECT p.name FROM products p LEFT JOIN (SELECT product_id, quantity_before, quantity_adjustment, quantity_after,
         lag(quantity_after, 1, 0) OVER (PARTITION BY product_id ORDER BY date_time, rowid) AS last,
         lead(quantity_before) OVER (PARTITION BY product_id ORDER BY date_time, rowid) AS next FROM inventory_adjustments) a
       ON a.product_id = p.id
     WHERE p.is_service = 0 AND (coalesce(a.quantity_before, 0) <> coalesce(a.last, 0)
       OR a.quantity_before + a.quantity_adjustment <> a.quantity_after
       OR coalesce(a.next, p.current_stock) <> coalesce(a.quantity_after, 0))`,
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
    'every member has paid the inscription',
    `SELECT member_number FROM members m WHERE inscription_paid_at IS NOT (SELECT created_at FROM member_fee_amounts f
       WHERE f.member_id = m.id AND fee = 'inscription' AND deleted_at IS NULL)`,
  ],
  [
    'a class counts the places that are taken, within its capacity',
    `SELECT id FROM CLASS_SESSIONS s WHERE current_enrollment > max_capacity OR current_enrollment <>
       (SELECT count(*) FROM CLASS_ENROLLMENTS e WHERE e.session_id = s.id AND e.status IN ('pending', 'confirmed'))`,
  ],
  [
    'today has classes',
    `SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM CLASS_SESSIONS WHERE
       date = (SELECT date(value, '-6 hours') FROM _settings WHERE name = 'demo_filled_until'))`,
  ],
  [
    'no specialist has two appointments at once',
    `SELECT a.id FROM APPOINTMENTS a JOIN APPOINTMENTS b ON a.specialist_id = b.specialist_id AND a.date = b.date
       AND a.id <> b.id AND a.start_time <= b.start_time AND b.start_time < a.end_time`,
  ],
];

// Each entry is a name, the local time of generation and the times of later restarts, oldest
// first. Times near midnight, month ends and the change of shift are there because local and UTC
// dates, or yesterday and today, are easily confused at those moments.
describe.each([
  ['at midnight on the dot', '2026-03-11 00:00', []],
  ['ten minutes after midnight', '2026-03-11 00:10', []],
  ['before dawn on a Sunday, the first of a month', '2026-03-01 05:30', []],
  ['at the change of shift', '2026-07-15 14:00', []],
  ['when it is already tomorrow in UTC', '2026-09-30 19:45', []],
  ['in the last minute of a holiday', '2026-12-25 23:59', []],
  ["on New Year's Day", '2027-01-01 09:00', []],
  ['started again within the shift', '2026-03-11 09:00', ['2026-03-11 09:01', '2026-03-11 12:30']],
  ['started again in the evening', '2026-03-11 00:10', ['2026-03-11 20:15']],
  ['started again just after midnight', '2026-02-28 23:55', ['2026-03-01 00:02']],
  ['started again six weeks later', '2026-12-24 15:00', ['2027-02-06 06:00']],
])('the demo gym %s', (_, generatedAt, restarts) => {
  // With no restarts, `at(-1)` gives undefined and the time of generation counts as the last
  // start.
  const lastStart = restarts.at(-1) ?? generatedAt;
  const now = gymTime(lastStart);
  // The gym's midnight as a UTC instant. For '2026-09-30 19:45' this is 2026-09-30T06:00:00.000Z,
  // although `now` is already 2026-10-01T01:45:00.000Z.
  const midnight = iso(gymTime(`${lastStart.slice(0, 10)} 00:00`));
  let store: Store;
  // `from` is everything after FROM, including a WHERE clause; `params` fill its question marks in
  // order.
  const count = (from: string, ...params: string[]) =>
    store.get<{ n: number }>(`SELECT count(*) AS n FROM ${from}`, ...params)!.n;

  // Built once per history, because generating is the costly part. The restarts run in the listed
  // order, each on what the one before left.
  beforeAll(() => {
    store = generate(generatedAt);
    for (const at of restarts) restart(store, at);
  });

  // The checks come from the declared columns of the service tables, so a column declared later is
  // covered without a change here.
  test('every row points to rows that exist, holds only declared codes and records nothing in the future', () => {
    const faults: string[] = [];
    // `sql` is the condition of a faulty row, written against the alias `t`. Nulls are skipped
    // before it applies, so a missing value is not a fault here.
    const report = (table: string, column: string, what: string, sql: string) => {
      const { n } = store.get<{ n: number }>(
        `SELECT count(*) AS n FROM "${table}" t WHERE t."${column}" IS NOT NULL AND ${sql}`,
      )!;
      if (n > 0) faults.push(`${table}.${column}: ${n} ${what}`);
    };
    for (const table of serviceTables)
      for (const [column, { references, idOf, values, maxLength, format }] of serverColumns(table)) {
        // An ordinary reference and a column declared with `idOf` are checked alike: the value
        // must be an id in the target table.
        const target = references?.table ?? idOf;
        if (target)
          report(
            table.name,
            column,
            `not in ${target}`,
            `NOT EXISTS (SELECT 1 FROM "${target}" r WHERE r.id = t."${column}")`,
          );
        // The codes become a quoted list, such as `NOT IN ('A','B')`. This works as long as no
        // declared code contains a single quote.
        if (values)
          report(
            table.name,
            column,
            'unknown codes',
            `t."${column}" NOT IN (${values.map((value) => `'${value}'`).join()})`,
          );
        if (maxLength) report(table.name, column, 'too long', `length(t."${column}") > ${maxLength}`);
        // In GLOB each question mark stands for exactly one character, so 2026-03-11T06:00:00.000Z
        // passes, while the same instant without milliseconds or with an offset does not.
        if (format === 'instant')
          report(table.name, column, 'no instants', `t."${column}" NOT GLOB '????-??-??T??:??:??.???Z'`);
        if (format === 'day') report(table.name, column, 'no days', `t."${column}" NOT GLOB '????-??-??'`);
        // A comparison of strings, valid because both sides have the same fixed-width UTC form; a
        // value in another form is caught by the check above. Plans and deadlines are exempt, as
        // they may lie ahead.
        if (format === 'instant' && !PLANNED.test(column))
          report(table.name, column, 'in the future', `t."${column}" > '${iso(now)}'`);
        if (format === 'json') report(table.name, column, 'no JSON', `NOT json_valid(t."${column}")`);
      }
    // The faults are collected first and compared as a list, so one run reports all of them with
    // table, column and count.
    expect(faults).toEqual([]);
  });

  test('its records agree with each other', () => {
    // A rule holds when its query finds no row, so `get` returns undefined and the filter drops
    // it. A failure prints the names of the broken rules. A comparison with NULL selects nothing
    // in SQL: a drawer whose `actual_closing_balance` is NULL, for instance, is not caught by the
    // check of its discrepancy.
    expect(RULES.filter(([, sql]) => store.get(sql!)).map(([rule]) => rule)).toEqual([]);
  });

  // The generated figures must equal what the bookkeeping functions derive from the same records.
  // Otherwise the first real operation on a member, sale or drawer would make figures jump.
  test('the service computes the same figures again', () => {
    const keeper = keeperOf(store, now);
    const tables = ['members', 'MEMBERSHIP_HISTORY', 'member_fee_amounts', 'sales', 'cash_register_sessions'];
    // Reads the tables afresh on each call and leaves out the two timestamps, which say when a row
    // was computed and not what the result was.
    const written = () =>
      tables.flatMap((table) =>
        store.all(`SELECT * FROM "${table}"`).map(({ updated_at: _, loyalty_computed_at: __, ...row }) => row),
      );
    // Must be taken before the recomputation below, which writes to the same tables.
    const before = written();
    for (const { user_id } of store.all('SELECT user_id FROM members')) projectMember(keeper, String(user_id));
    for (const { id } of store.all('SELECT id FROM sales')) settleBalance(keeper, String(id));
    // Closed drawers are left out of the recount; their totals are checked by the rules on shifts
    // and cuts.
    for (const { id } of store.all('SELECT id FROM cash_register_sessions WHERE closed_at IS NULL'))
      recountDrawer(keeper, String(id));
    expect(written()).toEqual(before);
  });

  test('it has sales and entries today, and most members are current', () => {
    const [drawer] = openDrawersOf(store, 'gerencia');
    // The manager's open drawer must show exactly these three statuses. The query sorts by its
    // first column, so the expected list is in alphabetical order.
    expect(store.all('SELECT DISTINCT status FROM sales WHERE session_id = ? ORDER BY 1', drawer!.id)).toEqual(
      ['CANCELLED', 'COMPLETED', 'PENDING'].map((status) => ({ status })),
    );
    // Looks at the day of generation, not of the last start, so after a later restart this counts
    // appointments of the first day.
    expect(count('APPOINTMENTS WHERE date = ?', generatedAt.slice(0, 10))).toBeGreaterThanOrEqual(3);
    // Counts from the gym's midnight even when the last start is 00:00 or 00:02, so today's sales
    // must exist however short the day has been.
    expect(count(`sales WHERE status = 'COMPLETED' AND created_at >= ?`, midnight)).toBeGreaterThanOrEqual(3);
    expect(count('gym_access_logs WHERE user_id IS NOT NULL AND entry_time >= ?', midnight)).toBeGreaterThanOrEqual(3);
    // With 80 members requested, at least 41 must be current.
    expect(count(`members WHERE membership_status = 'ACTIVE'`)).toBeGreaterThan(MEMBERS / 2);
  });

  test('no drawer has been open for longer than a shift, and at most one clock-in', () => {
    // For a start at 14:00, a drawer opened before 05:30 is too old.
    const shiftAgo = iso(now - 8.5 * HOUR_MS);
    expect(count('cash_register_sessions WHERE closed_at IS NULL AND opened_at < ?', shiftAgo)).toBe(0);
    // One unfinished clock-in is tolerated, because the generated attendance includes a shift that
    // was never ended.
    expect(count('employee_attendance WHERE clock_out IS NULL AND clock_in < ?', shiftAgo)).toBeLessThanOrEqual(1);
  });

  // Last, because it changes the gym.
  test('the cashier is free to open a drawer, and the manager can cancel a cash sale of their own drawer', () => {
    expect(openDrawersOf(store, 'caja')).toEqual([]);
    const [drawer] = openDrawersOf(store, 'gerencia');
    // Finds a completed cash sale in that drawer; if there is none, the destructuring throws and
    // the test fails.
    const { id } = store.get<{ id: string }>(
      `SELECT id FROM sales WHERE session_id = ? AND status = 'COMPLETED' AND payment_method = 'CASH'`,
      drawer!.id,
    )!;
    // Read before the cancellation, so `total` is the amount that the return is compared with.
    const sale = store.find(sales, id)!;
    // The keeper acts as the manager, who is also the owner of the drawer that the sale belongs
    // to.
    cancelSale(keeperOf(store, now, userOf(store, 'gerencia')), sale, 'Cobro repetido', false);
    // The money must leave the drawer that took it, as one return for the full total linked to the
    // sale.
    expect(
      store.get(
        'SELECT session_id, amount FROM cash_register_transactions WHERE transaction_type = ? AND related_sale_id = ?',
        'RETURN',
        id,
      ),
    ).toEqual({ session_id: drawer!.id, amount: sale.total });
  });
});

// Tells a drawer opened by a user from the generated ones: restarts may close it, but not during
// the first day.
test('a drawer that a user opened is left as it is that day, and closed once it has been open for over a day', () => {
  const store = generate('2026-03-11 09:00');
  const opened = gymTime('2026-03-11 09:30');
  const manager = keeperOf(store, opened, userOf(store, 'gerencia'));
  // The manager closes the generated drawer and opens another.
  const generated = store.find(cashRegisterSessions, openDrawersOf(store, 'gerencia')[0]!.id)!;
  // `generated` was read before this update, so the object still describes an open drawer, which
  // the insert below depends on.
  store.update(cashRegisterSessions, generated.id, { status: 'CLOSED', closed_at: iso(opened) });
  // Copies the open drawer with its balances; `id: undefined` keeps the copied id from being used
  // again.
  const id = store.insert(cashRegisterSessions, { ...generated, id: undefined, opened_at: iso(opened) });
  // Gives the new drawer a movement that can be recognised later by its amount.
  addCashMovement(manager, { session_id: id, transaction_type: 'CASH_IN', amount: 70, date_time: iso(opened) });
  // Read after the movement, so the snapshot holds the 70 in its totals.
  const drawer = store.find(cashRegisterSessions, id);

  // The drawer has been open for 13.5 hours, longer than the limit the generated drawers are held
  // to, and must not change in any column.
  restart(store, '2026-03-11 23:00');
  expect(store.find(cashRegisterSessions, id)).toEqual(drawer);
  expect(openDrawersOf(store, 'gerencia')).toEqual([{ id }]);

  // Now 24.5 hours have passed since 09:30, which is over a day.
  restart(store, '2026-03-12 10:00');
  // Closing must keep what the user recorded: the 70 still counts as cash in.
  expect(store.find(cashRegisterSessions, id)).toMatchObject({ status: 'CLOSED', total_cash_in: 70 });
  // With the old drawer closed, the one found here is new, so the restart has also given the
  // manager a drawer for today.
  expect(openDrawersOf(store, 'gerencia')).toHaveLength(1);
});

test('a gym of ordinary size has thirteen months of counter sales and expenses, expenses in every status and discounts of every source', () => {
  const store = generate('2026-03-11 09:00', 200);
  // Counts the distinct values of an SQL expression, not just of a column. A NULL counts as a
  // value too, since SELECT DISTINCT returns a row for it.
  const distinct = (value: string, from: string) => store.all(`SELECT DISTINCT ${value} FROM ${from}`).length;
  // The first seven characters of a date are its month, such as '2026-03'. Thirteen months that
  // end there reach back to '2025-03'.
  expect(distinct('substr(created_at, 1, 7)', `sale_details WHERE item_type = 'PRODUCT'`)).toBeGreaterThanOrEqual(13);
  for (const type of ['PETTY_CASH', 'GENERAL'])
    expect(distinct('substr(date, 1, 7)', `EXPENSES WHERE expense_type = '${type}'`)).toBeGreaterThanOrEqual(13);
  // An exact count, as with the statuses below: adding a source to the demo means changing the
  // number here.
  expect(distinct('discount_source_type', 'sales WHERE discount > 0')).toBe(5);
  // The expression yields 0 or 1, so two distinct values prove that discounts were given both with
  // a coupon code and without one.
  expect(distinct('coupon_code IS NULL', 'sales WHERE discount_id IS NOT NULL')).toBe(2);
  expect(distinct('corporate_agreement_id', 'applied_discounts WHERE corporate_tier_id IS NOT NULL')).toBeGreaterThan(
    1,
  );
  expect(distinct('status', 'EXPENSES')).toBe(5);
  expect(distinct('file_type', 'EXPENSE_ATTACHMENTS')).toBe(2);
  expect(distinct('status', 'APPOINTMENTS')).toBe(5);
  // Passed as the FROM part below: at least one class of the day must have all its places taken.
  const full = `CLASS_SESSIONS WHERE date = '2026-03-11' AND current_enrollment = max_capacity`;
  expect(distinct('id', full)).toBeGreaterThan(0);
  expect(distinct('status', 'purchase_orders')).toBe(6);
  // At least three drawers were counted more than 50 short, so the shortages are not a single
  // accident of the random numbers.
  expect(distinct('id', 'cash_register_sessions WHERE discrepancy < -50')).toBeGreaterThan(2);
  // Present, late, and closed automatically; and one shift that somebody forgot to end.
  expect(distinct('status', 'employee_attendance')).toBe(3);
  // The earlier `work_date` leaves out those who are at work now, so exactly the forgotten shift
  // remains.
  expect(distinct('id', `employee_attendance WHERE clock_out IS NULL AND work_date < '2026-03-11'`)).toBe(1);
});

// Runs the expiry alone, without `catchUp`, so no generated renewals can hide a membership that
// failed to expire.
test('a month later, the memberships that ended meanwhile are expired', () => {
  const store = generate('2026-03-11 00:30');
  // Groups the members whose last day is before 10 April by status. One that ends on the 10th is
  // left out, and so are frozen ones, which expiry must not be expected to change.
  const standing = () =>
    store.all(
      `SELECT membership_status AS status, count(*) AS members FROM members
       WHERE membership_expiration_date < '2026-04-10' AND membership_status <> 'FROZEN' GROUP BY 1 ORDER BY 1`,
    );
  // Relies on the sort by status: ACTIVE comes before EXPIRED. Both groups must exist at first, or
  // the sum below fails.
  const [current, expired] = standing() as { members: number }[];
  store.transaction(() => expireMemberships(keeperOf(store, gymTime('2026-04-10 00:30'))));
  // A single group must remain with the sum of both, so nobody stayed active and nobody was lost.
  expect(standing()).toEqual([{ status: 'EXPIRED', members: current!.members + expired!.members }]);
});
