import { expect, test } from 'vitest';
import { parseReaderLine, type MediaSession } from './media-session';
import {
  decidirCancionPublicada,
  keepMissingSource,
  truncateTrackText,
  type NowPlayingCandidate,
} from './publish-filter';
import { etiquetaDeFuente } from './source-label';

const session = (title: string, changes: Partial<MediaSession> = {}): MediaSession => ({
  appId: 'Spotify.exe',
  status: 'playing',
  title,
  artist: 'Banda',
  album: '',
  durationSeconds: 200,
  ...changes,
});
const settings = { enabled: true, sourceAppId: 'Spotify.exe' };

/** Runs readings at the given seconds and tells which title stood published after each. */
function published(readings: [second: number, playing: MediaSession | null][]): (string | null)[] {
  let candidate: NowPlayingCandidate | null = null;
  return readings.map(([second, playing]) => {
    const decision = decidirCancionPublicada(candidate, playing ? [playing] : [], settings, second * 1000);
    candidate = decision.candidate;
    return decision.track?.title ?? null;
  });
}

const [x, y, z] = [session('X'), session('Y'), session('Z')];
const advert = session('Oferta', { durationSeconds: 30 });
test.each<[string, [number, MediaSession | null][], (string | null)[]]>([
  [
    'a song shows after ten seconds',
    [
      [0, x],
      [5, x],
      [10, x],
    ],
    [null, null, 'X'],
  ],
  [
    'the song before stays until the next one qualifies',
    [
      [0, x],
      [10, x],
      [15, y],
      [20, y],
      [25, y],
    ],
    [null, 'X', 'X', 'X', 'Y'],
  ],
  [
    'but not longer than twenty seconds from the first change',
    [
      [0, x],
      [10, x],
      [15, y],
      [24, z],
      [30, y],
      [34, z],
      [35, x],
    ],
    [null, 'X', 'X', 'X', 'X', 'X', null],
  ],
  [
    'a pause silences at once and the wait starts anew',
    [
      [0, x],
      [10, x],
      [15, null],
      [20, x],
      [30, x],
    ],
    [null, 'X', null, null, 'X'],
  ],
  [
    'an advertisement silences at once and stays one when its length is no longer known',
    [
      [0, x],
      [10, x],
      [15, advert],
      [30, { ...advert, durationSeconds: null }],
      [35, x],
      [45, x],
    ],
    [null, 'X', null, null, null, 'X'],
  ],
  [
    '119 seconds are an advertisement, 120 are a song',
    [
      [0, session('A', { durationSeconds: 119 })],
      [60, session('A')],
    ],
    [null, null],
  ],
  [
    '120 seconds are a song',
    [
      [0, session('A', { durationSeconds: 120 })],
      [10, session('A')],
    ],
    [null, 'A'],
  ],
  [
    'Spotify itself sings advertisements',
    [
      [0, session('A', { artist: ' SPOTIFY ' })],
      [60, session('A', { artist: ' SPOTIFY ' })],
    ],
    [null, null],
  ],
  [
    'other players are nobody’s business',
    [
      [0, session('A', { appId: 'vlc' })],
      [60, session('A', { appId: 'vlc' })],
    ],
    [null, null],
  ],
])('%s', (_case, readings, titles) => expect(published(readings)).toEqual(titles));

test('a chosen player may be missing from two readings, not from three', () => {
  const other = session('B', { appId: 'vlc' });
  let held = { sesiones: [x] as readonly MediaSession[], faltas: 0 };
  const titles = [1, 2, 3, 4].map(() => {
    held = keepMissingSource(held.sesiones, [other], 'Spotify.exe', held.faltas);
    return held.sesiones.map(({ title }) => title).join('');
  });
  expect(titles).toEqual(['BX', 'BX', 'B', 'B']);
});

test('a long title is cut, never through a character', () => {
  expect(truncateTrackText(`  ${'a'.repeat(299)}😀!`)).toBe('a'.repeat(299));
  expect(truncateTrackText(' corto ')).toBe('corto');
});

test.each([
  ['Chrome._crx_cinhimbnkkaeohfgghhklpknlkffjgod', 'YouTube Music · app instalada'],
  ['MSEdge.music.youtube.com', 'YouTube Music · ventana propia'],
  ['MSEdge._crx_abcdef', 'Edge · app instalada'],
  ['msedge.exe', 'Edge · pestañas'],
  ['chrome', 'Chrome · pestañas'],
  ['chrome.profile1', 'Chrome · ventana propia'],
  ['308046B0AF4A39CB', 'Firefox · pestañas'],
  ['Microsoft.ZuneMusic_8wekyb3d8bbwe!Microsoft.ZuneMusic', 'Reproductor multimedia de Windows'],
  [' Tidal.exe ', 'Tidal.exe'],
])('%s is called %s', (appId, label) => expect(etiquetaDeFuente(appId)).toBe(label));

test('reads the lines of the script and passes over everything else', () => {
  const one = { app: ' Spotify.exe ', status: 'Playing', title: ' X ', duration: 215.4 };
  const read = { appId: 'Spotify.exe', status: 'playing', title: 'X', artist: '', album: '', durationSeconds: 215 };
  const line = (sessions: unknown) => JSON.stringify({ sessions });
  expect(parseReaderLine(`\ufeff${line(one)}\r`)).toEqual({ kind: 'sessions', sessions: [read] });
  expect(parseReaderLine(line([{ ...one, status: 'Changing', duration: -3 }, { ...one, app: ' ' }, 7]))).toEqual({
    kind: 'sessions',
    sessions: [{ ...read, status: 'other', durationSeconds: null }],
  });
  expect(parseReaderLine('{"fatal":"no"}')).toEqual({ kind: 'fatal', message: 'no' });
  for (const noise of ['WARNING: x', '[1]', '{"other":1}', '{"sessions":', ''])
    expect(parseReaderLine(noise)).toBeNull();
});
