/*
 * Runs the SQL clauses in a real SQLite database in memory, since their text alone doesn't show
 * which rows they match. One small table holds instants in several spellings, and `namesWhere`
 * turns a clause with its parameters into the names of the rows found. Instant clauses have to see
 * through the spelling, while day clauses go by the first ten characters. The days computed in SQL
 * are also compared with those of `dayStringInZone`.
 */
import Database from 'better-sqlite3';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { dayBoundsInZone, dayStringInZone } from './calendar-days';
import { agregarClausula, type ClauseWithParams, diaComparado, diaEntre, expresionDeDia } from './day-clauses';
import {
  dayInZoneSql,
  expresionDeInstante,
  instanteDesde,
  instanteEnRango,
  instanteEntre,
  instanteHasta,
  vigenteEn,
} from './instant-clauses';

/**
 * Shared by the tests, which only read from it once it is filled.
 */
const db = new Database(':memory:');
afterAll(() => db.close());

/** The same instants written in the ways the replica knows, and days with whatever follows them. */
beforeAll(() => {
  db.exec(`CREATE TABLE entries (name TEXT, at TEXT, ended TEXT)`);
  const insert = db.prepare('INSERT INTO entries VALUES (?, ?, ?)');
  // In UTC, 'with offset' is 06:30 on the 10th and 'offset east' 01:00 on the 11th. Compared as
  // text, 'offset east' would come after 'at next start'. A null end means that the span is still
  // open.
  for (const row of [
    ['before', '2025-03-10T05:59:59.999Z', '2025-03-10T06:00:00Z'],
    ['at start', '2025-03-10T06:00:00.000Z', '2025-03-10T07:00:00Z'],
    ['with offset', '2025-03-10T00:30:00-06', null],
    ['with blank', '2025-03-11 05:59:59', null],
    ['offset east', '2025-03-11T15:00:00+14:00', '2025-03-11T05:30:00Z'],
    ['at next start', '2025-03-11T06:00:00Z', null],
  ])
    insert.run(row);
});

/**
 * Rows come in the order of insertion, so the expected lists must keep that order too.
 */
function namesWhere({ clause, params }: ClauseWithParams): unknown[] {
  return db.prepare(`SELECT name FROM entries WHERE ${clause} ORDER BY rowid`).pluck().all(params);
}

/**
 * Midnight of 10 and 11 March at UTC-6.
 */
const START = '2025-03-10T06:00:00.000Z';
const NEXT = '2025-03-11T06:00:00.000Z';

test('instants compare as instants, however they are written', () => {
  const gymDay = ['at start', 'with offset', 'with blank', 'offset east'];
  // The range, `instanteDesde` and `instanteHasta` include their limits. `instanteEntre` leaves
  // out its start but includes its end: 'at start' is missing there and 'at next start' is found.
  expect(namesWhere(instanteEnRango('at', START, '2025-03-11T05:59:59.999Z'))).toEqual(gymDay);
  expect(namesWhere(instanteDesde('at', START))).toEqual([...gymDay, 'at next start']);
  expect(namesWhere(instanteHasta('at', START))).toEqual(['before', 'at start']);
  expect(namesWhere(instanteEntre('at', START, NEXT))).toEqual([...gymDay.slice(1), 'at next start']);
});

test.for(['America/Tijuana', 'America/Havana', 'Asia/Kathmandu'])(
  'every quarter of an hour falls on its day in %s, and in a range only when its day does',
  (zone) => {
    const [from, to] = ['2025-03-01', '2025-11-10'];
    // 265 days from 25 February reach 16 November, so there are instants on both sides of the
    // range. Quarters matter for Kathmandu, where at UTC+5:45 a day begins at 18:15Z.
    const first = Date.UTC(2025, 1, 25);
    const instants = Array.from({ length: 96 * 265 }, (_, quarter) => new Date(first + quarter * 900_000));
    // Alternates two spellings of UTC, so that neighbours in time differ in form.
    const written = instants.map((instant, at) => instant.toISOString().replace('Z', at % 2 ? '+00' : 'Z'));
    const range = instanteEnRango('value', dayBoundsInZone(from, zone).startOfDay, dayBoundsInZone(to, zone).endOfDay);
    // `json_each` makes a row of each array element, so thousands of instants need a single
    // parameter. It comes first because its placeholder stands before those of the range.
    const days = db
      .prepare(`SELECT ${dayInZoneSql('value', from, to, zone)} FROM json_each(?) WHERE ${range.clause}`)
      .pluck()
      .all(JSON.stringify(written), range.params);
    const expected = instants
      .map((instant) => dayStringInZone(instant, zone))
      .filter((day) => day >= from && day <= to);
    expect(days).toEqual(expected);
  },
);

test('instants sort as instants, however they are written', () => {
  const sorted = db
    .prepare(`SELECT name FROM entries ORDER BY ${expresionDeInstante('at', 'DESC')}`)
    .pluck()
    .all();
  expect(sorted).toEqual(['at next start', 'with blank', 'offset east', 'with offset', 'at start', 'before']);
  // The latest row is stored without milliseconds, yet the result equals `NEXT`: the expression
  // gives one common form.
  expect(
    db
      .prepare(`SELECT MAX(${expresionDeInstante('at')}) FROM entries`)
      .pluck()
      .get(),
  ).toBe(NEXT);
});

test('a span is in force while it overlaps the window, indefinitely when it has no end', () => {
  // A window of a single instant. 'before' ended at 06:00Z, and 'at start' lasts until 07:00Z.
  expect(namesWhere(vigenteEn('at', 'ended', '2025-03-10T06:45:00Z', '2025-03-10T06:45:00Z'))).toEqual([
    'at start',
    'with offset',
  ]);
  expect(namesWhere(vigenteEn('at', 'ended', '2025-03-12T00:00:00Z', '2025-03-13T00:00:00Z'))).toEqual([
    'with offset',
    'with blank',
    'at next start',
  ]);
});

describe('days', () => {
  test('a column compares by the day it names', () => {
    const clauses = ['name <> ?'];
    const params = ['before' as string | number | null];
    // Adds to both arrays, so the parameters stay in the order of their placeholders. 'before'
    // also names 10 March, which is why the first clause has to exclude it.
    agregarClausula(clauses, params, diaEntre('at', '2025-03-10', '2025-03-10'));
    expect(namesWhere({ clause: clauses.join(' AND '), params })).toEqual(['at start', 'with offset']);
    // Three texts begin with 2025-03-11, although two of those instants come before `NEXT`.
    expect(namesWhere(diaComparado('at', '>', '2025-03-10'))).toHaveLength(3);
    expect(diaComparado('m.membership_expiration_date', '<', '2024-03-01')).toEqual({
      clause: 'substr(m.membership_expiration_date, 1, 10) < ?',
      params: ['2024-03-01'],
    });
    expect(expresionDeDia('at', 'DESC')).toBe('substr(at, 1, 10) DESC');
  });

  test('an invalid day or sort order throws; the order is checked first', () => {
    // Both arguments are wrong here, so the message shows which is checked first. The casts let
    // values through that the types forbid.
    expect(() => diaComparado('at', '=' as '<', '2024-3-1')).toThrow(new RangeError('diaComparado(at): orden "="'));
    expect(() => diaComparado('at', '<', '2024-03-01T00:00')).toThrow(
      new RangeError('diaComparado(at <): se esperaba un día YYYY-MM-DD y llegó "2024-03-01T00:00"'),
    );
    expect(() => diaEntre('at', '2024-03-01', null as unknown as string)).toThrow(
      new RangeError('diaEntre(at) hasta: se esperaba un día YYYY-MM-DD y llegó null'),
    );
  });
});
