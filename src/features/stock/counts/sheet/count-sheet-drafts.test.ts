/*
 * Runs the draft store against a map in place of localStorage and a clock that moves only when a
 * test moves it. Drafts go in through saveCountSheetDraft and come back through the list, which
 * drops by age, sorts and cuts. Damaged text is put straight into the map, past the store's own
 * writing.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import {
  clearCountSheetDraft,
  type CountSheetDraft,
  describeDraftResume,
  EMPTY_ENTRY,
  listCountSheetDrafts,
  readCountSheetDraft,
  saveCountSheetDraft,
} from './count-sheet-drafts';

const KEY = 'inventory-count:sheet-drafts';
const START = Date.parse('2026-03-10T20:00:00Z');
const storage = new Map<string, string>();

beforeEach(() => {
  storage.clear();
  vi.useFakeTimers({ now: START });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  });
  return () => vi.useRealTimers();
});

/**
 * A counted zero and a "not found" are both captures and the untouched entry is none, so this
 * draft stands at 2 of 3.
 */
const save = (countId: string) =>
  saveCountSheetDraft({
    countId,
    branchId: 'b1',
    scope: 'SPOT',
    scopeRefId: null,
    startedAt: new Date().toISOString(),
    plannedCount: 0,
    productIds: ['agua', 'barra', 'té'],
    entries: {
      agua: { ...EMPTY_ENTRY, countedQty: 0 },
      barra: { ...EMPTY_ENTRY, notFound: true },
      té: EMPTY_ENTRY,
    },
  });
const listed = () => listCountSheetDrafts().map(({ countId }) => countId);

test('the newest three drafts can be resumed for three days, also after the clock was set back', () => {
  for (const id of ['a', 'b', 'c', 'd']) {
    vi.advanceTimersByTime(1000);
    save(id);
  }
  expect(listed()).toEqual(['d', 'c', 'b']);
  // Storage still holds all four, as the cut to three happens on reading. Clearing c writes back
  // only d and b, so a does not return.
  clearCountSheetDraft('c');
  expect([readCountSheetDraft('c'), readCountSheetDraft('b')?.countId]).toEqual([null, 'b']);
  vi.setSystemTime(START - HOUR_MS);
  expect(listed()).toEqual(['d', 'b']);
  vi.setSystemTime(START + 71 * HOUR_MS);
  expect(listed()).toEqual(['d', 'b']);
  vi.setSystemTime(START + 72.1 * HOUR_MS);
  expect(listed()).toEqual([]);
});

test.each(['{', '[{"countId":"a"}]', 'null', '{"a":null}', '{"a":{"countId":"a","version":2}}'])(
  'a damaged storage (%s) is empty and can be written again',
  (text) => {
    storage.set(KEY, text);
    expect(listed()).toEqual([]);
    save('b');
    expect(listed()).toEqual(['b']);
  },
);

// START is 14:00 in Mexico City. The warning begins at exactly 12 hours; 30 hours are 1.25 days
// and round to 1, while 36 are 1.5 and round to 2.
test.each([
  [11.98, 'neutral', 'Retomamos tu conteo de las 14:00. Llevabas 2 de 3.'],
  [12, 'warning', 'Retomas un conteo de hace un día. Vuelve a contar los productos de los que no estés seguro.'],
  [30, 'warning', /hace un día/],
  [36, 'warning', /hace 2 días/],
])('the offer to resume after %d hours', (hours, tone, headline) => {
  save('a');
  const draft = readCountSheetDraft('a') as CountSheetDraft;
  const resume = describeDraftResume(draft, START + hours * HOUR_MS, 'America/Mexico_City');
  expect(resume).toEqual({ tone, headline: expect.stringMatching(headline), countedEntries: 2 });
});
