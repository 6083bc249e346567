/*
 * Turns a condition code into a status badge, looking up its tone and its label separately.
 */
import { labelOf } from '@/common/text/codes';
import { Status } from '@/common/ui/display/status';
import { LOAN_CONDITION_LABELS, loanConditionTone } from './public/loan-texts';

export const ConditionBadge = ({ condition }: { condition: string }) => (
  <Status tone={loanConditionTone(condition)}>{labelOf(LOAN_CONDITION_LABELS, condition)}</Status>
);
