/** Telephone numbers: ten digits, as Mexico writes them. */

/**
 * What people still write before the ten digits: the country code (52, or 521 as mobile numbers used to have it), and the
 * prefixes for calls within Mexico until 2019 (01, and 044 or 045 to mobile phones).
 */
const PREFIXED = /^(52|521|01|044|045)\d{10}$/;

const digitsOf = (text: string) => text.replace(/\D/g, '');

/** Whether a whole number stands behind a prefix. */
export const hasPhonePrefix = (text: string): boolean => PREFIXED.test(digitsOf(text));

/** The number's own digits, ten at most. With a prefix, the first ten would be another person's number. */
export const phoneDigits = (text: string): string =>
  hasPhonePrefix(text) ? digitsOf(text).slice(-10) : digitsOf(text).slice(0, 10);

/** "(555) 123 4567", and the same grouping for a number still being typed. */
export function formatPhone(text: string): string {
  const digits = phoneDigits(text);
  if (digits.length === 0) return '';
  if (digits.length <= 3) return `(${digits}`;
  const [area, rest] = [digits.slice(0, 3), digits.slice(3)];
  return rest.length <= 3 ? `(${area}) ${rest}` : `(${area}) ${rest.slice(0, 3)} ${rest.slice(3)}`;
}

/** For showing a stored number: one with an extension or of another country stands as it was written. */
export const readablePhone = (stored: string): string =>
  digitsOf(stored).length === 10 ? formatPhone(stored) : stored;
