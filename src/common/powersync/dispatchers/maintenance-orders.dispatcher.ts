/** Maintenance orders and their costs. An update and a cost of one transaction reach the server as one request. */
import { maintenanceOrderCosts, maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import { restHandlers } from '../base.dispatcher';
import { costChangeOf, requireCost, sendCost, withoutCost } from '../cost-changes';
import { changeRules, reportEmptyPatch, reportStrippedNulls, toRequestBody } from '../request-body';
import type { UploadOp } from '../upload-contract';
import { dispatcherFor, refuse, requireOpData, type DispatcherDeps } from '../upload-dispatcher';
import { mirrorIdempotencyKey, rowPath, sendUploadRequest } from '../upload-request';

const ORDERS = '/maintenance-orders';
const updateRules = changeRules(maintenanceOrders);

/**
 * Of several updates of an order in one transaction, the last is the one that carries the cost.
 * updateOrder and setCost both ask this function, so they agree on who sends it.
 */
const lastOrderUpdate = (id: string, ops: readonly UploadOp[]) =>
  ops.findLast((op) => op.table === 'maintenance_orders' && op.op === 'PATCH' && op.id === id);

/**
 * The last cost wins where several were written; rows without a cost change and deletions are
 * passed over.
 */
const lastCostMirrorOp = (id: string, ops: readonly UploadOp[]) =>
  ops.findLast(
    (op) =>
      op.table === 'maintenance_order_costs' && op.op !== 'DELETE' && op.id === id && costChangeOf(op) !== undefined,
  );

/** The cost that is sent inside this update of the order; undefined for none. */
function costRidingWithUpdate(op: UploadOp, ops: readonly UploadOp[]): number | null | undefined {
  // Gives false when a later update of the same order exists, and undefined when there is no cost
  // to carry. With two updates, clientId 4 and 6, and one cost, only 6 gets past the next line.
  const mirror = lastOrderUpdate(op.id, ops)?.clientId === op.clientId && lastCostMirrorOp(op.id, ops);
  if (!mirror) return undefined;
  const problem = `PATCH on maintenance_orders/${op.id}: el costo de su espejo no es un número`;
  return requireCost(costChangeOf(mirror)!, problem);
}

/**
 * Sends the order's fields and its cost in one PATCH where it can. A null cost is a real value
 * throughout; only undefined means that there is none.
 */
async function updateOrder(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const riding = costRidingWithUpdate(op, deps.transaccion);
  // Changes queued by old versions carry the cost themselves.
  const cost = riding === undefined ? costChangeOf(op) : riding;
  // The cost is taken out first, so that an empty body below means that nothing but a cost can
  // have changed.
  const order = withoutCost(op);
  const body = toRequestBody(requireOpData(order), updateRules);
  const isCostOnly = Object.keys(body).length === 0;
  if (isCostOnly && cost === undefined) return reportEmptyPatch(order, deps, updateRules);
  reportStrippedNulls(order, deps, updateRules);
  // A cost that the order's own op carries goes out by sendCost when nothing else changed. A cost
  // from the mirror goes on to the PATCH below, even if it is the only field there. The check
  // above has already ruled out undefined, which is why `cost!` holds.
  if (isCostOnly && riding === undefined) return sendCost(op, deps, ORDERS, cost!);
  // One changed field and a mirror cost of 250 become one PATCH with that field and `cost: 250`.
  if (cost !== undefined) body.cost = cost;
  await sendUploadRequest(op, deps, 'PATCH', rowPath(ORDERS, op), body);
}

/**
 * PATCH has to follow the spread to replace the plain handler.
 */
const maintenanceOrdersDispatcher = dispatcherFor(maintenanceOrders, {
  ...restHandlers(maintenanceOrders, ORDERS),
  PATCH: updateOrder,
});

async function setCost(op: UploadOp, deps: DispatcherDeps): Promise<void> {
  const cost = costChangeOf(op);
  if (cost === undefined) return reportEmptyPatch(op, deps);
  // The order's update in this transaction takes the cost along, so sending it here too would
  // deliver it twice.
  if (lastOrderUpdate(op.id, deps.transaccion)) return;
  await sendCost(op, deps, ORDERS, cost, mirrorIdempotencyKey(op, deps));
}

const maintenanceOrderCostsDispatcher = dispatcherFor(maintenanceOrderCosts, {
  PUT: setCost,
  PATCH: setCost,
  DELETE: refuse(
    ({ id }) => `[PowerSync dispatcher] DELETE on maintenance_order_costs/${id}: el espejo no se borra desde el desk`,
  ),
});

export default [maintenanceOrdersDispatcher, maintenanceOrderCostsDispatcher];
