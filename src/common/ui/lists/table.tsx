/** The parts of a table: rows of 36 px, one line each, hairlines between them. */
import type { ComponentProps, Ref } from 'react';
import { mergeClassNames } from '../class-names';

interface TableProps extends ComponentProps<'table'> {
  containerClassName?: string;
  containerRef?: Ref<HTMLDivElement>;
  /** 0 for rows that scroll and hold nothing to focus, so that the keyboard can scroll them. */
  containerTabIndex?: 0;
}

/** Scrolls sideways in a frame of its own; inside a card the card is the frame. */
export const Table = ({ className, containerClassName, containerRef, containerTabIndex, ...rest }: TableProps) => (
  <div
    ref={containerRef}
    tabIndex={containerTabIndex}
    className={mergeClassNames(
      'table-scroller relative w-full overflow-x-auto rounded-card border border-line in-[.glass-card]:rounded-none in-[.glass-card]:border-0',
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
    className={mergeClassNames(
      'h-9 bg-(--row-tint) focus:[--row-tint:var(--hovered)] in-[tbody]:hover:[--row-tint:var(--hovered)]',
      'data-[state=selected]:[--row-tint:var(--accent-soft)]!',
      className,
    )}
    {...rest}
  />
);

const CELL = 'px-2 whitespace-nowrap first:pl-4 last:pr-4 has-[>[role=checkbox]]:w-10 has-[>[role=checkbox]]:pr-0';

interface Pinnable {
  /** For the actions column, the last one: it stays in view while the table scrolls sideways. */
  pinned?: boolean;
}

export const TableHead = ({ pinned, className, ...rest }: ComponentProps<'th'> & Pinnable) => (
  <th
    data-pinned={pinned || undefined}
    scope="col"
    className={mergeClassNames(
      CELL,
      'h-9 border-b border-line bg-bar text-left text-xs font-medium text-secondary',
      pinned && 'text-right',
      className,
    )}
    {...rest}
  />
);

interface TableCellProps extends ComponentProps<'td'>, Pinnable {
  /** Lets the column shrink down to this CSS width; its text is then cut with an ellipsis. */
  minWidth?: string | undefined;
}

/** Numbers go right with `text-right`; what identifies the row takes `font-medium`. Content is at most 32 px high. */
export const TableCell = ({ pinned, minWidth, className, style, ...rest }: TableCellProps) => (
  <td
    data-pinned={pinned || undefined}
    style={{ minWidth, ...style }}
    className={mergeClassNames(
      CELL,
      'border-line-faint py-0 tabular-nums in-[tr:not(:last-child)]:border-b',
      minWidth && 'max-w-0 truncate',
      className,
    )}
    {...rest}
  />
);

/** A cell's text with its secondary note on the same line. The tooltip has both, in case the column cuts them. */
export const CellText = ({ note, children }: { note?: string | null | undefined; children: string }) => (
  <span title={note ? `${children} · ${note}` : children} className="block truncate">
    {children} {note && <span className="ml-1 text-xs font-normal text-secondary">{note}</span>}
  </span>
);

export const TableCaption = ({ className, ...rest }: ComponentProps<'caption'>) => (
  <caption className={mergeClassNames('caption-bottom py-3 text-sm text-secondary', className)} {...rest} />
);
