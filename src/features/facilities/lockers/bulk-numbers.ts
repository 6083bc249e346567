/** The labels of lockers that are added together. */

export const MAX_BULK_LOCKERS = 200;

interface Range {
  startNumber: number;
  endNumber: number;
}

interface Labels extends Range {
  prefix: string;
  suffix: string;
  padLength: number;
}

/**
 * Both ends count: 5 to 5 is 1 locker. A reversed range such as 5 to 3 gives 0, not a negative
 * number.
 */
export const bulkCount = ({ startNumber, endNumber }: Range): number => Math.max(0, endNumber - startNumber + 1);

/** The first three and the last one. */
export function bulkPreview({ startNumber, endNumber, prefix, suffix, padLength }: Labels): string[] {
  // Padding never shortens: with a length of 3, 7 becomes 007 and 1200 stays.
  const labelOf = (number: number) => `${prefix}${String(number).padStart(padLength, '0')}${suffix}`;
  const first = Array.from({ length: Math.min(3, bulkCount({ startNumber, endNumber })) }, (_, index) =>
    labelOf(startNumber + index),
  );
  // 1 to 3 shows just three labels; 1 to 4 adds the dots and the 4.
  return endNumber > startNumber + 2 ? [...first, '...', labelOf(endNumber)] : first;
}
