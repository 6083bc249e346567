/** What a count line is short or over, with its value. */
import type { FigureMode } from '@/common/access/effective-access';
import { isMaskedAmount } from '@/common/money/money-display';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { type CountLineWithCosts, sufijoDeValor } from '../records/count-costs';

interface LineDifferenceProps {
  line: Pick<CountLineWithCosts, 'differenceQty' | 'differenceValue'>;
  /** What the viewer may see of the value, and the access key behind it. */
  mode: FigureMode;
  figure: string;
}

export function LineDifference({ line: { differenceQty, differenceValue }, mode, figure }: LineDifferenceProps) {
  const difference = differenceQty ?? 0;
  return (
    <span className={`tabular-nums ${difference < 0 ? 'text-danger' : 'text-warning'}`}>
      {difference > 0 && '+'}
      {difference}
      {mode !== 'hide' &&
        (isMaskedAmount(differenceValue) ? (
          <>
            {' · '}
            <MaskedFigure figure={figure} />
          </>
        ) : (
          sufijoDeValor(differenceValue)
        ))}
    </span>
  );
}
