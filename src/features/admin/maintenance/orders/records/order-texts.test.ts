/*
 * Tables of literal cases check the Spanish texts of maintenance orders and the reasons why an
 * order needs attention. The state cases lay a few changed fields over one base order, and the
 * attention cases add a short event log built from strings. The remaining cases cover event titles
 * with their amounts, the split of a cost among machines, the notice to a technician and relative
 * dates. Days and zones are passed in, so no result depends on when or where the tests run.
 */
import { expect, test } from 'vitest';
import { formatMoney, MASKED_AMOUNT } from '@/common/money/money-display';
import { mensajeDeSolicitud, repartirCosto } from '../request/request-message';
import { nombreDelActor, presentarEvento } from './order-event-texts';
import { motivosDeAtencionDeOrden, textoDeSubestado } from './order-states';
import { fechaHoraRelativa } from './order-texts';

/**
 * Assigned and not yet answered, which reads "Enviada" as it stands. Each case names only the
 * fields that differ.
 */
const order = {
  status: 'REQUESTED',
  providerId: 'p',
  seenAt: null,
  acceptedAt: null,
  scheduledFor: null,
  onHoldAt: null,
  onHoldReason: null,
  completedBy: null,
  reviewedAt: null,
  expenseId: null,
};
/**
 * One instant serves for all the time columns, since the state depends on whether they are set and
 * not on their values.
 */
const AT = '2026-03-09T18:00:00Z';

// Several rows set two competing fields to pin down which one wins: a hold beats IN_PROGRESS,
// CANCELLED beats a hold, and a missing technician beats `seenAt`.
test.each([
  [{ providerId: null, seenAt: AT }, 'Sin proveedor'],
  [{}, 'Enviada'],
  [{ seenAt: AT }, 'Vista'],
  [{ seenAt: AT, acceptedAt: AT, scheduledFor: '2026/03/09' }, 'Aceptada'],
  [{ acceptedAt: AT, scheduledFor: '2026-03-09' }, expect.stringMatching(/^Visita lun 9/)],
  [{ status: 'IN_PROGRESS', acceptedAt: AT }, 'En proceso'],
  [{ status: 'IN_PROGRESS', onHoldAt: AT, onHoldReason: 'PARTS' }, 'En espera: refacción'],
  [{ onHoldAt: AT, onHoldReason: 'RAIN' }, 'En espera: otro motivo'],
  [{ status: 'CANCELLED', onHoldAt: AT }, 'Cancelada'],
  [{ status: 'COMPLETED', completedBy: 'STAFF' }, 'Completada'],
  [{ status: 'COMPLETED', completedBy: 'PROVIDER' }, 'Por revisar'],
  [{ status: 'COMPLETED', completedBy: 'PROVIDER', reviewedAt: AT }, 'Completada'],
])('an order with %j reads "%s"', (changes, text) => {
  // `toEqual` accepts the `stringMatching` pattern of the visit row; `toBe` would compare the
  // pattern object itself and fail.
  expect(textoDeSubestado({ ...order, ...changes }).texto).toEqual(text);
});

/**
 * Each entry is a kind with an optional actor, as in 'COMMENT PROVIDER'. Its index becomes the
 * minute, so the second event is at 18:01. The single digit leaves room for ten events.
 */
const log = (...events: string[]) =>
  events.map((event, at) => {
    const [kind, actorKind = 'STAFF'] = event.split(' ');
    return { kind: kind!, actorKind, createdAt: `2026-03-09 18:0${at}:00+00` };
  });

// The looks at 18:00:01 fall between the first event and the second. A technician's comment at
// 18:00 is therefore already read, and one at 18:01 is new. The gym's own comment at 18:01 doesn't
// count. A refusal counts only while the order has no technician, and a later UNASSIGNED doesn't
// undo it.
test.each([
  [{ onHoldAt: AT }, log('ON_HOLD'), null, 'respuesta-pendiente'],
  [{ onHoldAt: AT }, log('ON_HOLD', 'HOLD_REJECTED', 'COMMENT'), null, ''],
  [{ onHoldAt: AT }, log('ON_HOLD', 'HOLD_REJECTED', 'ON_HOLD'), null, 'respuesta-pendiente'],
  [{ providerId: null }, log('ASSIGNED', 'DECLINED'), null, 'rechazada'],
  [{}, log('DECLINED'), null, ''],
  [{ providerId: null }, log('ASSIGNED', 'DECLINED', 'PRIORITY_CHANGED', 'ESTIMATE'), null, 'rechazada'],
  [{ providerId: null }, log('DECLINED', 'ASSIGNED', 'DECLINED', 'UNASSIGNED'), null, 'rechazada'],
  [{ providerId: null }, log('DECLINED', 'ASSIGNED', 'UNASSIGNED'), null, ''],
  [{ status: 'COMPLETED', completedBy: 'PROVIDER' }, log('COMMENT PROVIDER'), null, 'por-revisar,mensaje-nuevo'],
  [{}, log('COMMENT PROVIDER', 'COMMENT'), '2026-03-09T18:00:01Z', ''],
  [{}, log('SEEN', 'COMMENT PROVIDER'), '2026-03-09T18:00:01Z', 'mensaje-nuevo'],
])('with %j, %j and a last look at %s it needs attention for "%s"', (changes, events, seen, reasons) => {
  // Joining checks the order of the reasons too, and turns an empty list into ''.
  expect(motivosDeAtencionDeOrden({ ...order, ...changes }, events, seen).join()).toBe(reasons);
});

// Null means that the cost was removed, whereas a masked amount can't tell setting from removing
// and gets the neutral "Cambió". An unknown kind gets a general title, and its amount of 5 isn't
// shown.
test.each([
  ['ESTIMATE', 800, {}, 'Fijó el costo acordado', 'Acordado $800.00'],
  ['ESTIMATE', null, {}, 'Quitó el costo acordado', ''],
  ['ESTIMATE', MASKED_AMOUNT, {}, 'Cambió el costo acordado', 'Acordado *****'],
  ['ACCEPTED', null, { scheduledFor: 'pronto' }, 'Aceptó la orden', ''],
  ['ON_HOLD', 50, { reason: 'ACCESS' }, 'En espera: acceso al equipo', 'Costo estimado $50.00'],
  [
    'COMPLETED',
    90,
    { reportedNote: ' con refacción ' },
    'Terminó el trabajo',
    'Cobro reportado · con refacción $90.00',
  ],
  ['CONFIRMED', 90, { pago: 'CASH' }, 'Confirmó y pagó en efectivo de la caja', 'Costo final $90.00'],
  ['CONFIRMED', 90, { pago: 'PENDING' }, 'Confirmó la orden', 'Costo final $90.00'],
  ['PRIORITY_CHANGED', null, { from: 'NORMAL', to: 'HIGH' }, 'Subió la prioridad a alta', ''],
  ['PRIORITY_CHANGED', null, {}, 'Cambió la prioridad', ''],
  ['TELEPORTED', 5, {}, 'Actualizó la orden', ''],
])('%s with %s and %j reads "%s"', (kind, amount, data, title, money) => {
  // The blank body must come out as a null `detalle`, which the assertion below expects in each
  // case.
  const event = { kind, actorKind: 'PROVIDER', body: ' ', amount, data: JSON.stringify(data) };
  const { titulo, importe, detalle } = presentarEvento(event);
  expect([titulo, importe ? `${importe.leyenda} ${formatMoney(importe.monto)}` : '', detalle]).toEqual([
    title,
    money,
    null,
  ]);
});

// The same COMPLETED kind has another title when the actor is STAFF. The lone '{' can't be parsed,
// so the name falls back to "Técnico" instead of throwing.
test('a closing by the gym is not the end of the technician’s work, and broken data names nobody', () => {
  const event = { kind: 'COMPLETED', actorKind: 'STAFF', body: null, amount: null, data: '{"pago":"CASH"}' };
  expect(presentarEvento(event).titulo).toBe('Cerró la orden y pagó en efectivo de la caja');
  expect(nombreDelActor({ actorKind: 'PROVIDER', data: '{' })).toBe('Técnico');
});

test.each([
  [100, 3, [33.34, 33.33, 33.33]],
  [0.01, 2, [0.01, 0]],
  [1.1, 1, [1.1]],
])('%d for %d machines is divided to the cent', (total, parts, shares) => {
  expect(repartirCosto(total, parts)).toEqual(shares);
});

test('the notice names each machine once, with what is known of it', () => {
  const target = { id: 'm', name: 'Remo', daysUntilDue: null, hasOpenOrder: false };
  // The first machine has no due day, place or link, and those parts must vanish without leaving
  // empty brackets or lines. For the second, -1 day reads "Venció ayer".
  const machines = [
    { target, link: null },
    { target: { ...target, name: 'Prensa', daysUntilDue: -1, location: 'Planta baja' }, link: 'https://portal/o' },
  ];
  // The problem is trimmed and repeated under each machine, and a blank line separates the blocks.
  expect(mensajeDeSolicitud('Arturo', machines, ' No enciende ', { branchName: 'Centro' })).toBe(
    [
      'Hola Arturo, necesitamos revisar estos equipos:',
      '• Remo\n  "No enciende"',
      '• Prensa — Venció ayer (Planta baja)\n  "No enciende"\n  Detalle y fotos: https://portal/o',
      'Sucursal: Centro',
    ].join('\n\n'),
  );
});

// Mexico City is six hours behind UTC here, so 05:30 on the 10th is still 23:30 on the 9th, "hoy".
// The second row has no offset and is read as UTC. The pattern allows "1 mar" and "1 de mar".
test.each([
  ['2026-03-10 05:30:00+00', 'hoy, 23:30'],
  ['2026-03-09 05:30:00', 'ayer, 23:30'],
  ['2026-03-01T18:05:00Z', expect.stringMatching(/^1 (de )?mar, 12:05$/)],
  ['?', ''],
])('%s reads "%s" at the gym on the evening of 9 March', (stored, text) => {
  expect(fechaHoraRelativa(stored, '2026-03-09', 'America/Mexico_City')).toEqual(text);
});
