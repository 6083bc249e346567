/*
 * Checks the exact SQL and parameters that the builders give for a record, and the way back from
 * stored rows and dead letters to usable values. No database takes part: the functions are called
 * directly and their results compared, so the order of columns and parameters counts as well.
 */
import { expect, test, vi } from 'vitest';
import { members } from '@main/powersync/tables/members.tables';
import { parseDeadLetterOps, safeSqlIdentifier } from './dead-letters';
import { camelizeRow, parseIdArray } from './rows';
import { buildDelete, buildInsert, buildUpdate } from './write-builders';

/**
 * Property names, not column names: the builder looks them up before it turns them into snake
 * case.
 */
const options = {
  serverOwnedColumns: new Set(['folio']),
  jsonFields: new Set(['tags', 'layout']),
  booleanFields: new Set(['isActive', 'isFrozen', 'isGuest']),
};

// Null is settled before the flags, so `isGuest` stays null while an empty string becomes 0.
// `layout` is text already and isn't encoded twice. `isSynced` isn't listed, yet false still
// becomes 0.
test('an insert writes what the record brings: absent values are skipped, null is NULL', () => {
  expect(
    buildInsert(
      '"MEMBERS"',
      {
        id: 'm1',
        ticketLogoR2Key: 'k',
        notes: undefined,
        deletedAt: null,
        folio: 7,
        tags: [1, 2],
        layout: '{"a":1}',
        isActive: 'x',
        isFrozen: '',
        isGuest: null,
        isSynced: false,
      },
      options,
    ),
  ).toEqual({
    sql:
      'INSERT INTO "MEMBERS" (id, ticket_logo_r2_key, deleted_at, tags, layout, is_active, is_frozen, is_guest, is_synced) ' +
      'VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)',
    params: ['m1', 'k', null, '[1,2]', '{"a":1}', 1, 0, null, 0],
  });
});

test('an update stamps the row as changed here', () => {
  // The clock is frozen because the stamp is part of the expected parameters. `memberNumber` drops
  // out through the options that the table itself supplies.
  vi.useFakeTimers({ now: new Date('2025-03-10T06:05:00.000Z') });
  expect(buildUpdate(members, 'm1', { healthNotes: 'Asma', height: undefined, memberNumber: 'X' })).toEqual({
    sql: 'UPDATE members SET health_notes = ?, updated_at = ?, is_synced = 0 WHERE id = ?',
    params: ['Asma', '2025-03-10T06:05:00.000Z', 'm1'],
  });
  vi.useRealTimers();
  // @ts-expect-error Emptied goals aren't uploaded, and would come back with the next sync.
  buildUpdate(members, 'm1', { fitnessGoals: null });
  expect(buildDelete('sales', 's1')).toEqual({ sql: 'DELETE FROM sales WHERE id = ?', params: ['s1'] });
});

test('rows come back under the same names', () => {
  expect(camelizeRow({ gym_id: 'g', is_synced: 1, ticket_logo_r2_key: null })).toEqual({
    gymId: 'g',
    isSynced: 1,
    ticketLogoR2Key: null,
  });
});

// Anything but a list, including cut-off JSON, gives an empty list instead of an error.
test('id lists come as lists or as their text', () => {
  expect([['a'], '["a"]', '{"a":1}', '["a"', '', null, 5].map(parseIdArray)).toEqual([
    ['a'],
    ['a'],
    [],
    [],
    [],
    [],
    [],
  ]);
});

test('a damaged or forged dead letter never becomes SQL', () => {
  expect(['sale_details', 'MEMBERS'].map(safeSqlIdentifier)).toEqual(['sale_details', 'MEMBERS']);
  // Table names can't be bound as parameters, so one odd character is enough to refuse them.
  for (const name of ['a b', 'a"b', 'a-b', 'a.b', 'a\n', 'año', ''])
    expect(() => safeSqlIdentifier(name)).toThrow(`Identificador SQL inválido en dead-letter: "${name}"`);
  expect(parseDeadLetterOps('[]')).toEqual([]);
  expect(() => parseDeadLetterOps('{}')).toThrow('ops_json corrupto: se esperaba un arreglo de operaciones');
  expect(() => parseDeadLetterOps('no')).toThrow(SyntaxError);
});
