/** A number of things with its noun: "1 venta", "3 ventas". */
export const countOf = (count: number, one: string, several: string): string =>
  `${count} ${count === 1 ? one : several}`;
