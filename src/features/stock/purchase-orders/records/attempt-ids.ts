/**
 * The ids under which the server knows a creation and a payment. Each is kept, for as long as the window lives, until its
 * outcome is certain: repeated after a lost answer, it gives back what was already made instead of a second one.
 */
import { toCents } from '@/common/money/cents';
import { pagoQueCuenta } from '@/common/rules/purchase-orders/order-payments';
import type { CreatePurchaseOrderRequest, PedidoCreado } from './orders-client';

type UserId = string | null | undefined;

function keptIds() {
  const ids = new Map<string, string>();
  const keyOf = (userId: UserId, other: string) => `${userId ?? '?'}:${other}`;
  return {
    find: (userId: UserId, other: string) => ids.get(keyOf(userId, other)) ?? null,
    forget: (userId: UserId, other: string) => void ids.delete(keyOf(userId, other)),
    renew(userId: UserId, other: string) {
      const id = crypto.randomUUID();
      ids.set(keyOf(userId, other), id);
      return id;
    },
  };
}

const creations = keptIds();
const payments = keptIds();

export const idDeCreacionGuardado = (userId: UserId, supplierId: string): string | null =>
  creations.find(userId, supplierId);
export const idDeCreacion = (userId: UserId, supplierId: string): string =>
  creations.find(userId, supplierId) ?? creations.renew(userId, supplierId);
export const olvidarIdDeCreacion = creations.forget;

interface KnownPayment {
  id: string;
  status: string;
}

export interface IdDePago {
  id: string;
  /** The earlier attempt was recorded after all. */
  yaQuedo: boolean;
}

/** `known` are the order's payments as read: the kept id is used up once its payment shows there. */
export function idDePagoDelPedido(userId: UserId, orderId: string, known: readonly KnownPayment[]): IdDePago {
  const kept = payments.find(userId, orderId);
  const arrived = known.find(({ id }) => id === kept);
  if (kept && !arrived) return { id: kept, yaQuedo: false };
  return { id: payments.renew(userId, orderId), yaQuedo: arrived !== undefined && pagoQueCuenta(arrived) };
}

export const olvidarIdDePago = payments.forget;

/** Refusals after which the same id can never be recorded. */
export const CODIGOS_DE_PAGO_A_RENOVAR: readonly unknown[] = ['PAGO_BORRADO', 'PAGO_DE_OTRO_PEDIDO', 'PAGO_CANCELADO'];

/** A new id where the server's code says that the kept one is used up; null where it stays. */
export function renovarIdDePago(
  userId: UserId,
  orderId: string,
  code: string | undefined,
  known: readonly KnownPayment[],
): IdDePago | null {
  const wasRecorded = code === 'PAGO_YA_REGISTRADO';
  if (!wasRecorded && !CODIGOS_DE_PAGO_A_RENOVAR.includes(code)) return null;
  payments.forget(userId, orderId);
  const next = idDePagoDelPedido(userId, orderId, known);
  return wasRecorded ? { ...next, yaQuedo: true } : next;
}

function piecesByProduct(lines: readonly { productId?: string | null; quantity: number }[]): Map<string, number> {
  const pieces = new Map<string, number>();
  for (const { productId, quantity } of lines) {
    const id = productId ?? '';
    pieces.set(id, (pieces.get(id) ?? 0) + quantity);
  }
  return pieces;
}

/** False when the server answered with the order of an earlier attempt, which had other contents. */
export function coincideConLoEnviado(sent: CreatePurchaseOrderRequest, answer: PedidoCreado): boolean {
  const wanted = piecesByProduct(sent.lines.map(({ productId, qty }) => ({ productId, quantity: qty })));
  const made = piecesByProduct(
    answer.lines.map(({ productId, qtyRequested }) => ({ productId, quantity: Number(qtyRequested) })),
  );
  const hasShipping = 'shippingCost' in answer;
  return (
    answer.branch?.id === sent.branchId &&
    (answer.channel ?? 'PORTAL') === sent.channel &&
    (answer.priority ?? 'NORMAL') === sent.priority &&
    (answer.notes ?? '').trim() === (sent.notes ?? '').trim() &&
    (!hasShipping || toCents(Number(answer.shippingCost ?? 0)) === toCents(sent.shippingCost ?? 0)) &&
    made.size === wanted.size &&
    [...wanted].every(([productId, quantity]) => made.get(productId) === quantity)
  );
}
