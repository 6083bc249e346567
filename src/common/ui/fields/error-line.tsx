/** The line under a control that says what is wrong with it. */
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export function ErrorLine({ id, className, children }: { id?: string; className?: string; children: ReactNode }) {
  if (!children) return null;
  return (
    <p id={id} role="alert" className={mergeClassNames('flex items-start gap-1 text-xs text-danger', className)}>
      <CircleAlert aria-hidden className="mt-0.5 size-3 shrink-0" />
      <span>{children}</span>
    </p>
  );
}

/**
 * A control with its own error under it. The control always has the same parent: mounted anew when the error comes or
 * goes, it would lose the focus in the middle of typing.
 */
export const WithError = ({ error, children }: { error?: ReactNode; children: ReactNode }) => (
  <div className={error ? 'w-full' : 'contents'}>
    {children}
    <ErrorLine className="mt-1">{error}</ErrorLine>
  </div>
);
