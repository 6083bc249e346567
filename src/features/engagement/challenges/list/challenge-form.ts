/** What the challenge form holds, and how it becomes a challenge. Its dates are on this computer's clock. */
import { z } from 'zod';
import { toDayString } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { CHALLENGE_LIMITS } from '@/common/rules/challenges/challenge-rules';
import { formatCount } from '@/common/text/counts';
import { type Challenge, type ChallengeInput } from '../records/challenge';

const { TITLE_MAX, DESCRIPTION_MAX, GOAL_MAX, PRIZES_MAX, PRIZE_LABEL_MAX } = CHALLENGE_LIMITS;

/**
 * Without a full stop, as the add button shows it; `prizesFault` appends one.
 */
export const TOO_MANY_PRIZES = `Máximo ${PRIZES_MAX} premios por reto`;

/** "2025-07-01T06:30"; empty for what is no instant. */
function toDateTimeLocalValue(stored: string): string {
  const instant = leerMarcaDeTiempo(stored);
  if (instant === null) return '';
  const date = new Date(instant);
  // `toTimeString` starts with the local time, as in "06:30:00", so five characters give hours and
  // minutes. Seconds are dropped.
  return `${toDayString(date)}T${date.toTimeString().slice(0, 5)}`;
}

/** Empty while the day or the time is missing. */
function instantOfLocalValue(value: string): string {
  // Without a match the list is empty and `year` is undefined, so "T06:30" and "2026-07-31T" both
  // come out as an empty string.
  const [year, month, day, hour, minute] = (/^(\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)$/.exec(value) ?? [])
    .slice(1)
    .map(Number);
  // `Date` counts months from zero: "07" becomes 6.
  return year ? new Date(year, month! - 1, day, hour, minute).toISOString() : '';
}

/**
 * The conversion must come before `min`, which then sees an empty string for an incomplete date
 * and reports `whenEmpty`. `overwrite` keeps the type a string, so the form's input type stays
 * plain.
 */
const instantField = (whenEmpty: string) => z.string().overwrite(instantOfLocalValue).min(1, whenEmpty);

/**
 * Gives one fault at a time, the number of prizes first. The labels arrive trimmed, so one of
 * blanks equals the empty string.
 */
function prizesFault(labels: readonly string[]): string | undefined {
  if (labels.length > PRIZES_MAX) return `${TOO_MANY_PRIZES}.`;
  if (labels.includes('')) return 'Cada premio necesita una descripción.';
  if (labels.some((label) => label.length > PRIZE_LABEL_MAX))
    return `La descripción de un premio no puede pasar de ${PRIZE_LABEL_MAX} caracteres.`;
  return undefined;
}

function goalFault(goal: number): string | undefined {
  // Written as a negation so that NaN is refused too. An empty goal becomes 0 and gets the same
  // message.
  if (!(goal >= 1)) return 'La meta debe ser al menos 1.';
  if (goal > GOAL_MAX) return `La meta no puede pasar de ${formatCount(GOAL_MAX)}.`;
  return Number.isInteger(goal) ? undefined : 'La meta debe ser un número entero.';
}

export const challengeFormSchema = z
  .object({
    title: z
      .string()
      .trim()
      .min(1, 'El título es obligatorio.')
      .max(TITLE_MAX, `El título no puede pasar de ${TITLE_MAX} caracteres.`),
    description: z
      .string()
      .trim()
      .max(DESCRIPTION_MAX, `La descripción no puede pasar de ${DESCRIPTION_MAX} caracteres.`),
    metric: z.custom<Challenge['metric']>(),
    goal: z.string(),
    kind: z.custom<Challenge['kind']>(),
    requiresValidation: z.custom<Challenge['requiresValidation']>(),
    startsAt: instantField('Define la fecha de inicio.'),
    endsAt: instantField('Define la fecha de fin.'),
    prizes: z.array(z.string().trim()),
  })
  .superRefine(({ goal, startsAt, endsAt, prizes }, context) => {
    // A missing date counts as infinitely late for the end and infinitely early for the start, so
    // it gets its own message and not this one as well. An end equal to the start is refused.
    const isBackwards = (leerMarcaDeTiempo(endsAt) ?? Infinity) <= (leerMarcaDeTiempo(startsAt) ?? -Infinity);
    const faults = {
      goal: goalFault(Number(goal)),
      endsAt: isBackwards && 'El fin debe ser posterior al inicio.',
      prizes: prizesFault(prizes),
    };
    // Runs even when a field above has failed, so that the user sees the faults of the whole form
    // together.
    for (const [field, message] of Object.entries(faults))
      if (message) context.addIssue({ code: 'custom', path: [field], message });
  })
  .transform((values): ChallengeInput => ({
    ...values,
    description: values.description || null,
    goal: Number(values.goal),
    prizes: values.prizes.map((label, index) => ({ rank: index + 1, label })),
  }));

/**
 * What is typed, before parsing: the goal is a string and the prizes are bare labels.
 */
export type ChallengeFormValues = z.input<typeof challengeFormSchema>;

/**
 * The empty title and dates don't pass the schema, so a new challenge can't be saved until they
 * are filled in.
 */
export const CHALLENGE_FORM_DEFAULTS: ChallengeFormValues = {
  title: '',
  description: '',
  metric: 'asistencias',
  goal: '20',
  kind: 'individual',
  requiresValidation: 'none',
  startsAt: '',
  endsAt: '',
  prizes: [],
};

/**
 * The way back from a stored challenge. Ranks are dropped, and saving numbers the labels again by
 * their order.
 */
export const challengeFormValuesOf = (challenge: Challenge): ChallengeFormValues => ({
  title: challenge.title,
  description: challenge.description ?? '',
  metric: challenge.metric,
  goal: String(challenge.goal),
  kind: challenge.kind,
  requiresValidation: challenge.requiresValidation,
  startsAt: toDateTimeLocalValue(challenge.startsAt),
  endsAt: toDateTimeLocalValue(challenge.endsAt),
  prizes: challenge.prizes.map(({ label }) => label),
});
