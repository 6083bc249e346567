/** How long each open order has waited for its technician. One clock serves all of them. */
import { createContext, use, useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { MINUTE_MS } from '@/common/days/time-zones';
import { InsigniaDePrioridad } from '@/common/orders/priority-badge';
import { ChipDeUrgencia } from '@/common/orders/urgency-chip';
import { useRows } from '@/common/replica/use-rows';
import { IS_OPEN_ORDER } from '@/common/rules/orders/maintenance-orders';
import { type BranchResponseLimits, umbralesDeRespuesta } from '@/common/rules/orders/priority';
import {
  calcularUrgencia,
  entradaDeUrgenciaDeOrden,
  EVENTOS_DE_ESPERA,
  type UrgenciaDeOrden,
} from '@/common/rules/orders/urgency';
import { quotedCodes } from '@/common/text/sql-lists';
import { maintenanceQueryKeys } from '../../maintenance-queries';

/**
 * A subquery for one column of the newest live event of the given kinds. It refers to the outer
 * alias `o`, so it works only inside a statement that names the orders so, and it gives null when
 * there is no such event. In SQLite the unary + keeps an index on `deleted_at` from being chosen.
 */
const newestEvent = (column: string, kinds: readonly string[]) =>
  `(SELECT ${column} FROM maintenance_order_events WHERE order_id = o.id AND kind IN (${quotedCodes(kinds)})
    AND +deleted_at IS NULL ORDER BY ${expresionDeInstante('created_at', 'DESC')} LIMIT 1)`;

/**
 * Three priorities with two limits each give six columns, from `b.response_high_warning_minutes`
 * to `b.response_low_critical_minutes`. They are null for an order whose machine has no branch,
 * because the branch comes from a left join.
 */
const RESPONSE_LIMITS = ['high', 'normal', 'low']
  .flatMap((priority) => [`b.response_${priority}_warning_minutes`, `b.response_${priority}_critical_minutes`])
  .join(', ');

/** Of every branch, so that each screen may share the read. */
const SQL = `
  SELECT o.id, o.status, o.priority, o.provider_id, o.requested_at, o.accepted_at, o.started_at, o.scheduled_for,
    o.on_hold_at, ${newestEvent('created_at', ['ASSIGNED'])} AS asignada_en,
    ${newestEvent('kind', EVENTOS_DE_ESPERA)} AS ultimo_de_la_espera,
    p.id IS NOT NULL AND p.user_id IS NULL AND p.deleted_at IS NULL AS sin_portal, ${RESPONSE_LIMITS}
  FROM maintenance_orders o
    LEFT JOIN equipment e ON e.id = o.equipment_id
    LEFT JOIN "BRANCHES" b ON b.id = e.branch_id
    LEFT JOIN maintenance_providers p ON p.id = o.provider_id
  WHERE ${IS_OPEN_ORDER} AND +o.deleted_at IS NULL`;

/**
 * One row for each open order, as the statement returns it. The instants are still texts, and the
 * limits of its branch come along so that no second read is needed.
 */
interface UrgencyRow extends BranchResponseLimits {
  id: string;
  status: string;
  priority: string;
  providerId: string | null;
  requestedAt: string;
  acceptedAt: string | null;
  startedAt: string | null;
  scheduledFor: DayString | null;
  onHoldAt: string | null;
  asignadaEn: string | null;
  ultimoDeLaEspera: string | null;
  /**
   * A condition worked out by SQLite, so it arrives as 0 or 1. An order without a provider gives
   * 0, because `p.id` is then null.
   */
  sinPortal: number;
}

/**
 * What the chip needs for one order. The cell spreads it straight into ChipDeUrgencia, so these
 * names must match the props of that component.
 */
interface OpenOrderUrgency {
  urgencia: UrgenciaDeOrden;
  sinProveedor: boolean;
  sinPortal: boolean;
  fechaPrometida: DayString | null;
}

type Urgencies = ReadonlyMap<string, OpenOrderUrgency>;

/** By order. Closed orders have none. */
export function useOpenOrderUrgencies(): Read<Urgencies> {
  // The statement takes no parameters and its key carries no branch, so the two must change
  // together if a filter is ever added.
  const rows = useRows<UrgencyRow>(maintenanceQueryKeys.ORDER_URGENCIES, SQL);
  // Moves the waiting times forward each minute even when no row changes.
  const now = useClockTick(MINUTE_MS);
  const today = useTodayDateString();
  // The map is built again only when the rows, the minute or the day change. Between those it
  // stays the same object, and the cells that read it through the context aren't rendered again
  // because of it.
  return useMemo(
    () =>
      mapRead(rows, (orders): Urgencies => {
        const entryOf = (order: UrgencyRow): OpenOrderUrgency => {
          const sinPortal = order.sinPortal === 1;
          // The number from SQL is replaced by the boolean here: the later `sinPortal` in the
          // spread wins over that of the row.
          const input = entradaDeUrgenciaDeOrden(order, { ...order, sinPortal });
          return {
            urgencia: calcularUrgencia(input, now, today, umbralesDeRespuesta(order)),
            sinProveedor: order.providerId === null,
            sinPortal,
            fechaPrometida: order.scheduledFor,
          };
        };
        // Keyed by order id for a direct lookup by each cell. With no open orders the map is
        // empty, which is also the context's default.
        return new Map(orders.map((order) => [order.id, entryOf(order)]));
      }),
    [rows, now, today],
  );
}

/** For the cells of a table, which must not each have a clock. */
export const OpenOrderUrgencyContext = createContext<Urgencies>(new Map());

interface OrderAttentionCellProps {
  orderId: string;
  prioridad: string | null;
}

export function OrderAttentionCell({ orderId, prioridad }: OrderAttentionCellProps) {
  // Undefined for a closed order, and also while the urgencies haven't been read. The cell then
  // shows the priority without a chip.
  const entry = use(OpenOrderUrgencyContext).get(orderId);
  return (
    <span className="flex flex-wrap gap-1">
      <InsigniaDePrioridad prioridad={prioridad} />
      {entry && <ChipDeUrgencia {...entry} tipo="mantenimiento" />}
    </span>
  );
}
