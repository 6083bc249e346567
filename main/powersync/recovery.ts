/**
 * Starts over with a replica file that can't be used. The file is set aside as "<file>.corrupto-<epoch ms>" and a new one
 * takes over what only the old one held: the rejected changes, the queued ones and whose data it was. All else syncs again.
 */
import { existsSync } from 'node:fs';
import fs from 'node:fs/promises';
import type { PowerSyncDatabase } from '@powersync/node';
import type BetterSqlite from 'better-sqlite3';
import { reportarFalloDeReplica } from '@/common/error-reporting/error-reporting';
import { UNSENT_MESSAGE } from '@/common/powersync/dead-letters';
import { errorMessageOr } from '@main/bridge/envelope';
import { errorCode, writeFileAtomic } from '../shell/files/durable-file';
import { type LocalRow, readDamagedFile } from './damaged-file';
import { recordDeadLetter, recordMissingChanges, transactionsOf, type QueueRow } from './dead-letters';
import { KEPT_CREDENTIALS } from './kept-credentials';
import { KEPT_DRAWERS } from './kept-drawers';

/** The sync client can't put its tables into the file, or the file is no database any more. */
const BEYOND_USE = /powersync_replace_schema|file is not a database|disk image is malformed|malformed database schema/i;
/** Passes, and would befall a new file as well. */
const PASSING = /\bfull\b|locked|busy|read-?only|disk i\/o|out of memory/i;

export function isBeyondUse(error: unknown): boolean {
  // A server speaks of its own database.
  if (typeof (error as { status?: unknown } | undefined)?.status === 'number') return false;
  const message = errorMessageOr(error, String(error));
  return BEYOND_USE.test(message) && !PASSING.test(message);
}

/** The newest commits stand in the "-wal", which SQLite deletes beside a new file: the file itself moves last. */
const PARTS = ['-wal', '-shm', ''];

/** A file that was set aside and still holds something that the new one lacks. */
interface Remains {
  epochMs: number;
  /** The file can't be read in places, so that it is kept whatever was saved from it. */
  isDamaged: boolean;
}

/** Stands beside the replica as long as there are remains. */
const noteFile = (file: string) => `${file.replace(/\.db$/, '')}.heal-at`;
const asideName = (file: string, { epochMs }: Remains) => `${file}.corrupto-${epochMs}`;

async function readNote(file: string): Promise<Remains[]> {
  try {
    const remains: unknown = JSON.parse(await fs.readFile(noteFile(file), 'utf8'));
    return Array.isArray(remains) ? remains : [];
  } catch {
    return [];
  }
}

async function move(file: string, remains: Remains): Promise<void> {
  for (const part of PARTS)
    await fs.rename(file + part, asideName(file, remains) + part).catch((error: unknown) => {
      if (errorCode(error) !== 'ENOENT') throw error;
    });
}

export async function removeReplica(file: string): Promise<void> {
  for (const part of PARTS) await fs.rm(file + part, { force: true });
}

/** Goes on where a crash interrupted the move. Call it before anything opens the file. */
export async function finishSettingAside(file: string): Promise<void> {
  const last = (await readNote(file)).at(-1);
  if (last && !existsSync(asideName(file, last))) await move(file, last);
}

/** Call it once nothing holds the file open. */
export async function setAside(file: string, failure: unknown): Promise<void> {
  const remains: Remains = { epochMs: Date.now(), isDamaged: !/powersync_replace_schema/.test(String(failure)) };
  const note = JSON.stringify([...(await readNote(file)), remains]);
  await writeFileAtomic(noteFile(file), note, { backup: false, label: '[PowerSync]' });
  await move(file, remains);
  console.warn(`[PowerSync] réplica inservible — apartada como ${asideName(file, remains)}; se rehace con el sync.`);
}

const LETTERS = 'ps_data_local__upload_dead_letters';
const OWNER = 'ps_data_local__replica_owner';
const QUEUE = 'ps_crud';

/** Every row up to a damaged page, and those behind it. */
function readableRows<Row extends { id: unknown }>(old: BetterSqlite.Database, table: string) {
  const rows = new Map<unknown, Row>();
  let isWhole = false;
  for (const direction of ['ASC', 'DESC']) {
    try {
      const found = old.prepare<[], Row>(`SELECT * FROM "${table}" ORDER BY rowid ${direction}`).iterate();
      for (const row of found) rows.set(row.id, row);
      isWhole = true;
      break;
    } catch (error) {
      // Every replica has a queue: where it is gone, the list of the tables is damaged.
      if (/no such table/.test(String(error))) return { rows: [], isWhole: table !== QUEUE };
      console.error(`[PowerSync] réplica apartada: ${table} no se lee entera:`, error);
    }
  }
  return { rows: [...rows.values()], isWhole };
}

/** All that only this file holds. What can't be read through SQLite is looked for on its pages. */
async function contentsOf(old: BetterSqlite.Database, file: string) {
  const letters = readableRows<LocalRow>(old, LETTERS);
  const owner = readableRows<LocalRow>(old, OWNER);
  const queue = readableRows<QueueRow>(old, QUEUE);
  const isWhole = letters.isWhole && owner.isWhole && queue.isWhole;
  const found = isWhole ? null : await readDamagedFile(file);
  const withFound = <Row extends { id: unknown }>(read: Row[], more: Row[] = []) => [
    ...new Map([...more, ...read].map((row) => [row.id, row])).values(),
  ];
  return {
    isWhole,
    lastSyncedAt: found?.lastSyncedAt ?? null,
    // Whoever's is lost signs in online once.
    credentials: readableRows<LocalRow>(old, KEPT_CREDENTIALS).rows,
    drawers: readableRows<LocalRow>(old, KEPT_DRAWERS).rows,
    letters: withFound(letters.rows, found?.letters),
    owner: withFound(owner.rows, found?.owner),
    queue: withFound(queue.rows, found?.queue).toSorted((a, b) => a.id - b.id),
  };
}

/** Brings into the new replica what those set aside held alone. Repeated after a crash, it adds nothing twice. */
export async function takeOverRemains(db: PowerSyncDatabase, file: string): Promise<void> {
  const note = await readNote(file);
  for (const remains of note) if (existsSync(asideName(file, remains))) await takeOver(db, file, remains);
  if (note.length > 0) await fs.rm(noteFile(file), { force: true });
}

async function takeOver(db: PowerSyncDatabase, file: string, remains: Remains): Promise<void> {
  const { default: Sqlite } = await import('better-sqlite3');
  const aside = asideName(file, remains);
  const old = new Sqlite(aside, { readonly: true });
  const { letters, owner, credentials, drawers, queue, lastSyncedAt, isWhole } = await contentsOf(old, aside);
  old.close();
  const transactions = transactionsOf(queue);
  const isComplete = isWhole && transactions.flat().length === queue.length;
  await db.writeTransaction(async (tx) => {
    const kept = { [KEPT_CREDENTIALS]: credentials, [KEPT_DRAWERS]: drawers };
    for (const [table, rows] of Object.entries({ [LETTERS]: letters, [OWNER]: owner, ...kept }))
      for (const { id, data } of rows)
        await tx.execute(`INSERT OR IGNORE INTO ${table} (id, data) VALUES (?, ?)`, [id, data]);
    for (const ops of transactions)
      await recordDeadLetter(tx, {
        id: `${remains.epochMs}:${ops[0]!.clientId}`,
        ops,
        statusCode: 0,
        message: UNSENT_MESSAGE,
        status: 'pending',
      });
    // Whatever was written here before the last sync had reached the server by then.
    if (!isComplete)
      await recordMissingChanges(tx, { id: `${remains.epochMs}:missing`, since: lastSyncedAt, file: aside });
  });
  const psCrudPendientes = queue.length;
  if (psCrudPendientes > 0) {
    console.error(`[PowerSync] ${psCrudPendientes} cambio(s) sin enviar pasaron a los errores de sincronización.`);
    reportarFalloDeReplica({ codigo: 'replace_schema.declinado_ps_crud', psCrudPendientes });
  }
  if (!remains.isDamaged && isComplete && psCrudPendientes === 0) await removeReplica(aside);
}
