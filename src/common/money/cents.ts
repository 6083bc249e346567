/**
 * Money arithmetic in whole cents. Pesos (what the replica and the REST API hold) become cents before any sum, product
 * or split, and pesos again only to be shown or sent. The two units are types of their own, so that one is never taken
 * for the other; a plain number passes for either.
 */

export type Pesos = number & { readonly unit?: 'pesos' };
export type Cents = number & { readonly unit?: 'cents' };

export const ZERO_CENTS: Cents = 0;

/**
 * The nearest whole number, halves away from zero. Products like 100 × 0.145 come out a hair below their half
 * (14.499999999999998), so a value within the rounding noise of one multiplication and one division counts as a half.
 */
function roundHalfAway(value: number): number {
  if (!Number.isFinite(value)) return 0;
  const size = Math.round(Math.abs(value) * (1 + 2 * Number.EPSILON));
  return value < 0 && size > 0 ? -size : size;
}

export const roundCents: (value: number) => Cents = roundHalfAway;

/** Rounded to cents, halves away from zero: 1.005 is 1.01. */
export function roundMoney(amount: Pesos): Pesos {
  return roundHalfAway(amount * 100) / 100;
}

export function toCents(amount: Pesos): Cents {
  return roundHalfAway(amount * 100);
}

export function fromCents(cents: Cents): Pesos {
  return cents / 100;
}

/** A form or a column without an amount keeps none, which isn't 0. */
export const centsOrNull = (amount: Pesos | null): Cents | null => (amount === null ? null : toCents(amount));

export const pesosOrNull = (cents: Cents | null): Pesos | null => (cents === null ? null : fromCents(cents));

export function addCents(a: Cents, b: Cents): Cents {
  return a + b;
}

export function subtractCents(a: Cents, b: Cents): Cents {
  return a - b;
}

export function multiplyCents(cents: Cents, factor: number): Cents {
  return roundHalfAway(cents * factor);
}

export function divideCents(cents: Cents, divisor: number): Cents {
  return roundHalfAway(cents / divisor);
}

export function sumCents(parts: readonly Cents[]): Cents {
  let total = 0;
  for (const part of parts) total += part;
  return total;
}

export function isZeroCents(cents: Cents): boolean {
  return cents === 0;
}

export function compareCents(a: Cents, b: Cents): -1 | 0 | 1 {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

export function maxCents(a: Cents, b: Cents): Cents {
  return b > a ? b : a;
}

export function minCents(a: Cents, b: Cents): Cents {
  return b < a ? b : a;
}

/** Makes the parts of a split add up to its total: the first of the largest takes the difference. */
export function fixRemainderOnLargest(parts: Cents[], total: Cents): Cents[] {
  const difference = total - sumCents(parts);
  if (parts.length === 0 || difference === 0) return parts;
  const largest = parts.indexOf(parts.reduce(maxCents));
  return parts.map((part, index) => (index === largest ? part + difference : part));
}

/** Adds amounts in pesos without ever drifting from the cent. */
export function sumMoney(amounts: readonly Pesos[]): Pesos {
  let total = 0;
  for (const amount of amounts) total += toCents(amount);
  return fromCents(total);
}

/** Whole pesos below the amount; 0 for nothing or less. */
export function floorPesos(amount: Pesos): Pesos {
  return amount > 0 ? Math.floor(roundMoney(amount)) : 0;
}
