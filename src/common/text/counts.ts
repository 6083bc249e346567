let grouped: Intl.NumberFormat | undefined;

/** "1,212", as every count is written on screens and in notices. */
export function formatCount(count: number): string {
  // Made at the first count: the browser's first formatter takes 20 ms, and the window would paint that much later.
  grouped ??= new Intl.NumberFormat('es-MX');
  return grouped.format(count);
}

/** A number of things with its noun: "1 venta", "1,212 ventas". */
export const countOf = (count: number, one: string, several: string): string =>
  `${formatCount(count)} ${count === 1 ? one : several}`;
