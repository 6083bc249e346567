/*
 * Checks that data kept in a former folder move to the program's own folder once, or stay whole
 * where they are. Each test starts with a replica in the former folder and a note in `home` that
 * names it. Rename failures are simulated, and the remaining file operations work on real
 * temporary folders.
 */
import fs from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { REPLICA_FILE } from './data-folder';
import { takeOverFormerData } from './former-data';
import { temporaryFolder } from './testing/temporary-folder';

let home: string;
let former: string;
let own: string;

beforeEach(() => {
  home = temporaryFolder();
  former = path.join(home, 'Año nuevo', 'own-service');
  own = path.join(home, 'AppData', 'Nubo Desk');
  put(former, 'unsent sale');
  // UTF-16 with a mark, and an accent in the path: the folder is found only if the note is decoded
  // properly.
  fs.writeFileSync(path.join(home, 'datos-anteriores.txt'), Buffer.from(`\uFEFF${former}`, 'utf16le'));
});
afterEach(() => vi.restoreAllMocks());

function put(folder: string, text: string): void {
  fs.mkdirSync(path.join(folder, 'window'), { recursive: true });
  fs.writeFileSync(path.join(folder, REPLICA_FILE), text);
}
const replicaIn = (folder: string) => fs.readFileSync(path.join(folder, REPLICA_FILE), 'utf8');
/**
 * Only the next rename fails; later ones are real. The move across drives relies on this, as it
 * renames three more times.
 */
const failToRename = (code: string) =>
  vi.spyOn(fs.promises, 'rename').mockRejectedValueOnce(Object.assign(new Error(), { code }));

test.each(['one drive', 'another drive'])('data on %s move to the installed program, once', async (place) => {
  // What a start without settings leaves.
  fs.mkdirSync(path.join(own, 'window'), { recursive: true });
  if (place === 'another drive') failToRename('EXDEV');
  await takeOverFormerData(home, own);
  expect(replicaIn(own)).toBe('unsent sale');
  expect(fs.existsSync(path.join(own, 'window'))).toBe(true);
  expect(fs.existsSync(former)).toBe(false);
  // No "-traslado" copy is left beside the folder.
  expect(fs.readdirSync(path.dirname(own))).toEqual(['Nubo Desk']);

  // "npm start" was used again in that folder.
  put(former, 'newer');
  await takeOverFormerData(home, own);
  // The own folder now holds data, so the newer former data neither replace it nor get removed.
  expect([replicaIn(own), replicaIn(former)]).toEqual(['unsent sale', 'newer']);
});

test('while the former program is open, the start says so and takes nothing', async () => {
  failToRename('EPERM');
  await expect(takeOverFormerData(home, own)).rejects.toThrow(/own-service .*\(EPERM\)\. Cierra el Nubo Desk/);
  expect(replicaIn(former)).toBe('unsent sale');
  // The refused attempt left the former data and the note, so simply starting again completes the
  // move.
  await takeOverFormerData(home, own);
  expect(replicaIn(own)).toBe('unsent sale');
});
