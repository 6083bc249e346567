/*
 * Checks the rules of the equipment form without rendering it: the row made from typed values, the
 * hint about what is missing, and the messages of the schema. The cases start from the same
 * values, which are complete without a plan, and change only what they are about.
 */
import { expect, test } from 'vitest';
import { equipmentFormSchema, EQUIPMENT_FORM_DEFAULTS, missingFieldsHint, toEquipmentRow } from './equipment-form';

/**
 * Six hours behind UTC on the day used below, so noon at the gym is 18:00 UTC.
 */
const ZONE = 'America/Mexico_City';
/**
 * The padded name must come out trimmed, and a brand of one space must count as none.
 */
const values = { ...EQUIPMENT_FORM_DEFAULTS, name: ' Remo 1 ', brand: ' ' };

test('the record has trimmed texts, and the last service at noon of the gym', () => {
  const typed = { ...values, scheduled: true, maintenanceIntervalDays: 60, baselineMaintenanceAt: '2026-03-10' };
  const row = toEquipmentRow(typed, ZONE);
  expect(row).toMatchObject({
    name: 'Remo 1',
    brand: null,
    maintenanceIntervalDays: 60,
    baselineMaintenanceAt: '2026-03-10T18:00:00.000Z',
  });
  // Switched off, the plan goes and the day of the last service stays.
  expect(toEquipmentRow({ ...typed, scheduled: false }, ZONE)).toEqual({ ...row, maintenanceIntervalDays: null });
});

test.each([
  [{ name: 'R' }, 'Falta el nombre.'],
  [{ scheduled: true, maintenanceIntervalDays: 0 }, 'Falta cada cuántos días.'],
  [{ name: ' ', scheduled: true }, 'Faltan el nombre y cada cuántos días.'],
  [{ name: '', category: '', scheduled: true }, 'Faltan el nombre, la categoría y cada cuántos días.'],
  [{}, null],
])('%j lacks: %s', (change, hint) => {
  // An interval of 0 counts as missing here, although the schema has its own message for it. The
  // empty change gives null because the plan is off by default.
  expect(missingFieldsHint({ ...values, ...change })).toBe(hint);
});

test('half a day, a barcode, and a service in the future are refused', () => {
  // Gives the messages in order, or undefined when the values pass. The plan is on, since the
  // interval isn't checked without one.
  const check = (change: object) =>
    equipmentFormSchema(ZONE)
      .safeParse({ ...values, scheduled: true, ...change })
      .error?.issues.map(({ message }) => message);
  // Half a day is both below 1 and not whole, and gets only the first message.
  expect(check({ maintenanceIntervalDays: 0.5 })).toEqual(['Debe ser al menos 1 día']);
  expect(check({ maintenanceIntervalDays: 2.5 })).toEqual(['Escribe un número entero de días']);
  expect(check({ maintenanceIntervalDays: 7_501_234_567_890 })).toEqual(['No puede pasar de 36500 días']);
  // The interval is valid here, so the single issue is the one about the day.
  expect(check({ maintenanceIntervalDays: 9, baselineMaintenanceAt: '2999-01-01' })).toHaveLength(1);
  expect(check({ maintenanceIntervalDays: 9 })).toBeUndefined();
});
