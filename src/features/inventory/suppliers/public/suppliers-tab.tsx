/** The suppliers of the gym's products and their access to the portal. */
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { useProveedoresQuery } from '@/features/inventory/products/public/suppliers';
import { useEliminarProveedor } from '@/features/inventory/products/public/use-product-changes';
import { CatalogueDeletionDialog } from '@/features/inventory/records/public/catalogue-deletion-dialog';
import { PortalAccessDialog } from '@/features/people/provider-access/public/portal-access-dialog';
import { RevokeAccessDialog } from '@/features/people/provider-access/public/revoke-access-dialog';
import type { Supplier } from '@main/powersync/tables/row-types';
import { type SupplierAction, supplierColumns } from '../supplier-columns';
import { EditSupplierDialog } from '../supplier-form';
import { useAccesoAlPortal, useQuitarAcceso } from '../use-supplier-portal';

export { AddSupplierDialog } from '../supplier-form';
export { FUENTE_DE_PROVEEDORES } from '../use-supplier-portal';

/**
 * A row's action ends up in `chosen` together with its supplier, and `ActionDialog` turns that
 * pair into the matching dialog. Only one can be open at a time, since there is a single subject.
 */
export function SuppliersTab() {
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.inventory.suppliers.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.inventory.suppliers.delete' });
  const chosen = useDialogFor<{ action: SupplierAction; supplier: Supplier }>();
  // Its identity must not change between renders, or the memo below would build the columns again
  // each time.
  const onAction = useStableCallback((action: SupplierAction, supplier: Supplier) => chosen.show({ action, supplier }));
  const columns = useMemo(
    () => supplierColumns({ may: { edit: mayEdit, delete: mayDelete }, onAction }),
    [mayEdit, mayDelete, onAction],
  );
  // Without the right to edit, `onOpenRow` is undefined and rows don't lead to the form. The `key`
  // on the dialog makes React mount a new one when it changes, so that nothing typed for one
  // supplier carries over to the next.
  return (
    <>
      <QueryDataTable
        queryHook={useProveedoresQuery}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.proveedores' }}
        firstStep={{
          access: 'resources.inventory.suppliers.create',
          text: 'Registra al primero con «Agregar Proveedor».',
        }}
        onOpenRow={mayEdit ? (supplier) => chosen.show({ action: 'edit', supplier }) : undefined}
      />
      {chosen.subject && <ActionDialog key={chosen.key} {...chosen.subject} {...chosen.dialog} />}
    </>
  );
}

interface SupplierDialogProps {
  supplier: Supplier;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Each action has its own component, so that only the hooks of the chosen dialog run. What passes
 * the three checks goes to the access dialog, where "give" becomes "dar" and anything else
 * "restablecer"; a further action therefore needs its own check before the last line.
 */
function ActionDialog({ action, ...props }: SupplierDialogProps & { action: SupplierAction }) {
  if (action === 'edit') return <EditSupplierDialog {...props} />;
  if (action === 'revoke') return <RevokeDialog {...props} />;
  if (action === 'delete') return <DeleteDialog {...props} />;
  return <AccessDialog {...props} modo={action === 'give' ? 'dar' : 'restablecer'} />;
}

/**
 * `modo` isn't taken out here, so it reaches `PortalAccessDialog` within `dialog`.
 */
function AccessDialog({ supplier, ...dialog }: SupplierDialogProps & { modo: 'dar' | 'restablecer' }) {
  return <PortalAccessDialog {...dialog} provider={supplier} tipo="productos" acciones={useAccesoAlPortal()} />;
}

/**
 * The hook inside the markup is called at every render, without a condition, as React requires.
 * The text depends on `directoryId`, because a supplier from the directory loses only this gym
 * while another loses the portal altogether.
 */
const RevokeDialog = ({ supplier, ...dialog }: SupplierDialogProps) => (
  <RevokeAccessDialog
    {...dialog}
    provider={supplier}
    revoking={useQuitarAcceso()}
    description={
      supplier.directoryId
        ? `${supplier.name} es del directorio de Nubo: deja de ver los pedidos de tu gimnasio, pero sigue atendiendo a otros.`
        : `${supplier.name} ya no podrá entrar al portal ni verá tus pedidos. Los pedidos ya hechos se quedan en la lista.`
    }
  />
);

/**
 * `onDelete` has to return the promise of `mutateAsync`: the shared dialog awaits it to choose
 * between the success notice and the error one. With `mutate` it would announce success at once.
 * No `explain` is given, so a failure shows the general title with the error's own message.
 */
function DeleteDialog({ supplier: { id, name }, ...dialog }: SupplierDialogProps) {
  const deleting = useEliminarProveedor();
  return (
    <CatalogueDeletionDialog
      {...dialog}
      title="Eliminar Proveedor"
      name={name}
      consequence="Esta acción marcará el proveedor como eliminado pero se mantendrá en la base de datos."
      isDeleting={deleting.isPending}
      onDelete={() => deleting.mutateAsync(id)}
      done={{ title: 'Proveedor eliminado', description: `${name} ha sido eliminado correctamente.` }}
    />
  );
}
