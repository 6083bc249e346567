/*
 * Checks the shared jukebox texts and the look of a song's square by calling the functions
 * directly, without rendering anything. Instants, the zone and the current time are passed in, so
 * the results don't depend on the clock or zone of the computer that runs them. Texts that hold a
 * time go through `plain` before they are compared, because the blanks in them may differ.
 */
import { expect, test } from 'vitest';
import {
  atTimeText,
  dateTimeText,
  dayMonthText,
  officialListCopyText,
  queuedAfterApprovalText,
  queueRequestNote,
  recentlyPlayedText,
  relativeTimeText,
  removedFromListText,
  songCreditText,
  votingClosesText,
} from './jukebox-texts';
import { songAvatar } from './song-identity';

// The initial is the first letter or digit, so `«` is skipped, and a title with neither gets the
// note. "ß" becomes "SS" in capitals, of which the first character stays.
test.each([
  ['Ánimo', 'Á'],
  ['  «brisa»', 'B'],
  ['ßeta', 'S'],
  ['99 noches', '9'],
  ['🎵🎶', '♪'],
  ['   ', '♪'],
])('%j is drawn with the initial %s', (title, initial) => {
  expect(songAvatar(title).initial).toBe(initial);
});

test('a title has one colour everywhere, also with blanks around it', () => {
  // FNV-1a of "a" is 0xe40c292c, and of nothing its starting value.
  expect(songAvatar('a')).toMatchObject({ palette: 0xe40c292c % 7 });
  // A blank title is trimmed to nothing, so the hash loop doesn't run and the starting value picks
  // the colour: the remainder is 2, against 5 for "a".
  expect(songAvatar(' ')).toMatchObject({ palette: 2166136261 % 7 });
  expect(songAvatar(' Alba ')).toEqual(songAvatar('Alba'));
});

const ZONE = 'America/Mexico_City';
/** Browsers write a narrow blank before "p.m.". */
const plain = (text: string) => text.replace(/\s/g, ' ');

test("times are on the gym's clock, take their article, and end in one full stop", () => {
  // Two in the morning UTC on the 13th is eight in the evening on the 12th in this zone, so the
  // day has to be converted along with the hour.
  expect(plain(votingClosesText('2025-10-13 02:00:00Z', ZONE))).toBe('Se vota hasta el 12 oct a las 8:00 p.m.');
  expect(plain(atTimeText('2025-10-12T19:05:00Z', ZONE))).toBe('la 1:05 p.m.');
  // "11:05" also begins with a 1, but not with "1:", so it keeps the plural article.
  expect(plain(atTimeText('2025-10-12T17:05:00Z', ZONE))).toBe('las 11:05 a.m.');
  expect(plain(dateTimeText('2025-10-13T02:05:00.000Z', ZONE))).toBe('12 oct 2025, 8:05 p.m.');
  // What is no instant gives an empty text, not a sentence with a hole in it.
  expect([dayMonthText, dateTimeText, atTimeText, votingClosesText].map((write) => write('?', ZONE))).toEqual([
    '',
    '',
    '',
    '',
  ]);
  const played = {
    song: { id: 's', title: 'Alba', artist: 'Mar', link: null },
    playedAt: '2025-10-12T18:00:00Z',
    availableAt: '2025-10-12T19:30:00Z',
  };
  expect(plain(recentlyPlayedText(played, ZONE))).toBe(
    'Sonó hace poco: Alba, 12:00 p.m. Se puede volver a pedir desde la 1:30 p.m.',
  );
});

// An instant in the future counts as now, and every unit is rounded down: 23.9 hours are 1434
// minutes, which read as 23 h.
test.each([
  [-60, 'hace un momento'],
  [59, 'hace un momento'],
  [90, 'hace 1 min'],
  [3600 * 23.9, 'hace 23 h'],
  [3600 * 25, 'hace 1 día'],
  [3600 * 49, 'hace 2 días'],
])('%d seconds ago: %s', (seconds, text) => {
  const now = Date.parse('2025-10-12T12:00:00Z');
  expect(relativeTimeText(new Date(now - seconds * 1000).toISOString(), now)).toBe(text);
});

test('the texts follow what is known and how many songs they name', () => {
  expect(songCreditText({ kind: 'member', name: '  ' })).toBeUndefined();
  expect(removedFromListText([{ title: 'A' }], false)).toBe(
    '«A» ya no puede ir en la lista oficial: la quitamos de tus cambios.',
  );
  expect(removedFromListText([{ title: 'A' }, { title: 'B' }, { title: 'C' }], true)).toBe(
    '«A», «B» y «C» ya no pueden ir en la lista oficial: las quitamos de tus cambios. Revisa el orden y vuelve a guardar.',
  );
  expect(queueRequestNote(1, null)).toBe('La pidieron en la Cola (1 la pide). Falta avisarle a quien la pidió.');
  // Zero seconds left is not the same as null: the members are being told right now, and no person
  // has to do it.
  expect(queueRequestNote(2, 0)).toBe('La pidieron en la Cola (2 la piden). Avisándole a quien la pidió…');
  expect(officialListCopyText([{ song: { title: 'Alba', artist: 'Mar' } }], ' De 6 a 9 ')).toBe(
    'Lista oficial de la Rockola\nDe 6 a 9\n1. Alba — Mar',
  );
});

// Null counts as the queue on the page. Another branch is named as such just when both sides are
// known; otherwise the text says where without comparing.
test.each([
  [null, 'centro', 'Ya está en la Cola'],
  ['centro', 'centro', 'Ya está en la Cola'],
  ['norte', 'centro', 'Entró a la Cola de otra sucursal'],
  ['norte', null, 'Entró a la Cola de la sucursal'],
  [undefined, 'centro', 'Entró a la Cola de la sucursal'],
])('queued in %s while the page shows %s', (branchId, shown, text) => {
  expect(queuedAfterApprovalText(branchId, shown)).toMatch(text);
});
