/** What a maintenance order's log says: one entry for each event. */
import type { Pesos } from '@/common/money/cents';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { type EventData, eventDataOf, textIn } from '@/common/orders/event-data';
import type { OrderEventText } from '@/common/orders/order-log';
import { fraseDeCambioDePrioridad } from '@/common/rules/orders/priority';
import { capitalized } from '@/common/text/words';
import type { EventTone } from '@/common/ui/display/event-log';
import type { MaintenanceEventView } from './order-rows';
import { diaDeVisita, motivoDeEspera } from './order-states';

type Event = Pick<MaintenanceEventView, 'kind' | 'actorKind' | 'body' | 'amount' | 'data'>;

/**
 * An event made ready for the entries below: data already parsed and the amount already checked by
 * amountOf, so no entry has to do either.
 */
interface Reading {
  data: EventData;
  /** Null for none; masked for a viewer who may not see it. */
  amount: MaybeMasked | null;
  actorKind: string;
}

interface Entry {
  titulo: string;
  tono?: EventTone;
  /** The label of the event's amount. Without one no amount shows. */
  leyenda?: string;
}

/** "Aceptó · visita el mié 9 dic", or the plain title without a readable day. */
const withDay = ({ data }: Reading, before: string, plain: string): string => {
  // The day is missing both when the event has no date and when its text can't be read as one; the
  // plain title covers the two cases.
  const day = diaDeVisita(textIn(data.scheduledFor));
  return day ? `${before} ${day}` : plain;
};

/**
 * The step and the plain title are separate because they may differ: a confirmation reads
 * "Confirmó y pagó en efectivo de la caja" with cash, but "Confirmó la orden" without.
 */
const paidInCash = ({ data }: Reading, step: string, plain: string): string =>
  data.pago === 'CASH' ? `${step} y pagó en efectivo de la caja` : plain;

/**
 * A masked amount gives no figure to the viewer, so the title says only that the cost changed. The
 * null check has to come first, as null means that the cost was taken away.
 */
function estimate({ amount }: Reading): Entry {
  if (amount === null) return { titulo: 'Quitó el costo acordado' };
  return { titulo: `${isMaskedAmount(amount) ? 'Cambió' : 'Fijó'} el costo acordado`, leyenda: 'Acordado' };
}

/**
 * Staff close the order with a cost, while anyone else finishes the work and reports a charge. A
 * note joins the label of that charge: "sin refacciones" gives "Cobro reportado · sin
 * refacciones", which shows only if there is an amount.
 */
function completion(event: Reading): Entry {
  if (event.actorKind === 'STAFF')
    return { titulo: paidInCash(event, 'Cerró la orden', 'Cerró la orden'), leyenda: 'Costo', tono: 'success' };
  const note = textIn(event.data.reportedNote);
  return { titulo: 'Terminó el trabajo', leyenda: `Cobro reportado${note ? ` · ${note}` : ''}`, tono: 'success' };
}

function priorityChange({ data }: Reading): Entry {
  const { frase, subio } = fraseDeCambioDePrioridad(data);
  return { titulo: capitalized(frase), tono: subio ? 'warning' : 'neutral' };
}

/**
 * One entry for each kind of event, by its code. An entry without leyenda hides the amount even
 * when the event has one, and one without tono is neutral.
 */
const ENTRIES: Readonly<Record<string, (event: Reading) => Entry>> = {
  CREATED: () => ({ titulo: 'Levantó la orden' }),
  ASSIGNED({ data }) {
    const name = textIn(data.providerName);
    return { titulo: name ? `Asignó a ${name}` : 'Asignó la orden', tono: 'info' };
  },
  UNASSIGNED: () => ({ titulo: 'Quitó al proveedor' }),
  ESTIMATE: estimate,
  SEEN: () => ({ titulo: 'Vio la orden', tono: 'info' }),
  ACCEPTED: (event) => ({ titulo: withDay(event, 'Aceptó · visita el', 'Aceptó la orden'), tono: 'info' }),
  SCHEDULED: (event) => ({ titulo: withDay(event, 'Cambió la visita al', 'Cambió la fecha de visita'), tono: 'info' }),
  DECLINED: () => ({ titulo: 'No puede atenderla', tono: 'warning' }),
  STARTED: () => ({ titulo: 'Empezó el trabajo', tono: 'info' }),
  ON_HOLD: ({ data }) => ({
    titulo: `En espera: ${motivoDeEspera(data.reason)}`,
    leyenda: 'Costo estimado',
    tono: 'warning',
  }),
  HOLD_APPROVED: () => ({ titulo: 'Aprobó lo que se pidió', tono: 'success' }),
  HOLD_REJECTED: () => ({ titulo: 'No aprobó lo que se pidió', tono: 'warning' }),
  RESUMED: () => ({ titulo: 'Retomó el trabajo', tono: 'info' }),
  COMPLETED: completion,
  CONFIRMED: (event) => ({
    titulo: paidInCash(event, 'Confirmó', 'Confirmó la orden'),
    leyenda: 'Costo final',
    tono: 'success',
  }),
  REOPENED: () => ({ titulo: 'Reabrió la orden', tono: 'warning' }),
  CANCELLED: () => ({ titulo: 'Canceló la orden' }),
  PRIORITY_CHANGED: priorityChange,
  // The title is empty because the comment's own text, from body, is the message.
  COMMENT: () => ({ titulo: '' }),
};

/**
 * Lets through a masked amount or a finite number. Null, undefined and NaN become null, but 0
 * stays, since a charge of zero is still an amount.
 */
const amountOf = (amount: MaybeMasked | null): MaybeMasked | null =>
  isMaskedAmount(amount) || Number.isFinite(amount) ? (amount as Pesos) : null;

/**
 * Turns an event into what the log shows. An ESTIMATE of 500 becomes "Fijó el costo acordado" with
 * the amount 500 under "Acordado", in the neutral tone. A kind without an entry still gets a
 * general title. The lookup uses hasOwn because a kind such as "toString" would otherwise find a
 * method that every object inherits.
 */
export function presentarEvento(event: Event): OrderEventText {
  const amount = amountOf(event.amount);
  const reading = { data: eventDataOf(event.data), amount, actorKind: event.actorKind };
  const {
    titulo,
    leyenda,
    tono = 'neutral',
  } = Object.hasOwn(ENTRIES, event.kind)
    ? ENTRIES[event.kind]!(reading)
    : ({ titulo: 'Actualizó la orden' } satisfies Entry as Entry);
  return {
    titulo,
    detalle: textIn(event.body),
    importe: leyenda && amount !== null ? { leyenda, monto: amount } : null,
    esMensaje: event.kind === 'COMMENT',
    tono,
  };
}

/**
 * Used only when the event doesn't name its actor. Any kind that isn't here, STAFF among them, is
 * shown as "Gimnasio".
 */
const ACTORS: Readonly<Record<string, string>> = { PROVIDER: 'Técnico', SYSTEM: 'Sistema' };

export const nombreDelActor = ({ data, actorKind }: Pick<Event, 'data' | 'actorKind'>): string =>
  textIn(eventDataOf(data).actorName) ?? ACTORS[actorKind] ?? 'Gimnasio';
