/** One row of a list's table. */
import type { Row as TableRowModel } from '@tanstack/react-table';
import { memo, type ReactNode } from 'react';
import { mergeClassNames } from '../ui/class-names';
import { TableCell, TableRow } from '../ui/lists/table';
import { ColumnPart } from './column-part';
import { ACTION_COLUMNS, type DataTableColumn, type dataTableFeatures, type DataTableRow } from './table-columns';

interface DataRowProps<Row extends DataTableRow> {
  row: TableRowModel<typeof dataTableFeatures, Row>;
  isSelected: boolean;
  /** Not read: new columns make the row render again. */
  columns: readonly DataTableColumn<Row>[];
  /** Not read: names the visible columns, for the same purpose. */
  layout: string;
}

/** Memoized, so that typing in the search or opening a dialog doesn't render every row. */
export const DataRow = memo(function DataRow<Row extends DataTableRow>({ row, isSelected }: DataRowProps<Row>) {
  return (
    <TableRow
      tabIndex={-1}
      data-state={isSelected ? 'selected' : undefined}
      className="outline-none focus:shadow-[inset_2px_0_0_var(--accent-tone)]"
    >
      {row.getVisibleCells().map((cell) => {
        const { align, minWidth, className } = cell.column.columnDef.meta ?? {};
        return (
          <TableCell
            key={cell.id}
            minWidth={minWidth}
            pinned={ACTION_COLUMNS.has(cell.column.id)}
            className={mergeClassNames(align === 'right' && 'text-right', className)}
          >
            <ColumnPart draw={cell.column.columnDef.cell} context={cell.getContext()} />
          </TableCell>
        );
      })}
    </TableRow>
  );
}) as <Row extends DataTableRow>(props: DataRowProps<Row>) => ReactNode;
