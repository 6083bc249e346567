/** Orders to suppliers. Desks don't upload them: each step is a call, and its outcome comes back by sync. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Pesos } from '@/common/money/cents';
import { PAYMENT_REFERENCE_MAX_LENGTH } from '@/common/rules/expenses/payment-reference';
import { LONGEST_MESSAGE, LONGEST_REASON, LONGEST_REFERENCE } from '@/common/rules/orders/message-limits';
import { pasaDelUmbral } from '@/common/rules/purchase-orders/order-money';
import {
  MAX_ARCHIVOS_POR_MENSAJE,
  MAX_ENVIO,
  MAX_PIEZAS_POR_RENGLON,
  MAX_RENGLONES_POR_PEDIDO,
} from '@/common/rules/purchase-orders/order-states';
import { purchaseOrderFolio } from '@/common/text/folios';
import { branches } from '@main/powersync/tables/gym.tables';
import { products, suppliers } from '@main/powersync/tables/products.tables';
import { purchaseOrderAttachments, purchaseOrderCosts, purchaseOrders } from '@main/powersync/tables/purchases.tables';
import {
  attachToOrder,
  chargeOf,
  type OrderFile,
  type OrderPayment,
  payOrder,
} from '../../books/purchase-order-payments';
import { receiveOrder } from '../../books/purchase-order-receipts';
import {
  acceptNewTotal,
  accountOf,
  approvalThreshold,
  approveOrder,
  cancelOrder,
  changeOrderPriority,
  changeOrderShipping,
  createOrder,
  linesOf,
  logOrderEvent,
  moveOrderByHand,
  type OrderRow,
  reassignOrder,
  rejectOrder,
  requireAction,
  reviewSupplierChanges,
} from '../../books/purchase-orders';
import { Refusal } from '../../core/errors';
import { pesos, readBody, text } from '../../core/fields';
import { findOwn, readableRecord, requireOwn } from '../../core/resources';
import { hasRight, requireRight, type Right } from '../../core/rights';
import { type Call, route, type RouteName } from '../../core/routes';

const shippingCost = pesos.max(MAX_ENVIO);
/**
 * Only the upper limit is shared. An order line adds a minimum of 1, a received line a minimum of
 * 0, since a product may fail to arrive.
 */
const quantity = z.int().max(MAX_PIEZAS_POR_RENGLON);
const priority = z.enum(['HIGH', 'NORMAL', 'LOW']);
const mimeType = z.enum(['image/jpeg', 'image/png', 'image/webp', 'image/avif', 'application/pdf']);
const file = z.strictObject({
  r2Key: z.string(),
  mimeType,
  kind: z.enum(['PHOTO', 'INVOICE', 'SHIPPING', 'PAYMENT_RECEIPT']).optional(),
});

/**
 * The caller chooses the id, which lets a repeated request be recognised as the same order.
 * Unknown fields are refused, so a body can't set a status, for instance.
 */
const newOrder = z.strictObject({
  id: z.uuid(),
  supplierId: z.uuid(),
  branchId: z.uuid(),
  priority,
  channel: z.enum(['PORTAL', 'WHATSAPP']),
  notes: text(LONGEST_MESSAGE).optional(),
  shippingCost: shippingCost.optional(),
  lines: z
    .array(z.strictObject({ productId: z.uuid(), qty: quantity.min(1) }))
    .min(1)
    .max(MAX_RENGLONES_POR_PEDIDO),
});
const reasoned = z.strictObject({ reason: text(LONGEST_REASON).optional() });
const empty = z.strictObject({});
/**
 * The caller also chooses expenseId, so a payment sent twice can be told from two payments.
 * PENDING registers a debt instead of money paid, and pay() asks another right for it.
 */
const payment = z.strictObject({
  expenseId: z.uuid(),
  method: z.enum(['TRANSFER', 'CASH', 'CARD', 'CHECK', 'PENDING']),
  amount: pesos.positive(),
  sessionId: z.uuid().optional(),
  reference: text(PAYMENT_REFERENCE_MAX_LENGTH).optional(),
  receipt: file.omit({ kind: true }).optional(),
  part: z.enum(['PRODUCTS', 'SHIPPING']).optional(),
});
/**
 * A qtyReceived of 0 is valid and means that nothing of the line came. updateCatalogCost is either
 * true or absent; false is refused.
 */
const receipt = z.strictObject({
  lines: z.array(
    z.strictObject({
      lineId: z.uuid(),
      qtyReceived: quantity.min(0),
      unitCostReceived: pesos.optional(),
      expiryDate: z.iso.date().optional(),
    }),
  ),
  updateCatalogCost: z.literal(true).optional(),
  invoiceNumber: text(LONGEST_REFERENCE).optional(),
  shippingCost: shippingCost.optional(),
  payment: payment.optional(),
});
const manualStatus = z.strictObject({
  status: z.enum(['PREPARING', 'SHIPPED']),
  expectedDeliveryDate: z.iso.date().optional(),
  carrier: text(LONGEST_REFERENCE).optional(),
  trackingNumber: text(LONGEST_REFERENCE).optional(),
  note: text(LONGEST_REASON).optional(),
});
/**
 * Either one is enough, but a list of files that is given can't be empty.
 */
const comment = z
  .strictObject({
    body: text(LONGEST_MESSAGE).optional(),
    files: z.array(file).min(1).max(MAX_ARCHIVOS_POR_MENSAJE).optional(),
  })
  .refine(({ body, files }) => body ?? files, 'needs a text or a file');

const mayApprove = ({ access }: Call) => hasRight(access, 'aprobarPedido');

/** Everybody who registers payments may read what is owed, also without the right to see costs. */
const PAYING: Right = ['pagarPedidoAlRecibir', 'dejarPagoPendienteDePedido'];

/**
 * Answers both a new order and a repeated request, so the two look the same to the caller. The
 * order must exist already. Shipping goes through readableRecord, which leaves it undefined for a
 * user who may not see costs, and the lines carry quantities but no prices.
 */
function orderAnswer(call: Call, id: string) {
  const order = call.store.find(purchaseOrders, id)!;
  const { name } = call.store.find(branches, order.branch_id!)!;
  return {
    id,
    folioLabel: purchaseOrderFolio(order.folio),
    status: order.status,
    channel: order.channel,
    priority: order.priority,
    notes: order.notes,
    shippingCost: readableRecord(call, purchaseOrderCosts, id).shippingCost,
    branch: { id: order.branch_id, name },
    lines: linesOf(call, id).map(({ productId, productName, qtyRequested }) => ({
      productId,
      productName,
      qtyRequested,
    })),
  };
}

/**
 * All checks run before createOrder, so a refused order leaves nothing behind. A repeated id is
 * answered first, before the branch, supplier and products are looked at: an order that stands is
 * still answered if its product has since left the catalogue.
 */
function create(call: Call) {
  const given = readBody(call.body, newOrder);
  // A desk that got no answer asks again, perhaps with other lines: what was ordered stands.
  if (findOwn(call, purchaseOrders, given.id)) return orderAnswer(call, given.id);
  // The lookup above covers the caller's own orders, so a row found here is one that the caller
  // can't be given as an answer.
  if (call.store.find(purchaseOrders, given.id)) throw new Refusal(409, `El id ${given.id} ya está en uso`);
  requireOwn(call, branches, given.branchId);
  const supplier = requireOwn(call, suppliers, given.supplierId);
  // A supplier without a user has nobody who could open the order in the portal.
  if (given.channel === 'PORTAL' && !supplier.user_id)
    throw new Refusal(409, `${supplier.name} no usa el portal: mándale el pedido por WhatsApp.`);
  for (const { productId } of given.lines) {
    // The product may be missing, deleted or a service; the message shows its name if there is a
    // row, and otherwise the id that was sent.
    const product = findOwn(call, products, productId);
    if (!product || product.deleted_at || product.is_service)
      throw new Refusal(409, `«${product?.name ?? productId}» ya no está en el catálogo: quítalo del pedido.`);
  }
  // The last argument decides whether a large order waits: from somebody who may approve, it goes
  // out at once.
  createOrder(call, given, mayApprove(call));
  return orderAnswer(call, given.id);
}

/** A step of the order named in the path. */
const step = <Schema extends z.ZodType>(
  action: string,
  right: Right,
  schema: Schema,
  act: (call: Call, order: OrderRow, body: z.output<Schema>) => unknown,
) =>
  route(`POST /purchase-orders/:id/${action}` as RouteName, right, (call) => {
    // The order is looked up before the body is read, so an id that isn't the caller's fails
    // whatever was sent with it.
    const order = requireOwn(call, purchaseOrders, call.params.id!) as OrderRow;
    // An action that returns nothing is answered with the order's id; payments and upload-url
    // return an answer of their own.
    return act(call, order, readBody(call.body, schema)) ?? { id: order.id };
  });

/**
 * The closing slash ends the id, so a key in the folder of a longer id with the same beginning
 * doesn't match.
 */
const folderOf = (order: OrderRow) => `purchase-orders/${order.id}/`;

/** Only what was uploaded for this order, so that nobody reads another file through it. */
function requireUploaded(call: Call, order: OrderRow, files: readonly OrderFile[]): void {
  // The key must lie in this order's folder, and storage must report a size for it. A key whose
  // upload never happened has none and is refused, as is an empty file.
  for (const { r2Key } of files)
    if (!r2Key.startsWith(folderOf(order)) || !call.objects.sizeOf(call.session.gymId, r2Key))
      throw new Refusal(400, 'El archivo no llegó completo. Súbelo de nuevo.');
}

/**
 * The right passed in is for money that is paid now: one right at the receipt, another afterwards.
 * A PENDING payment asks its own right in both cases. The rights and the uploaded receipt are
 * checked before payOrder registers anything.
 */
function pay(call: Call, order: OrderRow, given: OrderPayment, right: Right) {
  requireRight(call, given.method === 'PENDING' ? 'dejarPagoPendienteDePedido' : right);
  if (given.receipt) requireUploaded(call, order, [given.receipt]);
  payOrder(call, order, given, mayApprove(call));
}

/**
 * The route also lets in users who can't approve, so the amount decides here. With a threshold of
 * 1000 and 1080 due, a user without the right to approve is refused.
 */
function acceptTotal(call: Call, order: OrderRow) {
  const { due } = accountOf(call, order.id);
  if (pasaDelUmbral(due, approvalThreshold(call), mayApprove(call))) requireRight(call, 'aprobarPedido');
  acceptNewTotal(call, order);
}

export default [
  route('POST /purchase-orders', 'inventory:create', create),
  step('approve', 'aprobarPedido', empty, approveOrder),
  step('reject', 'aprobarPedido', reasoned, (call, order, { reason }) => rejectOrder(call, order, reason ?? null)),
  step('cancel', 'inventory:update', reasoned, (call, order, { reason }) => cancelOrder(call, order, reason ?? null)),
  step(
    'reassign',
    'inventory:update',
    z.strictObject({ supplierId: z.uuid(), note: text(LONGEST_REASON).optional() }),
    (call, order, { supplierId, note }) =>
      reassignOrder(call, order, requireOwn(call, suppliers, supplierId).id, note ?? null),
  ),
  step('manual-status', 'inventory:update', manualStatus, moveOrderByHand),
  step('priority', 'inventory:update', z.strictObject({ priority }), (call, order, given) =>
    changeOrderPriority(call, order, given.priority),
  ),
  step('shipping', 'inventory:update', z.strictObject({ shippingCost }), (call, order, given) =>
    changeOrderShipping(call, order, given.shippingCost),
  ),
  step('accept-total', ['inventory:update', 'aprobarPedido'], empty, acceptTotal),
  step('review-changes', 'inventory:update', empty, reviewSupplierChanges),
  step('receive', ['inventory:create', 'inventory:update'], receipt, (call, order, given) => {
    // The step is open to those who may only create, but changing catalogue costs takes the right
    // to update.
    if (given.updateCatalogCost) requireRight(call, 'inventory:update');
    receiveOrder(call, order, given);
    // Read again because receiveOrder has changed the row, and the payment has to be judged
    // against the received order. Paying comes second since what arrived decides what is owed. If
    // the payment is refused, the receipt doesn't stand either.
    const received = call.store.find(purchaseOrders, order.id)!;
    if (given.payment) pay(call, received, given.payment, 'pagarPedidoAlRecibir');
  }),
  step('payments', PAYING, payment, (call, order, given) => {
    pay(call, order, given, 'pagarPedido');
    // Read after the payment, so it is what remains: 50 paid on an order of 200 answers 150.
    const { falta } = accountOf(call, order.id).summary;
    return { payments: { falta } satisfies Record<string, Pesos> };
  }),
  step('comments', 'inventory:update', comment, (call, order, { body, files = [] }) => {
    requireAction(call, order.id, 'comment');
    requireUploaded(call, order, files);
    // The event is logged first because the files are attached to what logOrderEvent returns. A
    // comment of files alone has no body.
    attachToOrder(call, order, logOrderEvent(call, order, { kind: 'COMMENT', body: body?.trim() }), files);
  }),
  step(
    'attachments/upload-url',
    ['inventory:update', 'pagarPedidoAlRecibir'],
    z.strictObject({ mimeType }),
    (call, order) => {
      // The key is made here and not by the caller, in the same folder that requireUploaded later
      // demands.
      const r2Key = folderOf(order) + randomUUID();
      return { uploadUrl: call.storageAddress + call.objects.pathFor('PUT', call.session.gymId, r2Key), r2Key };
    },
  ),
  route('GET /purchase-orders/:id/attachments/:attachmentId/download-url', 'inventory:read', (call) => {
    const { id, attachmentId } = call.params;
    const attachment = requireOwn(call, purchaseOrderAttachments, attachmentId!);
    // Owning the attachment isn't enough: it must hang from the order in the path, or the address
    // would work under another order's id.
    if (attachment.order_id !== id) throw new Refusal(404, 'Ese archivo no es de este pedido.');
    // Payment receipts belong to the expenses, so reading the inventory doesn't open them.
    if (attachment.kind === 'PAYMENT_RECEIPT') requireRight(call, 'expenses:read');
    return { url: call.storageAddress + call.objects.pathFor('GET', call.session.gymId, String(attachment.r2_key)) };
  }),
  route('GET /purchase-orders/:id/cobro', PAYING, (call) =>
    chargeOf(call, requireOwn(call, purchaseOrders, call.params.id!).id, mayApprove(call)),
  ),
];
