/** Values of rows, which come as text or are missing where an older version wrote them. */

/** The text unless it is blank. */
export const textOrNull = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() !== '' ? value : null;

export function numberOrNull(value: unknown): number | null {
  if (value === null || value === undefined || (typeof value === 'string' && value.trim() === '')) return null;
  return Number.isFinite(Number(value)) ? Number(value) : null;
}

export const numberOrZero = (value: unknown): number => numberOrNull(value) ?? 0;
