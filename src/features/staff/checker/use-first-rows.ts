/** Draws a long table in two steps, so that its first rows don't wait for the others. */
import { useDeferredValue, useMemo } from 'react';

/** More than fit into a window. */
const FIRST_ROWS = 24;

export function useFirstRows<Row>(rows: readonly Row[]): readonly Row[] {
  const first = useMemo(() => rows.slice(0, FIRST_ROWS), [rows]);
  return useDeferredValue(rows, first);
}
