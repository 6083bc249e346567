/** How far something has come, 0 to 100. */
import { Progress as Base } from '@base-ui/react/progress';
import { mergeClassNames } from '../class-names';

interface ProgressBarProps {
  /** Null while nobody knows how long it takes. */
  value: number | null;
  'aria-label'?: string;
  className?: string;
}

export const ProgressBar = ({ value, className, ...rest }: ProgressBarProps) => (
  <Base.Root value={value} {...rest}>
    <Base.Track className={mergeClassNames('h-2 overflow-hidden rounded-full bg-recessed', className)}>
      <Base.Indicator className="rounded-full bg-accent transition-[width] duration-180 data-indeterminate:w-2/5 data-indeterminate:animate-pulse" />
    </Base.Track>
  </Base.Root>
);
