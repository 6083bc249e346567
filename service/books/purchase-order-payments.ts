/** What is paid of an order: each payment is an expense that names the order. */
import type { Pesos } from '@/common/money/cents';
import {
  cabeEnLoQueFalta,
  type CodigoDeImporte,
  limiteDelPago,
  type MetodoDePagoDelPedido,
  type ParteDelPago,
  validarImporteDelPago,
} from '@/common/rules/purchase-orders/order-payments';
import { pagadoPorParte } from '@/common/rules/purchase-orders/paid-by-part';
import { purchaseOrderFolio } from '@/common/text/folios';
import { expenses } from '@main/powersync/tables/cash.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { purchaseOrderAttachments } from '@main/powersync/tables/purchases.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { addOrderExpense } from './expenses';
import { accountOf, approvalThreshold, logOrderEvent, type OrderRow, requireAction } from './purchase-orders';

/**
 * `payOrder` sets `kind` itself for a receipt, whatever the caller gave.
 */
export interface OrderFile {
  r2Key: string;
  mimeType: string;
  kind?: string;
}

export interface OrderPayment {
  /**
   * Chosen by the caller and used as the expense's own id, which is how a repeated request is
   * recognised.
   */
  expenseId: string;
  /**
   * `PENDING` registers the expense without a payment behind it; any other method counts as paid.
   */
  method: MetodoDePagoDelPedido | 'PENDING';
  amount: Pesos;
  sessionId?: string;
  reference?: string;
  receipt?: OrderFile;
  /**
   * A wish, not a rule: `payOrder` drops it when the amount doesn't fit in what that part still
   * lacks.
   */
  part?: ParteDelPago;
}

/** What is owed for the order, and how much of it this caller may register in all. */
export function chargeOf(keeper: Bookkeeper, orderId: string, mayApprove: boolean) {
  // Everything comes from one reading of the account, so the amounts returned agree with each
  // other. Call it again after a write, since nothing here is kept up to date.
  const { due, goods, shipping, payments, summary, missesPrices, state } = accountOf(keeper, orderId);
  return {
    aPagar: due,
    productos: goods,
    envio: shipping,
    registrado: pagadoPorParte(payments),
    limite: limiteDelPago(due, state.approvedTotal, approvalThreshold(keeper), mayApprove),
    resumen: summary,
    faltanPrecios: missesPrices,
  };
}

/**
 * The refusals built here share status 409 and are told apart by `code`; the details travel beside
 * it, such as `falta` for an amount that is refused.
 */
const refused = (code: string, message: string, details = {}) => new Refusal(409, message, { code, ...details });

/** A desk that got no answer sends the same id again. */
function requireNewPayment({ store, session }: Bookkeeper, order: OrderRow, expenseId: string): void {
  // An unknown id is the normal case and passes. A known one is always refused, and the order of
  // the checks picks the reason: first whose payment it is, then whether it was deleted, then
  // whether it was cancelled or rejected.
  const known = store.find(expenses, expenseId);
  if (!known) return;
  if (known.gym_id !== session.gymId || known.purchase_order_id !== order.id)
    throw refused('PAGO_DE_OTRO_PEDIDO', 'Ese pago es de otro pedido. Inténtalo de nuevo.');
  if (known.deleted_at) throw refused('PAGO_BORRADO', 'Ese pago se había borrado en Gastos. Inténtalo de nuevo.');
  if (known.status === 'CANCELLED' || known.status === 'REJECTED')
    throw refused('PAGO_CANCELADO', 'Ese pago se había cancelado en Gastos. Inténtalo de nuevo.');
  // The expense is live and belongs to this order, so the earlier request did arrive. Its own code
  // lets the desk tell this from a payment that failed.
  throw refused('PAGO_YA_REGISTRADO', 'Este pago ya estaba registrado.');
}

/**
 * Keyed by every code the check can return, so a new code doesn't compile until it has a message
 * here.
 */
const REFUSED_AMOUNTS: Record<CodigoDeImporte, string> = {
  PEDIDO_SIN_PRECIOS: 'Faltan precios en este pedido: no se sabe cuánto se debe.',
  NADA_QUE_PAGAR: 'No hay nada que pagar en este pedido.',
  EXCEDE_LO_QUE_SE_DEBE: 'El pago es mayor de lo que se debe.',
  SUPERA_LO_APROBADO: 'El pago supera lo aprobado para este pedido.',
};

const PARTS: Record<ParteDelPago, string> = { PRODUCTS: 'productos', SHIPPING: 'envío' };

export function payOrder(keeper: Bookkeeper, order: OrderRow, payment: OrderPayment, mayApprove: boolean): void {
  const { store } = keeper;
  const { expenseId, method, amount, sessionId, reference } = payment;
  // This goes before the other checks because the first try already changed what is owed. A repeat
  // could otherwise be refused for its amount or for the order's state, and the desk wouldn't
  // learn that its payment went in.
  requireNewPayment(keeper, order, expenseId);
  requireAction(keeper, order.id, 'pay');
  // Read after the repeat check and before the expense is added, so the amount is measured against
  // what was owed without this payment.
  const { aPagar, productos, envio, limite, resumen, faltanPrecios } = chargeOf(keeper, order.id, mayApprove);
  const check = validarImporteDelPago(amount, resumen, aPagar, faltanPrecios, limite);
  if (!check.ok) throw refused(check.codigo, REFUSED_AMOUNTS[check.codigo], { falta: check.falta });
  // Only cash needs an open shift. A pending expense passes without one, as no money moves yet.
  if (method === 'CASH' && !sessionId)
    throw refused('SIN_TURNO', 'Abre tu turno de caja para pagar este pedido en efectivo.');

  // The desk may not know yet that the shipping has changed.
  const part = payment.part && cabeEnLoQueFalta(payment.part, amount, productos, envio) ? payment.part : null;
  // One flag decides both what `addOrderExpense` gets and the status in the log, so the two can't
  // disagree. For a pending payment the last argument is null, and the method and session aren't
  // passed on.
  const isPaid = method !== 'PENDING';
  addOrderExpense(
    keeper,
    {
      id: expenseId,
      branch_id: order.branch_id,
      concept: `Pedido ${purchaseOrderFolio(order.folio)}${part ? ` · ${PARTS[part]}` : ''}`,
      amount,
      category: 'INVENTORY',
      received_by: store.find(suppliers, order.supplier_id!)!.name,
      invoice_number: order.invoice_number?.slice(0, expenses.columns.invoice_number.maxLength),
      purchase_order_id: order.id,
    },
    isPaid ? { method, reference, sessionId } : null,
  );
  const status = isPaid ? 'PAID' : 'PENDING';
  // `accountOf` finds the part of a payment by reading `expenseId` and `part` back from the
  // `PAYMENT` events. Rename either key here and payments lose their part there.
  const data = { expenseId, part, method, reference: reference ?? null, status };
  const event = logOrderEvent(keeper, order, { kind: 'PAYMENT', amount, data });
  // The event has to exist first, since the attachment carries its id. `kind` comes after the
  // spread so that it wins over the one in the file.
  if (payment.receipt) attachToOrder(keeper, order, event, [{ ...payment.receipt, kind: 'PAYMENT_RECEIPT' }]);
}

export function attachToOrder(
  { store, session }: Bookkeeper,
  order: OrderRow,
  eventId: string,
  files: readonly OrderFile[],
  by: 'STAFF' | 'PROVIDER' = 'STAFF',
): void {
  // One row for each file; an empty list writes nothing. The gym is the order's, while the user is
  // whoever holds the session, also when `by` says `PROVIDER`.
  for (const { r2Key, mimeType, kind } of files)
    store.insert(purchaseOrderAttachments, {
      gym_id: order.gym_id,
      order_id: order.id,
      event_id: eventId,
      kind,
      r2_key: r2Key,
      mime_type: mimeType,
      uploaded_by_kind: by,
      uploaded_by_user_id: session.userId,
    });
}
