/** Uploads that were lost or stored with changes, listed for the whole gym on the sync errors page. */
import { randomUUID } from 'node:crypto';
import { placeholders } from '@/common/text/sql-lists';
import type { Bookkeeper } from './bookkeeper';
import type { Value } from './rows';
import type { Store } from './store';

/** Reasons that the server itself gives; the desks report their own. */
export type ServerReason = 'SALE_DEGRADED' | 'SETTLE_FAILED' | 'CASH_SESSION_NOT_OPEN' | 'SALE_TIME_UNTRUSTED';

export interface Drop {
  reason: string;
  tableName: string;
  rowId: string;
  opType: string;
  errorMessage: string | null;
  occurredAt: string;
  /** The same drop reported again counts once. */
  clientEventId: string;
  transactionId?: string | null;
  statusCode?: number | null;
  opCount?: number;
  replicaId?: string | null;
  clientType?: string | null;
  appVersion?: string | null;
}

export function createDropsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _drops (
    gym_id TEXT, client_event_id TEXT, id TEXT NOT NULL, created_at TEXT NOT NULL, occurred_at TEXT NOT NULL,
    user_id TEXT, reason TEXT NOT NULL, table_name TEXT, row_id TEXT, op_type TEXT, error_message TEXT,
    transaction_id TEXT, status_code INTEGER, op_count INTEGER, replica_id TEXT, client_type TEXT, app_version TEXT,
    PRIMARY KEY (gym_id, client_event_id)
  ) WITHOUT ROWID`);
}

export function storeDrop({ store, session, clock }: Bookkeeper, drop: Drop): void {
  const values: Value[] = [
    session.gymId,
    drop.clientEventId,
    randomUUID(),
    clock.iso(),
    drop.occurredAt,
    session.userId,
    drop.reason,
    drop.tableName,
    drop.rowId,
    drop.opType,
    drop.errorMessage,
    drop.transactionId ?? null,
    drop.statusCode ?? null,
    drop.opCount ?? 1,
    drop.replicaId ?? null,
    drop.clientType ?? null,
    drop.appVersion ?? null,
  ];
  store.run(`INSERT OR IGNORE INTO _drops VALUES (${placeholders(values)})`, ...values);
}

/** Reports that a write was stored, but not as it was sent. Reports with the same reason and `once` count as one. */
export function reportDegradation(
  keeper: Bookkeeper,
  reason: ServerReason,
  tableName: string,
  rowId: string,
  errorMessage: string,
  once = rowId,
): void {
  storeDrop(keeper, {
    reason,
    tableName,
    rowId,
    opType: 'PUT',
    errorMessage,
    occurredAt: keeper.clock.iso(),
    clientEventId: `${reason}:${once}`,
  });
}

/** Removes a report once the server has repaired what it was about. */
export function withdrawDegradation({ store, session }: Bookkeeper, reason: ServerReason, once: string): void {
  store.run('DELETE FROM _drops WHERE gym_id = ? AND client_event_id = ?', session.gymId, `${reason}:${once}`);
}
