/** Who a person is, as forms ask it, and what each answer has to look like. */
import { subYears } from 'date-fns';
import { z } from 'zod';
import {
  type DayString,
  addDaysToDay,
  esDiaValido,
  parseDay,
  toDayString,
  wholeYearsSince,
} from '@/common/days/calendar-days';

/**
 * Every answer is a string, and a question not answered yet is the empty string. That lets
 * validateIdentity trim and test all fields in one way, without a case for null.
 */
export interface IdentityValues {
  firstName: string;
  lastName: string;
  email: string;
  /** As the phone field shows it. */
  phone: string;
  /** "yyyy-MM-dd". */
  birthDate: string;
  gender: string;
  address: string;
  colonyId: string;
  colonyName: string;
}

/**
 * colonyName can't be collected, required or given an error: the colony is judged by colonyId
 * alone, and a rule table keyed by this type needs no entry for the name.
 */
export type IdentityField = Exclude<keyof IdentityValues, 'colonyName'>;
export type IdentityErrors = Partial<Record<IdentityField, string>>;

export const IDENTITY_GENDER_LABELS = { MALE: 'Masculino', FEMALE: 'Femenino', OTHER: 'Otro' } as const;

/**
 * A field named in required but not in collect is not checked at all, since the rules are built by
 * walking collect.
 */
export interface IdentityRuleOptions {
  collect: readonly IdentityField[];
  required: readonly IdentityField[];
  /** The gym's today. */
  hoy: DayString;
}

/**
 * The test receives the trimmed text and returns true when the text is acceptable.
 */
type Rule = readonly [message: string, isMet: (text: string) => boolean];

/**
 * The star accepts the empty string too, so a missing name is reported by the length rule and not
 * as a wrong character.
 */
export const ONLY_LETTERS = /^[a-zA-ZáéíóúüñÁÉÍÓÚÜÑ\s]*$/;
const PHONE = /^\+?[\d\s()-]*$/;

const atLeast = (length: number) => (text: string) => text.length >= length;
const atMost = (length: number) => (text: string) => text.length <= length;

/** The form alone lets 30 February pass. */
const isRealDay = (day: string) => esDiaValido(day) && !Number.isNaN(parseDay(day).getTime());

const MIN_AGE = 16;
const MAX_AGE = 100;

/** The first and last birth date of somebody of a permitted age, for the date field's calendar. */
export function birthDateLimits(today: DayString): { min: DayString; max: DayString } {
  const yearsAgo = (years: number) => toDayString(subYears(parseDay(today), years));
  // With today at 2025-06-15, max is 2009-06-15, the day of somebody turning 16. 101 years back is
  // 1924-06-15, whose owner turns 101 today, so min is one day later, 1924-06-16, the oldest who
  // is still 100.
  return { min: addDaysToDay(yearsAgo(MAX_AGE + 1), 1), max: yearsAgo(MIN_AGE) };
}

function isOfAge(birthDate: string, today: DayString): boolean {
  // Comes before the age is worked out, so a day that doesn't exist fails here and isn't counted
  // in years.
  if (!isRealDay(birthDate)) return false;
  const age = wholeYearsSince(birthDate, today);
  return age !== null && age >= MIN_AGE && age <= MAX_AGE;
}

/**
 * Order matters, because the first rule that fails supplies the message: an empty birth date is
 * told as missing before its age is looked at. The minimum of one character bites on required
 * fields only, as an empty optional field skips its rules. Phone counts digits and characters
 * apart: "+52 (555) 123 4567" has 12 digits and 18 characters and passes both limits.
 */
const rulesOf = (today: DayString): Record<IdentityField, readonly Rule[]> => ({
  firstName: [
    ['El nombre debe tener al menos 2 caracteres', atLeast(2)],
    ['El nombre no puede exceder los 50 caracteres', atMost(50)],
    ['El nombre solo puede contener letras y espacios', (text) => ONLY_LETTERS.test(text)],
  ],
  lastName: [
    ['Los apellidos deben tener al menos 2 caracteres', atLeast(2)],
    ['Los apellidos no pueden exceder los 100 caracteres', atMost(100)],
    ['Los apellidos solo pueden contener letras y espacios', (text) => ONLY_LETTERS.test(text)],
  ],
  email: [
    ['Ingresa un correo electrónico válido', (text) => z.email().safeParse(text).success],
    ['El correo no puede exceder los 100 caracteres', atMost(100)],
  ],
  phone: [
    ['El teléfono debe tener al menos 10 dígitos', (text) => text.replace(/\D/g, '').length >= 10],
    ['El teléfono no puede exceder los 20 caracteres', atMost(20)],
    ['Formato de teléfono inválido', (text) => PHONE.test(text)],
  ],
  birthDate: [
    ['La fecha de nacimiento es requerida', atLeast(1)],
    ['La edad debe estar entre 16 y 100 años', (text) => isOfAge(text, today)],
  ],
  gender: [['Selecciona un género válido', atLeast(1)]],
  address: [
    ['La dirección es requerida', atLeast(1)],
    ['La dirección no puede exceder los 255 caracteres', atMost(255)],
  ],
  colonyId: [['La colonia es requerida', atLeast(1)]],
});

/** What each captured field must meet, in the order in which it is told. */
function buildIdentitySchema({ collect, required, hoy }: IdentityRuleOptions) {
  const rules = rulesOf(hoy);
  return collect.map((field) => ({ field, mayBeEmpty: !required.includes(field), rules: rules[field] }));
}

/**
 * Gives at most one message for each field, and isValid is true exactly when no field got one. The
 * values themselves are left as they were; trimming is for the tests.
 */
export function validateIdentity(values: IdentityValues, options: IdentityRuleOptions) {
  const errors: IdentityErrors = {};
  for (const { field, mayBeEmpty, rules } of buildIdentitySchema(options)) {
    const text = values[field].trim();
    // An empty optional field stops at the bracket and yields false. Otherwise find returns the
    // first failing rule: " A " trims to "A", one character, and breaks the minimum of two.
    const broken = (text || !mayBeEmpty) && rules.find(([, isMet]) => !isMet(text));
    if (broken) errors[field] = broken[0];
  }
  return { isValid: Object.keys(errors).length === 0, errors };
}

/** Of an e-mail that somebody has whom the server doesn't name. */
export const takenEmailText = ({ deleted }: { deleted?: boolean }): string =>
  deleted
    ? 'Este correo pertenece a un usuario eliminado. Usa un correo diferente.'
    : 'Este correo ya está en uso por otro usuario. Usa un correo diferente.';
