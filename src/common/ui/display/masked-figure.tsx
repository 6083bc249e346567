/** Shown in place of a figure that the user may not see. */
import { MASKED_AMOUNT_TEXT } from '../../money/money-display';

/** `figure` is the access key that hides it. */
export const MaskedFigure = ({ figure, className }: { figure?: string; className?: string }) => (
  <span role="img" aria-label="Cifra oculta" data-figure-masked={figure} className={className}>
    {MASKED_AMOUNT_TEXT}
  </span>
);
