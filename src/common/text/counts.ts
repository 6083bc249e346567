const GROUPED = new Intl.NumberFormat('es-MX');

/** "1,212", as every count is written on screens and in notices. */
export const formatCount = (count: number): string => GROUPED.format(count);

/** A number of things with its noun: "1 venta", "1,212 ventas". */
export const countOf = (count: number, one: string, several: string): string =>
  `${formatCount(count)} ${count === 1 ? one : several}`;
