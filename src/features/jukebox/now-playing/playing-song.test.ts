/*
 * Checks the rules for which song counts as playing, in two ways. The tables call the pure
 * functions with hand-built statuses and explicit times, so a limit can be tested to the
 * millisecond without fake timers. The last tests drive the shared store through its setters and
 * look at what is left of a mark or an answer after the next status or match. They depend on the
 * order of their calls, since each status is judged against what the store held before it.
 */
import { beforeEach, expect, test } from 'vitest';
import type { NowPlayingConfig, NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import type { NowPlayingMatch } from '../client/jukebox-records';
import { nowPlayingStore } from './now-playing-store';
import { compareQueueWithTrack, MATCH_WAIT_MS, playingRequestState, withManualTrack } from './playing-song';

const CONFIG: NowPlayingConfig = {
  enabled: true,
  hidden: false,
  sourceAppId: 'vlc',
  branchId: null,
  autoResolve: true,
};
const TRACK = { title: 'Luz', artist: 'Faro', durationSeconds: null, since: '2026-03-07T18:00:00.000Z' };
/**
 * By default the player is playing but tells no track, which is the state that isWaitingForTrack
 * accepts. Each case changes only the fields that it is about.
 */
const statusOf = (changes: Partial<NowPlayingStatus> = {}): NowPlayingStatus => ({
  config: CONFIG,
  reader: 'reading',
  track: null,
  sourceLabel: 'VLC',
  sourcePlaying: true,
  at: '2026-03-07T18:00:00.000Z',
  ...changes,
});
const PLAYING = statusOf({ track: TRACK });
/**
 * With no track, a readable player and a chosen source, sourcePlaying alone separates paused from
 * waiting.
 */
const PAUSED = statusOf({ sourcePlaying: false });
const MARKED = { songKey: 'k1', songId: 's1', title: 'Sol', artist: 'Mar', branchId: 'b1' };
const sure = (id: string): NowPlayingMatch => ({
  level: 'sure',
  song: { id, title: 'Luz', artist: 'Faro', where: 'round' },
});

// The number is how many milliseconds have passed since the mark. The limit is inclusive: at
// 14,999 an unanswered check goes on, at 15,000 it is settled. A match of any level settles it at
// once while a track is shown, hence the zeros.
test.each<[string, NowPlayingStatus, NowPlayingMatch | null, number, string]>([
  ['recognised as this song', PLAYING, sure('s1'), 0, 'coincide'],
  ['recognised as another', PLAYING, sure('s2'), 0, 'no-coincide'],
  ['not recognised', PLAYING, { level: 'none' }, 0, 'no-coincide'],
  ['shown, and the server has not answered yet', PLAYING, null, MATCH_WAIT_MS - 1, 'seguir'],
  ['shown, and the server never answered', PLAYING, null, MATCH_WAIT_MS, 'no-coincide'],
  ['not shown yet', statusOf(), null, MATCH_WAIT_MS - 1, 'seguir'],
  ['never shown', statusOf(), null, MATCH_WAIT_MS, 'a-mano'],
  ['paused meanwhile', PAUSED, null, MATCH_WAIT_MS, 'silencio'],
])('a marked song that is %s', (_case, status, match, waited, outcome) => {
  expect(compareQueueWithTrack({ ...MARKED, at: 1000 }, status, match, 1000 + waited).tipo).toBe(outcome);
});

// Here the last millisecond still counts: an age of 600,000 holds and 600,001 doesn't. An
// unreadable player is not taken for a paused one, because isSourcePaused requires the reader to
// be 'reading'.
test.each<[string, NowPlayingStatus, number, boolean]>([
  ['while the player tells nothing', statusOf(), 600_000, true],
  ['where the player cannot be read', statusOf({ reader: 'unavailable', sourcePlaying: false }), 0, true],
  ['after ten minutes', statusOf(), 600_001, false],
  ['while the player is paused', PAUSED, 0, false],
  ['while the player shows a song', PLAYING, 0, false],
])('a song marked by hand counts %s: %s', (_case, status, age, counts) => {
  // The player's own track is called 'Luz', so the title 'Sol' can only come from the mark.
  expect(withManualTrack(status, { ...MARKED, at: 0 }, age).track?.title === 'Sol').toBe(counts);
});

test('the countdown is in whole seconds, never below zero, and only for a sure song of the queue', () => {
  const at = (level: 'likely' | 'sure', autoResolveAt: string | null) =>
    playingRequestState({ level, queue: { songKey: 'k1', autoResolveAt } }, 0);
  // 10,200 ms are 10.2 seconds, rounded up to 11. An instant one minute before now gives -60,
  // which is raised to 0.
  expect(at('sure', '1970-01-01T00:00:10.200Z')).toEqual({ songKey: 'k1', segura: true, segundos: 11 });
  expect(at('sure', '1969-12-31T23:59:00Z')?.segundos).toBe(0);
  expect(at('sure', null)?.segundos).toBeNull();
  expect(at('likely', '1970-01-01T00:00:10Z')).toEqual({ songKey: 'k1', segura: false, segundos: null });
  // This match is sure but has no queue entry, so there is no request to count down for.
  expect(playingRequestState(sure('s1'), 0)).toBeNull();
});

const store = () => nowPlayingStore.getState();
beforeEach(() => store().olvidar());

test('what staff marked ends when the player says otherwise', () => {
  store().marcarAMano({ ...MARKED, at: 0 });
  store().setStatus(statusOf());
  expect(store().manual).not.toBeNull();
  store().setStatus(PAUSED);
  expect(store().manual).toBeNull();

  // The key equals trackKey(TRACK), so the dispute outlives a status with that same track. A new
  // title changes the key and ends it.
  store().disputar({ ...MARKED, clave: 'Luz\nFaro' });
  store().setStatus(PLAYING);
  expect(store().disputa).not.toBeNull();
  store().setStatus(statusOf({ track: { ...TRACK, title: 'Otra' } }));
  expect(store().disputa).toBeNull();

  store().esperar({ ...MARKED, at: 0 });
  store().setStatus(statusOf({ config: { ...CONFIG, enabled: false } }));
  expect(store().espera).toBeNull();
});

test('a match for a song that has ended is dropped', () => {
  const answer = { clave: 'Luz\nFaro', branchId: 'b1', title: 'Luz', artist: 'Faro' };
  store().setRespuesta({ ...answer, data: { match: { level: 'none' }, autoResolved: false } });
  // The spread keeps clave and changes only the title, so the match must be turned down by its
  // title.
  store().setMatch(sure('s2'), { ...answer, title: 'Otra' });
  expect(store().respuesta?.data.match.level).toBe('none');
  store().setMatch(sure('s2'), answer);
  expect(store().respuesta?.data.match.level).toBe('sure');
});
