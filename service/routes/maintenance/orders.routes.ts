/** Maintenance orders: what desks upload, and the steps that only the server can confirm. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import {
  LONGEST_MESSAGE,
  LONGEST_REASON,
  MAX_FOTOS_POR_ENVIO,
  TIPOS_DE_FOTO_ADMITIDOS,
} from '@/common/rules/orders/message-limits';
import { PRIORIDADES_DE_ORDEN } from '@/common/rules/orders/priority';
import { maintenanceOrderCosts, maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import {
  answerHold,
  attachPhotos,
  changeAgreedCost,
  changeOrder,
  changeWorkPriority,
  closeWithInvoice,
  confirmOrder,
  logStaffStep,
  registerOrder,
  reopenOrder,
  type WorkOrder,
} from '../../books/maintenance-orders';
import { Refusal } from '../../core/errors';
import {
  changeFields,
  costIn,
  newRowFields,
  pesos,
  readBody,
  readFields,
  requireColumns,
  text,
} from '../../core/fields';
import { checkReferences, createRow, deleteRow, readableRecord, requireOwn } from '../../core/resources';
import { reportIfUnauthorized, requireRight, type Right } from '../../core/rights';
import { type Call, route, type RouteName } from '../../core/routes';
import { photoFolder, requirePhotos } from './order-photos';

const newOrderFields = newRowFields(maintenanceOrders);
const orderFields = changeFields(maintenanceOrders);

const photo = z.strictObject({
  r2Key: z.string(),
  mimeType: z.enum(TIPOS_DE_FOTO_ADMITIDOS),
});
const notes = text(LONGEST_MESSAGE).optional();

/**
 * Both ways of paying name the expense by an id the client chose; money from the drawer also names
 * the cash session it leaves.
 */
const fromDrawer = { payment: z.literal('CASH'), sessionId: z.uuid(), expenseId: z.uuid(), notes };
const pending = { payment: z.literal('PENDING'), expenseId: z.uuid(), notes };
/**
 * Work that is paid for, now or later, needs a cost above zero. With NONE the cost may be left
 * out, and an expense or session sent along is refused.
 */
const confirmation = z.discriminatedUnion('payment', [
  z.strictObject({ ...fromDrawer, cost: pesos.positive() }),
  z.strictObject({ ...pending, cost: pesos.positive() }),
  z.strictObject({ payment: z.literal('NONE'), cost: pesos.optional(), notes }),
]);
/**
 * One amount covers the whole invoice, however many orders it closes, and there is no NONE here
 * because an invoice is always paid or owed.
 */
const ofInvoice = { orderIds: z.array(z.uuid()).min(1), amount: pesos.positive() };
const invoice = z.discriminatedUnion('payment', [
  z.strictObject({ ...fromDrawer, ...ofInvoice }),
  z.strictObject({ ...pending, ...ofInvoice }),
]);
/**
 * Either part may be missing but not both; an empty photo list is refused by its minimum of 1.
 */
const comment = z
  .strictObject({
    body: text(LONGEST_MESSAGE).optional(),
    fotos: z.array(photo).min(1).max(MAX_FOTOS_POR_ENVIO).optional(),
  })
  .refine(({ body, fotos }) => body ?? fotos, 'needs a text or a photo');

/**
 * Holding any one right of such a list is enough. The lists open a route to several roles, and
 * RIGHT_FOR then narrows down what each may do inside it.
 */
const PAYS_LATER: Right = ['resources.maintenance.orders.pay_later', 'reception.expenses.review_maintenance'];
const RIGHT_FOR: Record<'CASH' | 'PENDING' | 'NONE', Right> = {
  CASH: 'pagarMantenimiento',
  PENDING: PAYS_LATER,
  NONE: 'maintenance:update',
};
const PAYING: Right = [...PAYS_LATER, 'pagarMantenimiento'];
/** Reception sends poor work back to the technician, as part of its review; so does a cashier, who would pay for it. */
const REVIEWING: Right = ['maintenance:update', 'expenses:create', ...PAYS_LATER];

/**
 * Finds an order of the caller's gym or refuses. Without an id it takes the one in the path, so
 * routes whose path has none must pass it.
 */
const orderOf = (call: Call, id = call.params.id!) => requireOwn(call, maintenanceOrders, id) as WorkOrder;

/** A step of the order named in the path. */
const step = <Schema extends z.ZodType>(
  action: string,
  right: Right,
  schema: Schema,
  act: (call: Call, order: WorkOrder, body: z.output<Schema>) => void,
) =>
  route(`POST /maintenance-orders/:id/${action}` as RouteName, right, (call) => {
    // The order is found before the body is read, so an order the caller may not touch is refused
    // whatever was sent. The action returns nothing and stops the step by throwing.
    const order = orderOf(call);
    act(call, order, readBody(call.body, schema));
    return { id: order.id };
  });

function create(call: Call) {
  const row = readFields(call.body, newOrderFields);
  requireColumns(row, newOrderFields);
  // The requester is set after the spread, so it is the signed-in user whatever the body says.
  const { record, isNew } = createRow(call, maintenanceOrders, { ...row, requested_by_user_id: call.session.userId });
  // An upload that is repeated finds its row and returns it; registering again would repeat the
  // order's first steps.
  if (isNew) registerOrder(call, orderOf(call, String(row.id)));
  return record;
}

/**
 * Changes an order for any staff member the rules inside allow, since the route itself lets all of
 * them in. Completing an order together with its expense is accepted first and reported afterwards
 * if the right is missing; other changes need the right up front.
 */
function change(call: Call) {
  // The cost is taken out because it is kept in a table of its own and is not a field of the
  // order.
  const { cost, ...changes } = call.body;
  // The expense was sent just before, and is stored. Refused, this would leave it behind without its order.
  const hasExpense = changes.status === 'COMPLETED' && Boolean(changes.expenseId);
  // Whoever requests an order also notes that the technician was notified.
  const isNotice = Object.keys(call.body).join() === 'notifiedAt';
  // The notice counts only when it stands alone: the keys of { notifiedAt } join to "notifiedAt",
  // while those of { notifiedAt, status } join to "notifiedAt,status" and need the right to
  // update.
  if (!hasExpense) requireRight(call, isNotice ? ['maintenance:update', 'maintenance:create'] : 'maintenance:update');
  const row = readFields(changes, orderFields);
  checkReferences(call, maintenanceOrders, row);
  // A cost that was not sent is passed on as undefined, which differs from one that was sent, null
  // included.
  const refusal = changeOrder(call, orderOf(call), row, cost === undefined ? undefined : costIn({ cost }));
  // This refusal is returned, not thrown, so it becomes the answer as it is and the report below
  // is skipped.
  if (refusal) return refusal;
  if (hasExpense) reportIfUnauthorized(call, 'maintenance:update', maintenanceOrders, call.params.id!, 'PATCH');
  return readableRecord(call, maintenanceOrders, call.params.id!);
}

export default [
  route('POST /maintenance-orders', 'maintenance:create', create),
  // Work that was closed with its expense may be uploaded under the next user, so the handler decides.
  route('PATCH /maintenance-orders/:id', 'any-staff', change),
  route('DELETE /maintenance-orders/:id', 'maintenance:delete', (call) =>
    deleteRow(call, maintenanceOrders, call.params.id!),
  ),
  // Whoever requests an order may note what the technician quoted.
  route('PUT /maintenance-orders/:id/cost', ['maintenance:update', 'maintenance:create'], (call) => {
    const order = orderOf(call);
    changeAgreedCost(call, order, costIn(call.body));
    return readableRecord(call, maintenanceOrderCosts, order.id);
  }),

  route('GET /maintenance-orders/:id/cobro', PAYING, (call) => {
    // Costs share the id of their order. An order without a cost row answers null for both
    // amounts, but an order of another gym is refused before that.
    const costs = call.store.find(maintenanceOrderCosts, orderOf(call).id);
    return { agreedCost: costs?.cost ?? null, reportedAmount: costs?.reported_amount ?? null };
  }),
  step('confirm', ['maintenance:update', ...PAYING], confirmation, (call, order, { cost, ...given }) => {
    // The route admits anyone with one of its rights, so the chosen payment is checked again: a
    // cashier with just "pagarMantenimiento" may confirm with CASH but not with PENDING or NONE.
    requireRight(call, RIGHT_FOR[given.payment]);
    confirmOrder(call, order, { ...given, amount: cost });
  }),
  route('POST /maintenance-orders/close-batch', PAYING, (call) => {
    const { orderIds, ...given } = readBody(call.body, invoice);
    requireRight(call, RIGHT_FOR[given.payment]);
    // An id sent twice counts once, so [A, A, B] closes two orders. All of them are looked up
    // before the closing starts, and a single foreign id refuses the whole invoice.
    const orders = [...new Set(orderIds)].map((id) => orderOf(call, id));
    return closeWithInvoice(call, orders, given);
  }),
  step(
    'priority',
    'maintenance:update',
    z.strictObject({ priority: z.enum(PRIORIDADES_DE_ORDEN) }),
    (call, order, { priority }) => changeWorkPriority(call, order, priority),
  ),
  step('reopen', REVIEWING, z.strictObject({ reason: text(LONGEST_REASON) }), (call, order, { reason }) =>
    reopenOrder(call, order, reason),
  ),
  step(
    'hold-response',
    'maintenance:update',
    z.strictObject({ decision: z.enum(['APPROVED', 'REJECTED']), note: text(LONGEST_REASON).optional() }),
    (call, order, { decision, note }) => answerHold(call, order, decision, note ?? null),
  ),
  step('comments', 'maintenance:update', comment, (call, order, { body, fotos = [] }) => {
    // The photos are checked before the comment is logged, so a missing one leaves no comment
    // without its pictures. A comment of text alone has an empty list and passes.
    requirePhotos(call, order.id, fotos);
    // The comment is logged first, as an argument, because the photos are attached to the step it
    // returns.
    attachPhotos(call, order, logStaffStep(call, order, { kind: 'COMMENT', body: body?.trim() }), fotos);
  }),
  // A request's photos are stored before the order is uploaded.
  route('POST /maintenance-orders/attachments/upload-url', ['maintenance:create', 'maintenance:update'], (call) => {
    const { orderId } = readBody(call.body, z.strictObject({ orderId: z.uuid(), mimeType: photo.shape.mimeType }));
    // An order that is not stored yet is fine here; an id that belongs to another gym is not.
    const known = call.store.find(maintenanceOrders, orderId);
    if (known && known.gym_id !== call.session.gymId) throw new Refusal(409, `El id ${orderId} ya está en uso`);
    // The key starts with the order's folder, which is what requirePhotos later looks for.
    const r2Key = photoFolder(orderId) + randomUUID();
    return { uploadUrl: call.storageAddress + call.objects.pathFor('PUT', call.session.gymId, r2Key), r2Key };
  }),
];
