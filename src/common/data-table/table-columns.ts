/** The columns of a list's table as its screen describes them. */
import {
  columnFilteringFeature,
  columnVisibilityFeature,
  rowPaginationFeature,
  rowSelectionFeature,
  rowSortingFeature,
  tableFeatures,
  type ColumnDef,
} from '@tanstack/react-table';

export type FilterOption = string | { value: string; label: string };

interface ColumnMeta {
  /** Gives the header a filter: a choice of several values, or a lowest and a highest number. */
  filterVariant?: 'select' | 'range' | (string & {});
  /** The choices of a "select" filter. */
  filterOptions?: readonly FilterOption[];
  align?: 'right';
  /** Any CSS width; it keeps the columns in place while pages turn. */
  width?: string;
  /** Of the cells. */
  className?: string;
}

export const dataTableFeatures = tableFeatures({
  columnFilteringFeature,
  columnVisibilityFeature,
  rowPaginationFeature,
  rowSelectionFeature,
  rowSortingFeature,
  columnMeta: {} as ColumnMeta,
  tableMeta: {} as object,
});

export interface DataTableRow {
  id: string;
}

/** Keep the same list between renders: a new one draws every row again. */
export type DataTableColumn<Row extends DataTableRow> = ColumnDef<typeof dataTableFeatures, Row>;

/** Columns for marking rows show while rows can be marked; these and the settings column are never offered for hiding. */
export const SELECTION_COLUMNS = ['select', 'selection'];
const RESERVED_COLUMNS = new Set([...SELECTION_COLUMNS, 'settings']);

export interface HideableColumn {
  id: string;
  label: string;
}

export function hideableColumnsOf<Row extends DataTableRow>(
  columns: readonly DataTableColumn<Row>[],
): HideableColumn[] {
  return columns.flatMap((column) => {
    const key = 'accessorKey' in column ? String(column.accessorKey) : '';
    const id = column.id ?? key.replaceAll('.', '_');
    // A header that takes parameters draws more than a name.
    const header: unknown = column.header;
    const label = typeof header === 'function' && header.length === 0 ? (header as () => unknown)() : header;
    const isHideable = id && typeof label === 'string' && column.enableHiding !== false && !RESERVED_COLUMNS.has(id);
    return isHideable ? [{ id, label }] : [];
  });
}
