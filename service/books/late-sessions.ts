/**
 * Sales and payments that arrive before their cash session. It happens when the session's opening was refused, as when
 * one person opened a drawer offline at two desks, and is retried later from the sync errors page.
 */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { salePayments } from '@main/powersync/tables/sales.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { reportDegradation, withdrawDegradation } from '../core/drops';
import type { Store } from '../core/store';
import { tablesByName } from '../core/tables';
import { bookAwaitingWages } from './drawer-wages';
import { putInDrawer } from './sales';

export function createLateSessionsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _awaited_sessions (
    gym_id TEXT, session_id TEXT, table_name TEXT, row_id TEXT, PRIMARY KEY (gym_id, session_id, table_name, row_id)
  )`);
}

const reportKeyOf = (rowId: string) => `session:${rowId}`;

/** Remembers the unknown session of a sale or payment that is stored without it. */
export function awaitSession(keeper: Bookkeeper, table: TableDefinition, rowId: string, sessionId: string): void {
  const { store, session } = keeper;
  store.run('INSERT OR IGNORE INTO _awaited_sessions VALUES (?, ?, ?, ?)', session.gymId, sessionId, table.name, rowId);
  const message = `Sin enlazar: session_id ${sessionId}`;
  reportDegradation(keeper, 'SALE_DEGRADED', table.name, rowId, message, reportKeyOf(rowId));
}

/** Gives a new session the sales, payments, wages and drawer movements that it would have had if it had arrived first. */
export function linkAwaitingRows(keeper: Bookkeeper, sessionId: string): void {
  bookAwaitingWages(keeper, sessionId);
  const { store, session } = keeper;
  const awaiting = store.all<{ table_name: string; row_id: string }>(
    'DELETE FROM _awaited_sessions WHERE gym_id = ? AND session_id = ? RETURNING table_name, row_id',
    session.gymId,
    sessionId,
  );
  for (const { table_name, row_id } of awaiting) {
    const table = tablesByName.get(table_name)!;
    // The report asks for a repair by hand, which is no longer needed.
    withdrawDegradation(keeper, 'SALE_DEGRADED', reportKeyOf(row_id));
    // Someone may have moved the row to another session meanwhile.
    if (store.find(table, row_id)?.session_id !== null) continue;
    store.update(table, row_id, { session_id: sessionId });
    // Also a payment that was reversed since: its cash entered this drawer, and the refund left another one.
    if (table === salePayments) putInDrawer(keeper, store.find(salePayments, row_id)!);
  }
}
