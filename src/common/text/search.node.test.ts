/*
 * Checks that the GLOB patterns built for SQLite find the same names as the search in memory. The
 * tests share one replica, so each lookup first empties the table it fills. The last test needs no
 * table: it matches single letters against their own patterns.
 */
import { expect, test } from 'vitest';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { globExactly, matchesSearch, searchKey, sqlContainsWords } from './search';

const { db, put } = createMemoryReplica();

/** Whether SQL finds a person of this name; memory must agree. */
function finds(name: string, search: string): boolean {
  // The replica outlives the call, and a name from an earlier search could still match.
  db.exec('DELETE FROM "USERS"');
  put('USERS', { id: 'person', name });
  const { clause, params } = sqlContainsWords(search, ['u.name']);
  const found = db.prepare(`SELECT 1 FROM "USERS" u WHERE ${clause}`).get(...params) !== undefined;
  expect(matchesSearch(name, search)).toBe(found);
  return found;
}

test.each([
  ['Zoë Müller', ['Zoë', 'zoe', 'ZOË', 'muller zoe', 'Zoe\u0308'], ['zo ä']],
  ['François Bôto', ['françois', 'FRANCOIS', 'boto'], ['fransois']],
  ['Søren Łukasz Đorđe', ['søren', 'SOREN', 'łukasz', 'lukasz', 'dorde'], ['saren']],
  ['Nguyễn Thị Dương', ['nguyen thi duong', 'NGUYỄN'], []],
  ['Strauß Ægir', ['strauß', 'ægir', 'ÆGIR'], ['ragir']],
  ['Юрий 김민준 Ǎi', ['юрий', 'ЮРИЙ', '김민준', 'ǎi'], ['юрид']],
  ['Sinéad O’Brien-Nuñez', ["o'brien", 'O´BRIEN', 'brien-nunez'], ['obrien']],
  ['Ana [VIP] *a-c* ^x? ]', ['[vip]', '*', '?', '^x', ']', 'a-c', '*a'], ['a*v', '[a-z]', 'b-c', '[^x]']],
])('%s is found by %j, not by %j', (name, searches, others) => {
  // Filtering keeps the searches that went wrong, so a failure shows them by name.
  expect(searches.filter((search) => !finds(name, search))).toEqual([]);
  expect(others.filter((search) => finds(name, search))).toEqual([]);
});

test('each accented letter of European and Vietnamese names is found as it is and without its accent', () => {
  const blocks = [
    [0xc0, 0x17f],
    [0x218, 0x21b],
    [0x1ea0, 0x1ef9],
  ] as const;
  // Keeps what reduces to one plain letter: "é" gives "e", while "æ" and "ß" stay as they are and
  // drop out.
  const letters = blocks
    .flatMap(([first, last]) => Array.from({ length: last - first + 1 }, (_, at) => String.fromCodePoint(first + at)))
    .filter((letter) => /^[a-z]$/.test(searchKey(letter)));
  const matches = db.prepare('SELECT ? GLOB ?').pluck();
  const missed = (typed: (letter: string) => string) =>
    letters.filter((letter) => matches.get(letter, globExactly(typed(letter))) !== 1).join('');
  // With an empty list the check below would pass without testing a letter.
  expect(letters.length).toBeGreaterThan(250);
  // The NFD form is a letter plus a separate mark; `globExactly` joins them again, or the pattern
  // would ask for two characters.
  expect([missed((letter) => letter), missed(searchKey), missed((letter) => letter.normalize('NFD'))]).toEqual([
    '',
    '',
    '',
  ]);
});
