/*
 * Checks the arithmetic and wording of a drawer count, and how its drafts and first counts survive
 * in the browser's storage. The tests of amounts and notes call pure functions with plain values.
 * The later ones save and load through a stubbed `localStorage` under a fake clock, both renewed
 * before each test, so that no draft leaks from one test into the next.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { assessCashCount, buildClosingNotes, missingExplanation } from './count-assessment';
import {
  EMPTY_COUNT,
  type FirstCount,
  firstCountOf,
  keepFirstCount,
  loadCountDraft,
  loadFirstCount,
  removeCountDraft,
  saveCountDraft,
} from './count-drafts';
import { denominationsEmpty, denominationsTotal, parsePieces } from './denominations';

test('a drawer counted piece by piece', () => {
  // 1,500 + 40 + 0.50. The negative pieces add nothing, nor does a key that is no denomination.
  expect(denominationsTotal({ bill500: 3, coin20: 2, coin50c: 1, bill20: -4, unknown: 9 })).toBe(1540.5);
  // The bill and the coin of 20 have separate keys, so both count; NaN pieces are taken as none.
  expect(denominationsTotal({ bill20: 1, coin20: 1, bill1000: NaN })).toBe(40);
  expect([denominationsEmpty({ bill20: 0, coin1: -1 }), denominationsEmpty({ coin1: 1 })]).toEqual([true, false]);
  // `parseInt` stops at the point, so '3.7' gives 3. `map` also hands over the index, which
  // `parsePieces` doesn't take.
  expect(['12', '3.7', '-4', 'x', ''].map(parsePieces)).toEqual([12, 3, 0, 0, 0]);
});

test.each([
  [1000, 1000, 0, 'La caja cuadra'],
  [980, 1000, -20, 'La caja cuadra'],
  [1020.01, 1000, 20.01, 'Sobran $20.01 en el cajón'],
  [949.9, 1000.2, -50.3, 'Faltan $50.30 en el cajón'],
])('%d counted against %d', (counted, expected, amount, headline) => {
  const assessment = assessCashCount(counted, expected);
  expect(assessment).toMatchObject({ amount, headline, requiresReason: headline !== 'La caja cuadra' });
});

test('a difference is explained with a reason and some words', () => {
  expect(missingExplanation(null, 'words enough here')).toContain('Elige un motivo');
  // The spaces around don't count: 13 characters are typed, 9 remain.
  expect(missingExplanation('OTHER', '  nine char  ')).toContain('mínimo 10');
  expect(missingExplanation('OTHER', 'ten chars!')).toBeNull();
});

test('the notes that travel with the cut tell the difference, its reason and an earlier count', () => {
  const notes = (counted: number, firstCount: number | null) =>
    buildClosingNotes({
      assessment: assessCashCount(counted, 1000),
      counted,
      expected: 1000,
      firstCount,
      reason: 'CHANGE_ERROR',
      note: '  Di mal el cambio  ',
    });
  // With nothing to tell there are no notes, though a reason and a note were given.
  expect(notes(1000, 1000)).toBeNull();
  // Five pesos need no reason, so reason and note are left out, but the differing first count is
  // told.
  expect(notes(995, 900)).toBe('Contado: $995.00 / Esperado: $1,000.00\n1er conteo: $900.00');
  // A first count equal to the final one adds no line.
  expect(notes(950, 950)?.split('\n')).toEqual([
    'Faltante: $50.00',
    'Motivo: Error al dar cambio [CHANGE_ERROR]',
    'Contado: $950.00 / Esperado: $1,000.00',
    '--',
    'Di mal el cambio',
  ]);
});

const at = (counted: number, expected: number | null, isDraft = false) => ({ counted, expected, isDraft });

// Each row lists the counts taken to review in order, then the one that must remain as first. A
// count that was right gives way once sales raise the expected cash: 3803 of 3803, then 4442 of
// 4442, leaves 4442. A wrong one stays, and so does one whose expected cash is unknown.
test.each([
  ['right, then sales', [at(3803, 3803), at(4442, 4442)], 4442],
  ['right but for a few pesos, then sales', [at(3800, 3803), at(4442, 4442)], 4442],
  [
    'right, then sales, and its draft continued by mistake',
    [at(3803, 3803), at(3803, 4442, true), at(4442, 4442)],
    4442,
  ],
  ['right, then sales and a wrong count', [at(3803, 3803), at(4300, 4442), at(4442, 4442)], 4300],
  ['right, then sales whose cash is missing', [at(3803, 3803), at(3803, 4442), at(4442, 4442)], 3803],
  ['right, then counted wrong without a sale between', [at(3803, 3803), at(3700, 3803)], 3803],
  ['wrong, then sales', [at(3700, 3803), at(4442, 4442)], 3700],
  ['wrong until an expense was recorded, then sales', [at(3603, 3803), at(3603, 3603, true), at(4242, 4242)], 4242],
  ['kept by an earlier version', [at(3803, null), at(4442, 4442)], 3803],
])('the first count of a drawer that was %s', (_, counts, amount) => {
  // Each result is fed into the next call, as happens when a cashier goes to the review several
  // times.
  const first = counts.reduce<FirstCount | null>(
    (kept, { isDraft, ...next }) => firstCountOf(kept, next, isDraft),
    null,
  );
  expect(first!.counted).toBe(amount);
});

const storage = new Map<string, string>();
const count = (typedPesos: number) => ({ ...EMPTY_COUNT, typedPesos });

beforeEach(() => {
  storage.clear();
  // A fixed clock makes the age of a draft exact.
  vi.useFakeTimers({ now: Date.parse('2026-03-10T20:00:00Z') });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  });
  // Vitest runs a function returned from `beforeEach` after the test, so real time comes back even
  // when one fails.
  return () => vi.useRealTimers();
});

test('a count in progress is kept for its session, for a working day, among the last five', () => {
  for (let session = 1; session <= 6; session++) {
    // Gives each draft its own time of saving, so that s1 is clearly the oldest and the sixth
    // pushes it out.
    vi.advanceTimersByTime(1000);
    saveCountDraft(`s${session}`, count(session));
  }
  expect(loadCountDraft('s1')).toBeNull();
  expect(loadCountDraft('s2')).toMatchObject({ typedPesos: 2 });
  removeCountDraft('s2');
  // Saving an empty count leaves no draft behind.
  saveCountDraft('s3', EMPTY_COUNT);
  expect([loadCountDraft('s2'), loadCountDraft('s3')]).toEqual([null, null]);
  // No time has passed since s6 was saved, so it is now exactly 18 hours old.
  vi.advanceTimersByTime(18 * HOUR_MS);
  expect(loadCountDraft('s6')).toBeNull();
});

test('what others left in the storage counts as nothing, and a role preview leaves nothing there', () => {
  storage.set('cash-cut:count-drafts', '["x"');
  expect(loadCountDraft('s')).toBeNull();
  // This one parses, and its session and time fit, but it holds no count.
  storage.set('cash-cut:count-drafts', '{"s":{"sessionId":"s","version":2,"savedAt":"2026-03-10T20:00:00Z"},"t":null}');
  expect(loadCountDraft('s')).toBeNull();
  setPreviewLabel('Caja');
  saveCountDraft('s', count(5));
  // The preview ends before reading, which shows that nothing was written, not merely hidden.
  setPreviewLabel(null);
  expect(loadCountDraft('s')).toBeNull();
  saveCountDraft('s', count(5));
  expect(loadCountDraft('s')).toMatchObject({ typedPesos: 5 });
});

test('the first count of an earlier version is read without the cash expected then', () => {
  storage.set('cash-cut:first-counts', '[["old",900],["new",900,1000]]');
  // Writing the old entry back must neither invent an expected amount nor disturb its neighbour.
  keepFirstCount('old', loadFirstCount('old')!);
  expect(['old', 'new', 'other'].map(loadFirstCount)).toEqual([
    { counted: 900, expected: null },
    { counted: 900, expected: 1000 },
    null,
  ]);
});
