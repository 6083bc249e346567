import { labelOf } from '@/common/text/codes';
import { Badge } from '@/common/ui/display/badge';
import { LOAN_CONDITION_LABELS, loanConditionColor } from './public/loan-texts';

export const ConditionBadge = ({ condition }: { condition: string }) => (
  <Badge color={loanConditionColor(condition)}>{labelOf(LOAN_CONDITION_LABELS, condition)}</Badge>
);
