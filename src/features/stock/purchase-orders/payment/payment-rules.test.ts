/*
 * Checks the payment rules as plain functions, without a screen or a server. The cases start from
 * one unpaid order of 1000 in goods and 100 in shipping, and override just the figures they are
 * about. They cover the amounts offered, the reading of typed text, and the texts shown when the
 * form or the server refuses a payment.
 */
import { expect, test } from 'vitest';
import {
  atajosDePago,
  type ContextoDePago,
  leerImporteDelPago,
  mensajeDeErrorDePago,
  motivoDelImporte,
  parteVigente,
} from './payment-rules';

/**
 * The overrides are shallow: a case that changes resumen or registrado must give the whole object,
 * and must keep its figures consistent itself.
 */
const order = (changes: Partial<ContextoDePago> = {}): ContextoDePago => ({
  id: 'o',
  branchId: 'b',
  aPagar: 1100,
  productos: 1000,
  envio: 100,
  registrado: { productos: 0, envio: 0, sinParte: 0 },
  approvedTotal: null,
  resumen: { pagado: 0, pendiente: 0, falta: 1100 },
  faltanPrecios: false,
  ...changes,
});

// In the third case the 300 belongs to no part, so what is missing of each is unknown and just
// 1100 - 300 = 800 is offered. In the last one the pending 500 counts as registered, like the 600
// paid.
test.each<[string, Partial<ContextoDePago>, string]>([
  ['each part and the whole', {}, 'Productos 1000, Envío 100, Todo 1100'],
  [
    'the part that is missing',
    { registrado: { productos: 1000, envio: 0, sinParte: 0 }, resumen: { pagado: 1000, pendiente: 0, falta: 100 } },
    'Envío 100',
  ],
  [
    'only the rest after a payment for no part',
    { registrado: { productos: 0, envio: 0, sinParte: 300 }, resumen: { pagado: 300, pendiente: 0, falta: 800 } },
    'Todo lo que falta 800',
  ],
  ['only the rest without shipping', { envio: 0 }, 'Todo lo que falta 1100'],
  ['nothing once all is registered', { resumen: { pagado: 600, pendiente: 500, falta: 0 } }, ''],
])('one press fills in %s', (_case, changes, shortcuts) => {
  // Joined into one string, so the order of the shortcuts is checked as well.
  const shown = atajosDePago(order(changes)).map(({ etiqueta, importe }) => `${etiqueta} ${importe}`);
  expect(shown.join(', ')).toBe(shortcuts);
});

test('a part is dropped once the amount has outgrown it', () => {
  expect([parteVigente(order(), 'SHIPPING', 100), parteVigente(order({ envio: 80 }), 'SHIPPING', 100)]).toEqual([
    'SHIPPING',
    null,
  ]);
});

// A comma is accepted as a thousands separator but not as a decimal one, and a third decimal is
// refused rather than rounded.
test.each([
  ['1,250.50', 1250.5],
  ['$ 12 MXN', 12],
  ['12,5', null],
  ['12.345', null],
  ['0', null],
  ['-3', null],
  ['', null],
])('"%s" is read as %s', (text, amount) => expect(leerImporteDelPago(text)).toBe(amount));

// The limit itself is allowed; one cent more is refused in the cases below.
test('what is owed may be paid to the cent', () => expect(motivoDelImporte(order(), 1100, 1100)).toBeNull());

// The fourth case owes 600, but the limit of 900 less the 500 paid or pending leaves 400, so the
// limit decides the text.
test.each<[number | null, Partial<ContextoDePago>, number, string]>([
  [null, {}, 1100, 'Escribe un importe'],
  [1100.01, {}, 1100, 'Falta $1,100.00: no se registra más'],
  [1, { resumen: { pagado: 1100, pendiente: 0, falta: 0 } }, 1100, 'Ya está registrado todo'],
  [500, { resumen: { pagado: 300, pendiente: 200, falta: 600 } }, 900, 'Puedes registrar hasta $400.00'],
  [1, { resumen: { pagado: 900, pendiente: 0, falta: 200 } }, 900, 'Ya se registró todo lo aprobado'],
  [1, { aPagar: 0, faltanPrecios: true }, 0, 'Faltan precios'],
  [1, { aPagar: 0 }, 0, 'No hay nada que pagar'],
])('paying %s of %j with a limit of %d: %s', (amount, changes, limit, text) =>
  expect(motivoDelImporte(order(changes), amount, limit)).toContain(text),
);

// Without a numeric falta the server's own message is kept, and so it is for a code with no text
// of its own.
test.each([
  ['EXCEDE_LO_QUE_SE_DEBE', { falta: 20 }, 'Falta $20.00: no se registra más de lo que se debe.'],
  ['EXCEDE_LO_QUE_SE_DEBE', {}, 'No.'],
  [
    'SUPERA_LO_APROBADO',
    { falta: 0 },
    'Ya se registró todo lo aprobado: el resto lo autoriza quien administra gastos.',
  ],
  ['PAGO_YA_REGISTRADO', {}, 'No. Revisa los pagos del pedido antes de registrar otro.'],
  ['OTRO', { falta: 20 }, 'No.'],
])('the refusal %s with %j', (code, details, text) => expect(mensajeDeErrorDePago(code, 'No.', details)).toBe(text));
