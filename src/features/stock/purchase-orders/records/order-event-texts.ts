/** What an order's log says: one entry for each event. Where the viewer sees no amounts, the texts leave them out. */
import { formatMoney, isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { type EventData, eventDataOf, textIn } from '@/common/orders/event-data';
import type { OrderEventText } from '@/common/orders/order-log';
import { ETIQUETAS_DE_PRIORIDAD } from '@/common/rules/orders/priority';
import { etiquetaDelMetodo } from '@/common/rules/purchase-orders/order-payments';
import { countOf } from '@/common/text/counts';
import { isJsonObject } from '@/common/text/json-values';
import type { EventoDelPedido } from './order-rows';
import { fechaDeEntrega } from './order-view';

export const datosDelEvento = ({ data }: Pick<EventoDelPedido, 'data'>): EventData => eventDataOf(data);

/**
 * Empty values and booleans are refused first, because Number would turn them into 0 or 1. "12.5"
 * gives 12.5 and "abc" gives null.
 */
function numberOf(value: unknown): number | null {
  if (value === null || value === undefined || value === '' || typeof value === 'boolean') return null;
  return Number.isFinite(Number(value)) ? Number(value) : null;
}

const ACTORS: Readonly<Record<string, string>> = { PROVIDER: 'El proveedor', SYSTEM: 'Sistema' };

/**
 * The name in the event goes first, then the label of its kind of actor. Kinds not in ACTORS are
 * shown as the gym.
 */
export const autorDelEvento = (event: EventoDelPedido): string =>
  textIn(datosDelEvento(event).actorName) ?? ACTORS[event.actorKind] ?? 'Gimnasio';

/**
 * Leaves out what is empty or false, so callers can write conditions in place. Null and not ""
 * when nothing is left, which textoDelEvento takes as a deliberate lack of detail.
 */
const linesOf = (...lines: (string | null | false | undefined)[]): string | null =>
  lines.filter(Boolean).join('\n') || null;

const products = (count: number) => countOf(count, 'producto', 'productos');

const MOST_SHORTAGES = 5;

/** An event with its data read: `money` gives nothing where amounts are hidden. */
interface Reading {
  data: EventData;
  body: string | null;
  isMasked: boolean;
  /**
   * Keeps the mask where amounts are hidden, unlike money, so that a masked amount can still be
   * shown as such.
   */
  amount: MaybeMasked | null;
  money: (name: string) => number | null;
  showsReferences: boolean;
}

/**
 * An entry may give an importe whose monto is null; textoDelEvento then drops it together with its
 * label.
 */
type Entry = Partial<Omit<OrderEventText, 'importe'>> & { importe?: { leyenda: string; monto: MaybeMasked | null } };

/**
 * From 0 to 80 it was added, from 80 to 120 changed, from 80 to 0 removed. Where amounts are
 * hidden both are null, and only the fact of a change is told.
 */
function shippingChange({ money }: Reading): string {
  const from = money('from');
  const to = money('to');
  if (from === null || to === null) return 'Cambió el envío';
  if (to <= 0) return 'Quitó el envío';
  return from <= 0
    ? `Agregó ${formatMoney(to)} de envío`
    : `Cambió el envío: ${formatMoney(from)} → ${formatMoney(to)}`;
}

function adjustment({ data, body, isMasked, money }: Reading): Entry {
  const quoted = body && `«${body}»`;
  // The lines in cambios come as finished texts that money can't filter, so they are left out as a
  // whole where amounts are hidden.
  if (isMasked)
    return {
      titulo: 'Ajustó el pedido',
      detalle: quoted,
      importe: { leyenda: 'Total nuevo', monto: MASKED_AMOUNT },
      tono: 'warning',
    };
  const changes = Array.isArray(data.cambios) ? data.cambios.filter((change) => typeof change === 'string') : [];
  const hasShipping = isJsonObject(data.envio);
  // The shipping is one of the changes: 3 of them with shipping are 2 products. With the shipping
  // alone 0 remain, and the title speaks only of it.
  const changed = changes.length - (hasShipping ? 1 : 0);
  const title = () => {
    // An adjustment that lists no change is told as a new delivery date.
    if (changes.length === 0) return 'Cambió la fecha de entrega';
    if (changed <= 0) return 'Cambió el envío';
    return `Ajustó ${products(changed)}${hasShipping ? ' y el envío' : ''}`;
  };
  return {
    titulo: title(),
    detalle: linesOf(...changes, quoted),
    importe: { leyenda: 'Total nuevo', monto: money('totalDespues') },
    tono: 'warning',
  };
}

/**
 * They start with a space because they are joined directly to "el pago".
 */
const PARTS: Readonly<Record<string, string>> = { SHIPPING: ' del envío', PRODUCTS: ' de los productos' };

function payment({ data, body, amount, showsReferences }: Reading): Entry {
  const part = PARTS[String(data.part)];
  // Any status other than PAID, also a missing one, is told as pending.
  const isPending = data.status !== 'PAID';
  const method = etiquetaDelMetodo(data.method);
  const reference = showsReferences && textIn(data.reference);
  // The reference is shown only beside the label of a method; without one it is left out too.
  return {
    titulo: part
      ? `Registró el pago${part}${isPending ? ', pendiente' : ''}`
      : `Registró un pago${isPending ? ' pendiente' : ''}`,
    detalle: linesOf(method && (reference ? `${method} · ref. ${reference}` : method), body),
    importe: { leyenda: isPending ? 'Por pagar' : 'Pagó', monto: amount },
    tono: 'success',
  };
}

/**
 * Entries without a product name are skipped and don't count towards the rest: 8 usable ones give
 * five lines and "y 3 más".
 */
function shortagesOf(data: EventData): string[] {
  const short = (Array.isArray(data.faltantes) ? data.faltantes : []).filter(
    (item): item is EventData => isJsonObject(item) && textIn(item.producto) !== null,
  );
  const texts = short
    .slice(0, MOST_SHORTAGES)
    .map(
      ({ producto, confirmado, llego }) =>
        `${textIn(producto)}: confirmó ${numberOf(confirmado) ?? '—'}, llegaron ${numberOf(llego) ?? 0}`,
    );
  return short.length > MOST_SHORTAGES ? [...texts, `y ${short.length - MOST_SHORTAGES} más`] : texts;
}

function receipt({ data, body, amount, money }: Reading): Entry {
  const pieces = numberOf(data.piezas);
  const agreed = money('envioAcordado');
  const charged = money('envio');
  const unknown = Array.isArray(data.sinCatalogo) ? data.sinCatalogo.length : 0;
  // With both amounts they are set side by side, even if equal. With only a charged one it is told
  // if above 0. Hidden amounts are null, so the whole sentence disappears.
  const shipping =
    agreed !== null && charged !== null
      ? `Envío: se acordaron ${formatMoney(agreed)} y cobró ${formatMoney(charged)}.`
      : charged !== null && charged > 0 && `Más ${formatMoney(charged)} de envío.`;
  // Only an unreadable number shortens the title; 0 pieces are still stated.
  return {
    titulo: pieces === null ? 'Lo recibió' : `Lo recibió · ${countOf(pieces, 'pieza', 'piezas')}`,
    detalle: linesOf(
      shipping,
      ...shortagesOf(data),
      unknown > 0 &&
        `${countOf(unknown, 'producto ya no está', 'productos ya no están')} en el catálogo: no entró al stock.`,
      body,
    ),
    importe: { leyenda: 'Llegó por', monto: amount },
    tono: 'success',
  };
}

function sent({ canal, aprobadoAlEnviar }: EventData): string {
  if (canal === 'WHATSAPP') return 'Se le mandó por WhatsApp';
  return aprobadoAlEnviar === true ? 'Lo envió (su envío lo aprobó)' : 'Se le envió a su portal';
}

/**
 * The earlier supplier is named only together with the new one.
 */
function reassignment(data: EventData): string {
  const from = textIn(data.fromSupplierName);
  const to = textIn(data.toSupplierName);
  if (!to) return 'Lo reasignó';
  return from ? `Lo pasó de ${from} a ${to}` : `Lo pasó a ${to}`;
}

const priorityLabel = (value: unknown) =>
  (ETIQUETAS_DE_PRIORIDAD as Readonly<Record<string, string>>)[String(value)] ?? '—';

/**
 * By the kind of the event. An entry sets only what is special to it and textoDelEvento adds the
 * rest, so one without detalle, such as REJECTED, still shows the body. An entry that sets detalle
 * has to include the body itself, or it is lost.
 */
const ENTRIES: Readonly<Record<string, (event: Reading) => Entry>> = {
  CREATED({ data, body, amount, money }) {
    const count = numberOf(data.productos);
    const shipping = money('envio') ?? 0;
    return {
      titulo: count ? `Pidió ${products(count)}` : 'Levantó el pedido',
      detalle: linesOf(shipping > 0 && `Incluye ${formatMoney(shipping)} de envío.`, body),
      importe: { leyenda: 'Estimado', monto: amount },
    };
  },
  SHIPPING_CHANGED: (event) => ({ titulo: shippingChange(event), tono: 'info' }),
  // Without a readable umbral, which includes hidden amounts, the body takes the place of the
  // fixed sentence.
  SUBMITTED_FOR_APPROVAL: ({ money, body }) => ({
    titulo: 'Quedó «Por aprobar»',
    detalle: money('umbral') === null ? body : 'Pasa del umbral de aprobación de compras.',
    tono: 'warning',
  }),
  // The new total is read through money, which gives null where amounts are hidden. The mask is
  // put back by hand, or the label would disappear with it; the plain approval doesn't need this,
  // since amount carries the mask.
  APPROVED: ({ data, amount, isMasked, money }) =>
    data.motivo === 'SUBIO_EL_TOTAL'
      ? {
          titulo: 'Aceptó el nuevo total',
          importe: { leyenda: 'Total aceptado', monto: isMasked ? MASKED_AMOUNT : money('nuevoTotal') },
          tono: 'success',
        }
      : { titulo: 'Lo aprobó', importe: { leyenda: 'Aprobado', monto: amount }, tono: 'success' },
  REJECTED: () => ({ titulo: 'Lo rechazó', tono: 'warning' }),
  SENT: ({ data }) => ({ titulo: sent(data), tono: 'info' }),
  SEEN: () => ({ titulo: 'Lo vio' }),
  ACCEPTED({ data }) {
    const day = fechaDeEntrega(textIn(data.expectedDeliveryDate));
    return { titulo: day ? `Lo aceptó · entrega ${day}` : 'Lo aceptó', tono: 'info' };
  },
  ADJUSTED: adjustment,
  CHANGES_REVIEWED: () => ({ titulo: 'Revisó los cambios' }),
  SHIPPED({ data, body }) {
    const tracking = textIn(data.trackingNumber);
    // Empty when neither carrier nor tracking number is there, and linesOf then drops it.
    const carriage = [textIn(data.carrier), tracking && `guía ${tracking}`].filter(Boolean).join(' · ');
    return { titulo: 'Lo envió', detalle: linesOf(carriage, body), tono: 'brand' };
  },
  DECLINED: () => ({ titulo: 'No puede surtirlo', tono: 'warning' }),
  // Any status but SHIPPED is told as in preparation.
  MANUAL_STATUS: ({ data }) => ({
    titulo: data.status === 'SHIPPED' ? 'Lo marcó «En camino»' : 'Lo marcó «En preparación»',
    tono: 'info',
  }),
  PRIORITY_CHANGED: ({ data }) => ({
    titulo: `Cambió la prioridad: ${priorityLabel(data.from)} → ${priorityLabel(data.to)}`,
  }),
  REASSIGNED: ({ data }) => ({ titulo: reassignment(data), tono: 'info' }),
  PAYMENT: payment,
  RECEIVED: receipt,
  CANCELLED: () => ({ titulo: 'Lo canceló' }),
  // The empty title is kept as it is, because ?? replaces only null and undefined.
  COMMENT: () => ({ titulo: '', esMensaje: true }),
};

/** `conReferencias`: whether the viewer may see payment references. */
export function textoDelEvento(event: EventoDelPedido, { conReferencias = true } = {}): OrderEventText {
  const data = datosDelEvento(event);
  const isMasked = isMaskedAmount(event.amount);
  const body = textIn(event.body);
  // Looks only at the table's own keys, so a kind such as "toString" doesn't reach an inherited
  // function. An unknown kind gives an empty entry, shown with the kind as its title and the body
  // as its detail.
  const entry = Object.hasOwn(ENTRIES, event.kind)
    ? ENTRIES[event.kind]!({
        data,
        body,
        isMasked,
        amount: isMaskedAmount(event.amount) ? MASKED_AMOUNT : numberOf(event.amount),
        money: (name) => (isMasked ? null : numberOf(data[name])),
        showsReferences: conReferencias,
      })
    : {};
  const { importe } = entry;
  // An undefined detalle falls back to the body, while null means that there is none to show. A
  // masked amount isn't null, so it stays with its label.
  return {
    titulo: entry.titulo ?? event.kind,
    detalle: entry.detalle === undefined ? body : entry.detalle,
    importe: importe && importe.monto !== null ? { leyenda: importe.leyenda, monto: importe.monto } : null,
    esMensaje: entry.esMensaje ?? false,
    tono: entry.tono ?? 'neutral',
  };
}
