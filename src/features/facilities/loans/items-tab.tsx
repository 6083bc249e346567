/** What the branch lends. */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { optionsOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { CellText } from '@/common/ui/lists/table';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import type { LoanItem } from '@main/powersync/tables/row-types';
import { ConditionBadge } from './condition-badge';
import { LoanItemFormDialog } from './loan-item-form-dialog';
import { LOAN_CONDITION_OPTIONS, LOAN_ITEM_TYPE_LABELS, loanItemTypeLabel } from './public/loan-texts';
import { useDeleteLoanItem } from './use-loan-changes';
import { useLoanItemsTable } from './use-loans';

/**
 * What a row's buttons can do. The columns live outside the component and cannot reach its
 * dialogs, so `ItemsTab` hands these two functions to the table as `meta`.
 */
interface Actions {
  edit: (item: LoanItem) => void;
  remove: (item: LoanItem) => void;
}

/**
 * Defined once at module level, so the table gets the same array on each render. The cells that
 * show a code as text, such as the type, keep the raw code as the column's value; the filter
 * options for type and condition belong to those codes.
 */
const COLUMNS: DataTableColumn<LoanItem>[] = [
  {
    accessorKey: 'name',
    header: 'Artículo',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '30%', minWidth: '12rem', className: 'font-medium' },
    cell: ({ row }) => <CellText note={row.original.description}>{row.original.name}</CellText>,
  },
  {
    accessorKey: 'itemType',
    header: 'Tipo',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: optionsOf(LOAN_ITEM_TYPE_LABELS),
    },
    cell: ({ row }) => <Badge outline>{loanItemTypeLabel(row.original.itemType)}</Badge>,
  },
  {
    accessorKey: 'availableQuantity',
    header: 'Disponible',
    enableSorting: true,
    meta: { align: 'right' },
    // Exactly zero turns red: with 0 of 5 on the shelf nothing is left to lend, while 1 of 5 looks
    // like any other number.
    cell: ({ row: { original: item } }) => (
      <span className={item.availableQuantity === 0 ? 'font-medium text-danger' : undefined}>
        {item.availableQuantity}
      </span>
    ),
  },
  { accessorKey: 'totalQuantity', header: 'Total', enableSorting: true, meta: { align: 'right' } },
  {
    accessorKey: 'currentCondition',
    header: 'Condición',
    enableSorting: true,
    meta: { filterVariant: 'select', filterOptions: LOAN_CONDITION_OPTIONS },
    cell: ({ row }) => <ConditionBadge condition={row.original.currentCondition} />,
  },
  {
    accessorKey: 'barcode',
    header: 'Código',
    enableSorting: true,
    // `||` rather than `??`, so that an empty code shows the dash just as null does.
    cell: ({ row }) => row.original.barcode || '-',
  },
  {
    id: 'actions',
    header: 'Acciones',
    enableSorting: false,
    enableHiding: false,
    cell: ({ row: { original: item }, table }) => {
      // The cast is unchecked. A table that uses these columns without passing `Actions` as its
      // `meta` compiles, but fails here as soon as a row is drawn or a button pressed.
      const { edit, remove } = table.options.meta as Actions;
      return (
        <span className="flex justify-end gap-1">
          <PermissionGuard access="loans.items.edit">
            <IconButton icon={<Pencil aria-hidden />} label={`Editar ${item.name}`} onClick={() => edit(item)} />
          </PermissionGuard>
          <PermissionGuard access="loans.items.delete">
            <IconButton
              variant="danger"
              icon={<Trash2 aria-hidden />}
              label={`Eliminar ${item.name}`}
              onClick={() => remove(item)}
            />
          </PermissionGuard>
        </span>
      );
    },
  },
];

export function ItemsTab() {
  // The item is wrapped in an object because a new one has none: `show({})` still gives a truthy
  // subject, which opens the empty form, whereas a bare `undefined` would look like a closed
  // dialog.
  const editing = useDialogFor<{ item?: LoanItem }>();
  const deletion = useDialogFor<LoanItem>();
  const deleting = useDeleteLoanItem();
  const actions: Actions = { edit: (item) => editing.show({ item }), remove: deletion.show };

  // Resolves to true or false and does not reject when the server refuses, for example because
  // loans of the item are still out. The toast then carries the reason, and the result tells the
  // dialog whether the item is gone.
  async function remove({ id }: LoanItem) {
    try {
      // `mutateAsync` is needed here: it rejects on failure, while `mutate` would return at once
      // and the success toast would show regardless.
      await deleting.mutateAsync(id);
    } catch (error) {
      toast.error('No se pudo eliminar el artículo', { description: messageForUser(error, '') });
      return false;
    }
    toast.success('Artículo eliminado correctamente');
    return true;
  }

  // Both dialogs exist only while they have a subject. `editing.key` mounts the form anew for an
  // opening, so values typed for one item do not turn up in the next. The `!` in `onDelete` holds
  // because the dialog is drawn only with a subject; TypeScript loses that narrowing inside the
  // callback.
  return (
    <>
      <QueryDataTable
        queryHook={useLoanItemsTable}
        columns={COLUMNS}
        columnPicker={{ storageKey: 'nubo.columnas.prestamos-articulos' }}
        firstStep={{ access: 'loans.items.create', text: 'Registra el primero con «Nuevo Artículo».' }}
        meta={actions}
        extraButtons={
          <PermissionGuard access="loans.items.create">
            <Button icon={<Plus aria-hidden />} onClick={() => editing.show({})}>
              Nuevo Artículo
            </Button>
          </PermissionGuard>
        }
      />
      {editing.subject && <LoanItemFormDialog key={editing.key} item={editing.subject.item} {...editing.dialog} />}
      {deletion.subject && (
        <DeletionDialog
          {...deletion.dialog}
          title="¿Eliminar artículo?"
          description="Esta acción no se puede deshacer. El artículo será eliminado permanentemente del catálogo. No se puede eliminar si tiene préstamos activos."
          isDeleting={deleting.isPending}
          onDelete={() => remove(deletion.subject!)}
        />
      )}
    </>
  );
}
