/** How maintenance orders are read from the replica: the statements, and their rows as the screens use them. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import {
  columnaDeVisibilidad,
  esMontoVisible,
  joinMontosAjenos,
  montoVisible,
  TABLAS_DE_COSTO,
} from '@/common/money/amount-side-tables';
import { MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { IS_OPEN_ORDER, WAITS_FOR_REVIEW } from '@/common/rules/orders/maintenance-orders';
import type { SqlRow } from '@main/bridge/types/db.types';
import { maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import type { MaintenanceOrder } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

const FLAG = 'costos_visibles';

/** An order with its money, its machine and its technician. */
export interface MaintenanceOrderView extends MaintenanceOrder {
  /** Agreed before the work; final once the work has been reviewed. */
  costo: MaybeMasked | null;
  /** What the technician charges. */
  reportado: MaybeMasked | null;
  /** False when this computer doesn't receive the order's money. */
  costosVisibles: boolean;
  /** Null for a deleted machine, and for one that isn't in the replica. */
  equipmentName: string | null;
  equipmentLocation: string | null;
  equipmentBranchId: string | null;
  /** Null without a technician, and for a deleted one. */
  providerName: string | null;
  /** The technician's account in the provider portal. */
  providerUserId: string | null;
}

const liveOnly = (alias: string, column: string) => `CASE WHEN ${alias}.deleted_at IS NULL THEN ${alias}.${column} END`;

const ORDERS = `
  SELECT o.*, moc.cost AS espejo_cost, moc.reported_amount AS espejo_reported_amount, ${columnaDeVisibilidad('moc', FLAG)},
    ${liveOnly('e', 'name')} AS equipment_name, ${liveOnly('e', 'location')} AS equipment_location,
    e.branch_id AS equipment_branch_id, ${liveOnly('p', 'name')} AS provider_name,
    ${liveOnly('p', 'user_id')} AS provider_user_id
  FROM maintenance_orders o ${joinMontosAjenos(TABLAS_DE_COSTO.ordenDeMantenimiento, 'moc', 'o')}
    LEFT JOIN equipment e ON e.id = o.equipment_id
    LEFT JOIN maintenance_providers p ON p.id = o.provider_id`;

const EVENTS = `
  SELECT ev.id, ev.gym_id, ev.order_id, ev.kind, ev.actor_kind, ev.actor_user_id, ev.body, ev.created_at, ev.updated_at,
    ev.deleted_at, ea.amount AS espejo_amount, COALESCE(ea.data, ev.data_public) AS espejo_data,
    ev.data_public AS data_publica, ${columnaDeVisibilidad('ea', FLAG)}
  FROM maintenance_order_events ev ${joinMontosAjenos(TABLAS_DE_COSTO.eventoDeMantenimiento, 'ea', 'ev')}`;
const OLDEST_EVENT_FIRST = `ORDER BY ${expresionDeInstante('ev.created_at')}, ev.id`;

/**
 * `ofBranch` narrows by the machine's branch, as `e.branch_id`. It lets an order pass whose machine has none, or isn't in
 * the replica, so that no order is ever out of everybody's sight.
 */
export const ORDER_QUERIES = {
  list: (ofBranch: string) =>
    `${ORDERS} WHERE o.deleted_at IS NULL ${ofBranch} ORDER BY ${expresionDeInstante('o.requested_at', 'DESC')}, o.id`,
  one: (ofBranch: string) => `${ORDERS} WHERE o.id = ? AND +o.deleted_at IS NULL ${ofBranch}`,
  ofEquipment: `${ORDERS} WHERE o.equipment_id = ? AND +o.deleted_at IS NULL
    ORDER BY ${expresionDeInstante('COALESCE(o.completed_at, o.requested_at)', 'DESC')}, o.id`,
  toSettle: (ofBranch: string) =>
    `${ORDERS} WHERE ${WAITS_FOR_REVIEW} AND o.expense_id IS NULL AND +o.deleted_at IS NULL ${ofBranch}
      ORDER BY ${expresionDeInstante('o.completed_at')}, o.id`,
  openCount: (ofBranch: string) =>
    `SELECT COUNT(*) AS count FROM maintenance_orders o LEFT JOIN equipment e ON e.id = o.equipment_id
      WHERE ${IS_OPEN_ORDER} AND +o.deleted_at IS NULL ${ofBranch}`,
  openEquipment: (ofBranch: string) =>
    `SELECT DISTINCT o.equipment_id AS id FROM maintenance_orders o LEFT JOIN equipment e ON e.id = o.equipment_id
      WHERE ${IS_OPEN_ORDER} AND +o.deleted_at IS NULL AND o.equipment_id <> '' ${ofBranch}`,
  events: `${EVENTS} WHERE ev.order_id = ? AND +ev.deleted_at IS NULL ${OLDEST_EVENT_FIRST}`,
  /** Of all orders that may need the gym's attention. */
  attentionEvents: (ofBranch: string) =>
    `${EVENTS} JOIN maintenance_orders o ON o.id = ev.order_id LEFT JOIN equipment e ON e.id = o.equipment_id
      WHERE (${IS_OPEN_ORDER} OR (o.status = 'COMPLETED' AND o.reviewed_at IS NULL)) AND +o.deleted_at IS NULL
        AND +ev.deleted_at IS NULL ${ofBranch} ${OLDEST_EVENT_FIRST}`,
  attachments: `SELECT * FROM maintenance_order_attachments WHERE order_id = ? AND +deleted_at IS NULL
    ORDER BY ${expresionDeInstante('created_at')}, id`,
};

const textOrNull = (value: unknown): string | null => (typeof value === 'string' && value) || null;

export const orderViewOf = (row: SqlRow): MaintenanceOrderView => ({
  ...recordOf(maintenanceOrders, row),
  costo: montoVisible(row, 'espejo_cost', FLAG),
  reportado: montoVisible(row, 'espejo_reported_amount', FLAG),
  costosVisibles: esMontoVisible(row, FLAG),
  equipmentName: textOrNull(row.equipment_name),
  equipmentLocation: textOrNull(row.equipment_location),
  equipmentBranchId: textOrNull(row.equipment_branch_id),
  providerName: textOrNull(row.provider_name),
  providerUserId: textOrNull(row.provider_user_id),
});

/** For a viewer whose role hides the figure, although this computer holds it. */
export const ocultarCostosDeOrden = (order: MaintenanceOrderView): MaintenanceOrderView => ({
  ...order,
  costo: MASKED_AMOUNT,
  reportado: MASKED_AMOUNT,
  costosVisibles: false,
});

export interface MaintenanceEventView {
  id: string;
  gymId: string | null;
  orderId: string;
  kind: string;
  /** STAFF, PROVIDER or SYSTEM. */
  actorKind: string;
  actorUserId: string | null;
  body: string | null;
  createdAt: string;
  updatedAt: string | null;
  deletedAt: string | null;
  amount: MaybeMasked | null;
  /** JSON text, with the amounts where the viewer may see them. */
  data: string | null;
  dataPublica: string | null;
}

export const eventViewOf = (row: SqlRow): MaintenanceEventView => ({
  id: String(row.id),
  gymId: textOrNull(row.gym_id),
  orderId: String(row.order_id),
  kind: String(row.kind),
  actorKind: String(row.actor_kind),
  actorUserId: textOrNull(row.actor_user_id),
  body: textOrNull(row.body),
  createdAt: String(row.created_at),
  updatedAt: textOrNull(row.updated_at),
  deletedAt: textOrNull(row.deleted_at),
  amount: montoVisible(row, 'espejo_amount', FLAG),
  data: textOrNull(row.espejo_data),
  dataPublica: textOrNull(row.data_publica),
});

export const ocultarMontoDeEvento = (event: MaintenanceEventView): MaintenanceEventView => ({
  ...event,
  amount: MASKED_AMOUNT,
  data: event.dataPublica,
});
