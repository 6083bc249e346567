/** A key, shown where it works. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

/**
 * Sized by a minimum width: a single sign such as "↑" still gets a regular box, and a longer key
 * name widens it. KeyHint draws one for each of its keys, using the text as React key, so keys
 * within a hint must differ.
 */
export const Kbd = ({ className, children }: { className?: string; children: ReactNode }) => (
  <kbd
    className={mergeClassNames(
      'inline-flex h-4.5 min-w-5 items-center justify-center rounded-sm border border-line-strong px-1.5 font-sans text-xs text-secondary',
      className,
    )}
  >
    {children}
  </kbd>
);

/** Keys and what they do: "↑ ↓ moverse". */
export const KeyHint = ({ keys, children }: { keys: readonly string[]; children: ReactNode }) => (
  <span className="inline-flex items-center gap-1 text-xs text-secondary">
    {keys.map((key) => (
      <Kbd key={key}>{key}</Kbd>
    ))}
    {children}
  </span>
);
