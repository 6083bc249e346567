/** A text field inside a table: it looks like text until the pointer or the focus is on it. */
import { type ComponentProps, useId } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { markedNumber } from '@/common/ui/fields/marked-number';

/**
 * The input has no visible label, so its name reaches screen readers through `aria-label`. An
 * error marks the input as invalid and appears below it, tied to it by id.
 */
interface CeldaDeTextoProps {
  /** The accessible name. */
  label: string;
  /**
   * Null and an empty text both count as no error.
   */
  error?: string | null;
  /**
   * Spread before the label and the error attributes, which therefore win over the same ones given
   * here; `autoComplete` can be replaced. Its `className` is merged with the cell's own.
   */
  inputProps?: ComponentProps<'input'>;
}

export function CeldaDeTexto({ label, error, inputProps = {} }: CeldaDeTextoProps) {
  // Unique to each cell, so that in a table full of them each input points to its own error.
  const id = useId();
  return (
    <div className="min-w-0">
      <input
        autoComplete="off"
        {...markedNumber(inputProps)}
        aria-label={label}
        aria-invalid={Boolean(error) || undefined}
        aria-describedby={error ? id : undefined}
        className={mergeClassNames(
          'h-8 w-full min-w-0 rounded-control border border-transparent bg-transparent px-2 text-base text-main outline-none hover:border-line-strong',
          'focus-visible:border-accent-tone focus-visible:ring-1 focus-visible:ring-accent-tone disabled:pointer-events-none disabled:opacity-55',
          'aria-invalid:border-danger aria-invalid:focus-visible:ring-danger',
          inputProps.className,
        )}
      />
      {error && (
        <ErrorLine id={id} className="px-2 pt-0.5">
          {error}
        </ErrorLine>
      )}
    </div>
  );
}
