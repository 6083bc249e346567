import { Badge } from '@/common/ui/display/badge';
import type { LoanCondition } from '@main/powersync/tables/enums';
import { LOAN_CONDITION_LABELS, loanConditionColor } from './public/loan-texts';

export const ConditionBadge = ({ condition }: { condition: string }) => (
  <Badge color={loanConditionColor(condition)}>{LOAN_CONDITION_LABELS[condition as LoanCondition]}</Badge>
);
