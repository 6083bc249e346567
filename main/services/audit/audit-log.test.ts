import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createAuditLog } from './audit-log';

let userData: string;
const log = () => path.join(userData, 'logs');
const linesOf = (name: string) => {
  try {
    return readFileSync(path.join(log(), name), 'utf8').split('\n').slice(0, -1);
  } catch {
    return [];
  }
};
const onConsole = () => vi.mocked(console.log).mock.calls.map(([line]) => JSON.parse(line));

beforeEach(() => {
  userData = temporaryFolder();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

test('an entry that JSON cannot hold still reaches console and file', async () => {
  const audit = createAuditLog(
    () => userData,
    () => new Date('2026-03-07T20:00:00.005Z'),
  );
  const loop: Record<string, unknown> = {};
  loop.self = loop;
  audit('DOOR_OPEN', { deviceId: 'd1' });
  audit('DOOR_LOOP', loop);
  await vi.waitFor(() =>
    expect(linesOf('audit-2026-03-07.log')).toEqual([
      '{"timestamp":"2026-03-07T20:00:00.005Z","action":"DOOR_OPEN","details":{"deviceId":"d1"},"source":"access-control"}',
      '{"timestamp":"2026-03-07T20:00:00.005Z","action":"DOOR_LOOP","details":"[no serializable]","source":"access-control"}',
    ]),
  );
  expect(onConsole()).toHaveLength(2);
});

test('of an entry that a device fills with megabytes, only the beginning is kept', () => {
  createAuditLog(() => undefined)('ANSWER', { model: 'DS', body: 'x'.repeat(5_000_000) });
  const [{ details }] = onConsole();
  expect(details).toMatch(/^{"model":"DS","body":"x+$/);
  expect(details.length).toBeLessThan(20_000);
});

test("entries on either side of this computer's midnight go to two files", async () => {
  // 08:00 UTC is midnight in the tests' own zone.
  const moments = ['2026-01-10T07:59:59Z', '2026-01-10T08:00:00Z'].map((text) => new Date(text));
  const audit = createAuditLog(
    () => userData,
    () => moments[0]!,
  );
  audit('BEFORE');
  moments.shift();
  audit('AFTER');
  await vi.waitFor(() => {
    expect(linesOf('audit-2026-01-09.log')).toHaveLength(1);
    expect(linesOf('audit-2026-01-10.log')).toHaveLength(1);
  });
});

test("a day's file past its limit is moved aside at the second entry, over an older copy", async () => {
  const day = path.join(log(), 'audit-2026-03-07.log');
  mkdirSync(log());
  writeFileSync(day, `${'x'.repeat(6 * 1024 * 1024)}\n`);
  writeFileSync(`${day}.1`, 'older copy\n');
  const audit = createAuditLog(
    () => userData,
    () => new Date('2026-03-07T20:00:00Z'),
  );
  for (const action of ['FIRST', 'SECOND', 'THIRD']) audit(action);
  const actions = (name: string) => linesOf(name).map((line) => (line.startsWith('{') ? JSON.parse(line).action : 'x'));
  await vi.waitFor(() => {
    expect(actions('audit-2026-03-07.log.1')).toEqual(['x', 'FIRST']);
    expect(actions('audit-2026-03-07.log')).toEqual(['SECOND', 'THIRD']);
  });
});

test('files older than fourteen days are deleted at the first entry', async () => {
  const now = new Date('2026-03-20T20:00:00Z');
  mkdirSync(log());
  for (const [name, days] of Object.entries({ 'audit-old.log': 15, 'audit-kept.log': 13, 'other.log': 15 })) {
    writeFileSync(path.join(log(), name), '');
    const changed = now.getTime() / 1000 - days * 86400;
    utimesSync(path.join(log(), name), changed, changed);
  }
  createAuditLog(
    () => userData,
    () => now,
  )('START');
  await vi.waitFor(() =>
    expect(readdirSync(log()).sort()).toEqual(['audit-2026-03-20.log', 'audit-kept.log', 'other.log']),
  );
});

test('without a folder to write in, entries go on appearing on the console', () => {
  let folder: string | undefined;
  const audit = createAuditLog(() => folder);
  audit('TOO_EARLY');
  folder = path.join(userData, 'a-file');
  writeFileSync(folder, '');
  audit('REFUSED');
  folder = userData;
  audit('STILL_OFF');
  expect(onConsole().map(({ action }) => action)).toEqual(['TOO_EARLY', 'REFUSED', 'STILL_OFF']);
  expect(readdirSync(userData)).toEqual(['a-file']);
});
