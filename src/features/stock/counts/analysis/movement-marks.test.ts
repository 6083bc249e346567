/*
 * Checks how a window's movements become marks: their offset, their title in the gym's zone, and
 * the switch to one mark per day above sixty movements.
 */
import { expect, test } from 'vitest';
import { movementMarks } from './movement-marks';

const ZONE = 'America/Mexico_City';
const WINDOW = { startsAt: '2026-03-02T00:00:00.000Z', endsAt: '2026-03-12 00:00:00Z' };

const movement = (dateTime: string, quantityAdjustment: number) => ({
  id: dateTime,
  adjustmentType: 'SALE',
  dateTime,
  quantityAdjustment,
});

test('each movement stands at its time; one that can’t be dated has no mark', () => {
  const movements = [movement('2026-03-03 02:30:00Z', 4), movement('2026-03-07T00:00:00.000Z', -2), movement('?', 1)];
  // The window lasts ten days, so five days in gives 0.5. The zone is six hours behind UTC, which
  // moves 02:30 on the 3rd to 20:30 on the 2nd.
  expect(movementMarks(WINDOW, movements, ZONE)).toMatchObject([
    { units: 4, title: '2 mar 20:30: +4' },
    { offset: 0.5, units: -2, title: '6 mar 18:00: -2' },
  ]);
  expect(movementMarks({ ...WINDOW, endsAt: WINDOW.startsAt }, movements, ZONE)).toEqual([]);
});

test('more than sixty are grouped by UTC day', () => {
  const many = Array.from({ length: 61 }, (_, at) => movement(`2026-03-0${at < 30 ? 3 : 7}T12:00:00.000Z`, -1));
  expect(movementMarks(WINDOW, many.slice(1), ZONE)).toHaveLength(60);
  // Noon on the 3rd is 1.5 of 10 days, hence 0.15.
  expect(movementMarks(WINDOW, many, ZONE)).toEqual([
    { offset: 0.15, units: -30, title: '2026-03-03: -30 (día completo)' },
    { offset: 0.55, units: -31, title: '2026-03-07: -31 (día completo)' },
  ]);
});
