/** The maintenance orders of the branch for screens. Every read is live. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { groupBy } from '@/common/group-by';
import { useRecord, useRows } from '@/common/replica/use-rows';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { maintenanceOrderAttachments } from '@main/powersync/tables/maintenance.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { maintenanceQueryKeys, useMaintenanceBranch } from '../maintenance-queries';
import {
  eventViewOf,
  type MaintenanceEventView,
  type MaintenanceOrderView,
  ORDER_QUERIES,
  orderViewOf,
} from '../orders/records/order-rows';

export {
  type MaintenanceEventView,
  type MaintenanceOrderView,
  ocultarCostosDeOrden,
  ocultarMontoDeEvento,
} from '../orders/records/order-rows';
export { fechaHoraRelativa } from '../orders/records/order-texts';

const useOrderBranch = () => useMaintenanceBranch('e.branch_id');

const OF_ORDER = { transform: orderViewOf };
const OF_EVENT = { transform: eventViewOf };

/** The newest request first. */
export function useMaintenanceOrders({ enabled = true } = {}): Read<MaintenanceOrderView[]> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  return useRows(maintenanceQueryKeys.ORDERS(branchId), ORDER_QUERIES.list(equipmentClause), params, {
    ...OF_ORDER,
    enabled,
  });
}

/** One order of the branch; null when there is none with that id. */
export function useMaintenanceOrder(id: string | null): Read<MaintenanceOrderView | null> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  return useRecord(
    maintenanceQueryKeys.ORDER(id ?? '', branchId),
    ORDER_QUERIES.one(equipmentClause),
    [id ?? '', ...params],
    { ...OF_ORDER, enabled: id !== null },
  );
}

/** Of one machine, whatever its branch; the newest completion or request first. */
export const useEquipmentOrders = (equipmentId: string | null | undefined): Read<MaintenanceOrderView[]> =>
  useRows(maintenanceQueryKeys.ORDERS_OF_EQUIPMENT(equipmentId ?? ''), ORDER_QUERIES.ofEquipment, [equipmentId ?? ''], {
    ...OF_ORDER,
    enabled: Boolean(equipmentId),
  });

/** Finished by the technician and not paid yet; the longest wait first. */
export function useOrdersToSettle(): Read<MaintenanceOrderView[]> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  return useRows(
    maintenanceQueryKeys.ORDERS_TO_SETTLE(branchId),
    ORDER_QUERIES.toSettle(equipmentClause),
    params,
    OF_ORDER,
  );
}

export function useOpenOrdersCount(): Read<number> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  const rows = useRecord(
    maintenanceQueryKeys.OPEN_ORDERS_COUNT(branchId),
    ORDER_QUERIES.openCount(equipmentClause),
    params,
    { transform: ({ count }) => Number(count) },
  );
  return useMemo(() => mapRead(rows, (count) => count ?? 0), [rows]);
}

/** The machines that have an open order. */
export function useOpenOrderEquipmentIds(): Read<ReadonlySet<string>> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  const rows = useRows(
    maintenanceQueryKeys.OPEN_ORDER_EQUIPMENT_IDS(branchId),
    ORDER_QUERIES.openEquipment(equipmentClause),
    params,
    { transform: ({ id }) => String(id) },
  );
  return useMemo(() => mapRead(rows, (ids): ReadonlySet<string> => new Set(ids)), [rows]);
}

/** The order's log, oldest first. */
export const useOrderEvents = (orderId: string | null): Read<MaintenanceEventView[]> =>
  useRows(maintenanceQueryKeys.ORDER_EVENTS(orderId ?? ''), ORDER_QUERIES.events, [orderId ?? ''], {
    ...OF_EVENT,
    enabled: orderId !== null,
  });

export type OrderPhoto = RecordOf<typeof maintenanceOrderAttachments>;

/** Oldest first. Those without an event came with the request. */
export const useOrderAttachments = (orderId: string | null) =>
  useRows(maintenanceQueryKeys.ORDER_ATTACHMENTS(orderId ?? ''), ORDER_QUERIES.attachments, [orderId ?? ''], {
    transform: (row) => recordOf(maintenanceOrderAttachments, row),
    enabled: orderId !== null,
  });

/** The logs of the orders that may need the gym's attention, by order, each oldest first. */
export function useAttentionEvents(): Read<ReadonlyMap<string, MaintenanceEventView[]>> {
  const { branchId, params, equipmentClause } = useOrderBranch();
  const rows = useRows(
    maintenanceQueryKeys.ATTENTION_EVENTS(branchId),
    ORDER_QUERIES.attentionEvents(equipmentClause),
    params,
    OF_EVENT,
  );
  return useMemo(() => mapRead(rows, (events) => groupBy(events, ({ orderId }) => orderId)), [rows]);
}

const SEARCHED = ['equipmentName', 'providerName', 'problemComment', 'resolutionNotes', 'status', 'type'] as const;

/** One live read serves all pages, searches and filters. */
export function useOrdersTable(query: TableQuery) {
  const orders = useMaintenanceOrders();
  return useMemo(() => mapRead(orders, (all) => selectPage(all, query, SEARCHED)), [orders, query]);
}
