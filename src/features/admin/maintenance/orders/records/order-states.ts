/** Where a maintenance order stands between the gym and its technician, and whether the gym must do something. */
import { compareInstants } from '@/common/days/timestamps';
import { waitsForReview } from '@/common/rules/orders/maintenance-orders';
import { EVENTOS_DE_ESPERA } from '@/common/rules/orders/urgency';
import { diaPrometidoCorto } from '@/common/rules/orders/urgency-texts';
import type { EventTone } from '@/common/ui/display/event-log';
import type { MaintenanceEventView, MaintenanceOrderView } from './order-rows';

/**
 * Derived on each call rather than stored. An order that is still REQUESTED and not on hold splits
 * into four of these, depending on its technician and what that technician has answered.
 */
export type SubestadoDeOrden =
  | 'sin-proveedor'
  | 'enviada'
  | 'vista'
  | 'aceptada'
  | 'en-proceso'
  | 'en-espera'
  | 'por-revisar'
  | 'terminada'
  | 'cancelada';

/**
 * Just the columns that decide the state and its text, so a caller can pass a plain object without
 * money or machine names.
 */
type OrderState = Pick<
  MaintenanceOrderView,
  | 'status'
  | 'providerId'
  | 'seenAt'
  | 'acceptedAt'
  | 'scheduledFor'
  | 'onHoldAt'
  | 'onHoldReason'
  | 'completedBy'
  | 'reviewedAt'
  | 'expenseId'
>;

/**
 * The first match wins, so the order of the checks is the rule. Closed states come first: a
 * cancelled order that still has `onHoldAt` reads 'cancelada', not 'en-espera'.
 */
export function subestadoDeOrden(order: OrderState): SubestadoDeOrden {
  if (order.status === 'CANCELLED') return 'cancelada';
  if (order.status === 'COMPLETED') return waitsForReview(order) ? 'por-revisar' : 'terminada';
  // Must precede the IN_PROGRESS check, because a hold leaves the status as it was and work that
  // has stopped would otherwise read as under way.
  if (order.onHoldAt) return 'en-espera';
  if (order.status === 'IN_PROGRESS') return 'en-proceso';
  // Tested before the technician's answers, so a `seenAt` left on an order without a technician
  // can't make it read 'vista'.
  if (!order.providerId) return 'sin-proveedor';
  if (order.acceptedAt) return 'aceptada';
  return order.seenAt ? 'vista' : 'enviada';
}

/** Finished work that one invoice may pay. */
export const esperaRevisionSinGasto = (order: OrderState): boolean => waitsForReview(order) && !order.expenseId;

/**
 * Keyed by the code in `onHoldReason`. OTHER has to stay, as it is the fallback below.
 */
const MOTIVOS_DE_ESPERA: Readonly<Record<string, string>> = {
  PARTS: 'refacción',
  APPROVAL: 'aprobación',
  ACCESS: 'acceso al equipo',
  OTHER: 'otro motivo',
};

/**
 * Takes anything: null becomes the text 'null', which has no entry, and so gives 'otro motivo', as
 * does an unknown code such as 'RAIN'.
 */
export const motivoDeEspera = (reason: unknown): string =>
  MOTIVOS_DE_ESPERA[String(reason)] ?? MOTIVOS_DE_ESPERA.OTHER!;

/** "mié 9 dic"; empty for what is no day. */
export const diaDeVisita = diaPrometidoCorto;

const LOOKS: Record<SubestadoDeOrden, { texto: string; tono: EventTone }> = {
  'sin-proveedor': { texto: 'Sin proveedor', tono: 'warning' },
  enviada: { texto: 'Enviada', tono: 'neutral' },
  vista: { texto: 'Vista', tono: 'info' },
  aceptada: { texto: 'Aceptada', tono: 'info' },
  'en-proceso': { texto: 'En proceso', tono: 'info' },
  'en-espera': { texto: 'En espera', tono: 'warning' },
  'por-revisar': { texto: 'Por revisar', tono: 'brand' },
  terminada: { texto: 'Completada', tono: 'success' },
  cancelada: { texto: 'Cancelada', tono: 'neutral' },
};

/**
 * May return the shared entry of `LOOKS` itself, so callers must not change the result. A text
 * with a day or a reason goes into a copy.
 */
export function textoDeSubestado(order: OrderState): { texto: string; tono: EventTone } {
  const state = subestadoDeOrden(order);
  const look = LOOKS[state];
  // False in other states and empty for an unreadable day; both fall through to the plain text.
  // '2026-03-09' gives "Visita lun 9…", while '2026/03/09' leaves "Aceptada".
  const day = state === 'aceptada' && diaDeVisita(order.scheduledFor);
  if (day) return { ...look, texto: `Visita ${day}` };
  return state === 'en-espera' ? { ...look, texto: `${look.texto}: ${motivoDeEspera(order.onHoldReason)}` } : look;
}

/** `events` are oldest first, as everywhere. */
export const esperaRespuestaDelGimnasio = (events: readonly Pick<MaintenanceEventView, 'kind'>[]): boolean =>
  events.findLast(({ kind }) => EVENTOS_DE_ESPERA.some((known) => known === kind))?.kind === 'ON_HOLD';

/** Whatever else is logged after a refusal gives the order no other technician. */
const wasDeclined = (events: readonly Pick<MaintenanceEventView, 'kind'>[]): boolean =>
  events.findLast(({ kind }) => kind === 'ASSIGNED' || kind === 'DECLINED')?.kind === 'DECLINED';

export type MotivoDeAtencionDeOrden = 'por-revisar' | 'respuesta-pendiente' | 'rechazada' | 'mensaje-nuevo';

/** `seenAt`: when the user last looked at the order, null for never. */
export function motivosDeAtencionDeOrden(
  order: OrderState,
  events: readonly Pick<MaintenanceEventView, 'kind' | 'actorKind' | 'createdAt'>[],
  seenAt: string | null,
): MotivoDeAtencionDeOrden[] {
  const state = subestadoDeOrden(order);
  // The newest message is enough: if the user has seen that one, no earlier one can be new. This
  // relies on `events` being oldest first.
  const message = events.findLast(({ kind, actorKind }) => kind === 'COMMENT' && actorKind === 'PROVIDER');
  // The record type demands a condition for each reason, and the order of its keys is the order of
  // the result.
  const reasons: Record<MotivoDeAtencionDeOrden, boolean> = {
    'por-revisar': state === 'por-revisar',
    'respuesta-pendiente': state === 'en-espera' && esperaRespuestaDelGimnasio(events),
    rechazada: state === 'sin-proveedor' && wasDeclined(events),
    'mensaje-nuevo': message !== undefined && (!seenAt || compareInstants(message.createdAt, seenAt) > 0),
  };
  return (Object.keys(reasons) as MotivoDeAtencionDeOrden[]).filter((reason) => reasons[reason]);
}
