/**
 * Starts over with a replica file that can't be used. The file is set aside as "<file>.corrupto-<epoch ms>" and a new one
 * takes over what only the old one held: the rejected changes, the queued ones and whose data it was. All else syncs again.
 */
import { existsSync } from 'node:fs';
import fs from 'node:fs/promises';
import type { PowerSyncDatabase } from '@powersync/node';
import type BetterSqlite from 'better-sqlite3';
import { reportarFalloDeReplica } from '@/common/rules/error-reporting/error-reporting';
import { errorMessageOr } from '@main/bridge/envelope';
import { errorCode, writeFileAtomic } from '../shell/files/durable-file';
import { recordDeadLetter, transactionsOf, type QueueRow } from './dead-letters';

/** The sync client can't put its tables into the file, or the file is no database any more. */
const BEYOND_USE = /powersync_replace_schema|file is not a database|disk image is malformed|malformed database schema/i;
/** Passes, and would befall a new file as well. */
const PASSING = /\bfull\b|locked|busy|read-?only|disk i\/o|out of memory/i;

export function isBeyondUse(error: unknown): boolean {
  const message = errorMessageOr(error, String(error));
  return BEYOND_USE.test(message) && !PASSING.test(message);
}

/** The newest commits stand in the "-wal", which SQLite deletes beside a new file: the file itself moves last. */
const PARTS = ['-wal', '-shm', ''];

/** Stands beside the file from the moment that one is set aside until the new one has taken over what it held. */
interface Marker {
  epochMs: number;
  /** The file can't be read in places, so that it is kept whatever was saved from it. */
  isDamaged: boolean;
}

const markerFile = (file: string) => `${file.replace(/\.db$/, '')}.heal-at`;
const asideName = (file: string, { epochMs }: Marker) => `${file}.corrupto-${epochMs}`;

async function readMarker(file: string): Promise<Marker | null> {
  const text = await fs.readFile(markerFile(file), 'utf8').catch(() => null);
  return text ? (JSON.parse(text) as Marker) : null;
}

async function move(file: string, marker: Marker): Promise<void> {
  for (const part of PARTS)
    await fs.rename(file + part, asideName(file, marker) + part).catch((error: unknown) => {
      if (errorCode(error) !== 'ENOENT') throw error;
    });
}

async function remove(file: string): Promise<void> {
  for (const part of PARTS) await fs.rm(file + part, { force: true });
}

/** Goes on where a crash interrupted the move. Call it before anything opens the file. */
export async function finishSettingAside(file: string): Promise<void> {
  const marker = await readMarker(file);
  if (marker && !existsSync(asideName(file, marker))) await move(file, marker);
}

/** Call it once nothing holds the file open. */
export async function setAside(file: string, failure: unknown): Promise<void> {
  // A file that still had to take over from another one holds nothing of its own.
  if (await readMarker(file)) return remove(file);
  const marker: Marker = { epochMs: Date.now(), isDamaged: !/powersync_replace_schema/.test(String(failure)) };
  await writeFileAtomic(markerFile(file), JSON.stringify(marker), { backup: false, label: '[PowerSync]' });
  await move(file, marker);
  console.warn(`[PowerSync] réplica inservible — apartada como ${asideName(file, marker)}; se rehace con el sync.`);
}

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
      if (/no such table/.test(String(error))) return { rows: [], isWhole: true };
      console.error(`[PowerSync] réplica apartada: ${table} no se lee entera:`, error);
    }
  }
  return { rows: [...rows.values()], isWhole };
}

interface LocalRow {
  id: string;
  data: string;
}

const LOCAL_TABLES = ['ps_data_local__upload_dead_letters', 'ps_data_local__replica_owner'];

/** Brings into the new replica what a set-aside one held alone. Repeated after a crash, it adds nothing twice. */
export async function takeOverRemains(db: PowerSyncDatabase, file: string): Promise<void> {
  const marker = await readMarker(file);
  if (!marker) return;
  const aside = asideName(file, marker);
  let isKept = marker.isDamaged;
  if (existsSync(aside)) {
    const { default: Sqlite } = await import('better-sqlite3');
    const old = new Sqlite(aside, { readonly: true });
    try {
      const local = LOCAL_TABLES.map((table) => ({ table, ...readableRows<LocalRow>(old, table) }));
      const queue = readableRows<QueueRow>(old, 'ps_crud');
      queue.rows.sort((a, b) => a.id - b.id);
      await db.writeTransaction(async (tx) => {
        for (const { table, rows } of local)
          for (const { id, data } of rows)
            await tx.execute(`INSERT OR IGNORE INTO ${table} (id, data) VALUES (?, ?)`, [id, data]);
        for (const ops of transactionsOf(queue.rows))
          await recordDeadLetter(tx, {
            id: `${marker.epochMs}:${ops[0]!.clientId}`,
            ops,
            statusCode: 0,
            message: 'La base de esta computadora se rehízo antes de enviar este cambio. Reinténtalo para enviarlo.',
            status: 'pending',
          });
      });
      isKept ||= queue.rows.length > 0 || ![...local, queue].every(({ isWhole }) => isWhole);
      if (queue.rows.length > 0) {
        console.error(`[PowerSync] ${queue.rows.length} cambio(s) sin enviar pasaron a los errores de sincronización.`);
        reportarFalloDeReplica({
          codigo: 'replace_schema.declinado_ps_crud',
          psCrudPendientes: queue.rows.length,
        });
      }
    } finally {
      old.close();
    }
  }
  if (!isKept) await remove(aside);
  await fs.rm(markerFile(file), { force: true });
}
