/** What the form of a recurring class holds, what is wrong with it, and what the server gets of it. */
import { z } from 'zod';
import type { DayString } from '@/common/days/calendar-days';
import { minutesOfTime } from '@/common/days/clock-times';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import type { ClassTemplateBody, ClassTemplateChanges } from './class-templates-service';
import { weekdayName } from './public/class-labels';
import type { ClassTemplate } from './public/class-templates';

/**
 * Checks only the shape: an empty string passes here, and what a class must have is left to RULES.
 * The cast on the price only narrows the type; at run time any number or null is let through.
 */
const schema = z.object({
  name: z.string(),
  type: z.string(),
  instructorId: z.string(),
  description: z.string(),
  difficulty: z.string(),
  /** Separated by commas. */
  equipment: z.string(),
  startDate: z.string(),
  /** Empty for a class without an end. */
  endDate: z.string(),
  startTime: z.string(),
  endTime: z.string(),
  frequency: z.string(),
  /** In the order in which they were ticked. */
  weekDays: z.array(z.string()),
  maxCapacity: z.number(),
  location: z.string(),
  classPrice: z.number().nullable() as z.ZodType<Cents | null, Cents | null>,
});

export type ClassFormValues = z.infer<typeof schema>;

/**
 * Asked both by the rule that demands a day and by bodyOf, which sends no days for other
 * frequencies. The two must agree, or a weekly class could be saved without days.
 */
export const repeatsOnWeekDays = ({ frequency }: Pick<ClassFormValues, 'frequency'>): boolean =>
  frequency === 'weekly' || frequency === 'biweekly';

/** A class never runs past midnight: then it lasts 0 minutes, which isn't saved. */
export const classDuration = ({ startTime, endTime }: Pick<ClassFormValues, 'startTime' | 'endTime'>): number =>
  Math.max(0, minutesOfTime(endTime) - minutesOfTime(startTime));

/**
 * Each rule stands alone and returns true when it is broken. Dates are compared as text, which
 * works because year, month and day come in that order, each padded with zeros. From 10:00 to
 * 09:00 the duration is 0, so the rule for the end time catches it.
 */
const RULES: readonly (readonly [
  field: keyof ClassFormValues,
  message: string,
  isBroken: (values: ClassFormValues) => boolean,
])[] = [
  ['name', 'El nombre de la clase es requerido', ({ name }) => !name.trim()],
  ['type', 'El tipo de clase es requerido', ({ type }) => !type],
  ['instructorId', 'Debes seleccionar un instructor', ({ instructorId }) => !instructorId],
  [
    'weekDays',
    'Selecciona al menos un día de la semana',
    (values) => repeatsOnWeekDays(values) && values.weekDays.length === 0,
  ],
  ['endTime', 'La hora de fin debe ser mayor a la hora de inicio', (values) => classDuration(values) <= 0],
  [
    'endDate',
    'La fecha de fin no puede ser anterior a la de inicio',
    ({ startDate, endDate }) => endDate !== '' && endDate < startDate,
  ],
  ['classPrice', 'El precio no puede ser negativo', ({ classPrice }) => (classPrice ?? 0) < 0],
];

/**
 * The loop doesn't stop at the first broken rule, so all messages appear at once, each under the
 * field named in its path.
 */
export const classFormSchema = schema.superRefine((values, context) => {
  for (const [field, message, isBroken] of RULES)
    if (isBroken(values)) context.addIssue({ code: 'custom', path: [field], message });
});

/**
 * Name, type, instructor and week days start out breaking their rules, so this can't be saved as
 * it is. The times already give a valid 60 minutes.
 */
export const newClassValues = (today: DayString): ClassFormValues => ({
  name: '',
  type: '',
  instructorId: '',
  description: '',
  difficulty: 'todos',
  equipment: '',
  startDate: today,
  endDate: '',
  startTime: '09:00',
  endTime: '10:00',
  frequency: 'weekly',
  weekDays: [],
  maxCapacity: 20,
  location: '',
  classPrice: null,
});

/**
 * Brings stored values into the form's own notation, "09:00:00" to "09:00" and day "1" to
 * "monday", so that classChanges compares like with like. A price of 0 becomes null, and bodyOf
 * turns null back into 0.
 */
export const storedClassValues = (template: ClassTemplate): ClassFormValues => ({
  name: template.name,
  type: template.type,
  instructorId: template.instructorId,
  description: template.description ?? '',
  difficulty: template.difficulty,
  equipment: template.equipment?.join(', ') ?? '',
  startDate: template.startDate.slice(0, 10),
  endDate: template.endDate?.slice(0, 10) ?? '',
  startTime: template.startTime.slice(0, 5),
  endTime: template.endTime.slice(0, 5),
  frequency: template.frequency,
  weekDays: template.weekDays?.map(weekdayName) ?? [],
  maxCapacity: template.maxCapacity,
  location: template.location ?? '',
  classPrice: toCents(template.classPrice) || null,
});

/**
 * The branch is set only on creation, by newClassBody; an edit never sends it.
 */
type Body = Omit<ClassTemplateChanges, 'branchId'>;

/** Null where the class has nothing. */
const bodyOf = (values: ClassFormValues): Body => ({
  name: values.name.trim(),
  type: values.type,
  instructorId: values.instructorId,
  description: values.description.trim() || null,
  difficulty: values.difficulty,
  duration: classDuration(values),
  location: values.location || null,
  maxCapacity: values.maxCapacity,
  equipment: values.equipment.trim() ? values.equipment.split(',').map((item) => item.trim()) : null,
  frequency: values.frequency,
  weekDays: repeatsOnWeekDays(values) ? values.weekDays : null,
  startDate: values.startDate,
  endDate: values.endDate || null,
  startTime: values.startTime,
  endTime: values.endTime,
  classPrice: fromCents(values.classPrice ?? 0),
});

/**
 * Empty fields are left out, since the body of a new class has no null for them. The branch stays
 * outside the filter and may be null. A price of 0 is kept.
 */
export const newClassBody = (id: string, branchId: string | null, values: ClassFormValues): ClassTemplateBody =>
  ({
    id,
    branchId,
    ...Object.fromEntries(Object.entries(bodyOf(values)).filter(([, value]) => value !== null)),
  }) as ClassTemplateBody;

/**
 * The duration is derived from both times, so a change of either changes it.
 */
const TIMES = ['startTime', 'endTime', 'duration'] as const;
/**
 * Going from weekly to daily must also send the week days, which bodyOf then sets to null.
 */
const RECURRENCE = ['frequency', 'weekDays'] as const;

/** What only makes sense together is sent together. */
const SENT_WITH: { [Field in keyof ClassFormValues]?: readonly (keyof Body)[] } = {
  startTime: TIMES,
  endTime: TIMES,
  frequency: RECURRENCE,
  weekDays: RECURRENCE,
};

/** Only what was changed here, so that nothing saved at another desk is taken back. */
export function classChanges(values: ClassFormValues, before: ClassFormValues): Partial<Body> {
  const body = bodyOf(values);
  // Compared as JSON because the week days are an array, new after each change. Their order
  // counts: the same days ticked in another order are a change.
  const changed = (Object.keys(values) as (keyof ClassFormValues)[]).filter(
    (field) => JSON.stringify(values[field]) !== JSON.stringify(before[field]),
  );
  // Moving the end from 10:00 to 11:00 sends both times and a duration of 120. The set drops the
  // doubles when both times were changed.
  const sent = new Set(changed.flatMap((field): readonly (keyof Body)[] => SENT_WITH[field] ?? [field]));
  // Nulls stay in, unlike in newClassBody: here they tell the server to clear the column.
  return Object.fromEntries(Object.entries(body).filter(([name]) => sent.has(name as keyof Body)));
}
