/** Shown in place of a figure that the user may not see. */
import { MASKED_AMOUNT_TEXT } from '../../money/money-display';

export const MaskedFigure = ({ className }: { className?: string }) => (
  <span role="img" aria-label="Cifra oculta" className={className}>
    {MASKED_AMOUNT_TEXT}
  </span>
);
