/** The look of a place for a file: a dashed button. `FilePicker` is the whole control. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../ui/class-names';

interface DropAreaProps extends ComponentProps<'button'> {
  isDragging: boolean;
  /** Takes no file. Not `disabled`: the button keeps the focus while its file is being handled. */
  isClosed: boolean;
}

export const DropArea = ({ isDragging, isClosed, className, onClick, ...rest }: DropAreaProps) => (
  <button
    {...rest}
    type="button"
    aria-disabled={isClosed || undefined}
    onClick={isClosed ? undefined : onClick}
    className={mergeClassNames(
      'flex min-h-28 flex-1 flex-col items-center justify-center gap-1 rounded-control border border-dashed border-line-strong p-4 text-center *:pointer-events-none',
      isClosed ? 'cursor-not-allowed' : 'hover:bg-hovered',
      className,
      isDragging && 'border-accent bg-accent-soft',
    )}
  />
);
