/** What the imports share when they send the rows of a spreadsheet to the server in several requests. */

/** For the rows of one request, as UTF-8. */
export const TROZO_MAX_BYTES = 80_000;

export interface ProgresoDeImportacion {
  isImporting: boolean;
  /** The first row of the request under way, from 1; 0 before the first request. */
  currentRow: number;
  totalRows: number;
  successCount: number;
  failureCount: number;
  currentStatus: string;
}

export const NO_PROGRESS: ProgresoDeImportacion = {
  isImporting: false,
  currentRow: 0,
  totalRows: 0,
  successCount: 0,
  failureCount: 0,
  currentStatus: '',
};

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
  const encoder = new TextEncoder();
  const batches: Row[][] = [];
  let bytes = 0;
  for (const row of rows) {
    const size = encoder.encode(JSON.stringify(measure(row))).length + ','.length;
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
