/** How far something has come, 0 to 100. */
import { Progress as Base } from '@base-ui/react/progress';
import { mergeClassNames } from '../class-names';

/**
 * Whole class names, since Tailwind finds classes by reading the source and would miss one put
 * together at run time.
 */
const TONES = { accent: 'bg-accent', success: 'bg-success', warning: 'bg-warning', danger: 'bg-danger' };

interface ProgressBarProps {
  /** Null while nobody knows how long it takes. */
  value: number | null;
  'aria-label'?: string;
  /**
   * Colours the moving part; the track behind it keeps its shade.
   */
  tone?: keyof typeof TONES;
  className?: string;
}

/**
 * `className` goes to the track, so a height given there replaces `h-2`, while the label goes to
 * the root, which has the progressbar role. A null value makes the bar indeterminate: two fifths
 * wide and pulsing.
 */
export const ProgressBar = ({ value, tone = 'accent', className, ...rest }: ProgressBarProps) => (
  <Base.Root value={value} {...rest}>
    <Base.Track className={mergeClassNames('h-2 overflow-hidden rounded-full bg-recessed', className)}>
      <Base.Indicator
        className={mergeClassNames(
          'rounded-full transition-[width] duration-180 data-indeterminate:w-2/5 data-indeterminate:animate-pulse',
          TONES[tone],
        )}
      />
    </Base.Track>
  </Base.Root>
);
