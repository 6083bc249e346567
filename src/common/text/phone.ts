/** Telephone numbers: ten digits, as Mexico writes them. */

/**
 * The number's own digits, ten at most. Behind the country code (52, or 521 as mobile numbers used to have it) stand the
 * last ten; taking the first ten would give another person's number.
 */
export function phoneDigits(text: string): string {
  const digits = text.replace(/\D/g, '');
  const hasCountryCode = /^(52\d{10}|521\d{10})$/.test(digits);
  return hasCountryCode ? digits.slice(-10) : digits.slice(0, 10);
}

/** "(555) 123 4567", and the same grouping for a number still being typed. */
export function formatPhone(text: string): string {
  const digits = phoneDigits(text);
  if (digits.length === 0) return '';
  if (digits.length <= 3) return `(${digits}`;
  const [area, rest] = [digits.slice(0, 3), digits.slice(3)];
  return rest.length <= 3 ? `(${area}) ${rest}` : `(${area}) ${rest.slice(0, 3)} ${rest.slice(3)}`;
}
