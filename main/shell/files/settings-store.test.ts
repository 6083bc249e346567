/*
 * Runs the settings store on real files in a temporary folder, through the JSON helpers that keep
 * a backup. The content is a list of numbers, so a lost or reordered change shows in the list
 * itself. `write` is a mock around the real writer: a test can count the saves, or make one fail
 * while the others reach the disk. `saved` reads the file directly, past the content the store
 * holds in memory.
 */
import fs from 'node:fs';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { readJsonWithBackup, writeFileAtomic } from './durable-file';
import { createSettingsStore } from './settings-store';
import { temporaryFolder } from './testing/temporary-folder';

function numbersIn(folder: string) {
  const label = '[Prueba]';
  const write = vi.fn((file: string, content: number[]) =>
    writeFileAtomic(file, JSON.stringify(content), { backup: true, label }),
  );
  const store = createSettingsStore<number[]>({
    label,
    path: () => path.join(folder, 'numbers.json'),
    read: async (file) => (await readJsonWithBackup(file, (text) => JSON.parse(text) as number[], { label })).value,
    write,
    initial: () => [0],
  });
  return { store, write, saved: () => JSON.parse(fs.readFileSync(path.join(folder, 'numbers.json'), 'utf8')) };
}

test('callers of the first moment get one content, written once', async () => {
  const { store, write } = numbersIn(temporaryFolder());
  const [a, b, c] = await Promise.all([store.get(), store.get(), store.get()]);
  // Identity, not equality: `initial` makes a new array at each call, so a second start would show
  // here.
  expect(a).toBe(b);
  expect(b).toBe(c);
  expect(write).toHaveBeenCalledTimes(1);
});

test('changes asked for at once all reach the disk, past one that fails', async () => {
  const { store, write, saved } = numbersIn(temporaryFolder());
  await store.get();
  const changes = Array.from({ length: 20 }, (_, i) => store.update((list) => [...list, i + 1]));
  // Still in time, since every update awaits `load()` before it writes. The change that adds 1
  // fails and the content stays `[0]`, so the next one saves `[0, 2]`.
  write.mockRejectedValueOnce(new Error('disk full'));
  const outcomes = await Promise.allSettled(changes);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', ...Array(19).fill('fulfilled')]);
  const expected = [0, ...Array.from({ length: 19 }, (_, i) => i + 2)];
  expect(saved()).toEqual(expected);
  expect(await store.get()).toEqual(expected);
});

test('a file that can’t be read fails every operation, is never replaced, and is read again later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const folder = temporaryFolder();
  const file = path.join(folder, 'numbers.json');
  // A link to itself exists but can't be opened, unlike a missing file, which would be started
  // with `[0]`.
  fs.symlinkSync(file, file);
  const { store, write, saved } = numbersIn(folder);
  await expect(store.get()).rejects.toThrow('(ELOOP); se reintentará en la próxima operación');
  await expect(store.update((list) => [...list, 1])).rejects.toThrow('ELOOP');
  expect(write).not.toHaveBeenCalled();

  // Removes the link itself; writing through it would fail with ELOOP too.
  fs.rmSync(file);
  fs.writeFileSync(file, '[5]');
  expect(await store.update((list) => [...list, 6])).toEqual([5, 6]);
  expect(saved()).toEqual([5, 6]);
});
