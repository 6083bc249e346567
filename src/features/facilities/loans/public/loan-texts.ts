/** What kinds and conditions of lent items are called. */
import { factOf, labelOf } from '@/common/text/codes';
import type { BadgeColor } from '@/common/ui/display/badge';
import { LOAN_CONDITIONS, type LoanCondition, type LoanItemType } from '@main/powersync/tables/enums';

export const LOAN_ITEM_TYPE_LABELS: Readonly<Record<LoanItemType, string>> = {
  EQUIPMENT: 'Equipo',
  TOWEL: 'Toalla',
  OTHER: 'Otro',
};

export const loanItemTypeLabel = (type: string): string => labelOf(LOAN_ITEM_TYPE_LABELS, type);

export const LOAN_CONDITION_LABELS: Readonly<Record<LoanCondition, string>> = {
  NEW: 'Nuevo',
  GOOD: 'Bueno',
  FAIR: 'Regular',
  DAMAGED: 'Dañado',
  LOST: 'Perdido',
};

export const LOAN_CONDITION_OPTIONS = LOAN_CONDITIONS.map((value) => ({ value, label: LOAN_CONDITION_LABELS[value] }));

/** What can be handed over. */
export const PRESENT_CONDITION_OPTIONS = LOAN_CONDITION_OPTIONS.filter(({ value }) => value !== 'LOST');

const CONDITION_COLORS: Readonly<Record<string, BadgeColor>> = {
  NEW: 'blue',
  GOOD: 'green',
  FAIR: 'yellow',
  DAMAGED: 'red',
  LOST: 'red',
};

export const loanConditionColor = (condition: string): BadgeColor => factOf(CONDITION_COLORS, condition) ?? 'default';
