/** For a list whose rows can be edited and deleted in dialogs: the column that opens them, and their state. */
import { Pencil, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { useDialogFor } from '../ui/hooks/use-dialog-for';
import { RowActionsMenu } from './row-actions-menu';
import type { DataTableColumn, DataTableRow } from './table-columns';

/** `columns` must stay the same list. */
export function useRowDialogs<Row extends DataTableRow>(
  columns: readonly DataTableColumn<Row>[],
  { mayEdit, mayDelete }: { mayEdit: boolean; mayDelete: boolean },
) {
  // Editing and deletion keep separate states, because the caller gets both back and shows a
  // dialog for each.
  const editing = useDialogFor<Row>();
  const deletion = useDialogFor<Row>();
  // Taken out so that the memo below depends on the two functions, not on the state objects around
  // them.
  const [edit, remove] = [editing.show, deletion.show];
  // A new array counts as new columns for code that memoizes on the list, as `useHiddenColumns`
  // does.
  const withActions = useMemo<DataTableColumn<Row>[]>(
    () => [
      ...columns,
      {
        id: 'actions',
        header: 'Acciones',
        enableSorting: false,
        enableHiding: false,
        // A permission that is lacking leaves `false` in its place in the group. Any action other
        // than 'edit' opens the deletion, so a third one needs its own branch.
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
    ],
    [columns, mayEdit, mayDelete, edit, remove],
  );
  return { columns: withActions, editing, deletion };
}
