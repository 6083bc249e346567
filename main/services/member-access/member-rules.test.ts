/*
 * Checks the rules of member access that need neither a terminal nor a database: validity windows,
 * the lock per member, the comparison of names, eviction, and the renewal of staff. Most tests are
 * tables of inputs with the expected answer, placed close to the limits where a rule changes its
 * mind. Rules that depend on the current day get it as an argument, so the results don't change
 * with the day of the run.
 */
import { expect, test } from 'vitest';
import { evictionTarget, isEvictable, retentionDays } from './eviction-rules';
import { createMemberLock } from './member-lock';
import { esElMismoNombre, esElNombreExacto, terminalNameOf } from './person-names';
import { isStaffCredentialDueForRenewal, isStaffValidityDueForRenewal, staffHorizon } from './staff-rules';
import { construirVentanaDeVigencia } from './validity-window';

// The start of the chain wins over the membership's own start, 1 March over 20 March in the first
// row; an empty or null chain falls back to it. In the last row just the day part counts:
// converting midnight UTC to a zone west of it would move 1 March to 28 February.
test.each([
  ['the chain of periods', '2026-03-20', '2026-03-01', '2026-03-31', '2026-03-01', '2026-03-31'],
  ['the start, without a chain', '2026-02-15', '', '2026-03-31', '2026-02-15', '2026-03-31'],
  ['days stored as midnight UTC', '2026-03-01T00:00:00.000Z', null, '2026-03-31 00:00:00Z', '2026-03-01', '2026-03-31'],
])('a window runs from %s', (_, start, coverage, expiration, firstDay, lastDay) => {
  const dates = {
    membershipStartDate: start,
    membershipCoverageStartDate: coverage,
    membershipExpirationDate: expiration,
  };
  expect(construirVentanaDeVigencia(dates)).toEqual({
    enable: true,
    beginTime: `${firstDay}T00:00:00`,
    endTime: `${lastDay}T23:59:59`,
  });
});

test('work on one member runs in order, also after a failure, and other members do not wait', async () => {
  const { withMemberLock, isMemberLocked } = createMemberLock();
  const ran: string[] = [];
  let fail!: (error: Error) => void;
  // Stays pending until fail is called, which keeps the lock on ana while beto's work is awaited.
  const first = withMemberLock('ana', () => new Promise((_, reject) => (fail = reject)));
  const second = withMemberLock('ana', async () => ran.push('ana'));
  await withMemberLock('beto', async () => ran.push('beto'));
  expect([ran, isMemberLocked('ana')]).toEqual([['beto'], true]);

  fail(new Error('off'));
  // The error reaches the caller of the first piece of work, and the second still runs after it.
  await expect(first).rejects.toThrow('off');
  await second;
  expect([ran, isMemberLocked('ana')]).toEqual([['beto', 'ana'], false]);
});

// Each row has the name on the terminal, then first and last name split by a bar. Counting
// different letters is not enough: Karla and Carla are the same person here, while Luis and Luisa,
// or Saul and Raúl, are not. One surname may be absent on either side, but two different second
// surnames, as in Perez Gomez and Pérez López, mean two people.
test.each([
  ['MARIA  JOSE NUNEZ DE LA O', 'María José|Núñez de la O', true],
  ['Maria Jose Nunez', 'María José|Núñez de la O', true],
  ['Maria Jose Nun', 'María José|Núñez de la O', true],
  ['Maria Jo', 'María José|Núñez de la O', false],
  ['Maria Jose Perez', 'María José|Núñez de la O', false],
  ['', 'María José|Núñez de la O', false],
  // Corrected since
  ['Ana Peres', 'Ana|Pérez', true],
  ['Anna Perez', 'Ana|Pérez', true],
  ['Hecotr Gomez', 'Héctor|Gómez', true],
  ['Karla Vargas', 'Carla|Vargas', true],
  ['Ana Perez Lopez', 'Ana|Pérez', true],
  ['Ana Perez', 'Ana|Pérez López', true],
  ['Ana Perez', 'Ana María|Pérez López', true],
  ['Ana Peres', 'Ana|Pérez López', true],
  ['Perez-Mora, Ana', 'Ana|Pérez Mora', false],
  // Relatives and strangers
  ['Luis Perez Lopez', 'Juan|Pérez López', false],
  ['Juan Perez Gomez', 'Juan|Pérez López', false],
  ['Mario Perez', 'María|Pérez', false],
  ['Luis Perez', 'Luisa|Pérez', false],
  ['Ana Luisa Perez', 'Ana María|Pérez', false],
  ['Ana Gomez', 'Ana|Pérez', false],
  ['Ana Hernandez', 'Ana|Fernández', false],
  ['Saul Perez', 'Raúl|Pérez', false],
  ['Ana', 'Ana|Pérez', false],
  ['Eva Ruiz', 'Ana|Ruiz', false],
  ['Socio 12 Nunez', 'Socio 13|Núñez', false],
])('"%s" on a terminal can be %s: %s', (held, names, isSame) => {
  const [name, lastName] = names.split('|');
  expect(esElMismoNombre(held, name, lastName)).toBe(isSame);
});

test('a name too long for a terminal is cut at a whole character, and is still known there', () => {
  const [name, lastName] = ['María de los Ángeles Guadalupe', 'Fernández de Córdoba y Villaseñor'];
  const held = terminalNameOf(name, lastName);
  expect(held).toBe('Maria de los Angeles Guadalupe Fernandez de Cordoba y Villasenor'.slice(0, 64));
  expect([esElNombreExacto(held, name, lastName), esElMismoNombre(held, name, lastName)]).toEqual([true, true]);
  expect(esElMismoNombre(held, 'Maria de los Angeles Guadalupe', 'Gutiérrez')).toBe(false);
  expect(terminalNameOf('A'.repeat(63), '')).toHaveLength(63);
  // The emoji takes two UTF-16 units, so 63 letters and the emoji make 65. It is dropped whole,
  // because half of it would be a broken character.
  expect(terminalNameOf(`${'A'.repeat(63)}💪`, 'Pérez')).toBe('A'.repeat(63));
  // The cut at 64 would fall just after the space, and the name must not end in one.
  expect(terminalNameOf('A'.repeat(63), 'Pérez')).toBe('A'.repeat(63));
});

// Places are freed without any need from nine tenths full: 1350 of 1500, or 180 of 200. Below that
// the target follows the need, 1 for 1, but 80 needed still give 50. An unknown capacity frees
// nobody, however many are taken.
test.each([
  [1500, 1349, 0, 0],
  [1500, 1350, 0, 50],
  [200, 180, 0, 10],
  [1500, 1300, 1, 1],
  [1500, 1300, 80, 50],
  [null, 5000, 0, 0],
])('of %s places with %s taken and %s needed, %s are freed', (maxPersons, currentPersons, needed, target) => {
  expect(evictionTarget({ maxPersons, currentPersons }, needed)).toBe(target);
});

// Zero and 3650 are both valid. The blank and null need care, since Number turns them into 0,
// which would be a retention of no days.
test('a retention that is no whole number of days up to ten years is 90 days', () => {
  expect(['30', 0, 3650, -1, 4000, 'abc', 7.5, ' ', null].map(retentionDays)).toEqual([
    30,
    0,
    3650,
    ...Array(6).fill(90),
  ]);
});

// The day of the cut-off itself is not before it, so 10 January stays. The date with slashes must
// be refused as unreadable: compared as text, "09/01/2026" would sort before the cut-off.
test.each([
  [{}, true],
  [{ membershipExpirationDate: '2026-01-10' }, false],
  [{ membershipExpirationDate: '09/01/2026' }, false],
  [{ membershipStatus: 'FROZEN' }, false],
  [{ esPersonal: 1 }, false],
  [{ id: 'queued' }, false],
] as const)('a member who expired before the cut-off, with %o, is evictable: %s', (facts, evictable) => {
  const member = {
    id: 'ana',
    esPersonal: 0,
    membershipStatus: 'EXPIRED',
    membershipCoverageStartDate: null,
    membershipExpirationDate: '2026-01-09',
    ...facts,
  } as const;
  expect(isEvictable(member, { corte: '2026-01-10', hoy: '2026-04-10', intocables: new Set(['queued']) })).toBe(
    evictable,
  );
});

test('a staff window reaches a year ahead and is renewed in its last 90 days', () => {
  expect(['2026-01-31', '2028-02-29'].map(staffHorizon)).toEqual(['2027-01-31', '2029-02-28']);
  // Months count from 0, so this is 15 June 2026 at 18:00 UTC.
  const now = Date.UTC(2026, 5, 15, 18);
  const ends = ['2026-09-11T23:59:59', '2026-09-14T23:59:59', 'pronto', undefined];
  // Ninety days from then is 13 September: an end on the 11th is due and one on the 14th is not.
  // An unreadable or absent end counts as due.
  expect(ends.map((end) => isStaffValidityDueForRenewal(end, now))).toEqual([true, false, true, true]);
  const syncs = ['2025-08-15 10:00:00.27Z', '2026-04-15T10:00:00Z', null];
  // The syncs are 304 and 61 days old; just the older one is due, as is a credential that was
  // never synced.
  expect(syncs.map((at) => isStaffCredentialDueForRenewal(at, now))).toEqual([true, false, true]);
});
