/**
 * A date field takes "15/01/27" as the year 27. As a first day, that would start at once what was meant for later. The date
 * fields of a form refuse it themselves.
 */

export const SHORT_YEAR_TEXT = 'Escribe el año con cuatro cifras';

/** `value` is a day, with or without a time after it. */
export const hasShortYear = (value: string): boolean => /^0\d{3}-/.test(value);
