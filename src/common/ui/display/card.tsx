/** A panel of a page. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

/**
 * `className` is taken out before the rest is spread, so the spread can't replace the merged
 * classes. The other parts of the card do the same.
 */
export const Card = ({ className, ...rest }: ComponentProps<'section'>) => (
  <section className={mergeClassNames('glass-card flex min-w-0 flex-col', className)} {...rest} />
);

/** Title and note on one line, with room for controls at the right. */
export const CardHeader = ({ className, ...rest }: ComponentProps<'header'>) => (
  <header className={mergeClassNames('flex flex-wrap items-baseline gap-x-3 gap-y-1 px-4 pt-4', className)} {...rest} />
);

/**
 * Nothing ties the section to this heading. A card that needs an accessible name gets it from its
 * caller through `aria-label`.
 */
export const CardTitle = ({ className, children, ...rest }: ComponentProps<'h2'>) => (
  <h2 className={mergeClassNames('text-base font-semibold', className)} {...rest}>
    {children}
  </h2>
);

export const CardDescription = ({ className, ...rest }: ComponentProps<'p'>) => (
  <p className={mergeClassNames('text-sm text-secondary', className)} {...rest} />
);

/**
 * It fills the height that header and footer leave. `min-h-0` lets it become lower than its
 * content, which a scrolling child needs.
 */
export const CardContent = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={mergeClassNames('flex min-h-0 flex-1 flex-col p-4', className)} {...rest} />
);

export const CardFooter = ({ className, ...rest }: ComponentProps<'footer'>) => (
  <footer
    className={mergeClassNames(
      'flex items-center gap-3 border-t border-line px-4 py-2 text-sm text-secondary',
      className,
    )}
    {...rest}
  />
);
