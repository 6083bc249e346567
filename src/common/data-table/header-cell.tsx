/** A column's heading: a press sorts by it, and some columns have a filter beside their name. */
import type { Header } from '@tanstack/react-table';
import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../ui/class-names';
import { TableHead } from '../ui/lists/table';
import { DateColumnFilter, RangeColumnFilter, SelectColumnFilter } from './column-filter';
import { ACTION_COLUMNS, type dataTableFeatures, type DataTableRow } from './table-columns';

interface HeaderCellProps<Row extends DataTableRow> {
  header: Header<typeof dataTableFeatures, Row>;
  /**
   * This column's current filter value, handed on unchanged to whichever filter control the column
   * asks for.
   */
  filter: unknown;
  onFilter: (value: unknown) => void;
  /**
   * The heading as already drawn by the parent. The column's own `header` is read here only to
   * name the filter.
   */
  children: ReactNode;
}

export function HeaderCell<Row extends DataTableRow>({ header, filter, onFilter, children }: HeaderCellProps<Row>) {
  const { column } = header;
  // An `enableSorting` left out differs from false: the library then decides whether the heading
  // is a button, and no arrow is drawn, because the mark needs an explicit true.
  const { enableSorting, meta = {} } = column.columnDef;
  // The library refuses to sort a column without an accessor, but here the data hook sorts and needs only the id.
  const canSort = enableSorting ?? column.getCanSort();
  // Either 'asc', 'desc' or false. False gives the faded double arrow and leaves `aria-sort` off
  // the heading.
  const order = column.getIsSorted();
  const Mark = order === 'asc' ? ArrowUp : order === 'desc' ? ArrowDown : ChevronsUpDown;
  const own = column.columnDef.header;
  // A header that is a function or an element can't serve as a label, so the id takes its place.
  // The key `kind.of` gets the id `kind_of` from the library, and its filter is labelled with
  // that.
  const filterProps = { label: typeof own === 'string' ? own : column.id, value: filter, onChange: onFilter };
  return (
    <TableHead
      aria-sort={order ? (order === 'asc' ? 'ascending' : 'descending') : undefined}
      pinned={ACTION_COLUMNS.has(column.id)}
      style={{ width: meta.width }}
      className={meta.align === 'right' ? 'text-right' : undefined}
    >
      <div className="inline-flex items-center gap-1">
        {canSort ? (
          <button
            type="button"
            onClick={() => column.toggleSorting()}
            className={mergeClassNames(
              'inline-flex items-center gap-1 rounded-sm hover:text-main',
              meta.align === 'right' && 'flex-row-reverse',
            )}
          >
            {children}
            {enableSorting && <Mark aria-hidden className={mergeClassNames('size-3', !order && 'opacity-50')} />}
          </button>
        ) : (
          children
        )}
        {meta.filterVariant === 'select' && <SelectColumnFilter {...filterProps} options={meta.filterOptions ?? []} />}
        {meta.filterVariant === 'range' && <RangeColumnFilter {...filterProps} />}
        {meta.filterVariant === 'date' && <DateColumnFilter {...filterProps} />}
      </div>
    </TableHead>
  );
}
