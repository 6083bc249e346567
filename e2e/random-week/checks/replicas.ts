/** Every desk has sent all that it wrote, and holds what the backend has. */
import { expect } from 'vitest';
import type { SqlRow } from '@main/bridge/types/db.types';
import { asSynced } from '../../../service/testing/as-synced';
import { soon } from '../../../service/testing/test-desk';
import type { Gym } from '../gym';

const TABLES = [
  'sales',
  'sale_details',
  'sale_payments',
  'cash_register_sessions',
  'cash_register_transactions',
  'members',
  'MEMBERSHIP_HISTORY',
  'products',
  'inventory_adjustments',
  'product_batches',
  'EXPENSES',
  'purchase_orders',
  'maintenance_orders',
  'LOCKERS',
  'LOCKER_RENTALS',
  'CLASS_ENROLLMENTS',
  'APPOINTMENTS',
];
/** The desk's own notes on its uploads. */
const OWN_COLUMNS = { is_synced: 0, pending_workflow_action: 0, pending_workflow_payload: 0 };

/** Another desk had closed the same repair, or had paid it. The backend withdraws the second expense. */
const CLOSED_ELSEWHERE = /"code":"ORDEN_(CERRADA|CON_GASTO)"/;

/**
 * What the sync errors page may list: somebody had no right to what they did, two desks sold the same thing, or one of the
 * refusals above.
 */
const EXPLAINED =
  /^(ACCESS_ACTION_UNAUTHORIZED|TERMINAL_4XX|SETTLE_FAILED .*(ya está rentado|ya no está apartado|la cita ya))/;

export async function expectReplicas({ instantForm, store, shared, back }: Gym): Promise<void> {
  for (const desk of [shared, back]) {
    await desk.sitDown();
    await desk.settled();
    const refused = await desk.rows<{ error_message: string }>('SELECT * FROM upload_dead_letters');
    expect(refused.filter(({ error_message }) => !CLOSED_ELSEWHERE.test(error_message))).toEqual([]);
  }
  const listed = store.all<{ text: string }>(`SELECT reason || ' ' || COALESCE(error_message, '') AS text FROM _drops`);
  expect(listed.filter(({ text }) => !EXPLAINED.test(text))).toEqual([]);
  for (const table of TABLES)
    await soon(async () => {
      const here = await back.rows<SqlRow & { id: string }>(`SELECT * FROM "${table}"`);
      const there = new Map(
        store.all(`SELECT * FROM "${table}"`).map((row) => [row.id, asSynced(instantForm, table, row)]),
      );
      expect(here).toHaveLength(there.size);
      for (const row of here)
        expect({ ...there.get(row.id), ...OWN_COLUMNS }).toMatchObject({ ...row, ...OWN_COLUMNS });
    });
}
