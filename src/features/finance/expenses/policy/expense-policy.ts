/** The gym's one row of expense settings: its defaults, and what a stored or typed value means. */
import type { Pesos } from '@/common/money/cents';
import type { ResultadoDeValor } from '@/common/spreadsheets/cell-values';
import { readTypedAmount } from '@/common/spreadsheets/typed-amount';
import type { ExpensePolicy } from '@main/powersync/tables/row-types';

export type ExpensePolicySettings = Pick<
  ExpensePolicy,
  'receptionLookbackDays' | 'receptionLookaheadDays' | 'purchaseApprovalThreshold'
>;

/**
 * The limits hold for stored values, which are clamped to them, and for typed ones, which are
 * refused beyond them.
 */
export const POLICY_MIN_DAYS = 0;
export const POLICY_MAX_DAYS = 365;

export const DEFAULT_EXPENSE_POLICY: Readonly<ExpensePolicySettings> = {
  receptionLookbackDays: 7,
  receptionLookaheadDays: 7,
  purchaseApprovalThreshold: null,
};

/**
 * Blank text skips the conversion, since `Number('')` is 0 and would pass for a stored zero. It
 * ends as null, like "muchos" or an infinite number.
 */
function numberOrNull(stored: unknown): number | null {
  const number = typeof stored === 'string' && stored.trim() !== '' ? Number(stored) : stored;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

/**
 * Takes any row, also none, and gives settings that are complete and within range.
 */
export function normalizeExpensePolicy(
  row?: Partial<Record<keyof ExpensePolicySettings, unknown>> | null,
): ExpensePolicySettings {
  const days = (field: 'receptionLookbackDays' | 'receptionLookaheadDays') => {
    const stored = numberOrNull(row?.[field]) ?? DEFAULT_EXPENSE_POLICY[field];
    // Decimals are dropped before clamping: "2.9" gives 2, 400 gives 365 and -3 gives 0.
    return Math.min(POLICY_MAX_DAYS, Math.max(POLICY_MIN_DAYS, Math.trunc(stored)));
  };
  // A negative or unreadable threshold becomes null, so no order waits; 0 is kept.
  const threshold = numberOrNull(row?.purchaseApprovalThreshold);
  return {
    receptionLookbackDays: days('receptionLookbackDays'),
    receptionLookaheadDays: days('receptionLookaheadDays'),
    purchaseApprovalThreshold: threshold !== null && threshold >= 0 ? threshold : null,
  };
}

/** The threshold as typed. A blank text is null: no order waits for approval. */
export function parsePolicyAmount(text: string): ResultadoDeValor<Pesos | null> {
  return text.trim() === '' ? { ok: true, valor: null } : readTypedAmount(text);
}
