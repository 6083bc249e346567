/** The logs of orders to suppliers and to technicians. What an entry says of money goes to a table that fewer people get. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import type { maintenanceOrderEventAmounts, maintenanceOrderEvents } from '@main/powersync/tables/maintenance.tables';
import type { purchaseOrderEventAmounts, purchaseOrderEvents } from '@main/powersync/tables/purchases.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { userName } from './user-name';

export interface LogEntry {
  kind: string;
  body?: string | null;
  amount?: Pesos | null;
  data?: Record<string, unknown>;
  /** The data that only those who see costs may read. */
  costData?: Record<string, unknown>;
}

interface LogTables {
  events: typeof purchaseOrderEvents | typeof maintenanceOrderEvents;
  amounts: typeof purchaseOrderEventAmounts | typeof maintenanceOrderEventAmounts;
}

/** Tells what the caller did to the order. `providerName` is given when the caller did it as the provider. */
export function addToOrderLog(
  { store, session, clock }: Bookkeeper,
  { events, amounts }: LogTables,
  order: { id: string; gym_id: string | null },
  providerName: string | null | undefined,
  { kind, body = null, amount = null, data, costData }: LogEntry,
): string {
  const open = { actorName: providerName ?? userName({ store }, session.userId), ...data };
  const last = store.get<{ at: string | null }>(
    `SELECT max(created_at) AS at FROM ${events.name} WHERE order_id = ?`,
    order.id,
  )!;
  // Desks sort the log by time, so two events of one action must not share theirs.
  const created_at = new Date(Math.max(clock.now(), (leerMarcaDeTiempo(last.at) ?? 0) + 1)).toISOString();
  const id = store.insert(events, {
    gym_id: order.gym_id,
    order_id: order.id,
    kind,
    actor_kind: providerName ? 'PROVIDER' : 'STAFF',
    actor_user_id: session.userId,
    body,
    data_public: JSON.stringify(open),
    created_at,
  });
  store.insert(amounts, {
    id,
    gym_id: order.gym_id,
    amount,
    data: JSON.stringify({ ...open, ...costData }),
    created_at,
  });
  return id;
}
