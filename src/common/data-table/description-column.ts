/** A record's description, which may be missing or long. */
import type { DataTableColumn, DataTableRow } from './table-columns';

export const descriptionColumn = <
  Row extends DataTableRow & { description: string | null },
>(): DataTableColumn<Row> => ({
  id: 'description',
  header: 'Descripción',
  enableSorting: false,
  meta: { minWidth: '12rem' },
  cell: ({ row }) => row.original.description || '—',
});
