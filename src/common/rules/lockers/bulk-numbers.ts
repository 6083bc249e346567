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
 * Both ends count: 5 to 7 makes 3 lockers. A reversed range such as 7 to 5 gives 0 instead of a
 * negative count.
 */
export const bulkCount = ({ startNumber, endNumber }: Range): number => Math.max(0, endNumber - startNumber + 1);

/**
 * Padding never cuts: with a length of 3, 7 becomes "007" and 1000 stays whole.
 */
export const bulkLabel = ({ prefix, suffix, padLength }: Omit<Labels, keyof Range>, number: number): string =>
  `${prefix}${String(number).padStart(padLength, '0')}${suffix}`;

/** The first three and the last one. */
export function bulkPreview({ startNumber, endNumber, ...label }: Labels): string[] {
  const first = Array.from({ length: Math.min(3, bulkCount({ startNumber, endNumber })) }, (_, index) =>
    bulkLabel(label, startNumber + index),
  );
  // Up to three labels are listed in full; 1 to 4 gives 1, 2, 3, "..." and 4.
  return endNumber > startNumber + 2 ? [...first, '...', bulkLabel(label, endNumber)] : first;
}
