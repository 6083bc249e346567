/*
 * Sorts one list of names in SQLite and in JavaScript and expects the same order from both.
 */
import { expect, test } from 'vitest';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { compareSpanish, sqlSpanishOrder } from './collation';

test('SQL and memory sort names alike: accents and capitals among the others, ñ after n', () => {
  const names = [
    'Ana',
    'Álvaro',
    'bruno',
    'Muñiz',
    'Munzo',
    'Nuria',
    'Ñoño',
    'Óscar',
    'Olga',
    'Pedro',
    'Zoe',
    'Úrsula',
  ];
  const { db, put } = createMemoryReplica();
  put('USERS', ...names.map((name) => ({ id: name, name })));
  const sorted = db
    .prepare(`SELECT name FROM "USERS" u ORDER BY ${sqlSpanishOrder('u.name')}`)
    .pluck()
    .all();
  expect(sorted).toEqual(names.toSorted(compareSpanish));
  // Both sides could agree on a wrong order, so the start is spelled out: "Álvaro" counts as
  // "Alvaro", and l comes before n.
  expect(sorted.slice(0, 3)).toEqual(['Álvaro', 'Ana', 'bruno']);
});
