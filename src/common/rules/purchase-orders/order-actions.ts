/** What may be done with a purchase order in its present state, and why one needs attention. The backend decides alike. */
import type { PurchaseOrderStatus } from '@main/powersync/tables/enums';
import { leerMarcaDeTiempo } from '../../days/timestamps';
import { toCents } from '../../money/cents';
import { type CamposDeEstadoYCostos, type TotalesDelPedido, totalConEnvio } from './order-money';
import type { ResumenDePagos } from './order-payments';
import { type CamposDeEstado, wasDeclined } from './order-states';

export type PurchaseOrderAction =
  | 'comment'
  | 'review-changes'
  | 'approve'
  | 'reject'
  | 'pay'
  | 'shipping'
  | 'receive'
  | 'reassign'
  | 'manual-status'
  | 'cancel'
  | 'priority';

export type ResultadoDeAccion = { ok: true } | { ok: false; codigo: string; mensaje: string };

const refuse = (codigo: string, mensaje: string): ResultadoDeAccion => ({ ok: false, codigo, mensaje });

const ALLOWED: ResultadoDeAccion = { ok: true };
const CANCELLED = refuse('PEDIDO_CANCELADO', 'Este pedido está cancelado.');
const RECEIVED = refuse('PEDIDO_RECIBIDO', 'Este pedido ya se recibió.');

const UNAPPROVED: Partial<Record<PurchaseOrderAction, ResultadoDeAccion>> = {
  pay: refuse('POR_APROBAR', 'Este pedido todavía no se aprueba: apruébalo antes de pagarlo.'),
  receive: refuse('POR_APROBAR', 'Este pedido todavía no se aprueba: apruébalo antes de recibirlo.'),
  'manual-status': refuse('POR_APROBAR', 'Este pedido todavía no se aprueba.'),
};

/** What is left for an order that can't be cancelled or passed on, because a signed cut is never rewritten. */
export const PAGADO_DE_UN_CORTE_CERRADO =
  'Lo pagado en efectivo de un corte ya cerrado no se puede cancelar: recibe el pedido con 0 piezas y sin envío, y queda como «Pagado de más».';

export function puedeHacerAccion(
  action: PurchaseOrderAction,
  order: Pick<CamposDeEstado, 'status' | 'declinedAt'>,
): ResultadoDeAccion {
  const { status } = order;
  if (action === 'comment' || action === 'review-changes') return ALLOWED;
  if (status === 'CANCELLED') return CANCELLED;
  // What arrived may still be paid, and its shipping may still change.
  if (status === 'RECEIVED') return action === 'pay' || action === 'shipping' ? ALLOWED : RECEIVED;
  if (status === 'PENDING_APPROVAL') return UNAPPROVED[action] ?? ALLOWED;
  if (action === 'approve' || action === 'reject')
    return refuse('NO_ESTA_POR_APROBAR', 'Este pedido no está esperando aprobación.');
  if (action === 'pay' && wasDeclined(order))
    return refuse(
      'NO_LO_PUEDE_SURTIR',
      'El proveedor dijo que no puede surtirlo: reasígnalo o cancélalo antes de pagar.',
    );
  if (action === 'reassign' && status === 'SHIPPED')
    return refuse('YA_ENVIADO', 'El proveedor ya lo envió: recíbelo o cancélalo.');
  return ALLOWED;
}

/** The states that the gym may set by hand. */
export function estadosManualesSiguientes(status: string): ('PREPARING' | 'SHIPPED')[] {
  if (status === 'REQUESTED') return ['PREPARING', 'SHIPPED'];
  return status === ('PREPARING' satisfies PurchaseOrderStatus) ? ['SHIPPED'] : [];
}

export type PurchaseOrderAlertReason =
  | 'POR_APROBAR'
  | 'NO_LO_PUEDE_SURTIR'
  | 'AJUSTE_SIN_REVISAR'
  | 'SUBIO_EL_TOTAL'
  | 'PAGADO_DE_MAS';

function hasUnreviewedChanges({ adjustedAt, changesReviewedAt }: CamposDeEstado): boolean {
  const adjusted = leerMarcaDeTiempo(adjustedAt);
  const reviewed = leerMarcaDeTiempo(changesReviewedAt);
  return adjusted !== null && (reviewed === null || reviewed < adjusted);
}

/** Where the viewer sees no amounts, the money fields are null and there is no summary of payments. */
export function motivosDeAtencion(
  order: CamposDeEstadoYCostos,
  totals: Pick<TotalesDelPedido, 'confirmado' | 'recibido'>,
  payments?: Pick<ResumenDePagos, 'pagadoDeMas'>,
): PurchaseOrderAlertReason[] {
  const { status, approvedTotal } = order;
  if (status === 'CANCELLED') return [];
  const isOpen = status !== 'RECEIVED';
  const holds: [PurchaseOrderAlertReason, boolean][] = [
    ['POR_APROBAR', status === 'PENDING_APPROVAL'],
    ['NO_LO_PUEDE_SURTIR', wasDeclined(order)],
    ['AJUSTE_SIN_REVISAR', isOpen && hasUnreviewedChanges(order)],
    ['SUBIO_EL_TOTAL', approvedTotal !== null && toCents(totalConEnvio(order, totals)) > toCents(approvedTotal)],
    ['PAGADO_DE_MAS', toCents(payments?.pagadoDeMas ?? 0) > 0],
  ];
  return holds.filter(([, isTrue]) => isTrue).map(([reason]) => reason);
}

const REASON_LABELS: Record<Exclude<PurchaseOrderAlertReason, 'AJUSTE_SIN_REVISAR'>, string> = {
  POR_APROBAR: 'Por aprobar',
  NO_LO_PUEDE_SURTIR: 'No lo puede surtir',
  SUBIO_EL_TOTAL: 'Subió el total',
  PAGADO_DE_MAS: 'Pagado de más',
};

/** The number of changed lines is null where the viewer sees no amounts. */
export function etiquetaDeMotivo(
  reason: PurchaseOrderAlertReason,
  { renglonesCambiados: changed }: { renglonesCambiados: number | null },
): string {
  if (reason !== 'AJUSTE_SIN_REVISAR') return REASON_LABELS[reason];
  if (changed === null) return 'Ajustó el pedido';
  return changed === 1 ? 'Ajustó 1 producto' : `Ajustó ${changed} productos`;
}
