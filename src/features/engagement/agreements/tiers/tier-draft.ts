/** An agreement's tiers while they are typed. */
import type { Pesos } from '@/common/money/cents';
import { parseTierFixedPrices } from '@/common/rules/agreements/agreement-tiers';
import { countOf } from '@/common/text/counts';
import { withStoredEntries } from '@/common/ui/forms/list-edit';
import type { CorporateAgreementTier } from '@main/powersync/tables/row-types';
import type { BenefitType } from '../agreement-texts';
import type { TierInput } from '../records/tiers-local-service';

/** Null stands for an empty field. */
export interface TierDraftRow {
  /** Only of a tier that is saved. */
  id?: string;
  minMembers: number | null;
  label: string;
  percentage: number | null;
  /** By plan id. */
  fixedPrices: Readonly<Record<string, Pesos>>;
  maxDiscountAmount: Pesos | null;
}

export interface CoveredPlan {
  id: string;
  name: string;
  price: Pesos;
}

/** Starts just above the highest of `rows`. */
export const nextTierRow = (rows: readonly TierDraftRow[]): TierDraftRow => ({
  minMembers: Math.max(0, ...rows.map(({ minMembers }) => minMembers ?? 0)) + 1,
  label: '',
  percentage: null,
  fixedPrices: {},
  maxDiscountAmount: null,
});

export function draftRowsOf(tiers: readonly CorporateAgreementTier[]): TierDraftRow[] {
  if (tiers.length === 0) return [nextTierRow([])];
  return tiers.map((tier) => {
    const { id, minMembers, label, percentage, maxDiscountAmount } = tier;
    const fixedPrices = parseTierFixedPrices(tier);
    return { id, minMembers, label: label ?? '', percentage, fixedPrices, maxDiscountAmount };
  });
}

/** Another desk's change reaches the fields that nobody has typed in here, so that saving doesn't undo it. So does a price. */
export const followSavedRows = (
  typed: readonly TierDraftRow[],
  before: readonly TierDraftRow[],
  saved: readonly TierDraftRow[],
): TierDraftRow[] =>
  typed.map((row) => {
    const [old, current] = [before, saved].map((rows) => rows.find(({ id }) => id === row.id));
    if (!old || !current) return row;
    const isTyped = ([field, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(old[field as keyof TierDraftRow]);
    return {
      ...current,
      ...Object.fromEntries(Object.entries(row).filter(isTyped)),
      fixedPrices: withStoredEntries(current.fixedPrices, row.fixedPrices, [old.fixedPrices]),
    };
  });

/** Clears the fields of the other benefit type, which an agreement that has changed its type still holds. */
export function tierInputsOf(rows: readonly TierDraftRow[], benefitType: BenefitType): TierInput[] {
  const isPercentage = benefitType === 'PERCENTAGE';
  return rows.map((row) => ({
    id: row.id,
    minMembers: row.minMembers ?? 1,
    label: row.label.trim() || null,
    percentage: isPercentage ? row.percentage : null,
    fixedPrices: isPercentage ? null : row.fixedPrices,
    maxDiscountAmount: isPercentage ? row.maxDiscountAmount : null,
  }));
}

/** The minimums of at least 1, ascending. */
export const minimumsOf = (rows: readonly TierDraftRow[]): number[] =>
  rows
    .map(({ minMembers }) => minMembers ?? 0)
    .filter((minimum) => minimum >= 1)
    .sort((a, b) => a - b);

/** A tier ends where the next one begins. Null for a row without a minimum. */
export function rangeCaption({ minMembers: from }: TierDraftRow, rows: readonly TierDraftRow[]): string | null {
  if (from === null || from < 1) return null;
  const next = minimumsOf(rows).find((minimum) => minimum > from);
  return next === undefined
    ? `Aplica con ${countOf(from, 'socio', 'socios')} acreditados o más`
    : `Aplica de ${from} a ${countOf(next - 1, 'socio', 'socios')} acreditados`;
}
