/** Archives a role on the server. It leaves the list when sync brings the change. */
import { useAction } from '@/common/async/use-action';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { useRoleEditorStore } from '../model/editor-store';
import { describeSaveFailure } from '../save/failure-texts';
import { roleAccessClient } from '../save/role-access-client';
import type { RoleRecord } from '../use-roles';

async function deleteRole({ id }: RoleRecord): Promise<void> {
  const answer = await roleAccessClient.deleteRole(id);
  if (answer.ok) return;
  const { title, message } = describeSaveFailure(answer.failure);
  throw new Error(message || title);
}

const useDeleteRole = (onDeleted: () => void) =>
  useAction(deleteRole, {
    onSuccess(_, role) {
      toast.success(`Rol «${role.name}» eliminado`);
      const { session, discard } = useRoleEditorStore.getState();
      if (session?.roleId === role.id) discard();
      onDeleted();
    },
    onError: (error) => toast.error('No se pudo eliminar el rol', { description: error.message }),
  });

export function DeleteRoleDialog({ role, open, onClose }: { role: RoleRecord; open: boolean; onClose: () => void }) {
  const deletion = useDeleteRole(onClose);
  const network = useOnlineOnlyAction();
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={() => !deletion.isPending && onClose()}
      title={`¿Eliminar el rol «${role.name}»?`}
      description="Quienes lo tienen asignado dejan de tener lo que les daba. El rol se archiva: no se borra su historial."
      variant="danger"
      actionLabel={deletion.isPending ? 'Eliminando...' : 'Eliminar rol'}
      isLoading={deletion.isPending}
      disabledReason={network.reason}
      onConfirm={(event) => {
        event.preventDefault();
        if (open) deletion.mutate(role);
      }}
    />
  );
}
