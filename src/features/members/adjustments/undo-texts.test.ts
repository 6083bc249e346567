/*
 * Checks the sentences of an undo: the question before it and the toasts after it. The toast
 * manager's `add` is replaced by a recorder that writes each toast as its type and title, so the
 * tests run through the real `toast` helpers and compare plain strings. The list is emptied before
 * each test. Descriptions are not recorded, so a change in them goes unnoticed here.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { RevertResult } from '@/common/rules/membership/adjustments';
import { toastManager } from '@/common/ui/feedback/toast';
import type { UndoTotals } from './paged-runs';
import { adjustmentUndoQuestion, batchUndoQuestion, showAdjustmentUndoOutcome, showUndoOutcome } from './undo-texts';

let toasts: string[];

beforeEach(() => {
  toasts = [];
  vi.spyOn(toastManager, 'add').mockImplementation(({ type, title }) =>
    String(toasts.push(`${type}: ${title as string}`)),
  );
});

/**
 * Each text is a regular expression tied to the start only, so a case may give just the first
 * words; a closing `$` ties the end too. The comparison still fails on a toast too many, too few
 * or out of order.
 */
const beginning = (texts: string[]) => texts.map((text) => expect.stringMatching(`^${text}`));

test('undoing a sanction gives days back, and says nothing of renewals', () => {
  expect(adjustmentUndoQuestion(-5)).toBe('Se le devolverán 5 días a la vigencia del socio.');
  expect(adjustmentUndoQuestion(-1)).toBe('Se le devolverán 1 día a la vigencia del socio.');
  expect(batchUndoQuestion({ days: -5, pendientes: 1 })).toBe('Se les devolverán 5 días a 1 socio.');
});

// 100 and 101 are the two sides of the limit: the warning starts above it, not at it.
test('only a batch of more than 100 warns that it runs in rounds', () => {
  const warns = (pendientes: number) => batchUndoQuestion({ days: 3, pendientes }).includes('por tandas');
  expect([warns(100), warns(101)]).toEqual([false, true]);
});

const CUT = 'Se interrumpió la conexión con el servidor.';

// In the interrupted cases the first number is reverted plus already reverted, 60 + 40 = 100, and
// the second adds the 50 pending, 150.
test.each<[Partial<UndoTotals>, string[]]>([
  [{ pages: 0, detenidoPor: CUT }, [`error: ${CUT}`]],
  [{ reverted: 1, alreadyReverted: 4 }, ['success: Se deshizo el ajuste de 1 socio$']],
  [{ alreadyReverted: 4 }, ['info: Este lote ya estaba deshecho']],
  [{ alreadyReverted: 4, failed: 2 }, ['warning: 2 no se pudieron deshacer']],
  [{ alreadyReverted: 100, pending: 50, detenidoPor: CUT }, ['warning: Se deshicieron 100 de 150']],
  [{ reverted: 60, alreadyReverted: 40, pending: 50, detenidoPor: CUT }, ['warning: Se deshicieron 100 de 150']],
  [{}, ['error: No se pudo deshacer ningún ajuste']],
  [{ reverted: 5, notificationsSuppressed: 3 }, ['success: .* de 5 socios', 'info: No se avisó a 3 socios:']],
  [{ reverted: 5, notificationsSuppressed: 5 }, ['success', 'info: No se avisó a ningún socio:']],
])("a batch's undo that ends with %j", (totals, expected) => {
  // A case names only what differs from a run of one page in which nothing happened. The empty
  // case is that very run, and it must end in an error.
  const nothing = { reverted: 0, alreadyReverted: 0, failed: 0, pending: 0, notificationsSuppressed: 0 };
  showUndoOutcome({ pages: 1, detenidoPor: null, ...nothing, ...totals });
  expect(toasts).toEqual(beginning(expected));
});

// 'already' and 'failed' are not outcomes of the server. They stand for answers whose `reverted`
// list is empty and that differ in their counts.
test.each<[RevertResult['reverted'][number]['outcome'] | 'already' | 'failed', string]>([
  ['REVERTED', 'success: Ajuste deshecho$'],
  ['RESTORED_STILL_EXPIRED', 'warning: .* sigue vencida'],
  ['SUBSCRIPTION_CANCELLED', 'info: .* estaba anulado'],
  ['already', 'info: Ese ajuste ya estaba deshecho'],
  ['failed', 'error: Periodo muy corto'],
])("one adjustment's undo that ends as %s", (outcome, expected) => {
  const reverted = outcome === 'already' || outcome === 'failed' ? [] : [{ memberId: 'ana', outcome }];
  const failed = outcome === 'failed' ? [{ error: 'Periodo muy corto' }] : [];
  // The counts must agree with the lists, because the code under test looks at the counts first.
  const counts = { reverted: reverted.length, alreadyReverted: Number(outcome === 'already'), failed: failed.length };
  showAdjustmentUndoOutcome({ counts, reverted, failed });
  expect(toasts).toEqual(beginning([expected]));
});
