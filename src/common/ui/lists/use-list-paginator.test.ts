/*
 * Checks the arithmetic of pages at its edges: an empty list, a short last page, a page past the
 * end, and numbers that make no sense.
 */
import { expect, test } from 'vitest';
import { pageWindow } from './use-list-paginator';

test.each<[number, number, number, [pages: number, page: number, from: number, to: number]]>([
  [0, 0, 5, [1, 0, 0, 0]],
  [12, 2, 5, [3, 2, 10, 12]],
  [7, 2, 5, [2, 1, 5, 7]],
  [10, 99, 5, [2, 1, 5, 10]],
  [3, Number.NaN, 0, [3, 0, 0, 1]],
])('%i things, page %i of %i each', (count, page, size, [totalPaginas, pagina, inicio, fin]) => {
  expect(pageWindow(count, page, size)).toEqual({ totalPaginas, pagina, inicio, fin });
});
