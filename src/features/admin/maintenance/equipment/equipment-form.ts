/** What the form of a machine holds, what it still lacks, and the record that is saved of it. */
import { z } from 'zod';
import { type DayString, dayStringInZone, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { joinedWithAnd } from '@/common/text/words';
import type { Equipment } from '@main/powersync/tables/row-types';
import { LONGEST_INTERVAL } from './due-status';

/**
 * The one test of a usable interval, shared by the schema, the hint and the saved row, so the
 * three can't disagree. It refuses null, fractions, NaN and anything outside 1 to
 * LONGEST_INTERVAL, and narrows the type to a number for its callers.
 */
const isWholeDays = (days: number | null): days is number =>
  days !== null && Number.isInteger(days) && days >= 1 && days <= LONGEST_INTERVAL;

/**
 * Built per zone because "today" is the gym's day, which is read at each validation, so a form
 * left open past midnight uses the new one. The days are compared as texts, which works because
 * year, month and day stand in that order with fixed widths. An empty day sorts before every other
 * and passes.
 */
export const equipmentFormSchema = (zone: string) =>
  z
    .object({
      name: z
        .string()
        .refine((name) => name.trim().length >= 2, { message: 'El nombre debe tener al menos 2 caracteres' }),
      category: z.string().min(1, 'Selecciona una categoría'),
      brand: z.string(),
      model: z.string(),
      serialNumber: z.string(),
      location: z.string(),
      scheduled: z.boolean(),
      maintenanceIntervalDays: z.number().nullable(),
      /** A day, or empty. */
      baselineMaintenanceAt: z
        .string()
        .refine((day) => day <= todayInZone(zone), { message: 'El último servicio no puede ser después de hoy' }),
      status: z.string().min(1),
      notes: z.string(),
    })
    .superRefine(({ scheduled, maintenanceIntervalDays: days }, context) => {
      // Without a plan the interval is not checked, so a half-typed number behind a switched-off
      // plan can't block the save.
      if (!scheduled || isWholeDays(days)) return;
      // The order of the cases decides the message: 0.5 is told about the minimum and 36500.5
      // about the maximum, so only a fraction within the range, such as 2.5, reaches the last one.
      const message =
        days === null
          ? 'Indica cada cuántos días'
          : days < 1
            ? 'Debe ser al menos 1 día'
            : days > LONGEST_INTERVAL
              ? `No puede pasar de ${LONGEST_INTERVAL} días`
              : 'Escribe un número entero de días';
      context.addIssue({ code: 'custom', path: ['maintenanceIntervalDays'], message });
    });

export type EquipmentFormValues = z.infer<ReturnType<typeof equipmentFormSchema>>;

/**
 * Only the name is missing from these, since a category and a status are already chosen.
 */
export const EQUIPMENT_FORM_DEFAULTS: EquipmentFormValues = {
  name: '',
  category: 'CARDIO',
  brand: '',
  model: '',
  serialNumber: '',
  location: '',
  scheduled: false,
  maintenanceIntervalDays: null,
  baselineMaintenanceAt: '',
  status: 'OPERATIONAL',
  notes: '',
};

/**
 * The way back from toEquipmentRow: nulls become empty texts, because the inputs hold strings, and
 * the plan counts as on when the record has an interval.
 */
export function valuesOfEquipment(machine: Equipment, zone: string): EquipmentFormValues {
  // The stored instant is shown as the gym's day: 18:00 UTC on 10 March is 10 March in Mexico
  // City. Null leaves the field empty.
  const baseline = leerMarcaDeTiempo(machine.baselineMaintenanceAt);
  return {
    name: machine.name,
    category: machine.category,
    brand: machine.brand ?? '',
    model: machine.model ?? '',
    serialNumber: machine.serialNumber ?? '',
    location: machine.location ?? '',
    scheduled: machine.maintenanceIntervalDays !== null,
    maintenanceIntervalDays: machine.maintenanceIntervalDays,
    baselineMaintenanceAt: baseline === null ? '' : dayStringInZone(baseline, zone),
    status: machine.status,
    notes: machine.notes ?? '',
  };
}

/** The days between two services; null without a plan. */
export const intervalOf = ({
  scheduled,
  maintenanceIntervalDays,
}: Pick<EquipmentFormValues, 'scheduled' | 'maintenanceIntervalDays'>): number | null =>
  scheduled && isWholeDays(maintenanceIntervalDays) ? maintenanceIntervalDays : null;

/** Noon: no time zone near the gym's moves it to another day. */
export const noonOf = (day: DayString, zone: string): string =>
  new Date(zonedDayStartUtc(day, zone) + DAY_MS / 2).toISOString();

/**
 * A text of spaces only is stored as null, like an empty one.
 */
const orNull = (text: string) => text.trim() || null;

/**
 * The interval goes through intervalOf, so a switched-off plan is stored as null even if the form
 * still holds a number. The last service doesn't depend on the switch: with 60 days, 2026-03-10
 * and the plan off, the row keeps the day and loses the 60.
 */
export const toEquipmentRow = (values: EquipmentFormValues, zone: string) => ({
  name: values.name.trim(),
  category: values.category,
  brand: orNull(values.brand),
  model: orNull(values.model),
  serialNumber: orNull(values.serialNumber),
  location: orNull(values.location),
  maintenanceIntervalDays: intervalOf(values),
  baselineMaintenanceAt: values.baselineMaintenanceAt ? noonOf(values.baselineMaintenanceAt, zone) : null,
  status: values.status,
  notes: orNull(values.notes),
});

/** Null when nothing is missing. */
export function missingFieldsHint(
  values: Pick<EquipmentFormValues, 'name' | 'category' | 'scheduled' | 'maintenanceIntervalDays'>,
): string | null {
  // Each entry is either false or the words for the gap, and the filter keeps the words in this
  // order. Something typed but unusable counts as missing too: a name of one letter, or an
  // interval of 0 with the plan on.
  const missing = [
    values.name.trim().length < 2 && 'el nombre',
    !values.category && 'la categoría',
    values.scheduled && intervalOf(values) === null && 'cada cuántos días',
  ].filter((item) => item !== false);
  // One gap takes the singular "Falta", several the plural: an empty name and a plan without days
  // give "Faltan el nombre y cada cuántos días."
  if (missing.length === 0) return null;
  if (missing.length === 1) return `Falta ${missing[0]}.`;
  return `Faltan ${joinedWithAnd(missing)}.`;
}
