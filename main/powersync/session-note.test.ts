/*
 * Checks the note of who is signed in against real files in a temporary folder. The file is read
 * once, at opening, so opening the same folder again shows what a restarted program would find.
 * Undefined means no usable note, null means nobody is signed in.
 */
import { mkdirSync, readdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import { openSessionNote } from './session-note';

beforeEach(() => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});

const restarted = (folder: string) => openSessionNote(folder).userId;
/**
 * Saving runs in the background and pauses 1000 ms after a failed try, so the wait must outlast
 * several pauses.
 */
const soon = (check: () => void) => vi.waitFor(check, 10_000);

test('the last of several changes is what the next start reads', async () => {
  const folder = temporaryFolder();
  expect(restarted(folder)).toBeUndefined();
  const note = openSessionNote(folder);
  // Each value differs from the one before, so no write is skipped as unchanged.
  for (const userId of ['ana', 'eva', 'ana', null, 'ana']) note.write(userId);
  expect(note.userId).toBe('ana');
  await note.close();
  expect(restarted(folder)).toBe('ana');

  const next = openSessionNote(folder);
  next.write(null);
  await next.close();
  expect(restarted(folder)).toBeNull();
  expect(readdirSync(folder)).toEqual(['signed-in.json']);
});

test.each(['', '{', 'null', '{"userId":7}', '{}'])('a damaged note, "%s", says nothing', (text) => {
  const folder = temporaryFolder();
  writeFileSync(path.join(folder, 'signed-in.json'), text);
  expect(restarted(folder)).toBeUndefined();
});

test('a note that cannot be written leaves no outdated one behind, and is written as soon as it can be', async () => {
  const folder = temporaryFolder();
  const note = openSessionNote(folder);
  note.write(null);
  await soon(() => expect(restarted(folder)).toBeNull());
  const inTheWay = path.join(folder, 'signed-in.json.tmp');
  // A folder under the temporary name makes the write fail. The old note is then removed, so a
  // restart reads undefined instead of the outdated null.
  mkdirSync(inTheWay);
  note.write('ana');
  await soon(() => expect(restarted(folder)).toBeUndefined());
  rmdirSync(inTheWay);
  await soon(() => expect(restarted(folder)).toBe('ana'));
  expect(readFileSync(path.join(folder, 'signed-in.json'), 'utf8')).toBe('{"userId":"ana"}');
  await note.close();
});
