/** A list whose rows are edited and deleted in dialogs. A click on a row edits it. */
import { Pencil, Trash2 } from 'lucide-react';
import { type ComponentType, useMemo } from 'react';
import { useDialogFor } from '../ui/hooks/use-dialog-for';
import { QueryDataTable, type QueryDataTableProps } from './query-data-table';
import { RowActionsMenu } from './row-actions-menu';
import type { DataTableColumn, DataTableRow } from './table-columns';

export interface RowDialogProps<Row> {
  row: Row;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

interface EditableTableProps<Row extends DataTableRow> extends Pick<
  QueryDataTableProps<Row>,
  'queryHook' | 'columns' | 'columnPicker' | 'firstStep'
> {
  /** False for a user who may not edit, or not delete. */
  editDialog: ComponentType<RowDialogProps<Row>> | false;
  /**
   * Whether this is given also decides on the menu entry: with false, rows offer no "Eliminar".
   */
  deletionDialog: ComponentType<RowDialogProps<Row>> | false;
}

export function EditableTable<Row extends DataTableRow>(props: EditableTableProps<Row>) {
  const { columns, editDialog: EditDialog, deletionDialog: DeletionDialog, ...table } = props;
  const editing = useDialogFor<Row>();
  const deletion = useDialogFor<Row>();
  // Taken out of the hooks' results so that the memo below depends on these two functions alone
  // and not on the objects around them.
  const [edit, remove] = [editing.show, deletion.show];
  const [mayEdit, mayDelete] = [Boolean(EditDialog), Boolean(DeletionDialog)];
  // Rows render again when they get a new columns array, so the array is kept while its inputs
  // stay the same. A caller that builds `columns` anew at each render undoes this.
  const withActions = useMemo<readonly DataTableColumn<Row>[]>(() => {
    // Without either right there is nothing to put in a menu, so the column is left out
    // altogether.
    if (!mayEdit && !mayDelete) return columns;
    return [
      ...columns,
      {
        id: 'actions',
        header: 'Acciones',
        enableSorting: false,
        enableHiding: false,
        // An action the user lacks becomes a false entry in the group. The two actions share one
        // callback, which picks the function by name and passes it the record behind the row.
        cell: ({ row }) => (
          <RowActionsMenu
            label="Abrir menú"
            heading="Acciones"
            groups={[
              [
                mayEdit && { action: 'edit', label: 'Editar', Icon: Pencil },
                mayDelete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true },
              ],
            ]}
            onAction={(action) => (action === 'edit' ? edit : remove)(row.original)}
          />
        ),
      },
    ];
  }, [columns, mayEdit, mayDelete, edit, remove]);
  // Each dialog is mounted only once a row has been chosen for it. Without an edit dialog
  // `onOpenRow` is undefined, so a click has nothing to open even if deletion is allowed.
  return (
    <>
      <QueryDataTable {...table} columns={withActions} onOpenRow={mayEdit ? edit : undefined} />
      {EditDialog && editing.subject && <EditDialog key={editing.key} row={editing.subject} {...editing.dialog} />}
      {DeletionDialog && deletion.subject && (
        <DeletionDialog key={deletion.key} row={deletion.subject} {...deletion.dialog} />
      )}
    </>
  );
}
