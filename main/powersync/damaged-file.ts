/**
 * Reads rows from the pages of a replica file that SQLite can't open or read through any more. A page that is damaged
 * costs its own rows only.
 */
import fs from 'node:fs';
import { setImmediate } from 'node:timers/promises';
import type { QueueRow } from './dead-letters';

/** A row of a table that never leaves this computer. */
export interface LocalRow {
  id: string;
  data: string;
}

interface FoundRows {
  queue: QueueRow[];
  letters: LocalRow[];
  owner: LocalRow[];
  /** ISO. */
  lastSyncedAt: string | null;
}

type Value = string | number | Buffer | null;

interface Row {
  rowid: number;
  values: Value[];
}

interface Pages {
  size: number;
  count: number;
  /** Null when it can't be read. Counted from 1. */
  read: (page: number) => Buffer | null;
}

const DEFAULT_PAGE_SIZE = 4096;
const MAGIC = 'SQLite format 3\0';
const LEAF_OF_TABLE = 13;
/** The log begins with a header; so does each page in it. */
const [LOG_HEADER, FRAME_HEADER] = [32, 24];

const isFirstPage = (page: Buffer | null) => page?.toString('latin1', 0, MAGIC.length) === MAGIC;

function readAt(file: number, position: number, length: number): Buffer | null {
  const bytes = Buffer.alloc(length);
  try {
    return fs.readSync(file, bytes, 0, length, position) === length ? bytes : null;
  } catch {
    // A place on the disk that can't be read.
    return null;
  }
}

/** Where the write-ahead log holds the newest committed form of each page. */
function pagesInLog(log: number | null) {
  const places = new Map<number, number>();
  const header = log === null ? null : readAt(log, 0, LOG_HEADER);
  const size = header?.readUInt32BE(8) ?? 0;
  const isUsable = size >= 512 && size <= 65_536;
  let uncommitted: [page: number, place: number][] = [];
  for (let at = LOG_HEADER; isUsable; at += FRAME_HEADER + size) {
    const frame = readAt(log!, at, FRAME_HEADER);
    // Frames of an earlier round have other salts.
    if (!frame || frame.compare(header!, 16, 24, 8, 16) !== 0) break;
    uncommitted.push([frame.readUInt32BE(0), at + FRAME_HEADER]);
    if (frame.readUInt32BE(4) === 0) continue;
    for (const [page, place] of uncommitted) places.set(page, place);
    uncommitted = [];
  }
  return { places, size: isUsable ? size : null };
}

function pagesOf(file: number, log: number | null): Pages {
  const { places, size: sizeInLog } = pagesInLog(log);
  const first = readAt(file, 0, 100);
  const ownSize = isFirstPage(first) ? first!.readUInt16BE(16) : null;
  const size = sizeInLog ?? (ownSize === 1 ? 65_536 : (ownSize ?? DEFAULT_PAGE_SIZE));
  return {
    size,
    count: Math.max(Math.ceil(fs.fstatSync(file).size / size), ...places.keys()),
    read(page) {
      const place = places.get(page);
      return place === undefined ? readAt(file, (page - 1) * size, size) : readAt(log!, place, size);
    },
  };
}

/** They still hold rows that were deleted. Unknown when the first page is lost. */
function unusedPages({ read }: Pages): Set<number> {
  const unused = new Set<number>();
  const first = read(1);
  let list = isFirstPage(first) ? first!.readUInt32BE(32) : 0;
  while (list !== 0 && !unused.has(list)) {
    unused.add(list);
    const page = read(list);
    if (!page) break;
    const length = Math.min(page.readUInt32BE(4), page.length / 4 - 2);
    for (let i = 0; i < length; i++) unused.add(page.readUInt32BE(8 + 4 * i));
    list = page.readUInt32BE(0);
  }
  return unused;
}

function varint(bytes: Buffer, start: number): [value: number, end: number] {
  let value = 0;
  for (let at = start; at < start + 8; at++) {
    const byte = bytes.readUInt8(at);
    value = value * 128 + (byte & 127);
    if (byte < 128) return [value, at + 1];
  }
  return [value * 256 + bytes.readUInt8(start + 8), start + 9];
}

/** What a row holds, the part included that didn't fit on its page. */
function payloadAt(page: Buffer, start: number, length: number, { size, read }: Pages): Buffer {
  const least = Math.floor(((size - 12) * 32) / 255) - 23;
  const most = size - 35;
  const fitting = least + ((length - least) % (size - 4));
  const local = length <= most ? length : fitting <= most ? fitting : least;
  const parts = [page.subarray(start, start + local)];
  let missing = length - local;
  let next = missing > 0 ? page.readUInt32BE(start + local) : 0;
  while (missing > 0) {
    const more = read(next);
    if (!more) throw new RangeError('a part of the row is lost');
    parts.push(more.subarray(4, 4 + missing));
    missing -= size - 4;
    next = more.readUInt32BE(0);
  }
  return Buffer.concat(parts);
}

/** Bytes of the integers, by their type. */
const INTEGERS = [0, 1, 2, 3, 4, 6];

function valuesOf(payload: Buffer): Value[] {
  const values: Value[] = [];
  const [headerEnd, first] = varint(payload, 0);
  let place = headerEnd;
  for (let at = first; at < headerEnd;) {
    const [type, next] = varint(payload, at);
    at = next;
    const length = type >= 12 ? Math.floor((type - 12) / 2) : (INTEGERS[type] ?? (type < 8 ? 8 : 0));
    const bytes = payload.subarray(place, place + length);
    if (bytes.length < length) throw new RangeError('a value is cut off');
    place += length;
    if (type >= 12) values.push(type % 2 === 1 ? bytes.toString() : bytes);
    else if (type === 0) values.push(null);
    else if (type >= 8) values.push(type - 8);
    else values.push(length === 8 ? Number(bytes.readBigInt64BE()) : bytes.readIntBE(0, length));
  }
  return values;
}

function* rowsOn(page: Buffer, pages: Pages): Iterable<Row> {
  const count = Math.min(page.readUInt16BE(3), page.length / 4);
  for (let i = 0; i < count; i++)
    try {
      const [length, afterLength] = varint(page, page.readUInt16BE(8 + 2 * i));
      const [rowid, start] = varint(page, afterLength);
      yield { rowid, values: valuesOf(payloadAt(page, start, length, pages)) };
    } catch {
      // Damaged: the next one may be whole.
    }
}

/** The sync client's number for "all rows". */
const COMPLETE_SYNC = 2_147_483_647;
/** One of these is on each page that has rows to look for. */
const MARKS = ['{"op":"', '"table_name":', 'singleton', Buffer.from([0x87, 0xff, 0xff, 0xff, 0x7f])];

/** Of a number of microseconds; null for one that can't be meant so. */
const instantOf = (value: Value | undefined): string | null =>
  typeof value === 'number' && value > 1.5e15 && value < 1e16 ? new Date(value / 1000).toISOString() : null;

function addRow(found: FoundRows, { rowid, values }: Row): void {
  const [first, second, third] = values;
  if (values.length === 3 && first === null && typeof second === 'string' && second.startsWith('{"op":"'))
    found.queue.push({ id: rowid, data: second, tx_id: typeof third === 'number' ? third : null });
  if (values.length !== 2) return;
  if (rowid === COMPLETE_SYNC && first === null) found.lastSyncedAt ??= instantOf(second);
  if (typeof first !== 'string' || typeof second !== 'string') return;
  if (second.includes('"ops_json":')) found.letters.push({ id: first, data: second });
  else if (first === 'singleton' && second.includes('"user_id":')) found.owner.push({ id: first, data: second });
}

/** Pages between two pauses, in which the rest of the program goes on: a large replica takes seconds. */
const PAGES_AT_ONCE = 1000;

export async function readDamagedFile(file: string): Promise<FoundRows> {
  const found: FoundRows = { queue: [], letters: [], owner: [], lastSyncedAt: null };
  const opened = fs.openSync(file, 'r');
  const log = fs.existsSync(`${file}-wal`) ? fs.openSync(`${file}-wal`, 'r') : null;
  try {
    const pages = pagesOf(opened, log);
    const unused = unusedPages(pages);
    for (let number = 2; number <= pages.count; number++) {
      if (number % PAGES_AT_ONCE === 0) await setImmediate();
      const page = unused.has(number) ? null : pages.read(number);
      if (page?.[0] !== LEAF_OF_TABLE || !MARKS.some((mark) => page.includes(mark))) continue;
      for (const row of rowsOn(page, pages)) addRow(found, row);
    }
  } finally {
    fs.closeSync(opened);
    if (log !== null) fs.closeSync(log);
  }
  return found;
}
