/** The parts of a table: rows of 36 px, one line each, hairlines between them. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

/** Scrolls sideways in a frame of its own; inside a card the card is the frame. */
export const Table = ({
  className,
  containerClassName,
  ...rest
}: ComponentProps<'table'> & { containerClassName?: string }) => (
  <div
    className={mergeClassNames(
      'w-full overflow-x-auto rounded-card border border-line in-[.glass-card]:rounded-none in-[.glass-card]:border-0',
      containerClassName,
    )}
  >
    <table className={mergeClassNames('w-full border-separate border-spacing-0', className)} {...rest} />
  </div>
);

export const TableHeader = (props: ComponentProps<'thead'>) => <thead {...props} />;
export const TableBody = (props: ComponentProps<'tbody'>) => <tbody {...props} />;

export const TableFooter = ({ className, ...rest }: ComponentProps<'tfoot'>) => (
  <tfoot className={mergeClassNames('font-medium [&_td]:border-t [&_td]:border-line', className)} {...rest} />
);

export const TableRow = ({ className, ...rest }: ComponentProps<'tr'>) => (
  <tr
    className={mergeClassNames('h-9 in-[tbody]:hover:bg-hovered data-[state=selected]:bg-accent-soft!', className)}
    {...rest}
  />
);

const CELL = 'px-3 first:pl-4 last:pr-4 has-[>[role=checkbox]]:w-10 has-[>[role=checkbox]]:pr-0';

export const TableHead = ({ className, ...rest }: ComponentProps<'th'>) => (
  <th
    scope="col"
    className={mergeClassNames(
      CELL,
      'h-9 border-b border-line bg-bar text-left text-xs font-medium whitespace-nowrap text-secondary',
      className,
    )}
    {...rest}
  />
);

/** Numbers go right with `text-right`; what identifies the row takes `font-medium`. */
export const TableCell = ({ className, ...rest }: ComponentProps<'td'>) => (
  <td
    className={mergeClassNames(
      CELL,
      'border-line-faint py-1 tabular-nums in-[tr:not(:last-child)]:border-b',
      className,
    )}
    {...rest}
  />
);

export const TableCaption = ({ className, ...rest }: ComponentProps<'caption'>) => (
  <caption className={mergeClassNames('caption-bottom py-3 text-sm text-secondary', className)} {...rest} />
);
