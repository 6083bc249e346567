/** The product's sign. Its name stands beside it, so screen readers skip it. */
import { mergeClassNames } from './ui/class-names';

export const BrandMark = ({ className }: { className?: string }) => (
  <span
    aria-hidden
    className={mergeClassNames(
      'flex size-8 shrink-0 items-center justify-center rounded-control bg-accent bg-(image:--accent-image) font-display text-lg font-bold text-on-accent',
      className,
    )}
  >
    N
  </span>
);
