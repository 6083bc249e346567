/** "Activo" or "Inactivo", with a filter that `wantedState` reads. */
import { Status } from '../ui/display/status';
import type { DataTableColumn, DataTableRow } from './table-columns';

/**
 * A function, so that each table gets the column typed for its own rows.
 */
export const activeColumn = <Row extends DataTableRow & { isActive: boolean }>(): DataTableColumn<Row> => ({
  id: 'isActive',
  // Yields a boolean, while the filter's choices are the strings 'true' and 'false': the two never
  // match without a conversion.
  accessorFn: ({ isActive }) => isActive,
  header: 'Estado',
  enableSorting: true,
  meta: {
    filterVariant: 'select',
    filterOptions: [
      { value: 'true', label: 'Activo' },
      { value: 'false', label: 'Inactivo' },
    ],
  },
  cell: ({ row }) => (row.original.isActive ? <Status>Activo</Status> : <Status tone="off">Inactivo</Status>),
});
