/** Maintenance orders and what they cost. */
import { maintenanceOrderCosts, maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import { costIn, fieldsOf, readFields, requireColumns } from '../../core/fields';
import { changeRow, createRow, deleteRow, recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { route, type Call } from '../../core/routes';

const ORDER =
  'equipmentId providerId type status problemComment requestedAt notifiedAt startedAt completedAt cancelledAt ' +
  'resolutionNotes expenseId reviewedAt';
const newOrderFields = fieldsOf(maintenanceOrders, `id ${ORDER} priority`);
const orderFields = fieldsOf(maintenanceOrders, ORDER);

function storeCost({ store, session }: Call, orderId: string, cost: number | null): void {
  if (store.find(maintenanceOrderCosts, orderId)) store.update(maintenanceOrderCosts, orderId, { cost });
  else store.insert(maintenanceOrderCosts, { id: orderId, gym_id: session.gymId, cost });
}

export default [
  route('POST /maintenance-orders', 'maintenance:create', (call) => {
    const row = readFields(call.body, newOrderFields);
    requireColumns(row, newOrderFields);
    const { record, isNew } = createRow(call, maintenanceOrders, { ...row, requested_by_user_id: call.session.userId });
    if (isNew) storeCost(call, String(row.id), null);
    return record;
  }),
  route('PATCH /maintenance-orders/:id', ['maintenance:update', 'maintenance:create'], (call) => {
    const { cost, ...order } = call.body;
    // Whoever requests an order also notes that the technician was notified.
    if (Object.keys(call.body).some((property) => property !== 'notifiedAt')) requireRight(call, 'maintenance:update');
    const row = readFields(order, orderFields);
    if (row.reviewed_at) row.reviewed_by_user_id = call.session.userId;
    if (row.status === 'COMPLETED') row.completed_by = 'STAFF';
    const record = changeRow(call, maintenanceOrders, call.params.id!, row);
    if (cost !== undefined) storeCost(call, call.params.id!, costIn({ cost }));
    return record;
  }),
  route('DELETE /maintenance-orders/:id', 'maintenance:delete', (call) =>
    deleteRow(call, maintenanceOrders, call.params.id!),
  ),
  route('PUT /maintenance-orders/:id/cost', 'maintenance:update', (call) => {
    const { id } = requireOwn(call, maintenanceOrders, call.params.id!);
    storeCost(call, id, costIn(call.body));
    return recordOf(maintenanceOrderCosts, call.store.find(maintenanceOrderCosts, id)!);
  }),
];
