/*
 * Checks where rows are cut into batches, comparing only how many rows each batch holds.
 */
import { expect, test } from 'vitest';
import { partirEnTrozos } from './request-size';

const sizesOf = (batches: unknown[][]) => batches.map((batch) => batch.length);
const textOf = (bytes: number) => 'x'.repeat(bytes);

// 30,000 letters take 30,003 bytes with quotes and comma, so a third row would pass 80,000. In the
// last case the rows take 7, 7 and 6 bytes: 14 is over the 13 allowed, 13 is not.
test.each<[string, unknown[][], number[]]>([
  ['the row limit closes a batch', partirEnTrozos(Array.from({ length: 25 }), 10), [10, 10, 5]],
  [
    'so does the byte budget',
    partirEnTrozos(
      Array.from({ length: 5 }, () => textOf(30_000)),
      10,
    ),
    [2, 2, 1],
  ],
  ['a row over the budget travels alone', partirEnTrozos(['a', textOf(100_000), 'b', 'c'], 10), [1, 1, 2]],
  ['no rows, no batch', partirEnTrozos([], 10), []],
  ['what is sent is measured, in UTF-8', partirEnTrozos(['ñ', 'ñ', 'n'], 10, 13, (row) => [row]), [1, 2]],
])('%s', (_, batches, sizes) => {
  expect(sizesOf(batches)).toEqual(sizes);
});
