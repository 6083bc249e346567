import { beforeEach, expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { assessCashCount, buildClosingNotes, missingExplanation } from './count-assessment';
import { EMPTY_COUNT, loadCountDraft, removeCountDraft, saveCountDraft } from './count-drafts';
import { denominationsEmpty, denominationsTotal, parsePieces } from './denominations';

test('a drawer counted piece by piece', () => {
  expect(denominationsTotal({ bill500: 3, coin20: 2, coin50c: 1, bill20: -4, unknown: 9 })).toBe(1540.5);
  expect(denominationsTotal({ bill20: 1, coin20: 1, bill1000: NaN })).toBe(40);
  expect([denominationsEmpty({ bill20: 0, coin1: -1 }), denominationsEmpty({ coin1: 1 })]).toEqual([true, false]);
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
  expect(notes(1000, 1000)).toBeNull();
  expect(notes(995, 900)).toBe('Contado: $995.00 / Esperado: $1,000.00\n1er conteo: $900.00');
  expect(notes(950, 950)?.split('\n')).toEqual([
    'Faltante: $50.00',
    'Motivo: Error al dar cambio [CHANGE_ERROR]',
    'Contado: $950.00 / Esperado: $1,000.00',
    '--',
    'Di mal el cambio',
  ]);
});

const storage = new Map<string, string>();
const count = (typedPesos: number) => ({ ...EMPTY_COUNT, typedPesos });

beforeEach(() => {
  storage.clear();
  vi.useFakeTimers({ now: Date.parse('2026-03-10T20:00:00Z') });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  });
  return () => vi.useRealTimers();
});

test('a count in progress is kept for its session, for a working day, among the last five', () => {
  for (let session = 1; session <= 6; session++) {
    vi.advanceTimersByTime(1000);
    saveCountDraft(`s${session}`, count(session));
  }
  expect(loadCountDraft('s1')).toBeNull();
  expect(loadCountDraft('s2')).toMatchObject({ typedPesos: 2 });
  removeCountDraft('s2');
  saveCountDraft('s3', EMPTY_COUNT);
  expect([loadCountDraft('s2'), loadCountDraft('s3')]).toEqual([null, null]);
  vi.advanceTimersByTime(18 * 3_600_000);
  expect(loadCountDraft('s6')).toBeNull();
});

test('what others left in the storage counts as nothing, and a role preview leaves nothing there', () => {
  storage.set('cash-cut:count-drafts', '["x"');
  expect(loadCountDraft('s')).toBeNull();
  storage.set('cash-cut:count-drafts', '{"s":{"sessionId":"s","version":2,"savedAt":"2026-03-10T20:00:00Z"},"t":null}');
  expect(loadCountDraft('s')).toBeNull();
  setPreviewLabel('Caja');
  saveCountDraft('s', count(5));
  setPreviewLabel(null);
  expect(loadCountDraft('s')).toBeNull();
  saveCountDraft('s', count(5));
  expect(loadCountDraft('s')).toMatchObject({ typedPesos: 5 });
});
