/*
 * Checks the service together with its real settings store in a temporary folder, while a fake
 * reader reports players when a test tells it to. The helper gathers the readers created, the
 * statuses pushed and the beats, so a test can show what reached the windows and how many readers
 * it took. The last tests use the store alone and look at what lands in the file. The clock for
 * publishing songs is moved by hand, but waits run on real timers.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { NowPlayingReaderState, NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import type { MediaSession } from './media-session';
import { createNowPlayingConfigStore, DEFAULT_NOW_PLAYING_CONFIG } from './now-playing-config-store';
import type { NowPlayingReaderOptions } from './now-playing-reader';
import { NowPlayingService } from './now-playing-service';

let userDataPath: string;
const file = (name = 'now-playing.json') => path.join(userDataPath, name);

beforeEach(() => {
  userDataPath = temporaryFolder();
  // The console is silenced, so that messages logged on purpose-made failures don't clutter the
  // output.
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});

const session = (title: string, changes: Partial<MediaSession> = {}): MediaSession => ({
  appId: 'Spotify.exe',
  status: 'playing',
  title,
  artist: '',
  album: '',
  durationSeconds: null,
  ...changes,
});

type ReaderEvents = Pick<NowPlayingReaderOptions, 'onSessions' | 'onState'>;

/** A reader that reads when the test says so, and whose script takes a moment to end. */
class FakeReader {
  state: NowPlayingReaderState = 'off';
  private readonly options: ReaderEvents;
  constructor(options: ReaderEvents) {
    this.options = options;
  }
  private become(state: NowPlayingReaderState) {
    this.state = state;
    this.options.onState(state);
  }
  start = () => this.become('starting');
  stop = async () => {
    // The short delay leaves a gap in which other calls can arrive while the reader is still
    // stopping.
    await new Promise((resolve) => setTimeout(resolve, 5));
    this.become('off');
  };
  read(...sessions: MediaSession[]) {
    // Tells the state before the sessions, in the same order as the real reader; the pushes
    // expected below depend on it.
    if (this.state !== 'reading') this.become('reading');
    this.options.onSessions(sessions, false);
  }
}

function createService({ puedeLeer = true } = {}) {
  const readers: FakeReader[] = [];
  const pushed: NowPlayingStatus[] = [];
  // Time for the publishing filter, which stands still until a test adds to it. Waiting for a
  // first reading does not use it and is cut to 300 ms of real time.
  const clock = { now: Date.parse('2026-03-07T18:00:00Z') };
  const latir = vi.fn<() => void>();
  const service = new NowPlayingService({
    store: createNowPlayingConfigStore({ userDataPath }),
    crearLector: (options) => {
      readers.push(new FakeReader(options));
      return readers.at(-1)!;
    },
    difundir: (status) => pushed.push(status),
    latir,
    ahora: () => clock.now,
    puedeLeer: () => puedeLeer,
    primeraLecturaMs: 300,
  });
  return { service, readers, pushed, clock, latir };
}

test('a song reaches the windows once, every reading beats, and switching off ends both', async () => {
  const { service, readers, pushed, clock, latir } = createService();
  await service.start();
  // The default settings are switched off, so starting the service creates no reader.
  expect(readers).toEqual([]);
  // The spaces around the id are trimmed by the store, which lets it match the player's appId in
  // the readings.
  const status = await service.updateConfig({ enabled: true, sourceAppId: ' Spotify.exe ' });
  expect(status).toMatchObject({ reader: 'starting', sourceLabel: 'Spotify', track: null });
  // Drops the statuses pushed while switching on, so only those caused by readings are compared.
  pushed.length = 0;
  for (let reading = 0; reading < 4; reading++) {
    readers[0]!.read(session('X'));
    clock.now += 5000;
  }
  // The first push comes from the change to 'reading', before the sessions are taken, and the
  // second from the source that now plays. The third follows once the filter publishes the song.
  // The other readings change nothing in the status, yet they still beat.
  expect(pushed.map(({ reader, track, sourcePlaying }) => [reader, track?.title, sourcePlaying])).toEqual([
    ['reading', undefined, false],
    ['reading', undefined, true],
    ['reading', 'X', true],
  ]);
  expect(latir).toHaveBeenCalledTimes(4);
  // The answer already says 'off' because updateConfig waits for the reader to stop.
  expect(await service.updateConfig({ enabled: false })).toMatchObject({ reader: 'off', track: null });
  expect(pushed.at(-1)).toMatchObject({ reader: 'off', track: null });
});

test('off and on again in one breath ends on', async () => {
  const { service, readers } = createService();
  await service.start();
  await service.updateConfig({ enabled: true, sourceAppId: 'vlc' });
  await Promise.all([service.updateConfig({ enabled: false }), service.updateConfig({ enabled: true })]);
  // One entry, because the service keeps its reader and starts the same one again.
  expect(readers.map(({ state }) => state)).toEqual(['starting']);
  await service.stop();
  expect(readers[0]!.state).toBe('off');
});

test('the list of players is read once for all who ask, and kept apart from the published song', async () => {
  const { service, readers, pushed } = createService();
  await service.start();
  pushed.length = 0;
  // Both calls get as far as the shared reading before either waits, so the reader exists on the
  // next line and there is only one.
  const asked = Promise.all([service.listSources(), service.listSources()]);
  // Spotify appears twice, paused and then playing. The playing entry replaces the paused one and
  // is sorted ahead of VLC, although VLC was read first.
  readers[0]!.read(session('A', { appId: 'vlc', status: 'paused' }), session('B', { status: 'paused' }), session('C'));
  const [first, second] = await asked;
  expect(first).toEqual([
    { appId: 'Spotify.exe', label: 'Spotify', playing: true, title: 'C', artist: '' },
    { appId: 'vlc', label: 'VLC', playing: false, title: 'A', artist: '' },
  ]);
  expect(second).toEqual(first);
  // The reader made for the list is off again before the answer arrives, and its players were not
  // pushed to the windows.
  expect([readers.length, readers[0]!.state, pushed]).toEqual([1, 'off', []]);

  await service.updateConfig({ enabled: true });
  // The service's own reader is still starting here, so the call waits for its first reading and
  // launches no other.
  const waiting = service.listSources();
  readers[1]!.read(session('D'));
  expect(await waiting).toMatchObject([{ title: 'D' }]);
});

test('a silent reader is waited for, but not for ever, and not while the program closes', async () => {
  const { service, readers } = createService();
  await service.start();
  // Nothing is read, so the 300 ms run out and the answer is an empty list.
  expect(await service.listSources()).toEqual([]);
  const abandoned = service.listSources();
  // Stopping releases the wait and also waits for the one-off reader to end, so both readers are
  // off by the next line.
  await service.stop();
  expect(readers.map(({ state }) => state)).toEqual(['off', 'off']);
  expect(await abandoned).toEqual([]);
});

test('where no reader may run, settings are kept and no player is read', async () => {
  const { service, readers } = createService({ puedeLeer: false });
  // Empty because the service has not started; the same question further down is asked after the
  // start and is empty because reading is not allowed.
  expect(await service.listSources()).toEqual([]);
  await service.start();
  expect(await service.updateConfig({ enabled: true })).toMatchObject({ config: { enabled: true }, reader: 'off' });
  expect([await service.listSources(), readers]).toEqual([[], []]);
});

test('the settings file appears with the first change and takes only what fits', async () => {
  const store = createNowPlayingConfigStore({ userDataPath });
  expect(await store.get()).toEqual(DEFAULT_NOW_PLAYING_CONFIG);
  // Asking for the settings must not create the file.
  expect(readdirSync(userDataPath)).toEqual([]);
  // Only two of these fit: 'yes' is no boolean, 7 is neither a string nor null, and the patch can
  // set neither the version nor an unknown name. The id of 600 characters is cut to 512.
  await store.update({ enabled: 'yes', hidden: true, sourceAppId: 'x'.repeat(600), branchId: 7, version: 2, other: 1 });
  expect(JSON.parse(readFileSync(file(), 'utf8'))).toEqual({
    version: 1,
    ...DEFAULT_NOW_PLAYING_CONFIG,
    hidden: true,
    sourceAppId: 'x'.repeat(512),
  });
  // The blank id turns into null, while `hidden` keeps its value from the update before.
  expect(await store.update({ sourceAppId: '  ' })).toMatchObject({ hidden: true, sourceAppId: null });
});

test.each([
  ['another version', { version: 2 }],
  ['a switch that is none', { enabled: 'true' }],
])('a file with %s gives way to its backup, else to the defaults', async (_case, damage) => {
  // The branch id tells the backup apart from the defaults, where it is null.
  const good = { version: 1, ...DEFAULT_NOW_PLAYING_CONFIG, branchId: 'b1' };
  writeFileSync(file(), JSON.stringify({ ...good, ...damage }));
  expect(await createNowPlayingConfigStore({ userDataPath }).get()).toEqual(DEFAULT_NOW_PLAYING_CONFIG);
  // Written anew, so the second half does not depend on what the first read did with the damaged
  // file. A new store also rules out an answer from memory.
  writeFileSync(file(), JSON.stringify({ ...good, ...damage }));
  writeFileSync(file('now-playing.json.bak'), JSON.stringify(good));
  expect(await createNowPlayingConfigStore({ userDataPath }).get()).toMatchObject({ branchId: 'b1' });
});
