import { expect, test } from 'vitest';
import { sortRows } from './rows-in-memory';

test('a row written here sorts by its time among the synced ones; one without a time comes last', () => {
  const inOrder = ['2026-03-09 08:00:00Z', '2026-03-09T09:00:00.000Z', '2026-03-09 10:00:00', null];
  const rows = inOrder.toReversed().map((createdAt) => ({ createdAt }));
  expect(sortRows(rows, [{ id: 'createdAt', desc: false }]).map(({ createdAt }) => createdAt)).toEqual(inOrder);
});
