/** A table in the dialog's scrolling body that may have thousands of rows: only those in sight are drawn. */
import { type ReactNode, type RefObject, useRef } from 'react';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { useRowWindow } from '@/common/ui/lists/use-row-window';

/** Room for two lines, or for a field and its error. */
const ROW_HEIGHT = 56;

export interface LongTableColumn {
  header: ReactNode;
  /** The column without one takes what is left. */
  width?: string;
  className?: string;
}

interface LongTableProps<Row> {
  label: string;
  columns: readonly LongTableColumn[];
  rows: readonly Row[];
  scroller: RefObject<HTMLElement | null>;
  /** In place of the rows while there are none. */
  emptyText: string;
  /** A `LongTableRow` with a key. */
  children: (row: Row) => ReactNode;
}

export function LongTable<Row>({ label, columns, rows, scroller, emptyText, children }: LongTableProps<Row>) {
  const body = useRef<HTMLTableSectionElement>(null);
  const { first, end } = useRowWindow(scroller, rows.length, ROW_HEIGHT, body);
  const gap = (count: number) => count > 0 && <tr aria-hidden style={{ height: count * ROW_HEIGHT }} />;
  return (
    // A frame that scrolls by itself would hold the header back.
    <Table aria-label={label} className="table-fixed" containerClassName="overflow-x-visible overflow-clip">
      <colgroup>
        {columns.map(({ width }, at) => (
          <col key={at} style={{ width }} />
        ))}
      </colgroup>
      <TableHeader className="sticky top-0 z-1">
        <tr>
          {columns.map(({ header, className }, at) => (
            <TableHead key={at} className={className}>
              {header}
            </TableHead>
          ))}
        </tr>
      </TableHeader>
      <TableBody ref={body}>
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
  <TableRow data-state={isMarked ? 'selected' : undefined} style={{ height: ROW_HEIGHT }}>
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
