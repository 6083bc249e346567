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
  /** Gives the header a filter: a choice of several values, a lowest and a highest number, or a day. */
  filterVariant?: 'select' | 'range' | 'date' | (string & {});
  /** The choices of a "select" filter. */
  filterOptions?: readonly FilterOption[];
  align?: 'right';
  /** Any CSS width; it keeps the columns in place while pages turn. */
  width?: string;
  /** Lets a column of long texts shrink down to this CSS width. Other columns are never narrower than their content. */
  minWidth?: string;
  /** Leaves a narrow table to the other columns until the user asks for it. It must be one that can be hidden. */
  yields?: true;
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

/** Keep the same list between renders: a new one renders every row again. */
export type DataTableColumn<Row extends DataTableRow> = ColumnDef<typeof dataTableFeatures, Row>;

/** The column with a row's checkbox. It shows only while rows can be selected. */
export const SELECTION_COLUMNS = ['select', 'selection'];
/** The column with a row's menu or buttons. It comes last and stays in view. */
export const ACTION_COLUMNS: ReadonlySet<string> = new Set(['actions', 'settings']);
/** Never offered for hiding. */
const RESERVED_COLUMNS = new Set([...SELECTION_COLUMNS, 'settings']);

export interface HideableColumn {
  id: string;
  label: string;
  yields: boolean;
}

export function hideableColumnsOf<Row extends DataTableRow>(
  columns: readonly DataTableColumn<Row>[],
): HideableColumn[] {
  return columns.flatMap((column) => {
    const key = 'accessorKey' in column ? String(column.accessorKey) : '';
    const id = column.id ?? key.replaceAll('.', '_');
    // A header that takes parameters renders more than a name.
    const header: unknown = column.header;
    const label = typeof header === 'function' && header.length === 0 ? (header as () => unknown)() : header;
    const isHideable = id && typeof label === 'string' && column.enableHiding !== false && !RESERVED_COLUMNS.has(id);
    return isHideable ? [{ id, label, yields: column.meta?.yields === true }] : [];
  });
}
