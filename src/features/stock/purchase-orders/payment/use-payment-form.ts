/** Checks a payment while it is captured: the means that the user may choose, and why it can't be sent yet. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { limiteDelPago, type ParteDelPago } from '@/common/rules/purchase-orders/order-payments';
import { useGymContext } from '@/common/session/use-gym-context';
import { useExpensePolicy } from '@/features/finance/expenses/public/use-expense-policy';
import {
  type EfectivoDelCajon,
  estadoDelEfectivo,
  type EstadoDelEfectivo,
  useEfectivoDelCajon,
} from '@/features/sales/drawer/public/drawer-sufficiency';
import {
  type AtajoDePago,
  atajosDePago,
  type ContextoDePago,
  type FormaDePago,
  leerImporteDelPago,
  motivoDelImporte,
  type PagoEnCaptura,
  parteVigente,
} from './payment-rules';

/**
 * Without options the hook takes the context's own amount and the right for a payment outside the
 * receipt of the goods.
 */
export interface OpcionesDePago {
  /** In place of the context's. */
  aPagar?: Pesos;
  /** The payment goes with the receipt of the goods, which more people may do. */
  alRecibir?: boolean;
}

export interface FormaDePagoDelPedido {
  /**
   * Follows the user's rights, not the order; empty when they have neither right.
   */
  formas: FormaDePago[];
  importe: Pesos | null;
  efectivo: EstadoDelEfectivo;
  /** Why this order can't be paid from the user's drawer. */
  motivoSinEfectivo: string | null;
  /** The drawer that pays in cash. */
  caja: EfectivoDelCajon;
  /** Why the payment can't be sent; null when it can. */
  motivo: string | null;
  atajos: AtajoDePago[];
  parte: ParteDelPago | null;
}

/**
 * The forms that share one right, in the order in which they are returned. PENDING isn't among
 * them because it has a right of its own.
 */
const PAID_FORMS: readonly FormaDePago[] = ['TRANSFER', 'CASH', 'CARD', 'CHECK'];

const OF_OTHER_BRANCH = 'Este pedido es de otra sucursal: su efectivo sale de una caja de esa sucursal.';

/**
 * The two rights are independent. With both, the result is the four paid forms followed by
 * PENDING; with just the right to leave a payment pending it is ['PENDING']; with neither it is
 * empty, which the form's reason tells apart from a form not chosen yet.
 */
function useFormasPermitidas(alRecibir: boolean): FormaDePago[] {
  const accion = alRecibir ? 'pagarPedidoAlRecibir' : 'pagarPedido';
  const pays = usePermissionGuard({ accion, module: 'expenses', permissionLevel: 'update' }).hasAccess;
  const leavesPending = usePermissionGuard({
    accion: 'dejarPagoPendienteDePedido',
    module: 'expenses',
    permissionLevel: 'create',
  }).hasAccess;
  return [...(pays ? PAID_FORMS : []), ...(leavesPending ? (['PENDING'] as const) : [])];
}

/**
 * A state without a case here gives null and so doesn't hold the payment back. A short drawer
 * blocks it either way: showsCash decides just whether the missing amount is named, since that
 * figure would give away the expected cash to somebody who may not see it.
 */
function motivoDelCajon(efectivo: EstadoDelEfectivo, showsCash: boolean): string | null {
  switch (efectivo.estado) {
    case 'sin-turno':
      return 'Abre tu turno de caja para pagar en efectivo.';
    case 'no-alcanza':
      return showsCash
        ? `No alcanza el cajón: faltan ${formatMoney(efectivo.faltan)}.`
        : 'No alcanza el efectivo del cajón.';
    case 'consultando':
      return 'Revisando el cajón…';
    default:
      return null;
  }
}

export function useFormaDePagoDelPedido(
  contexto: ContextoDePago,
  pago: PagoEnCaptura,
  { aPagar = contexto.aPagar, alRecibir = false }: OpcionesDePago = {},
): FormaDePagoDelPedido {
  const { branchId } = useGymContext();
  const { policy } = useExpensePolicy();
  const formas = useFormasPermitidas(alRecibir);
  const mayApprove = usePermissionGuard({
    accion: 'aprobarPedido',
    module: 'expenses',
    permissionLevel: 'admin',
  }).hasAccess;
  const showsCash = useFigure('sales.day_sales.expected_cash') === 'show';
  const caja = useEfectivoDelCajon();

  // The reason, the shortcuts and the part are worked out from this one object, so an aPagar given
  // in the options replaces the context's in all three.
  const owed = { ...contexto, aPagar };
  const importe = leerImporteDelPago(pago.importe);
  const efectivo = estadoDelEfectivo(caja, importe);
  // While the session has no branch there is nothing to compare, so cash isn't refused for this
  // reason.
  const motivoSinEfectivo = branchId && branchId !== contexto.branchId ? OF_OTHER_BRANCH : null;
  // A limit in the context wins, even one of zero; null or undefined falls back to the one derived
  // from the approved total, the policy's threshold and the right to approve.
  const limite =
    contexto.limite ?? limiteDelPago(aPagar, contexto.approvedTotal, policy.purchaseApprovalThreshold, mayApprove);

  // The first obstacle found is the one told: the form, then the amount, then, for cash alone, the
  // branch and the drawer. A short drawer therefore never holds back a transfer.
  function motivo(): string | null {
    // A form that was chosen earlier but is no longer permitted counts as not chosen.
    if (pago.forma === null || !formas.includes(pago.forma))
      return formas.length === 0 ? 'Pagar un pedido requiere permiso de gastos.' : 'Elige cómo se paga.';
    const ofAmount = motivoDelImporte(owed, importe, limite);
    if (ofAmount || pago.forma !== 'CASH') return ofAmount;
    // The branch goes first: opening a shift or adding cash to this drawer wouldn't help with an
    // order of another branch.
    return motivoSinEfectivo ?? motivoDelCajon(efectivo, showsCash);
  }

  return {
    formas,
    importe,
    efectivo,
    motivoSinEfectivo,
    caja,
    motivo: motivo(),
    atajos: atajosDePago(owed),
    parte: parteVigente(owed, pago.parte, importe),
  };
}
