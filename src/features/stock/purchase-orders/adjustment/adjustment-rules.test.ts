/*
 * Checks the adjustment rules as tables of input and expected result, without rendering anything.
 * One table pins the exact warning for an incoming lot, one the first message with which the
 * schema refuses a quantity, and one the stock that a movement leaves. The lot rows state just
 * what differs from a shared lot at risk, so a change to its defaults changes several of the
 * expected sentences.
 */
import { expect, test } from 'vitest';
import type { LotProjection } from '@/features/inventory/projections/public/expiry';
import { adjustmentSchema, emptyAdjustment, incomingLotNote, stockAfter } from './adjustment-rules';

/**
 * Unchanged, this lot falls through to the last sentence of incomingLotNote; both rates are 2, so
 * the usual pace is told.
 */
const lot = (fields: Partial<LotProjection>) =>
  ({
    level: 'en-riesgo',
    reason: 'no-alcanza',
    expirationDate: '2027-01-05',
    daysToExpiry: 10,
    marginDays: 3,
    marginFromProduct: false,
    remainingQty: 12,
    projectedLeftover: 8,
    dailyRate: 2,
    projectedDailyRate: 2,
    ...fields,
  }) as LotProjection;

test.each<[Partial<LotProjection>, string | null]>([
  [{ level: 'ok' }, null],
  [{ level: 'vencido' }, 'Esa fecha ya pasó (05/01/2027): revisa la caducidad del lote.'],
  [{ level: 'fuera-de-plazo' }, 'Llega fuera de plazo: caduca en 10 días, dentro del margen de 3 días.'],
  [
    { level: 'fuera-de-plazo', marginFromProduct: true, marginDays: 30 },
    'Llega fuera de plazo: caduca en 10 días y se consume en 30 días. Revísalo con el proveedor.',
  ],
  [
    { reason: 'nuevo-sin-ventas' },
    'Este producto todavía no tiene ventas: las 12 piezas podrían caducar el 05/01/2027.',
  ],
  [
    {},
    'Al ritmo actual (~2/día) sobrarían ~8 de este lote al caducar el 05/01/2027. Considera pedir menos la próxima vez.',
  ],
  [
    { projectedDailyRate: 1 },
    'Con pocas ventas, a la mitad de su ritmo (~1/día) sobrarían ~8 de este lote al caducar el 05/01/2027. Considera pedir menos la próxima vez.',
  ],
])('a lot with %j warns: %s', (fields, note) => {
  expect(incomingLotNote(lot(fields))).toBe(note);
});

test.each([
  ['add', null, 'La cantidad debe ser un número'],
  ['add', -1, 'La cantidad no puede ser negativa'],
  ['remove', 0, 'La cantidad debe ser mayor a 0'],
  ['add', 2.5, 'La cantidad debe ser un número entero'],
  ['set', 0, undefined],
] as const)('%s %s is refused with: %s', (movement, quantity, message) => {
  // Expiry stays empty. Its issue would come before that of the quantity, so the add rows also
  // need an empty expiry to pass.
  const result = adjustmentSchema.safeParse({ ...emptyAdjustment('p'), movement, quantity, reason: 'other' });
  // Zero with set passes, so there is no error and both sides are undefined.
  expect(result.error?.issues[0]?.message).toBe(message);
});

test.each([
  ['add', 3, 5, 8],
  ['remove', 3, 5, 0],
  ['set', 3, 5, 5],
] as const)('%s changes %d by %d to %d', (movement, stock, quantity, after) => {
  expect(stockAfter(movement, stock, quantity)).toBe(after);
});
