/*
 * Follows an order from its stored fields to the words on screen. entradaDeUrgenciaDePedido or
 * entradaDeUrgenciaDeOrden builds a common input, calcularUrgencia derives level and reason from
 * it, and textoDeUrgencia words them. The order tables check level and text together, against one
 * fixed instant and gym day. The remaining tables check branch limits, durations, promised days
 * and the phrase for a changed priority.
 */
import { describe, expect, test } from 'vitest';
import { MINUTE_MS } from '../../days/time-zones';
import { fraseDeCambioDePrioridad, umbralesDeRespuesta } from './priority';
import { calcularUrgencia, entradaDeUrgenciaDeOrden, entradaDeUrgenciaDePedido } from './urgency';
import { diaPrometidoCorto, duracionCorta, textoDeUrgencia } from './urgency-texts';

// Already the 27th in UTC, still the 26th at the gym.
const NOW = new Date('2026-12-27T02:00:00Z');
/**
 * Promised days are compared with this as strings. With the UTC day, the 27th, the rows that read
 * "Entrega hoy" would be overdue.
 */
const TODAY = '2026-12-26';

/** In the server's form without a zone, which a local reading would get wrong by hours. */
const minutesAgo = (minutes: number) =>
  new Date(NOW.getTime() - minutes * MINUTE_MS).toISOString().replace('T', ' ').replace('Z', '');

describe('a purchase order', () => {
  // The wait of 9999 minutes is past the 4320 at which even a LOW order is critical, so an "ok"
  // here proves that acceptance ends the count.
  const accepted = { acceptedAt: minutesAgo(9000), sentAt: minutesAgo(9999) };

  // Limits are inclusive: a HIGH order is still ok at 29.9 minutes, which count as 29, and turns
  // to warning at 30. The lowercase 'high' is no known priority and gets the limits of NORMAL, so
  // 240 minutes are only a warning. '2026-1' sorts before today as a string and is therefore
  // overdue, but it isn't a valid day, so the text omits it. PREPARING without acceptedAt counts
  // as accepted.
  test.each([
    [{ sentAt: minutesAgo(0.9) }, 'ok', 'Llegó hace un momento'],
    [{ sentAt: minutesAgo(-5) }, 'ok', 'Llegó hace un momento'],
    [{ sentAt: 'ayer' }, 'ok', 'Sin atender'],
    [{ priority: 'HIGH', sentAt: minutesAgo(29.9) }, 'ok', 'Llegó hace 29 min'],
    [{ priority: 'HIGH', sentAt: minutesAgo(30) }, 'warning', 'Sin atender · 30 min'],
    [{ priority: 'HIGH', sentAt: minutesAgo(240) }, 'critical', 'Sin atender · 4 h'],
    [{ priority: 'high', sentAt: minutesAgo(240) }, 'warning', 'Sin atender · 4 h'],
    [{ priority: 'LOW', sentAt: minutesAgo(1439) }, 'ok', 'Llegó hace 23 h'],
    [accepted, 'ok', 'Aceptado'],
    [{ ...accepted, expectedDeliveryDate: '2026-12-27' }, 'ok', expect.stringMatching(/^Entrega dom 27 (de )?dic$/)],
    [{ ...accepted, expectedDeliveryDate: TODAY }, 'warning', 'Entrega hoy'],
    [
      { ...accepted, expectedDeliveryDate: '2026-12-25' },
      'critical',
      expect.stringMatching(/^Entrega vencida · vie 25/),
    ],
    [{ ...accepted, expectedDeliveryDate: '2026-1' }, 'critical', 'Entrega vencida'],
    [{ status: 'PREPARING', sentAt: minutesAgo(9999) }, 'ok', 'Aceptado'],
    [{ status: 'PREPARING', sentAt: minutesAgo(9999), expectedDeliveryDate: TODAY }, 'warning', 'Entrega hoy'],
    [{ ...accepted, status: 'ACCEPTED', declinedAt: minutesAgo(9500) }, 'ok', 'Aceptado'],
    [{ declinedAt: minutesAgo(1) }, 'waiting', 'Espera al gimnasio'],
    [{ status: 'PENDING_APPROVAL' }, 'waiting', 'Espera al gimnasio'],
    [{ ...accepted, status: 'SHIPPED', expectedDeliveryDate: '2026-12-01' }, 'waiting', 'Espera al gimnasio'],
    [{ status: 'RECEIVED' }, 'none', ''],
    [{ status: 'CANCELLED' }, 'none', ''],
  ])('%j is %s', (fields, level, text) => {
    // The fields are spread last so that a row can replace the status.
    const input = entradaDeUrgenciaDePedido({ status: 'REQUESTED', ...fields });
    const urgency = calcularUrgencia(input, NOW, TODAY);
    const context = { tipo: 'pedido', fechaPrometida: input.fechaPrometida } as const;
    expect([urgency.nivel, textoDeUrgencia(urgency, context)]).toEqual([level, text]);
  });
});

describe('a maintenance order requested three hours ago', () => {
  const earlier = minutesAgo(60);

  // An assignment restarts the wait: 90 minutes count instead of 180. startedAt stands for
  // acceptance only with sinPortal. onHoldAt stays set after the gym has answered, so the newest
  // hold event decides whether the order still waits for the gym. A cancelled order without
  // provider is closed, because that check comes first.
  test.each([
    [{}, {}, 'warning', 'Sin atender · 3 h'],
    [{}, { asignadaEn: minutesAgo(90) }, 'ok', 'Llegó hace 1 h 30 min'],
    [{ providerId: null }, {}, 'waiting', 'Sin proveedor'],
    [{ providerId: null, status: 'CANCELLED' }, {}, 'none', ''],
    [{ status: 'COMPLETED' }, {}, 'none', ''],
    [{ acceptedAt: earlier }, {}, 'ok', 'Aceptada'],
    [{ acceptedAt: earlier, scheduledFor: TODAY }, {}, 'warning', 'Visita hoy'],
    [{ startedAt: earlier }, {}, 'warning', 'Sin atender · 3 h'],
    [{ startedAt: earlier }, { sinPortal: true }, 'ok', 'En proceso'],
    [{ onHoldAt: earlier }, {}, 'waiting', 'Espera al gimnasio'],
    [{ onHoldAt: earlier }, { ultimoDeLaEspera: 'ON_HOLD' }, 'waiting', 'Espera al gimnasio'],
    [{ onHoldAt: earlier }, { ultimoDeLaEspera: 'HOLD_APPROVED' }, 'warning', 'Sin atender · 3 h'],
    [{ onHoldAt: earlier }, { ultimoDeLaEspera: 'HOLD_REJECTED' }, 'warning', 'Sin atender · 3 h'],
  ])('%j with %j is %s', (fields, extras, level, text) => {
    const order = { status: 'REQUESTED', providerId: 'provider', requestedAt: minutesAgo(180), ...fields };
    const urgency = calcularUrgencia(entradaDeUrgenciaDeOrden(order, extras), NOW, TODAY);
    // The extras go in here too because sinPortal changes both the level and the text.
    const context = { tipo: 'mantenimiento', sinProveedor: !order.providerId, ...extras } as const;
    expect([urgency.nivel, textoDeUrgencia(urgency, context)]).toEqual([level, text]);
  });
});

// Each limit falls back by itself: with a null critical limit, HIGH still turns critical at the
// default 240. A limit of 0 is kept, so a LOW order warns at once. Critical is tested before
// warning, which is why 60 minutes are critical for NORMAL although its warning limit is higher.
test.each([
  [{ responseHighWarningMinutes: 10, responseHighCriticalMinutes: null }, 'HIGH', 10, 'warning'],
  [{ responseHighWarningMinutes: 10, responseHighCriticalMinutes: null }, 'HIGH', 240, 'critical'],
  [{ responseHighWarningMinutes: 10 }, 'NORMAL', 119, 'ok'],
  [{ responseLowWarningMinutes: 0 }, 'LOW', 0, 'warning'],
  [{ responseNormalCriticalMinutes: 60 }, 'NORMAL', 60, 'critical'],
  [null, 'LOW', 4320, 'critical'],
])('with the branch limits %j a %s order is after %i minutes %s', (branch, priority, minutes, level) => {
  const input = entradaDeUrgenciaDePedido({ status: 'REQUESTED', priority, sentAt: minutesAgo(minutes) });
  expect(calcularUrgencia(input, NOW, TODAY, umbralesDeRespuesta(branch)).nivel).toBe(level);
});

test.each([
  [-3, '0 min'],
  [59.9, '59 min'],
  [60, '1 h'],
  [359, '5 h 59 min'],
  [400, '6 h'],
  [1440, '1 día'],
  [2879, '1 día'],
  [2880, '2 días'],
])('%d minutes read "%s"', (minutes, text) => {
  expect(duracionCorta(minutes)).toBe(text);
});

// The second value carries a time, and the third has the right shape but names no real day.
test.each([null, '2026-12-26T10:00:00Z', '2026-13-45'])('%s is not written as a promised day', (value) => {
  expect(diaPrometidoCorto(value)).toBe('');
});

// An unknown earlier priority ranks as NORMAL, so LOW after 'urgent' is a decrease. An unknown new
// one gets the neutral phrase.
test.each([
  ['LOW', 'NORMAL', 'subió la prioridad a normal', true],
  [undefined, 'HIGH', 'subió la prioridad a alta', true],
  ['urgent', 'LOW', 'bajó la prioridad a baja', false],
  ['HIGH', 'HIGH', 'bajó la prioridad a alta', false],
  ['LOW', 'high', 'cambió la prioridad', false],
])('a change from %s to %s reads "%s"', (from, to, frase, subio) => {
  expect(fraseDeCambioDePrioridad({ from, to })).toEqual({ frase, subio });
});
