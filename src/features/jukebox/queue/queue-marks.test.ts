/*
 * Checks the pure functions behind the marks on the queue, and those that pick a player and build
 * the text and link for its search. Marks go in as plain objects with a fixed clock, so nothing
 * here touches storage or React. The result of one toggle is handed to the next, because a toggle
 * returns a new record and leaves the one it got as it was.
 */
import { expect, test } from 'vitest';
import { detectPlayer, enFilaProgressText, playerSearchLink, playerSearchText } from './player-search';
import { EN_FILA_TTL_MS, enFilaSongKeys, pruneEnFilaMarks, toggleEnFila } from './queue-marks';

const entry = (songKey: string, since = 'first') => ({ songKey, since });
/**
 * With the clock at exactly one lifetime, a mark made at 0 has the greatest age allowed and stays,
 * while one made at -1 is a millisecond older and goes.
 */
const NOW = EN_FILA_TTL_MS;

test('a mark belongs to one stay of the song in the queue of one branch', () => {
  const marks = toggleEnFila({}, 'b1', entry('a'), NOW);
  expect(enFilaSongKeys(marks, 'b1', [entry('a'), entry('b')])).toEqual(new Set(['a']));
  expect(enFilaSongKeys(marks, 'b2', [entry('a')])).toEqual(new Set());
  expect(enFilaSongKeys(marks, 'b1', [entry('a', 'again')])).toEqual(new Set());
  // The key holds branch and song but not the stay, so this mark overwrites the one of `first`.
  // That is why switching it off below leaves nothing at all.
  const replaced = toggleEnFila(marks, 'b1', entry('a', 'again'), NOW);
  expect(enFilaSongKeys(replaced, 'b1', [entry('a', 'again')])).toEqual(new Set(['a']));
  expect(toggleEnFila(replaced, 'b1', entry('a', 'again'), NOW)).toEqual({});
});

test('old marks go, and those of songs that have left the whole queue', () => {
  const marks = {
    'b1\nlisted': { since: 'first', at: NOW },
    'b1\nasked again': { since: 'first', at: NOW },
    'b1\nnot listed': { since: 'first', at: NOW },
    'b2\nelsewhere': { since: 'first', at: 0 },
    'b2\ntoo old': { since: 'first', at: -1 },
  };
  const entries = [entry('listed'), entry('asked again', 'second')];
  const left = (dropMissing: boolean) => Object.keys(pruneEnFilaMarks(marks, 'b1', entries, NOW, dropMissing));
  expect(left(true)).toEqual(['b1\nlisted', 'b2\nelsewhere']);
  // `asked again` goes here too: it is listed with another `since`, so its mark belongs to an
  // earlier stay. Only the unlisted song is kept while the list may be incomplete.
  expect(left(false)).toEqual(['b1\nlisted', 'b1\nnot listed', 'b2\nelsewhere']);
  const kept = { 'b1\nlisted': marks['b1\nlisted'] };
  // The same object, not merely an equal one, lets React skip the state update and the write to
  // storage that follows a change.
  expect(pruneEnFilaMarks(kept, 'b1', entries, NOW)).toBe(kept);
});

test.each([
  ['SPOTIFY.exe', 'spotify'],
  ['Chrome._crx_cinhimbnkkaeohfgghhklpknlkffjgod', 'youtube_music'],
  ['msedge.music.youtube.com', 'youtube_music'],
  ['chrome.exe', null],
  [null, null],
])('the player of %s', (appId, player) => expect(detectPlayer(appId)).toBe(player));

test('a search carries what can be searched for, whole characters and no more than 200', () => {
  expect(playerSearchText({ title: ' Sol\u0000\u200e de\n mayo', artist: 'Mar\ud800 ' })).toBe('Sol de mayo Mar');
  expect(playerSearchText({ title: '\u200b', artist: ' ' })).toBe('');
  // Each of these characters takes two UTF-16 units, so the result has a `length` of 400: the
  // limit counts whole characters and splits no pair.
  expect(playerSearchText({ title: '🎵'.repeat(300), artist: '' })).toBe('🎵'.repeat(200));
  expect(playerSearchLink('spotify', 'Sol & Mar')).toBe('spotify:search:Sol%20%26%20Mar');
  expect(new URL(playerSearchLink('youtube_music', 'Sol & Mar')).searchParams.get('q')).toBe('Sol & Mar');
});

test.each([
  [3, 'En la fila de Spotify: 3 de 3. No falta ninguna.'],
  [2, 'En la fila de Spotify: 2 de 3. Falta 1.'],
  [1, 'En la fila de Spotify: 1 de 3. Faltan 2.'],
])('%s of 3 marked', (marked, text) => expect(enFilaProgressText('spotify', marked, 3)).toBe(text));
