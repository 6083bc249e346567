/** A table that may have thousands of rows of two or three lines: only those in sight are drawn. */
import { type CSSProperties, type ReactNode, type RefObject, useRef } from 'react';
import { mergeClassNames } from '../class-names';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from './table';
import { useRowWindow } from './use-row-window';

/** Room for two lines, or for a field and its error. */
const ROW_HEIGHT = 56;

export interface LongTableColumn {
  header: ReactNode;
  /** The column without one takes what is left. */
  width?: string;
  className?: string;
  /** Of the column that the rows are sorted by. */
  ariaSort?: 'ascending' | 'descending' | undefined;
}

interface LongTableProps<Row> {
  label: string;
  columns: readonly LongTableColumn[];
  rows: readonly Row[];
  rowHeight?: number;
  /** Of its frame: with a least width, a narrow window scrolls it sideways. */
  className?: string;
  /** What scrolls the table. */
  scroller: RefObject<HTMLElement | null>;
  /** In place of the rows while there are none. */
  emptyText: ReactNode;
  /** A `LongTableRow` with a key. */
  children: (row: Row) => ReactNode;
}

export function LongTable<Row>(props: LongTableProps<Row>) {
  const { label, columns, rows, rowHeight = ROW_HEIGHT, className, scroller, emptyText, children } = props;
  const body = useRef<HTMLTableSectionElement>(null);
  const { first, end } = useRowWindow(scroller, rows.length, rowHeight, body);
  const gap = (count: number) => count > 0 && <tr aria-hidden style={{ height: count * rowHeight }} />;
  return (
    // A frame that scrolls by itself would hold the header back.
    <Table
      aria-label={label}
      className="table-fixed"
      containerClassName={mergeClassNames('overflow-x-visible overflow-clip', className)}
    >
      <colgroup>
        {columns.map(({ width }, at) => (
          <col key={at} style={{ width }} />
        ))}
      </colgroup>
      <TableHeader className="sticky top-0 z-1">
        <tr>
          {columns.map(({ header, className, ariaSort }, at) => (
            <TableHead key={at} className={className} aria-sort={ariaSort}>
              {header}
            </TableHead>
          ))}
        </tr>
      </TableHeader>
      <TableBody ref={body} style={{ '--long-row': `${rowHeight}px` } as CSSProperties}>
        {gap(first)}
        {rows.slice(first, end).map(children)}
        {gap(rows.length - end)}
        {rows.length === 0 && (
          <tr>
            <TableCell colSpan={columns.length} className="h-20 text-center text-sm whitespace-normal text-secondary">
              {emptyText}
            </TableCell>
          </tr>
        )}
      </TableBody>
    </Table>
  );
}

export const LongTableRow = ({ isMarked, children }: { isMarked?: boolean; children: ReactNode }) => (
  <TableRow data-state={isMarked ? 'selected' : undefined} className="h-(--long-row)">
    {children}
  </TableRow>
);

/** Two lines of a cell, each cut where the column ends; the tooltip has them whole. */
export const TwoLines = ({ first, second }: { first: ReactNode; second: ReactNode }) => (
  <div className="flex min-w-0 flex-col">
    <div className="truncate">{first}</div>
    <div className="truncate text-xs text-secondary">{second}</div>
  </div>
);
