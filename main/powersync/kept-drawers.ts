/**
 * The sync takes a cashier's open drawer away as soon as it brings a colleague's rows. These copies give it back when the
 * cashier returns while there is no internet: they go on selling into it and close it, where a second drawer would be
 * refused and its sales would end in no cut. The server has the drawer already, so nothing is uploaded for it, and the next
 * complete sync puts the server's rows in place of these.
 */
import type { PowerSyncDatabase } from '@powersync/node';
import { DAY_MS } from '@/common/days/time-zones';
import { UNCLOSED_SESSION_CLAUSE } from '@/common/rules/sales/unclosed-sessions';

type Writer = Pick<PowerSyncDatabase, 'execute'>;

/** `id` is the cash session's; `data` has its user, when it was copied, and its rows, each with table and id. */
export const KEPT_DRAWERS = 'kept_drawers';

/** Beside the sync client's tables, which the server's rows fill. */
export const prepareKeptDrawers = (db: Writer) =>
  db.execute(`CREATE TABLE IF NOT EXISTS ${KEPT_DRAWERS} (id TEXT PRIMARY KEY, data TEXT NOT NULL)`);

const SALES_OF_DRAWER = 'SELECT id FROM sales WHERE session_id = drawer.id';

/** All that the desk computes the drawer's cash from, and shows of its sales. */
const PARTS = {
  cash_register_sessions: 'id = drawer.id',
  cash_register_transactions: 'session_id = drawer.id',
  cash_payroll_payouts: 'session_id = drawer.id',
  EXPENSES: 'session_id = drawer.id',
  sales: 'session_id = drawer.id',
  sale_details: `sale_id IN (${SALES_OF_DRAWER})`,
  sale_payments: `session_id = drawer.id OR sale_id IN (${SALES_OF_DRAWER})`,
};

/** The sync client's own table behind the view of that name: what is written to it isn't uploaded. */
const storageOf = (name: string) => `"ps_data__${name}"`;

const ROWS_OF_DRAWER = Object.entries(PARTS)
  .map(
    ([name, isPart]) => `SELECT '${name}' AS name, id, data FROM ${storageOf(name)}
      WHERE id IN (SELECT id FROM "${name}" WHERE ${isPart})`,
  )
  .join(' UNION ALL ');

/** By the time a copy is needed the server has the drawer: no sync takes rows away before everything is uploaded. */
const CONFIRMED = `iif(name = 'cash_register_sessions', json_remove(data, '$.is_synced'), data)`;

const IS_OPEN = `drawer.${UNCLOSED_SESSION_CLAUSE} AND +drawer.deleted_at IS NULL`;

/**
 * Before a colleague's sync, while `replica_owner` still names the one who leaves. Also renews the copies of drawers in
 * which somebody else has sold here since, and drops those of drawers that have been closed.
 */
export async function keepDrawers(db: Writer): Promise<void> {
  await db.execute(
    `INSERT OR REPLACE INTO ${KEPT_DRAWERS} (id, data)
     SELECT id, json_object('user_id', user_id, 'kept_at', ?, 'rows', json((
       SELECT json_group_array(json_array(name, id, ${CONFIRMED})) FROM (${ROWS_OF_DRAWER}))))
     FROM cash_register_sessions drawer
     WHERE ${IS_OPEN} AND (user_id = (SELECT user_id FROM replica_owner) OR id IN (SELECT id FROM ${KEPT_DRAWERS}))`,
    [Date.now()],
  );
  await db.execute(`DELETE FROM ${KEPT_DRAWERS}
    WHERE EXISTS (SELECT 1 FROM cash_register_sessions drawer WHERE drawer.id = ${KEPT_DRAWERS}.id AND NOT (${IS_OPEN}))`);
}

/**
 * Whoever was away for longer has most likely closed the drawer at another desk. A new one that the server refuses can be
 * sent again later; what is sold into a closed one stays in the wrong cut.
 */
const KEPT_MS = DAY_MS;

/** For whoever takes over. What the replica has is newer, and stays. */
export async function putBackDrawers(db: Writer, userId: string): Promise<void> {
  const isTheirs = `${KEPT_DRAWERS}.data ->> 'user_id' = ?`;
  await db.execute(`DELETE FROM ${KEPT_DRAWERS} WHERE data ->> 'kept_at' < ?`, [Date.now() - KEPT_MS]);
  // The server doesn't know a drawer whose opening it refused: a new one may be accepted.
  await db.execute(
    `DELETE FROM ${KEPT_DRAWERS} WHERE ${isTheirs} AND EXISTS (SELECT 1 FROM upload_dead_letters
       WHERE table_name = 'cash_register_sessions' AND op_type = 'PUT' AND row_id = ${KEPT_DRAWERS}.id AND status <> 'retried')`,
    [userId],
  );
  const rows = `FROM ${KEPT_DRAWERS}, json_each(${KEPT_DRAWERS}.data, '$.rows') kept WHERE ${isTheirs}`;
  for (const name of Object.keys(PARTS))
    await db.execute(
      `INSERT OR IGNORE INTO ${storageOf(name)} (id, data)
       SELECT kept.value ->> 1, kept.value ->> 2 ${rows} AND kept.value ->> 0 = ?`,
      [userId, name],
    );
  // The rows that the next complete sync replaces, or removes where the server sends none.
  await db.execute(
    `INSERT OR IGNORE INTO ps_updated_rows (row_type, row_id) SELECT kept.value ->> 0, kept.value ->> 1 ${rows}`,
    [userId],
  );
  await db.execute(`DELETE FROM ${KEPT_DRAWERS} WHERE ${isTheirs}`, [userId]);
}

/** For a change of gym. */
export const forgetDrawers = (db: Writer) => db.execute(`DELETE FROM ${KEPT_DRAWERS}`);
