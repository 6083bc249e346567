/*
 * Drives the reader through its states, restarts, watchdog and stops, first with scripts played by
 * hand and at the end with a real child process. The helper records states and readings in one
 * list, so their order can be compared, and keeps the launched scripts, so a test can speak or die
 * as the latest one. Tests about delays use fake timers, which have to be in place before the
 * reader starts.
 */
import { EventEmitter } from 'node:events';
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { NowPlayingReader, type NowPlayingReaderOptions, type ReaderProcess } from './now-playing-reader';

const READING = '{"sessions":[{"app":"vlc","status":"Playing","title":"X"}]}';

class FakeScript extends EventEmitter {
  /**
   * The reader chains its 'data' listener onto the result of setEncoding, so the fake has to
   * return the emitter itself.
   */
  readonly stdout = Object.assign(new EventEmitter(), { setEncoding: () => this.stdout });
  /**
   * Closes at once, inside the call to kill, which is the hardest timing for the reader: the
   * 'close' arrives before kill has returned.
   */
  readonly kill = vi.fn(() => this.emit('close'));
  say(line: string, times = 1) {
    for (let time = 0; time < times; time++) this.stdout.emit('data', `${line}\n`);
  }
}

/** What the reader tells, as short words, and the scripts it launched. */
function watchReader(options: Partial<NowPlayingReaderOptions> = {}) {
  const told: string[] = [];
  const scripts: FakeScript[] = [];
  const reader = new NowPlayingReader({
    platform: 'win32',
    log: () => {},
    spawn: () => {
      scripts.push(new FakeScript());
      return scripts.at(-1) as unknown as ReaderProcess;
    },
    onSessions: (sessions, clear) => told.push(clear ? 'clear' : `${sessions.length} read`),
    onState: (state) => told.push(state),
    ...options,
  });
  return { reader, scripts, told, last: () => scripts.at(-1)! };
}

afterEach(() => vi.useRealTimers());

test('three errors in a row clear, six make it unavailable, one reading brings it back', () => {
  const { reader, told, last } = watchReader();
  reader.start();
  last().say(READING);
  // The third error clears and the sixth makes it unavailable. The seventh repeats a state already
  // told, so it adds nothing to the list.
  last().say('{"error":"x"}', 7);
  last().say(READING);
  expect(told).toEqual(['starting', 'reading', '1 read', 'clear', 'unavailable', 'reading', '1 read']);
});

test('a script that keeps dying is launched four times, unless it worked well in between', async () => {
  vi.useFakeTimers();
  const { reader, scripts, last } = watchReader();
  reader.start();
  const dieOnce = async () => {
    last().emit('close');
    // As long as the default restart delay, so a pending relaunch has happened when this returns.
    await vi.advanceTimersByTimeAsync(5000);
  };
  for (let death = 0; death < 3; death++) await dieOnce();
  // Three deaths bring the launches to four and use up the restarts. Twelve good readings set the
  // count back to zero, so three more deaths lead to launch seven, and only the next one makes the
  // reader give up.
  last().say(READING, 12);
  for (let death = 0; death < 3; death++) await dieOnce();
  expect([scripts.length, reader.state]).toEqual([7, 'starting']);
  await dieOnce();
  expect([scripts.length, reader.state]).toEqual([7, 'unavailable']);
  reader.start();
  expect([scripts.length, reader.state]).toEqual([8, 'starting']);
});

test('a silent script is replaced; noise is no sign of life', async () => {
  vi.useFakeTimers();
  const { reader, scripts, told } = watchReader();
  reader.start();
  await vi.advanceTimersByTimeAsync(20_000);
  // If this line counted, the 30-second limit would move from second 30 to second 50. It does not,
  // so the script is killed at 30 and replaced at 35, before the check at 36.
  scripts[0]!.say('WARNING: still here');
  await vi.advanceTimersByTimeAsync(16_000);
  expect(scripts).toHaveLength(2);
  // The replaced script is no longer the current one, so its reading is dropped.
  scripts[0]!.say(READING);
  expect(told).toEqual(['starting', 'clear']);
});

test('a computer that cannot read its players is not asked again', async () => {
  vi.useFakeTimers();
  const { reader, scripts, last } = watchReader();
  reader.start();
  last().say('{"fatal":"no such type"}');
  // The fatal line alone changes no state; the end of the script does, and without a relaunch.
  last().emit('close');
  await vi.advanceTimersByTimeAsync(60_000);
  expect([scripts.length, reader.state]).toEqual([1, 'unavailable']);
  const elsewhere = watchReader({ platform: 'linux' });
  elsewhere.reader.start();
  expect([elsewhere.scripts.length, elsewhere.reader.state]).toEqual([0, 'unavailable']);
});

test('a start during a stop runs after it, and the next stop takes it back', async () => {
  const { reader, scripts, last } = watchReader();
  reader.start();
  const stopped = reader.stop();
  reader.start();
  // The second stop withdraws the start asked for in between and returns the very promise of the
  // first.
  expect(reader.stop()).toBe(stopped);
  await stopped;
  expect([scripts.length, reader.state]).toEqual([1, 'off']);
  reader.start();
  // Leaves a relaunch pending, which the stop has to cancel. Counting the launch before and the
  // two after, the test ends at four scripts.
  last().emit('close');
  await reader.stop();
  expect(reader.state).toBe('off');
  reader.start();
  const again = reader.stop();
  reader.start();
  await again;
  expect([scripts.length, reader.state]).toEqual([4, 'starting']);
});

test('a real child gets its parent, is heard line by line and is gone after a stop', async () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'reader-'));
  // Writes down its process id, the parent it was told and its fourth argument. The reading comes
  // in two pieces with a pause inside the line, and as a single object instead of a list. The exec
  // keeps the same process id for the sleep, so the id written down is the one to look for after
  // the stop.
  const script = `#!/bin/sh
echo "$$ $KORVANE_NOW_PLAYING_PARENT $4" > "${folder}/started"
printf '%s' '{"sessions":{"app":"vlc",'; sleep 0.05; echo '"status":"Playing","title":"Canción"}}'
exec sleep 30`;
  writeFileSync(path.join(folder, 'powershell.exe'), script);
  chmodSync(path.join(folder, 'powershell.exe'), 0o755);
  // The folder goes first, so this script is found under the name the reader launches. The reader
  // copies the environment at launch, so the stub must come before the start.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  try {
    const onSessions = vi.fn<NowPlayingReaderOptions['onSessions']>();
    const reader = new NowPlayingReader({ platform: 'win32', onSessions, onState: () => {} });
    reader.start();
    await vi.waitFor(() => expect(onSessions).toHaveBeenCalledOnce());
    expect(onSessions.mock.calls[0]![0]).toMatchObject([{ appId: 'vlc', title: 'Canción' }]);
    const [pid, parent, flag] = readFileSync(path.join(folder, 'started'), 'utf8').trim().split(' ');
    expect([parent, flag]).toEqual([String(process.pid), '-EncodedCommand']);
    await reader.stop();
    // Signal 0 only asks whether the process exists, and ESRCH answers that it does not.
    expect(() => process.kill(Number(pid), 0)).toThrow('ESRCH');
  } finally {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true, force: true });
  }
});
