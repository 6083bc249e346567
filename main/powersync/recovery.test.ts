/*
 * Brings replica files into states that can't be used, opens them again through a test desk and
 * checks what the new file took over. A test fills the replica, closes it, breaks it with plain
 * SQLite or raw bytes and then reads the outcome through the next desk and the folder's file
 * names. The helpers share `folder` and `file`, which are new for each test. Closing comes before
 * breaking, as the damage is done to the file itself.
 */
import fs from 'node:fs';
import path from 'node:path';
import { column, PowerSyncDatabase, Schema, Table } from '@powersync/node';
import Sqlite from 'better-sqlite3';
import { beforeEach, expect, test } from 'vitest';
import { openTestDesk, signInAs, soon, startTestService, type TestDesk } from '../../service/testing/test-desk';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import { closeReplica, getReplicaStatus } from './local-replica';
import { isBeyondUse } from './recovery';

/**
 * No desk opened with this address calls connect, so what it shows comes from the files alone.
 */
const NO_SERVICE = { address: 'http://127.0.0.1:9', apiAddress: 'http://127.0.0.1:9' };

let folder: string;
let file: string;
const open = (): TestDesk => openTestDesk(NO_SERVICE, { folder });
/**
 * The pattern ends in digits, so the "-wal" and "-shm" beside a set-aside file don't count: one
 * replica gives one name.
 */
const setAsideFiles = () => fs.readdirSync(folder).filter((name) => /corrupto-\d+$/.test(name));

beforeEach(() => {
  folder = temporaryFolder();
  file = path.join(folder, 'korvane.powersync.db');
});

/** A replica with a rejected change, its owner, and two transactions that were never sent. */
async function fillReplica() {
  const desk = open();
  await desk.write(
    { sql: `INSERT INTO upload_dead_letters (id, row_id, status, ops_json) VALUES ('old', 'a', 'pending', '[]')` },
    { sql: `INSERT OR REPLACE INTO replica_owner (id, user_id, gym_id) VALUES ('singleton', 'u', 'g')` },
  );
  // Each write is a transaction of its own, so two letters must come of them, not one.
  for (const id of ['b', 'c']) await desk.write({ sql: `INSERT INTO suppliers (id, name) VALUES ('${id}', 'Uno')` });
  await closeReplica();
  const db = new Sqlite(file);
  db.exec(`INSERT INTO kept_drawers VALUES ('d', '{}')`);
  db.close();
}

/** The window may not read them. */
function keptDrawers() {
  const db = new Sqlite(file, { readonly: true });
  const ids = db.prepare('SELECT id FROM kept_drawers').pluck().all();
  db.close();
  return ids;
}

/** What the replica has of everything that only the old file held. */
async function keptBy(desk: TestDesk) {
  const letters = await desk.rows(
    `SELECT row_id, status, ops_json FROM upload_dead_letters WHERE status <> 'missing' ORDER BY row_id`,
  );
  // By now the queries above have opened the desk, so the drawers and file names below are those
  // after any replacement.
  return {
    missing: await desk.rows(`SELECT created_at, error_message FROM upload_dead_letters WHERE status = 'missing'`),
    letters: letters.map(({ row_id, status, ops_json }) => [row_id, status, JSON.parse(ops_json as string)]),
    owner: await desk.rows('SELECT user_id, gym_id FROM replica_owner'),
    queue: await desk.rows('SELECT * FROM ps_crud'),
    drawers: keptDrawers(),
    setAside: setAsideFiles().length,
  };
}

/**
 * The letter expected for a queued insert: pending, so that it can be retried, with only the
 * column that was given.
 */
const unsent = (id: string) => [id, 'pending', [{ table: 'suppliers', op: 'PUT', id, opData: { name: 'Uno' } }]];
/**
 * The queue is empty because its two transactions became letters b and c. Those two also keep the
 * old file: it is removed only if its queue held nothing.
 */
const EVERYTHING = {
  missing: [],
  letters: [['a', 'pending', []], unsent('b'), unsent('c')],
  owner: [{ user_id: 'u', gym_id: 'g' }],
  queue: [],
  drawers: ['d'],
  setAside: 1,
};

/** What an older program left: the client refuses to put its view where a table stands. */
function blockSchema() {
  const db = new Sqlite(file);
  db.unsafeMode().pragma('writable_schema = ON');
  db.exec(`DELETE FROM sqlite_master WHERE tbl_name = 'members'`);
  db.close();
  // The first connection still has the old schema in memory and would find the name taken.
  const again = new Sqlite(file);
  again.exec('CREATE TABLE members (id)');
  again.close();
}

/**
 * "r+" writes in place: the file keeps its length and all its other bytes.
 */
function overwrite(from: number, bytes: number) {
  const handle = fs.openSync(file, 'r+');
  fs.writeSync(handle, Buffer.alloc(bytes, 7), 0, bytes, from);
  fs.closeSync(handle);
}

test('a replica that can’t take the program’s tables is replaced; what it had not sent can be retried', async () => {
  await fillReplica();
  blockSchema();
  expect(await keptBy(open())).toEqual(EVERYTHING);
});

test('a replica with nothing of its own to keep is replaced without a trace', async () => {
  await open().rows('SELECT 1');
  await closeReplica();
  blockSchema();
  expect(await open().rows('SELECT id FROM members')).toEqual([]);
  // Neither a set-aside file nor the note is left: the old file was whole and its queue empty, so
  // it was removed after the takeover.
  expect(fs.readdirSync(folder).filter((name) => !name.includes('policy'))).toEqual([
    'korvane.powersync.db',
    'korvane.powersync.db-shm',
    'korvane.powersync.db-wal',
  ]);
});

test('tables under names of another letter case don’t keep the replica from opening', async () => {
  const table = new Table({ name: column.text });
  // SQLite ignores letter case in table names, so the old SUPPLIERS meets the program's suppliers.
  const old = new PowerSyncDatabase({ schema: new Schema({ SUPPLIERS: table }), database: { dbFilename: file } });
  await old.execute(`INSERT INTO SUPPLIERS (id, name) VALUES ('x', 'Uno')`);
  await old.close();
  const desk = open();
  // The row itself isn't carried over, only its queued insert, under the table name it was written
  // with.
  expect(await desk.rows('SELECT id FROM suppliers')).toEqual([]);
  expect(await desk.rows('SELECT table_name, row_id FROM upload_dead_letters')).toEqual([
    { table_name: 'SUPPLIERS', row_id: 'x' },
  ]);
});

/** Destroys the page on which a table begins, or another one of its pages. */
function damage(table: string, which = 0) {
  const db = new Sqlite(file);
  // dbstat has a row for each page. In order of path the root comes first, so 0 is the page on
  // which the table begins.
  const pages = db.prepare('SELECT pageno FROM dbstat WHERE name = ? ORDER BY path').pluck().all(table) as number[];
  const pageSize = db.pragma('page_size', { simple: true }) as number;
  // When the last connection closes, SQLite moves the write-ahead log into the file. A page still
  // in the log would hide the damage.
  db.close();
  // Pages count from 1: with 4096 bytes each, page 3 begins at (3 - 1) * 4096 = 8192.
  overwrite((pages[which]! - 1) * pageSize, pageSize);
}

test('a damaged file is set aside, and what is readable of it comes along', async () => {
  await fillReplica();
  // The letters, the owner and the queue stand on other pages and are read whole, so no missing
  // changes are noted.
  damage('ps_migration');
  expect(await keptBy(open())).toEqual(EVERYTHING);
});

test('damage found while in use: the rest stays readable without internet, then everything is synced anew', async () => {
  const service = await startTestService();
  const { token } = await signInAs(service, 'owner');
  const GYM = 'SELECT name FROM GYMS';
  const ROLES = 'SELECT name FROM ROLES ORDER BY id';
  const before = openTestDesk(service, { folder });
  await before.connect(token);
  await soon(async () => expect(await before.rows(GYM)).toHaveLength(1));
  const roles = await before.rows(ROLES);
  await closeReplica();
  damage('ps_data__ROLES');

  // Without the service a new file would stay empty, and the gym that can still be read would be
  // gone too.
  service.set({ syncUp: false });
  const desk = openTestDesk(service, { folder });
  await expect(desk.rows(ROLES)).rejects.toThrow('malformed');
  await expect(desk.connect(token)).rejects.toThrow('fetch failed');
  expect(await desk.rows(GYM)).toHaveLength(1);
  expect(setAsideFiles()).toEqual([]);

  service.set({ syncUp: true });
  // Nothing calls connect again: the desk must recover by itself once the service answers.
  await soon(async () => expect(await desk.rows(ROLES)).toEqual(roles));
  expect(setAsideFiles()).toHaveLength(1);
});

test('a queue that can’t be read to its end keeps nothing back: what is readable of it arrives or can be retried', async () => {
  const before = open();
  // Long notes spread the queue over many pages, so that one destroyed page takes only a few of
  // the thirty rows.
  const notes = 'x'.repeat(1500);
  for (let i = 0; i < 30; i++)
    await before.write({ sql: `INSERT INTO suppliers (id, name, notes) VALUES ('s${i}', 's${i}', '${notes}')` });
  await closeReplica();
  damage('ps_crud', 8);

  const service = await startTestService();
  const desk = openTestDesk(service, { folder });
  await desk.connect((await signInAs(service, 'owner')).token);
  await soon(() => expect(setAsideFiles()).toHaveLength(1));
  const arrived = service.store.all<{ id: string }>('SELECT id FROM suppliers').map(({ id }) => id);
  const letters = await desk.rows(`SELECT row_id FROM upload_dead_letters WHERE status = 'pending'`);
  // One may be both: sent, while the queue couldn't be told. The server takes it again without doing it twice.
  const kept = new Set([...arrived, ...letters.map(({ row_id }) => row_id)]);
  // Shows that both ways were used: at least six rows reached the server and at least six became
  // letters.
  expect(Math.min(arrived.length, letters.length)).toBeGreaterThan(5);
  // The destroyed page held two or three.
  expect(kept.size).toBeGreaterThanOrEqual(27);
});

test('of a file that is no database any more all that is left comes along, and something may be missing', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service, { folder });
  await desk.connect((await signInAs(service, 'owner')).token);
  await soon(() => expect(getReplicaStatus().hasSynced).toBe(true));
  // The note about missing changes must carry this time, read from the pages of the destroyed
  // file.
  const since = getReplicaStatus().lastSyncedAt;
  await closeReplica();
  await fillReplica();
  // Comes before the header is overwritten, because it has to open the file with SQLite to find
  // the page.
  damage('ps_migration');
  overwrite(0, 4096);
  const kept = await keptBy(open());
  const aside = path.join(folder, setAsideFiles()[0]!);
  // Colleagues' drawers are on the server.
  expect(kept).toEqual({ ...EVERYTHING, drawers: [], missing: [{ created_at: since, error_message: aside }] });
});

test('failures that pass, or that a query brings on itself, cost no replica', () => {
  // The first two name powersync_replace_schema, but "full" and "locked" mark them as passing. The
  // last two match no pattern of a lost file: "malformed JSON" speaks of a value, not of the disk
  // image.
  const messages = [
    'powersync_replace_schema: internal SQLite call returned FULL: database or disk is full',
    'powersync_replace_schema: internal SQLite call returned BUSY: database is locked',
    'malformed JSON',
    'unable to open database file',
  ];
  expect(messages.filter((message) => isBeyondUse(new Error(message)))).toEqual([]);
  // The text alone would condemn the replica; the numeric status decides first.
  const ofTheServer = Object.assign(new Error('→ 500: database disk image is malformed'), { status: 500 });
  expect(isBeyondUse(ofTheServer)).toBe(false);
});

test('a crash while a replica is replaced loses nothing and adds nothing twice', async () => {
  await fillReplica();
  blockSchema();
  expect(await keptBy(open())).toEqual(EVERYTHING);
  await closeReplica();

  // The crash came before the new file had taken over: the note is still there.
  const aside = setAsideFiles()[0]!;
  const note = path.join(folder, 'korvane.powersync.heal-at');
  // Uses the time in the file's name, since the letters' ids begin with it: the repeated takeover
  // meets the same ids and adds no second copy.
  const remains = JSON.stringify([{ epochMs: Number(aside.split('-').pop()), isDamaged: false }]);
  fs.writeFileSync(note, remains);
  expect(await keptBy(open())).toEqual(EVERYTHING);
  await closeReplica();

  // The crash came between the note and the move.
  for (const part of ['', '-wal', '-shm']) {
    fs.rmSync(file + part, { force: true });
    // Puts the old file back in its place, with whichever of its side files exist, as if it had
    // never moved.
    if (fs.existsSync(path.join(folder, aside + part))) fs.renameSync(path.join(folder, aside + part), file + part);
  }
  // The note names a file that isn't there yet, which tells the next opening to finish the move
  // first.
  fs.writeFileSync(note, remains);
  expect(await keptBy(open())).toEqual(EVERYTHING);
  expect(fs.existsSync(note)).toBe(false);
});
