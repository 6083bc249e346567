/*
 * Pins down how songs are compared, linked and ranked, and which review decisions are refused.
 * Text normalisation comes first because the match key is built from it, and duplicates are then
 * found through that key or the normalised link. Ranking is tested together with the count of
 * winners, which expects a list that is already ranked.
 */
import { expect, test } from 'vitest';
import { type JukeboxReviewDecision, validateReviewDecision } from './review-rules';
import {
  findDuplicateSong,
  normalizeSongLink,
  normalizeSongText,
  rankRoundSongs,
  songMatchKey,
  wouldWinCount,
} from './song-identity';

// The third row has an em dash and the fourth an invisible zero-width space, which is removed
// before the trim. Compatibility decomposition turns "½" into three characters with a fraction
// slash, and that slash is not folded into "/".
test.each([
  ['Canción — Remix', 'cancion - remix'],
  ['A--B', 'a-b'],
  ['A—B', 'a-b'],
  ['Don’t  Stop\u200B ', "don't stop"],
  ['«Última»\tvez', '"ultima" vez'],
  ['Ｆｕｌｌ ½', 'full 1⁄2'],
])('%j is compared as %j', (written, compared) => {
  expect(normalizeSongText(written)).toBe(compared);
});

// Joined by a space, both songs would read "sol mar azul". The key's tab keeps them apart, since
// normalised text holds no tab of its own.
test('title and artist can not run into each other', () => {
  expect(songMatchKey({ title: 'Sol ', artist: 'Mar Azul' })).not.toBe(
    songMatchKey({ title: 'Sol Mar', artist: 'Azul' }),
  );
});

// The parser drops ":443" and an empty user name, so those rows pass only because the written text
// is checked as well. A backslash ends the host just as a slash does, which makes example.com the
// host in that row.
test.each([
  ['https://OPEN.spotify.com/track/1?si=x', 'https://open.spotify.com/track/1?si=x'],
  ['https://youtu.be', 'https://youtu.be/'],
  ['http://open.spotify.com/track/1', null],
  ['https://open.spotify.com:443/track/1', null],
  ['https://open.spotify.com:8443/track/1', null],
  ['https://ana@open.spotify.com/track/1', null],
  ['https://@open.spotify.com/track/1', null],
  ['https://open.spotify.com.example/track/1', null],
  ['https://example.com/open.spotify.com', null],
  ['https://example.com\\@open.spotify.com/', null],
  ['javascript:alert(1)//open.spotify.com', null],
  ['open.spotify.com/track/1', null],
  ['', null],
])('the link %j opens as %j', (address, opened) => {
  expect(normalizeSongLink(address)).toBe(opened);
});

// "b" and "c" share title and artist, so the first is found unless it is the song being asked
// about. Mobile and desktop addresses stay different links, and an http link normalises to null,
// which matches nothing, not even the same text.
test('a song is found again by its title and artist or by its link, and never as itself', () => {
  const song = (id: string, title: string, url?: string) => ({
    id,
    title,
    artist: 'Beyoncé',
    link: url ? { url, provider: 'youtube' } : null,
  });
  const desktop = 'https://www.youtube.com/watch?v=1';
  const mobile = 'https://m.youtube.com/watch?v=1';
  const round = [song('a', 'Alba', desktop), song('b', 'BRISA', 'http://youtu.be/2'), song('c', 'Brisa')];
  const found = (one: ReturnType<typeof song>) => findDuplicateSong(one, round)?.id;
  expect(found(song('x', 'brisa '))).toBe('b');
  expect(found(song('b', 'Brisa'))).toBe('c');
  expect(found(song('x', 'Otro nombre', desktop))).toBe('a');
  expect(found(song('x', 'Otro nombre', mobile))).toBeUndefined();
  expect(found(song('x', 'Otro nombre', 'http://youtu.be/2'))).toBeUndefined();
});

// "Z" and ".000000+00" write the same instant, so "a" and "b" tie on votes and approval and only
// the id decides. Null votes rank as zero and end the winners at four; six voted songs are cut to
// the top five.
test('a round is ranked by votes, then by approval, then by id, and only voted songs win', () => {
  const song = (id: string, votes: number | null, minute: number, zone = 'Z') => ({
    id,
    votes,
    statusChangedAt: `2025-10-07 10:${String(minute).padStart(2, '0')}:00${zone}`,
  });
  const ranked = rankRoundSongs([
    song('late', 4, 30),
    song('none', null, 1),
    song('b', 2, 5),
    song('a', 2, 5, '.000000+00'),
    song('early', 4, 20),
  ]);
  expect(ranked.map(({ id }) => id)).toEqual(['early', 'late', 'a', 'b', 'none']);
  expect(wouldWinCount(ranked)).toBe(4);
  expect(wouldWinCount([3, 2, 2, 1, 1, 1].map((votes) => ({ votes })))).toBe(5);
  expect(wouldWinCount([{ votes: 0 }, { votes: 0 }])).toBe(0);
  expect(wouldWinCount([])).toBe(0);
});

const NOTE_MISSING = 'Con «Otro», escribe el motivo en la nota.';
const TOO_LONG = 'La nota no puede pasar de 280 caracteres.';

// The padded note has 282 characters but 280 after trimming, so it passes, while 281 letters do
// not.
test.each<[JukeboxReviewDecision, Omit<Parameters<typeof validateReviewDecision>[0], 'decision'>, string | null]>([
  ['approve', {}, null],
  ['reject', {}, 'Elige un motivo.'],
  ['reject', { reason: 'not_found' }, null],
  ['remove', { reason: 'other', note: '  ' }, NOTE_MISSING],
  ['remove', { reason: 'other', note: ` ${'n'.repeat(280)} ` }, null],
  ['reject', { reason: 'not_found', note: 'n'.repeat(281) }, TOO_LONG],
  ['merge', {}, 'Elige con qué canción unirla.'],
  ['merge', { mergeIntoId: 'r1' }, null],
])('to %s with %o: %s', (decision, details, problem) => {
  expect(validateReviewDecision({ decision, ...details })).toBe(problem);
});
