/** Something that is no control, with a tooltip that the keyboard and screen readers reach too. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { Hint } from './tooltip';

interface ExplainedProps {
  /** Without one there is no tooltip. */
  text?: string | undefined;
  className?: string;
  children: ReactNode;
}

export function Explained({ text, className = 'flex w-fit', children }: ExplainedProps) {
  if (!text) return <span className={className}>{children}</span>;
  return (
    <Hint text={text}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the focus opens the tooltip */}
      <span tabIndex={0} aria-description={text} className={mergeClassNames('rounded-sm', className)}>
        {children}
      </span>
    </Hint>
  );
}
