/** Which songs of the queue staff have already put into the player of this computer. The marks stay on this computer. */
import { useEffect, useMemo, useState } from 'react';
import { HOUR_MS } from '@/common/days/time-zones';
import { blockWriteInPreview, isPreviewActive } from '@/common/preview/preview-writes';
import { isJsonObject } from '@/common/text/json-values';
import type { JukeboxQueueEntry } from '../client/jukebox-records';

const STORAGE_KEY = 'nubo.rockola.en-fila.v1';
export const EN_FILA_TTL_MS = 12 * HOUR_MS;

/** By branch and song. */
export type EnFilaMarks = Record<
  string,
  {
    /** Tells one stay of the song in the queue from the next. */
    since: string;
    /** When it was marked, in epoch milliseconds. */
    at: number;
  }
>;

type Entry = Pick<JukeboxQueueEntry, 'songKey' | 'since'>;

const enFilaKey = (branchId: string, songKey: string): string => `${branchId}\n${songKey}`;

function readEnFilaMarks(): EnFilaMarks {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    if (!isJsonObject(stored)) return {};
    const marks = Object.entries(stored as EnFilaMarks).filter(
      ([, mark]) => typeof mark?.since === 'string' && Number.isFinite(mark.at),
    );
    return Object.fromEntries(marks.map(([key, { since, at }]) => [key, { since, at }]));
  } catch {
    return {};
  }
}

function writeEnFilaMarks(marks: EnFilaMarks): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(marks));
  } catch {
    // Full or switched off: the marks last as long as the page.
  }
}

const isEnFila = (marks: EnFilaMarks, branchId: string, { songKey, since }: Entry): boolean =>
  marks[enFilaKey(branchId, songKey)]?.since === since;

export function toggleEnFila(marks: EnFilaMarks, branchId: string, entry: Entry, now: number): EnFilaMarks {
  const key = enFilaKey(branchId, entry.songKey);
  if (!isEnFila(marks, branchId, entry)) return { ...marks, [key]: { since: entry.since, at: now } };
  const { [key]: _removed, ...others } = marks;
  return others;
}

/**
 * Drops old marks, and those of songs that have left the branch's queue. Gives the same object when all stay.
 * @param dropMissing false while the server tells only the beginning of the queue
 */
export function pruneEnFilaMarks(
  marks: EnFilaMarks,
  branchId: string,
  entries: readonly Entry[],
  now: number,
  dropMissing = true,
): EnFilaMarks {
  const sinceByKey = new Map(entries.map(({ songKey, since }) => [enFilaKey(branchId, songKey), since]));
  const all = Object.entries(marks);
  const kept = all.filter(([key, { since, at }]) => {
    if (now - at > EN_FILA_TTL_MS) return false;
    if (!key.startsWith(enFilaKey(branchId, ''))) return true;
    return sinceByKey.has(key) ? sinceByKey.get(key) === since : !dropMissing;
  });
  return kept.length === all.length ? marks : Object.fromEntries(kept);
}

export const enFilaSongKeys = (marks: EnFilaMarks, branchId: string, entries: readonly Entry[]): Set<string> =>
  new Set(entries.filter((entry) => isEnFila(marks, branchId, entry)).map(({ songKey }) => songKey));

export function useEnFilaMarks(branchId: string | null, entries: readonly Entry[] | undefined, hasMore = false) {
  const [marks, setMarks] = useState(readEnFilaMarks);

  useEffect(() => {
    const prune = (before: EnFilaMarks) =>
      branchId && entries ? pruneEnFilaMarks(before, branchId, entries, Date.now(), !hasMore) : before;
    const apply = () => setMarks(prune);
    apply();
  }, [branchId, entries, hasMore]);
  useEffect(() => writeEnFilaMarks(marks), [marks]);

  return {
    /** Keys of the listed songs that are marked. */
    enFila: useMemo(
      () => (branchId && entries ? enFilaSongKeys(marks, branchId, entries) : new Set<string>()),
      [marks, branchId, entries],
    ),
    alternar: (entry: Entry) => {
      if (branchId && !blockWriteInPreview('replica', 'jukebox: marca «En fila»'))
        setMarks((before) => toggleEnFila(before, branchId, entry, Date.now()));
    },
  };
}
