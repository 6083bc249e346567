/** What the viewer may see of the amounts in counts and their lines. */
import type { FigureMode } from '@/common/access/effective-access';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { CountLineWithCosts, CountWithCosts } from '../records/count-costs';

export const countAsSeen = <Count extends Pick<CountWithCosts, 'shrinkValue' | 'surplusValue'>>(
  count: Count,
  mode: FigureMode,
): Count => (mode === 'show' ? count : { ...count, shrinkValue: MASKED_AMOUNT, surplusValue: MASKED_AMOUNT });

export const lineAsSeen = (line: CountLineWithCosts, mode: FigureMode): CountLineWithCosts =>
  mode === 'show' ? line : { ...line, differenceValue: MASKED_AMOUNT };
