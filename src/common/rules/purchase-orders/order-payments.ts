/** What has been paid of a purchase order, what is missing, and how much may be paid now. */
import { compareCents, fromCents, maxCents, type Pesos, subtractCents, sumCents, toCents } from '../../money/cents';

export type MetodoDePagoDelPedido = 'CASH' | 'TRANSFER' | 'CARD' | 'CHECK';

const ETIQUETAS_DE_METODO_DE_PAGO_DEL_PEDIDO: Record<MetodoDePagoDelPedido, string> = {
  CASH: 'Efectivo del cajón',
  TRANSFER: 'Transferencia',
  CARD: 'Tarjeta',
  CHECK: 'Cheque',
};

/**
 * Accepts any value. Object.hasOwn looks at the record's own keys only, so a string such as
 * "toString" gives undefined and not an inherited function.
 */
export const etiquetaDelMetodo = (method: unknown): string | undefined =>
  typeof method === 'string' && Object.hasOwn(ETIQUETAS_DE_METODO_DE_PAGO_DEL_PEDIDO, method)
    ? ETIQUETAS_DE_METODO_DE_PAGO_DEL_PEDIDO[method as MetodoDePagoDelPedido]
    : undefined;

export type ParteDelPago = 'PRODUCTS' | 'SHIPPING';

interface Payment {
  amount: Pesos;
  status: string;
}

/** Paid or committed. */
export const pagoQueCuenta = ({ status }: { status: string }): boolean =>
  status === 'PENDING' || status === 'APPROVED' || status === 'PAID';

export function estadoDelPago(
  payment: { status: string; paymentMethod?: string | null; paymentReference?: string | null },
  showsReference = true,
): string {
  if (payment.status === 'CANCELLED') return 'Cancelado';
  if (payment.status === 'REJECTED') return 'Rechazado';
  if (payment.status === 'APPROVED') return 'Aprobado, por pagar';
  // PENDING and any status without its own line end here, so an unknown one reads as pending and
  // never as paid.
  if (payment.status !== 'PAID') return 'Pendiente de pago';
  const label = etiquetaDelMetodo(payment.paymentMethod) ?? 'Pagado';
  // A missing or empty reference leaves just the label, and a method without a label has already
  // become 'Pagado'.
  return showsReference && payment.paymentReference ? `${label} · ref. ${payment.paymentReference}` : label;
}

export interface ResumenDePagos {
  pagado: Pesos;
  pendiente: Pesos;
  falta: Pesos;
  pagadoDeMas: Pesos;
  /** How many payments count. */
  pagos: number;
}

/** A pending payment already covers its part of what is owed. */
export function resumenDePagos(total: Pesos, payments: readonly Payment[]): ResumenDePagos {
  const counted = payments.filter(pagoQueCuenta);
  // Splits the counted payments in two: true sums those already PAID, false sums PENDING and
  // APPROVED together. Amounts become cents before they are added, so no fraction of a peso
  // drifts.
  const centsOf = (isPaid: boolean) =>
    sumCents(counted.filter(({ status }) => (status === 'PAID') === isPaid).map(({ amount }) => toCents(amount)));
  const paid = centsOf(true);
  const pending = centsOf(false);
  // May be negative, and the sign decides which field is filled: above zero it is `falta`, below
  // zero `pagadoDeMas`, so the two are never both positive. A total of 450.10 with 300 paid and
  // 200 approved gives -4990 cents, that is 49.90 too much.
  const rest = toCents(total) - paid - pending;
  return {
    pagado: fromCents(paid),
    pendiente: fromCents(pending),
    falta: fromCents(maxCents(rest, 0)),
    pagadoDeMas: fromCents(maxCents(-rest, 0)),
    pagos: counted.length,
  };
}

export function faltaPorPagar(part: ParteDelPago, products: Pesos, shipping: Pesos, registered: Pesos = 0): Pesos {
  const owed = toCents(part === 'SHIPPING' ? shipping : products);
  // A part with more registered than owed gives 0, so its surplus never shows up as a negative
  // debt.
  return fromCents(maxCents(subtractCents(owed, toCents(registered)), 0));
}

export function cabeEnLoQueFalta(
  part: ParteDelPago,
  amount: Pesos,
  products: Pesos,
  shipping: Pesos,
  registered: Pesos = 0,
): boolean {
  const rest = toCents(faltaPorPagar(part, products, shipping, registered));
  // Without the first condition an amount of 0 would fit in a part that is already covered. An
  // amount equal to the rest still fits.
  return rest > 0 && compareCents(toCents(amount), rest) <= 0;
}

/**
 * The ceiling for all payments of the order together. What rose above the approved total is paid only after somebody
 * who may approve purchases accepts the new total.
 */
export function limiteDelPago(
  total: Pesos,
  approvedTotal: Pesos | null,
  threshold: Pesos | null | undefined,
  canApprove: boolean,
): Pesos {
  // Without a threshold or an approved total there is nothing to hold the payment back, so the
  // whole total is the ceiling.
  if (canApprove || threshold === null || threshold === undefined || approvedTotal === null) return total;
  // Reaching the threshold is enough, but the total must be strictly above what was approved.
  const needsApproval = toCents(total) >= toCents(threshold) && toCents(total) > toCents(approvedTotal);
  return needsApproval ? approvedTotal : total;
}

export type CodigoDeImporte = 'PEDIDO_SIN_PRECIOS' | 'NADA_QUE_PAGAR' | 'EXCEDE_LO_QUE_SE_DEBE' | 'SUPERA_LO_APROBADO';

/** `falta`: what could be paid instead. */
export type ValidacionDeImporte = { ok: true } | { ok: false; codigo: CodigoDeImporte; falta: Pesos };

export function validarImporteDelPago(
  amount: Pesos,
  { pagado, pendiente, falta }: Pick<ResumenDePagos, 'pagado' | 'pendiente' | 'falta'>,
  total: Pesos,
  lacksPrices = false,
  limit: Pesos = total,
): ValidacionDeImporte {
  const cents = toCents(amount);
  // Must come first: with a total of 0 nothing is owed either, and the amount would be refused as
  // EXCEDE_LO_QUE_SE_DEBE instead.
  if (toCents(total) <= 0)
    return { ok: false, codigo: lacksPrices ? 'PEDIDO_SIN_PRECIOS' : 'NADA_QUE_PAGAR', falta: 0 };
  if (cents > toCents(falta)) return { ok: false, codigo: 'EXCEDE_LO_QUE_SE_DEBE', falta };
  // The limit covers all payments together, so paid and pending both come off it. A limit lowered
  // below them leaves 0, not a negative amount to offer.
  const room = maxCents(toCents(limit) - toCents(pagado) - toCents(pendiente), 0);
  return cents > room ? { ok: false, codigo: 'SUPERA_LO_APROBADO', falta: fromCents(room) } : { ok: true };
}
