/** What kinds and conditions of lent items are called. */
import { factOf, labelOf } from '@/common/text/codes';
import type { StatusTone } from '@/common/ui/display/status';
import { LOAN_CONDITIONS, type LoanCondition, type LoanItemType } from '@main/powersync/tables/enums';

/**
 * Keyed by the type itself, so a new item type without a label doesn't compile.
 */
export const LOAN_ITEM_TYPE_LABELS: Readonly<Record<LoanItemType, string>> = {
  EQUIPMENT: 'Equipo',
  TOWEL: 'Toalla',
  OTHER: 'Otro',
};

export const loanItemTypeLabel = (type: string): string => labelOf(LOAN_ITEM_TYPE_LABELS, type);

/**
 * LOST keeps its label although nobody can hand over a lost item, because the options below are
 * built from all conditions.
 */
export const LOAN_CONDITION_LABELS: Readonly<Record<LoanCondition, string>> = {
  NEW: 'Nuevo',
  GOOD: 'Bueno',
  FAIR: 'Regular',
  DAMAGED: 'Dañado',
  LOST: 'Perdido',
};

/**
 * The order comes from LOAN_CONDITIONS, not from the label table.
 */
export const LOAN_CONDITION_OPTIONS = LOAN_CONDITIONS.map((value) => ({ value, label: LOAN_CONDITION_LABELS[value] }));

/** What can be handed over. */
export const PRESENT_CONDITION_OPTIONS = LOAN_CONDITION_OPTIONS.filter(({ value }) => value !== 'LOST');

/**
 * Keyed by plain strings, so unlike with the labels the compiler won't report a forgotten
 * condition: it falls back to "off" below.
 */
const CONDITION_TONES: Readonly<Record<string, StatusTone>> = {
  NEW: 'ok',
  GOOD: 'ok',
  FAIR: 'warning',
  DAMAGED: 'danger',
  LOST: 'danger',
};

export const loanConditionTone = (condition: string): StatusTone => factOf(CONDITION_TONES, condition) ?? 'off';
