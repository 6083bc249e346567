/*
 * Pins the limits of judgeExpiry and expiryBounds in both modes for one fixed period, with today
 * passed as an argument so that the system clock has no say.
 */
import { expect, test } from 'vitest';
import { type AdjustmentMode, expiryBounds, judgeExpiry } from './expiry-choice';

const period = { start: '2025-03-01', expiration: '2025-03-10' };
const TODAY = '2025-03-05';

test.each<[AdjustmentMode, string, object]>([
  ['grant', '', { days: null, error: undefined }],
  ['grant', '2025-03-10', { days: null, error: 'Elige una fecha posterior al vencimiento actual.' }],
  ['grant', '2025-03-11', { days: 1 }],
  ['grant', '2026-03-10', { days: 365 }],
  ['grant', '2026-03-11', { days: null, error: 'Como máximo 365 días por ajuste.' }],
  ['deduct', '2025-03-10', { days: null, error: 'Elige una fecha anterior al vencimiento actual.' }],
  ['deduct', TODAY, { days: 5, leavesLapsed: false }],
  ['deduct', '2025-03-01', { days: 9, leavesLapsed: true }],
  ['deduct', '2025-02-28', { days: null, error: expect.stringContaining('que se ajusta (01/03/2025).') }],
])('to %s until "%s"', (mode, date, expected) => {
  // toMatchObject compares just the keys a row lists, so the rows for 1 and 365 days leave
  // leavesLapsed unchecked.
  expect(judgeExpiry(mode, date, period, TODAY)).toMatchObject(expected);
});

test('the calendar offers a year either way, but no day before the period', () => {
  expect(expiryBounds('grant', period)).toEqual({ min: '2025-03-11', max: '2026-03-10' });
  expect(expiryBounds('deduct', period)).toEqual({ min: '2025-03-01', max: '2025-03-09' });
  // The start in 2020 is out of reach, so the limit of 365 days decides: 2025-03-10 less 365 is
  // 2024-03-10.
  expect(expiryBounds('deduct', { ...period, start: '2020-01-01' }).min).toBe('2024-03-10');
});
