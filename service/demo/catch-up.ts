/**
 * Brings a demo gym that was generated earlier up to the present: it adds the shifts, sales, renewals, expenses,
 * entries and clock-ins of the time in between. What users of the demo entered stays, and the backend itself goes on with
 * the classes.
 */
import type { Store } from '../core/store';
import { addAttendance } from './attendance';
import { DemoBuilder, demoDay } from './builder';
import { addCounterSales, type CounterProduct } from './counter';
import { addEntries } from './door';
import { readEssentials } from './essentials';
import { addRoutineExpenses } from './expenses';
import { addRenewals, readRegulars, updateMemberRecords } from './members';
import { planPayroll } from './payroll';
import { planUrgentPurchases } from './purchase-orders';
import { readCashiers } from './staff';
import { Till } from './till';

const FILLED_UNTIL_SETTING = 'demo_filled_until';

/** Marks the gym as a demo with members, whose records reach up to the builder's `now`. */
export function markFilled({ store, now }: DemoBuilder): void {
  store.saveSetting(FILLED_UNTIL_SETTING, new Date(now).toISOString());
}

/** New activity goes after everything that is on record, so that folios and drawers stay in time order. */
function recordedUntil(store: Store): number | null {
  const filled = store.get('SELECT value FROM _settings WHERE name = ?', FILLED_UNTIL_SETTING);
  if (!filled) return null;
  const latest = store.get(
    `SELECT (SELECT max(created_at) FROM sales) AS sale, (SELECT max(date_time) FROM cash_register_transactions) AS cash,
       max(opened_at) AS opening, max(closed_at) AS closing FROM cash_register_sessions`,
  )!;
  return Math.max(...[filled.value, ...Object.values(latest)].map((at) => (at ? Date.parse(String(at)) : 0)));
}

/** Those that have sold before, with their recent demand. */
function readProducts(demo: DemoBuilder): CounterProduct[] {
  return demo.store
    .all<Omit<CounterProduct, 'hasStock'> & { is_service: number }>(
      `SELECT p.id, p.name, p.sale_price AS price, p.tax_rate AS taxRate, p.is_service, sold.weekly FROM products p
       JOIN (SELECT item_reference_id AS id, 0.1 + total(quantity * (created_at >= ?)) / 4 AS weekly FROM sale_details
             WHERE item_type = 'PRODUCT' GROUP BY 1) sold USING (id)
       WHERE p.is_active = 1 AND p.deleted_at IS NULL`,
      demo.at(demo.daysAgo(28), 0),
    )
    .map(({ is_service, ...product }) => ({ ...product, hasStock: !is_service }));
}

/** Does nothing for a gym without members, or when the clock has been set back. */
export function catchUp(store: Store, now: number): void {
  const since = recordedUntil(store);
  if (since === null || since >= now) return;
  const gymId = String(store.get('SELECT id FROM "GYMS" ORDER BY created_at')!.id);
  const demo = new DemoBuilder(store, now, { gymId, since });
  store.transaction(() => {
    const gym = readEssentials(demo);
    const till = new Till(demo, gym.branchIds, readCashiers(demo));
    const members = readRegulars(demo, gym);
    addRenewals(demo, till, members);
    planUrgentPurchases(gym, till, addCounterSales(demo, till, readProducts(demo), members));
    addRoutineExpenses(demo, gym, till, members.length);
    planPayroll(demo, gym, till);
    till.write();
    if (demoDay(since) < demo.today) updateMemberRecords(demo, members);
    addEntries(demo, gym, members);
    addAttendance(demo, gym);
    markFilled(demo);
  });
}
