import fs from 'node:fs';
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import { readDamagedFile } from './damaged-file';

const PAGE = 4096;

/** As a power cut leaves it: the last rows are in the log only, beside changes that were never committed. */
function fileAfterPowerCut() {
  const folder = temporaryFolder();
  const db = new Sqlite(path.join(folder, 'live.db'));
  db.pragma('journal_mode = WAL');
  db.exec('CREATE TABLE ps_crud (id INTEGER PRIMARY KEY AUTOINCREMENT, data TEXT, tx_id INTEGER)');
  const insert = db.prepare('INSERT INTO ps_crud (data, tx_id) VALUES (?, ?)');
  // From a few bytes to several pages.
  const add = (count: number) => {
    for (let i = 0; i < count; i++) insert.run(`{"op":"PUT","type":"sales","id":"${'ñ'.repeat((i % 7) * 900)}"}`, i);
  };
  add(200);
  db.exec('DELETE FROM ps_crud WHERE id <= 150');
  db.pragma('wal_checkpoint(TRUNCATE)');
  add(60);
  const rows = db.prepare('SELECT id, data, tx_id FROM ps_crud ORDER BY id').all();
  const root = db.prepare(`SELECT rootpage FROM sqlite_master WHERE name = 'ps_crud'`).pluck().get() as number;
  const file = path.join(folder, 'cut.db');
  db.exec('BEGIN; PRAGMA cache_size = 1');
  add(30);
  for (const part of ['', '-wal']) fs.copyFileSync(path.join(folder, `live.db${part}`), file + part);
  db.close();
  return { file, rows, root };
}

/** In the file and in its log. */
function destroyPage(file: string, page: number) {
  const bytes = fs.readFileSync(file);
  bytes.fill(7, (page - 1) * PAGE, page * PAGE);
  fs.writeFileSync(file, bytes);
  const log = fs.readFileSync(`${file}-wal`);
  for (let at = 32; at < log.length; at += 24 + PAGE)
    if (log.readUInt32BE(at) === page) log.fill(7, at + 24, at + 24 + PAGE);
  fs.writeFileSync(`${file}-wal`, log);
}

test('every queued change is found without the root of its table, and none that had left the queue', async () => {
  const { file, rows, root } = fileAfterPowerCut();
  destroyPage(file, root);
  expect((await readDamagedFile(file)).queue.toSorted((a, b) => a.id - b.id)).toEqual(rows);
});

test('without the first page too, no queued change is lost', async () => {
  const { file, rows, root } = fileAfterPowerCut();
  destroyPage(file, root);
  destroyPage(file, 1);
  expect((await readDamagedFile(file)).queue).toEqual(expect.arrayContaining(rows));
});

test('a file of other bytes holds nothing', async () => {
  const file = path.join(temporaryFolder(), 'noise.db');
  const bytes = Buffer.from(Array.from({ length: 20 * PAGE }, (_, at) => (at % PAGE === 0 ? 13 : (at * 31) % 251)));
  bytes.write('{"op":"', PAGE + 100);
  fs.writeFileSync(file, bytes);
  expect((await readDamagedFile(file)).queue).toEqual([]);
});
