/**
 * How urgent an open purchase or maintenance order is. Until the provider accepts it, the minutes of waiting count;
 * after that, only the promised day.
 */
import type { DayString } from '../../days/calendar-days';
import { MINUTE_MS } from '../../days/time-zones';
import { leerMarcaDeTiempo } from '../../days/timestamps';
import { wasDeclined } from '../purchase-orders/order-states';
import { normalizarPrioridad, UMBRALES_DE_RESPUESTA_POR_OMISION, type UmbralesDeRespuesta } from './priority';

type Timestamp = string | Date | null;

export interface EntradaDeUrgencia {
  prioridad: string | null;
  esperandoDesde: Timestamp;
  aceptadaEn: Timestamp;
  fechaPrometida: DayString | null;
  /** The next move is the gym's. */
  esperandoAlGimnasio: boolean;
  cerrada: boolean;
}

export interface UrgenciaDeOrden {
  nivel: 'none' | 'waiting' | 'ok' | 'warning' | 'critical';
  motivo: 'cerrada' | 'esperando-al-gimnasio' | 'entrega-vencida' | 'entrega-hoy' | 'a-tiempo' | 'sin-aceptar';
  minutosSinAtender: number | null;
}

const urgency = (
  nivel: UrgenciaDeOrden['nivel'],
  motivo: UrgenciaDeOrden['motivo'],
  minutosSinAtender: number | null = null,
): UrgenciaDeOrden => ({ nivel, motivo, minutosSinAtender });

/** `hoy` is the gym's day. */
export function calcularUrgencia(
  entrada: EntradaDeUrgencia,
  ahora: Date | number,
  hoy: DayString,
  umbrales: UmbralesDeRespuesta = UMBRALES_DE_RESPUESTA_POR_OMISION,
): UrgenciaDeOrden {
  if (entrada.cerrada) return urgency('none', 'cerrada');
  if (entrada.esperandoAlGimnasio) return urgency('waiting', 'esperando-al-gimnasio');
  if (entrada.aceptadaEn) {
    const promised = entrada.fechaPrometida;
    if (promised && promised < hoy) return urgency('critical', 'entrega-vencida');
    return promised === hoy ? urgency('warning', 'entrega-hoy') : urgency('ok', 'a-tiempo');
  }

  const start = leerMarcaDeTiempo(entrada.esperandoDesde);
  if (start === null) return urgency('ok', 'sin-aceptar');
  // The server's clock may be ahead of this one.
  const minutes = Math.max(0, Math.floor((Number(ahora) - start) / MINUTE_MS));
  const { warningMinutes, criticalMinutes } = umbrales[normalizarPrioridad(entrada.prioridad)];
  if (minutes >= criticalMinutes) return urgency('critical', 'sin-aceptar', minutes);
  return urgency(minutes >= warningMinutes ? 'warning' : 'ok', 'sin-aceptar', minutes);
}

interface PurchaseOrderFields {
  status: string;
  priority?: string | null;
  sentAt?: Timestamp;
  acceptedAt?: Timestamp;
  declinedAt?: Timestamp;
  expectedDeliveryDate?: DayString | null;
}

export function entradaDeUrgenciaDePedido(pedido: PurchaseOrderFields): EntradaDeUrgencia {
  const { status } = pedido;
  // A supplier without portal can't accept there: the gym notes by hand that they are preparing the order.
  const preparingSince = status === 'PREPARING' ? pedido.sentAt : null;
  return {
    prioridad: pedido.priority ?? null,
    esperandoDesde: pedido.sentAt ?? null,
    aceptadaEn: pedido.acceptedAt ?? preparingSince ?? null,
    fechaPrometida: pedido.expectedDeliveryDate ?? null,
    esperandoAlGimnasio: status === 'SHIPPED' || status === 'PENDING_APPROVAL' || wasDeclined(pedido),
    cerrada: status === 'RECEIVED' || status === 'CANCELLED',
  };
}

/** The kinds of maintenance event that open and close a hold. */
export const EVENTOS_DE_ESPERA = ['ON_HOLD', 'HOLD_APPROVED', 'HOLD_REJECTED', 'RESUMED'] as const;

interface MaintenanceOrderFields {
  status: string;
  priority?: string | null;
  providerId?: string | null;
  requestedAt?: Timestamp;
  acceptedAt?: Timestamp;
  startedAt?: Timestamp;
  scheduledFor?: DayString | null;
  onHoldAt?: Timestamp;
}

interface MaintenanceOrderExtras {
  /** The time of the newest ASSIGNED event: when the current provider got the order. */
  asignadaEn?: Timestamp;
  /** The kind of the newest event among `EVENTOS_DE_ESPERA`. */
  ultimoDeLaEspera?: string | null;
  /** The provider has no portal account and so cannot accept; starting the work counts instead. */
  sinPortal?: boolean;
}

export function entradaDeUrgenciaDeOrden(
  orden: MaintenanceOrderFields,
  { asignadaEn, ultimoDeLaEspera, sinPortal }: MaintenanceOrderExtras = {},
): EntradaDeUrgencia {
  const holdIsAnswered = ultimoDeLaEspera === 'HOLD_APPROVED' || ultimoDeLaEspera === 'HOLD_REJECTED';
  return {
    prioridad: orden.priority ?? null,
    esperandoDesde: asignadaEn ?? orden.requestedAt ?? null,
    aceptadaEn: orden.acceptedAt ?? (sinPortal ? orden.startedAt : null) ?? null,
    fechaPrometida: orden.scheduledFor ?? null,
    esperandoAlGimnasio: !orden.providerId || (Boolean(orden.onHoldAt) && !holdIsAnswered),
    cerrada: orden.status === 'COMPLETED' || orden.status === 'CANCELLED',
  };
}
