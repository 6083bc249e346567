/** How much the server takes in one request, and cutting what is more into several. */

/** Of one request's body. What is larger is refused for good, with 413. */
export const MAX_REQUEST_BYTES = 100_000;

/** For the rows of one request, as UTF-8: the rest of its body needs room too. */
export const TROZO_MAX_BYTES = 80_000;

/** Of a value that is sent as JSON. */
export const sentBytes = (value: unknown): number => new TextEncoder().encode(JSON.stringify(value)).length;

/**
 * Cuts the rows into requests of at most `maxRows` rows and `maxBytes` bytes. A row larger than that travels alone.
 * `measure` gives what is sent for a row, when that isn't the row itself.
 */
export function partirEnTrozos<Row>(
  rows: readonly Row[],
  maxRows: number,
  maxBytes = TROZO_MAX_BYTES,
  measure: (row: Row) => unknown = (row) => row,
): Row[][] {
  const batches: Row[][] = [];
  let bytes = 0;
  for (const row of rows) {
    const size = sentBytes(measure(row)) + ','.length;
    const current = batches.at(-1);
    if (current && current.length < maxRows && bytes + size <= maxBytes) {
      current.push(row);
      bytes += size;
    } else {
      batches.push([row]);
      bytes = size;
    }
  }
  return batches;
}
