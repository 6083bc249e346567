/*
 * Puts each pair of a stored and a written value through both comparisons: the one in JavaScript,
 * and the update's SQL, run on a real SQLite database in memory. One expected answer serves both,
 * so a pair on which they disagree fails.
 */
import Database from 'better-sqlite3';
import { afterAll, expect, test } from 'vitest';
import { bareTable, text } from '@main/powersync/tables/define-table';
import { isSameStoredValue } from './stored-values';
import { buildUpdate } from './write-builders';

const db = new Database(':memory:');
db.exec('CREATE TABLE things (id TEXT PRIMARY KEY, the_value TEXT, updated_at TEXT, is_synced INTEGER)');
afterAll(() => db.close());

// "ayer" and "hoy" are no dates: JavaScript compares the plain texts, while julianday gives null
// for both, and null = null isn't true in SQL, so the new text is written.
test.each([
  ['instant', '2026-03-09 02:16:50.27', '2026-03-09T02:16:50.270Z', true],
  ['instant', '2026-03-09 02:16:50.27Z', '2026-03-09T02:16:50.271Z', false],
  ['instant', '2026-03-09 02:16:50.27Z', null, false],
  ['instant', null, '2026-03-09T02:16:50.270Z', false],
  ['instant', 'ayer', 'hoy', false],
  ['day or instant', '2026-03-31 00:00:00Z', '2026-03-31', true],
  ['time of day', '09:30:00', '09:30', true],
  ['time of day', '09:30:00.000000', '09:30', true],
  ['time of day', '09:30:00.000000', '09:30:00', true],
  ['time of day', '09:30:15', '09:30', false],
  ['json', '{"b": [1, {"x": 1, "yy": null}], "aa": "é"}', '{"aa":"é","b":[1,{"yy":null,"x":1}]}', true],
  ['json', '[1, 2]', '[2,1]', false],
  ['json', '{"a": 1}', '{"a":"1"}', false],
  ['json', '{"a": 1}', '{"a":1,"b":null}', false],
  ['json', '[]', '{}', false],
  ['json', 'asma', 'diabetes', false],
  ['json', null, '[]', false],
] as const)('%s: stored %s, written %s, the same: %s', (format, stored, written, isSame) => {
  expect(isSameStoredValue(format, stored, written)).toBe(isSame);

  // The cases share one row; replacing it leaves nothing of the case before.
  db.prepare(`INSERT OR REPLACE INTO things (id, the_value) VALUES ('one', ?)`).run(stored);
  const columns = { the_value: { ...text({ clearable: true }), format } };
  const things = bareTable({ name: 'things', writtenBy: 'desk', columns });
  const { sql, params } = buildUpdate(things, 'one', { theValue: written });
  db.prepare(sql).run(params);
  // The exact text tells which value won: "09:30:00" against "09:30" must keep its seconds.
  expect(db.prepare('SELECT the_value FROM things').pluck().get()).toBe(isSame ? stored : written);
});
