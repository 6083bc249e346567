/** What may be paid of an order: how much, for which part, and why not. */
import { ActionError } from '@/common/async/action-error';
import { minCents, fromCents, type Pesos, roundMoney, toCents } from '@/common/money/cents';
import { amountFieldText, formatMoney } from '@/common/money/money-display';
import { methodNeedsReference } from '@/common/rules/expenses/payment-reference';
import {
  cabeEnLoQueFalta,
  faltaPorPagar,
  type ParteDelPago,
  type ResumenDePagos,
  validarImporteDelPago,
} from '@/common/rules/purchase-orders/order-payments';
import type { PagadoPorParte } from '@/common/rules/purchase-orders/paid-by-part';
import { leerImporte } from '@/common/spreadsheets/cell-values';
import { subirAdjuntoDelPedido } from '../records/order-attachments';
import type { PurchaseOrderCobro, PurchaseOrderPaymentRequest } from '../records/orders-client';

/**
 * Taken from the request type, so the form can't offer a means that the request doesn't accept.
 */
export type FormaDePago = PurchaseOrderPaymentRequest['method'];

/** What the form knows of the order. */
export interface ContextoDePago {
  id: string;
  branchId: string;
  /** Goods and shipping. */
  aPagar: Pesos;
  /**
   * Goods alone. When absent, the rules below use aPagar in its place.
   */
  productos?: Pesos;
  envio?: Pesos;
  /**
   * What is registered for each part; sinParte is what was paid for no part in particular.
   */
  registrado?: PagadoPorParte;
  approvedTotal: Pesos | null;
  /** The ceiling for all payments together, when the server gave it. */
  limite?: Pesos;
  /**
   * Pending payments count against falta just as paid ones do: 1100 to pay with 600 paid and 500
   * pending leaves 0.
   */
  resumen: Pick<ResumenDePagos, 'pagado' | 'pendiente' | 'falta'>;
  faltanPrecios: boolean;
}

/**
 * The payment while it is being edited. It may be incomplete or invalid; armarPagoDelPedido turns
 * it into a request or throws.
 */
export interface PagoEnCaptura {
  forma: FormaDePago | null;
  /** As typed. */
  importe: string;
  referencia: string;
  comprobante: File | null;
  /**
   * The part chosen by a shortcut. It may no longer fit the amount, so pass it through
   * parteVigente before relying on it.
   */
  parte: ParteDelPago | null;
}

export interface AtajoDePago {
  etiqueta: string;
  importe: Pesos;
  parte: ParteDelPago | null;
}

/**
 * For figures that came from the server. They carry no approved total, so that is null and the
 * ceiling travels in limite instead.
 */
export const contextoDePago = (
  { id, branchId }: { id: string; branchId: string },
  { aPagar, productos, envio, registrado, limite, resumen, faltanPrecios }: PurchaseOrderCobro,
): ContextoDePago => ({
  id,
  branchId,
  aPagar,
  productos,
  envio,
  registrado,
  approvedTotal: null,
  limite,
  resumen,
  faltanPrecios,
});

/**
 * Proposes the whole debt but no means of payment, so a payment can't be sent before somebody has
 * chosen one.
 */
export const pagoVacio = (owed: Pesos): PagoEnCaptura => ({
  forma: null,
  importe: amountFieldText(owed),
  referencia: '',
  comprobante: null,
  parte: null,
});

/** Null for what is no amount to pay. */
export function leerImporteDelPago(text: string): Pesos | null {
  const read = leerImporte(text);
  // A reading that comes with an aviso is refused like a failed one, so "12,5" and "12.345" give
  // null, as do zero and negative amounts.
  return read.ok && !read.aviso && read.valor > 0 ? read.valor : null;
}

/** The amounts that one press fills in. */
export function atajosDePago({ aPagar, productos, envio = 0, registrado, resumen }: ContextoDePago): AtajoDePago[] {
  const owed = roundMoney(resumen.falta);
  // Nothing owed means no shortcuts, even if one part on its own looks unpaid.
  if (owed <= 0) return [];
  const everything: AtajoDePago = { etiqueta: 'Todo lo que falta', importe: owed, parte: null };
  // A payment for no part in particular leaves open what is missing of each.
  if (roundMoney(envio) <= 0 || roundMoney(registrado?.sinParte ?? 0) > 0) return [everything];
  // Without a figure for the goods, the total to pay stands in for it.
  const goods = productos ?? aPagar;
  // Caps what is missing of a part at what the whole order still owes, so a shortcut can't offer
  // too much: a part missing 1000 in an order that owes 600 offers 600. The comparison is made in
  // cents.
  const missing = (parte: ParteDelPago, paid = 0) =>
    fromCents(minCents(toCents(owed), toCents(faltaPorPagar(parte, goods, envio, paid))));
  const parts = (
    [
      { etiqueta: 'Productos', importe: missing('PRODUCTS', registrado?.productos), parte: 'PRODUCTS' },
      { etiqueta: 'Envío', importe: missing('SHIPPING', registrado?.envio), parte: 'SHIPPING' },
    ] satisfies AtajoDePago[]
  ).filter(({ importe }) => importe > 0);
  // Something is owed although neither part shows anything missing, so the rest is offered without
  // a part.
  if (parts.length === 0) return [everything];
  // The total is added when both parts are open, as in 1000, 100 and 1100. With a single part
  // left, just that part is offered.
  return parts.length === 2 ? [...parts, { ...everything, etiqueta: 'Todo' }] : parts;
}

/** The chosen part, unless the amount has outgrown it. */
export const parteVigente = (
  { aPagar, productos, envio }: Pick<ContextoDePago, 'aPagar' | 'productos' | 'envio'>,
  parte: ParteDelPago | null,
  importe: Pesos | null,
): ParteDelPago | null =>
  parte !== null && importe !== null && cabeEnLoQueFalta(parte, importe, productos ?? aPagar, envio ?? 0)
    ? parte
    : null;

/** Why that amount can't be registered. */
export function motivoDelImporte(
  { resumen, aPagar, faltanPrecios }: Pick<ContextoDePago, 'resumen' | 'aPagar' | 'faltanPrecios'>,
  importe: Pesos | null,
  limite: Pesos,
): string | null {
  // Must come first, because the check below needs a number.
  if (importe === null)
    return 'Escribe un importe mayor a 0, con punto decimal y hasta dos decimales (12.50); la coma sólo separa miles.';
  // In check.falta comes the room left under the rule that failed: the debt for one code, what is
  // left of the limit for another.
  const check = validarImporteDelPago(importe, resumen, aPagar, faltanPrecios, limite);
  if (check.ok) return null;
  // False when there is no room left, which selects the second text of the cases below.
  const rest = check.falta > 0 && formatMoney(check.falta);
  // There is no default on purpose of the types: under strict null checks, a new code without its
  // own case leaves a path with no return and fails to compile.
  switch (check.codigo) {
    case 'PEDIDO_SIN_PRECIOS':
      return 'Faltan precios: pídeselos al proveedor (o captúralos al recibir) antes de pagar.';
    case 'NADA_QUE_PAGAR':
      return 'No hay nada que pagar en este pedido.';
    case 'EXCEDE_LO_QUE_SE_DEBE':
      return rest ? `Falta ${rest}: no se registra más de lo que se debe.` : 'Ya está registrado todo lo que se debe.';
    case 'SUPERA_LO_APROBADO':
      return rest
        ? `Puedes registrar hasta ${rest}: el total subió sobre lo aprobado y lo demás lo autoriza quien administra gastos («Aceptar el nuevo total»).`
        : 'Ya se registró todo lo aprobado: el resto lo autoriza quien administra gastos («Aceptar el nuevo total»).';
  }
}

/** Uploads the receipt, so call it only when the payment is sent. */
export async function armarPagoDelPedido(
  orderId: string,
  pago: PagoEnCaptura,
  expenseId: string,
  sessionId: string | null,
): Promise<PurchaseOrderPaymentRequest> {
  // The part is sent as it stands here, so the caller passes one that was already checked against
  // the amount.
  const { forma, comprobante, parte } = pago;
  const amount = leerImporteDelPago(pago.importe);
  // Checked before the upload, so an incomplete payment leaves no file behind.
  if (forma === null || amount === null) throw new ActionError('Completa el pago.');
  const reference = pago.referencia.trim();
  // A file still held by a payment in cash or pending is ignored. If the upload throws, no request
  // is built and the payment isn't sent.
  const receipt =
    comprobante && methodNeedsReference(forma)
      ? await subirAdjuntoDelPedido(orderId, comprobante, 'PAYMENT_RECEIPT')
      : undefined;
  // Fields that don't apply are left out instead of being sent empty; a pending payment for no
  // part carries just expenseId, method and amount.
  return {
    expenseId,
    method: forma,
    amount,
    ...(forma === 'CASH' && sessionId && { sessionId }),
    ...(methodNeedsReference(forma) && reference && { reference }),
    ...(receipt && { receipt: { r2Key: receipt.r2Key, mimeType: receipt.mimeType } }),
    ...(parte && { part: parte }),
  };
}

/** The text of a payment that the server refused. */
export function mensajeDeErrorDePago(
  code: string | undefined,
  message: string,
  detalle?: Readonly<Record<string, unknown>>,
): string {
  // Comes before the check of falta, since this text needs no amount.
  if (code === 'PAGO_YA_REGISTRADO') return `${message} Revisa los pagos del pedido antes de registrar otro.`;
  // The details are untyped data from the server, so falta is used only if it is a number. Without
  // it the server's message is shown unchanged.
  const rest = detalle?.falta;
  if (typeof rest !== 'number') return message;
  if (code === 'EXCEDE_LO_QUE_SE_DEBE')
    return rest > 0
      ? `Falta ${formatMoney(rest)}: no se registra más de lo que se debe.`
      : 'Ya está registrado todo lo que se debe.';
  if (code === 'SUPERA_LO_APROBADO')
    return rest > 0
      ? `Puedes registrar hasta ${formatMoney(rest)} sin aprobación: lo demás lo autoriza quien administra gastos.`
      : 'Ya se registró todo lo aprobado: el resto lo autoriza quien administra gastos.';
  // Other codes keep the server's message even when falta is given.
  return message;
}
