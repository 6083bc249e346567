/*
 * Runs the search statement on an in-memory replica, so that matching, order and limit are judged
 * by the rows that come back and not by the SQL text.
 */
import { expect, test } from 'vitest';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { colonySearchStatement } from './public/use-colonies';

test('a colony is found by a part of its name or postal code', () => {
  const { db, put } = createMemoryReplica();
  put(
    'COLONIES',
    { id: '1', name: 'Álamos 2a Sección', postal_code: '76160' },
    { id: '2', name: 'Niños Héroes', postal_code: '76010' },
    { id: '3', name: 'Centro', postal_code: '76000' },
    { id: '4', name: 'Centro', postal_code: '76001', deleted_at: '2026-01-01' },
  );
  const find = (text: string, limit = 20) => {
    const { sql, params } = colonySearchStatement(text, limit);
    return db
      .prepare(sql)
      .all(params)
      .map((row) => (row as { id: string }).id);
  };
  // '6000' is found inside 76000, and wildcards count as ordinary characters, so they match
  // nothing here.
  expect(['alamos', 'nino', 'heroes 76010 ', 'ÑO', '6000', '%', '*'].map((text) => find(text))).toEqual([
    ['1'],
    ['2'],
    ['2'],
    ['2'],
    ['3'],
    [],
    [],
  ]);
  // All three live colonies match; Álamos and Centro come first by name.
  expect(find('76', 2)).toEqual(['1', '3']);
});
