/** What keeps a cart from being charged, or from being left unpaid, in the words that the cashier reads. */
import { compareCents, type Pesos, toCents } from '@/common/money/cents';
import { ROUTES } from '@/common/routing/routes';
import type { SalePayment } from '@/common/rules/sales/sale-payments';
import { labelOf } from '@/common/text/codes';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { SESSION_STATUS_WORDS, UNREAD_SESSION } from '@/features/sales/drawer/public/cash-sessions';
import type { CashRegisterSession } from '@main/powersync/tables/row-types';

export interface ChargeRefusal {
  text: string;
  description?: string;
  /** Where the cashier puts it right. */
  action?: { label: string; path: string };
  /** The cart costs something else by now. It isn't charged before the cashier has read so, however fast they press. */
  hasNewTotal?: boolean;
}

export interface ChargeInput {
  items: readonly CartItem[];
  client: { userId: string; memberId?: string | undefined } | null;
  payments: readonly SalePayment[];
  total: Pesos;
  paid: Pesos;
  /** Undefined while it can't be told whether one is open. */
  session: Pick<CashRegisterSession, 'status'> | null | undefined;
  cashierId: string | undefined;
  branchId: string | null;
}

const has = (items: readonly CartItem[], ...types: CartItem['itemType'][]) =>
  items.some(({ itemType }) => types.includes(itemType));

export const needsMember = (items: readonly CartItem[]): boolean => has(items, 'MEMBERSHIP');

export const needsLockerClient = (items: readonly CartItem[]): boolean =>
  items.some(({ itemType, lockerData }) => itemType === 'LOCKER_RENTAL' && !lockerData?.clientId);

export const covers = (paid: Pesos, total: Pesos): boolean => compareCents(toCents(paid), toCents(total)) >= 0;

const EMPTY = { text: 'El carrito está vacío' };
const NO_BRANCH = { text: 'Usuario sin sucursal asignada. Contacta al administrador.' };
const TOPUP_NOT_PENDING = 'La recarga celular se cobra completa: no se puede guardar como pendiente';
const ACCESS_NOT_PENDING = 'Las membresías y visitas otorgan acceso al gimnasio y deben pagarse de inmediato';

/** Money always enters a session that is open. */
function sessionRefusal(session: ChargeInput['session']): ChargeRefusal | null {
  if (session === undefined) return { text: UNREAD_SESSION };
  if (!session)
    return {
      text: 'No hay una sesión de caja activa. Por favor abra una sesión antes de procesar ventas.',
      action: { label: 'Abrir Caja', path: ROUTES.SALES.DAY_SALES },
    };
  if (session.status === 'OPEN') return null;
  return {
    text: `La sesión de caja está ${labelOf(SESSION_STATUS_WORDS, session.status)}.`,
    action:
      session.status === 'PAUSED'
        ? { label: 'Reanudar', path: ROUTES.SALES.DAY_SALES }
        : { label: 'Ir a Caja', path: ROUTES.CASH_CUT },
  };
}

/** Why these payments don't complete the sale; null when they do. */
export function paymentBlockedReason(payments: readonly SalePayment[], paid: Pesos, total: Pesos): string | null {
  if (total > 0 && payments.length === 0) return 'Debe seleccionar al menos un método de pago';
  return covers(paid, total) ? null : 'El monto pagado es menor al total de la venta';
}

export function chargeRefusal(input: ChargeInput): ChargeRefusal | null {
  const { items, client, payments, total, paid, session, cashierId, branchId } = input;
  const refusal = sessionRefusal(session);
  if (refusal) return refusal;
  if (items.length === 0) return EMPTY;
  if (needsMember(items) && !client?.memberId)
    return {
      text: 'Debes seleccionar un socio para vender una membresía',
      description: 'Las membresías deben estar asociadas a un socio registrado.',
    };
  if (needsLockerClient(items) && !client)
    return {
      text: 'Debes seleccionar un cliente para la renta de casillero',
      description: 'Las rentas de casillero deben estar asociadas a un cliente.',
    };
  const unpaid = paymentBlockedReason(payments, paid, total);
  if (unpaid) return { text: unpaid };
  if (!cashierId) return { text: 'Debes iniciar sesión para completar ventas' };
  return branchId ? null : NO_BRANCH;
}

/** Why this cart can't be left unpaid; null when it can. An empty one can't either, which needs no reason. */
export function pendingBlockedReason(items: readonly CartItem[], paid: Pesos, total: Pesos): string | null {
  if (has(items, 'MEMBERSHIP', 'VISIT')) return ACCESS_NOT_PENDING;
  if (has(items, 'TOPUP')) return TOPUP_NOT_PENDING;
  return covers(paid, total) && items.length > 0 ? "El pago es total, use 'Completar Venta'" : null;
}

export function pendingRefusal(input: ChargeInput): ChargeRefusal | null {
  const { items, client, total, paid, session, cashierId, branchId } = input;
  if (!client) return { text: 'Debe seleccionar un cliente para guardar la venta' };
  if (items.length === 0) return EMPTY;
  if (covers(paid, total)) return { text: "El monto pagado cubre el total. Use 'Completar Venta' en su lugar." };
  const blocked = pendingBlockedReason(items, paid, total);
  if (blocked) return { text: blocked };
  if (!cashierId) return { text: 'Debes iniciar sesión para guardar ventas' };
  if (!branchId) return NO_BRANCH;
  // Saved without the session that is open, the sale would be in no cut.
  return paid > 0 || session === undefined ? sessionRefusal(session) : null;
}
