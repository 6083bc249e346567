/** Archives a role on the server. It leaves the list when sync brings the change. */
import type { Read } from '@/common/async/read';
import { useAction } from '@/common/async/use-action';
import { personFullName } from '@/common/people/person-name';
import { ROUTES } from '@/common/routing/routes';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useAuthStore } from '@/common/session/session';
import { countOf } from '@/common/text/counts';
import { PageLink } from '@/common/ui/controls/page-link';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { type RoleHolder, useOnlyHolders } from '@/features/people/users/public/role-holders';
import { useRoleEditorStore } from '../model/editor-store';
import { describeSaveFailure } from '../save/failure-texts';
import { roleAccessClient } from '../save/role-access-client';
import type { RoleRecord } from '../use-roles';

/**
 * The client reports a refusal in its answer, so it is turned into an exception here: that is what
 * leads useAction to onError instead of onSuccess.
 */
async function deleteRole({ id }: RoleRecord): Promise<void> {
  const answer = await roleAccessClient.deleteRole(id);
  if (answer.ok) return;
  const { title, message } = describeSaveFailure(answer.failure);
  // The message may be empty; the title then takes its place, so that the toast has a description.
  throw new Error(message || title);
}

/**
 * The dialog closes through onDeleted after a success only. A failure just shows a toast and
 * leaves the dialog open, so the user can try again.
 */
const useDeleteRole = (onDeleted: () => void) =>
  useAction(deleteRole, {
    onSuccess(_, role) {
      toast.success(`Rol «${role.name}» eliminado`);
      // Read when the deletion has finished, not when the dialog rendered, so the check sees the
      // role that is open in the editor at that moment.
      const { session, discard } = useRoleEditorStore.getState();
      // Drops the editor's session only if it belongs to the deleted role; unsaved work on another
      // role survives. A role not created yet has a null roleId and never matches.
      if (session?.roleId === role.id) discard();
      onDeleted();
    },
    onError: (error) => toast.error('No se pudo eliminar el rol', { description: error.message }),
  });

/**
 * Stays mounted after closing, with open set to false, so the parent must keep passing a role.
 */
export function DeleteRoleDialog({ role, open, onClose }: { role: RoleRecord; open: boolean; onClose: () => void }) {
  const deletion = useDeleteRole(onClose);
  const network = useOnlineOnlyAction();
  // People for whom this is the only staff role. The confirm button shows as loading until this is
  // known, so nobody confirms before the warning could appear.
  const lockedOut = useOnlyHolders(role.id);
  const label = deletion.isPending ? 'Eliminando...' : 'Eliminar rol';
  // Attempts to close are ignored while the deletion is pending, which keeps the dialog there
  // until its outcome is known.
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={() => !deletion.isPending && onClose()}
      title={`¿Eliminar el rol «${role.name}»?`}
      description="Quienes lo tienen asignado dejan de tener lo que les daba. El rol se archiva: no se borra su historial."
      variant="danger"
      actionLabel={lockedOut.isLoading ? 'Comprobando…' : label}
      isLoading={deletion.isPending || lockedOut.isLoading}
      disabledReason={network.reason}
      onConfirm={(event) => {
        // Closing is left to onDeleted, once the server has accepted, and not to the click.
        event.preventDefault();
        // The component outlives its closing, so a late confirmation on a dialog that is already
        // closed must not delete anything.
        if (open) deletion.mutate(role);
      }}
    >
      <LockedOutNotice read={lockedOut} />
    </ConfirmDialog>
  );
}

/** All of them: once the role is gone, no screen tells whom it locked out. */
function LockedOutNotice({ read }: { read: Read<RoleHolder[]> }) {
  // Used to mark the viewer in the list, who would be locking themselves out.
  const ownId = useAuthStore(({ user }) => user?.id);
  if (read.error) return <ReadFailureAlert read={read} what="las personas que sólo tienen este rol" />;
  // Covers both a read without data yet and an empty list: with nobody locked out there is no
  // warning.
  if (!read.data?.length) return null;
  const { length } = read.data;
  return (
    <Alert kind="warning" title={`${countOf(length, 'persona ya no podrá', 'personas ya no podrán')} entrar`}>
      <p>{length === 1 ? 'No tiene' : 'No tienen'} otro rol de personal. Dáselo antes de eliminar éste:</p>
      <ul className="mt-1 max-h-40 list-disc overflow-y-auto pl-5">
        {read.data.map((person) => (
          <li key={person.id}>
            <PageLink href={ROUTES.USERS.DETAIL(person.id)} className="text-accent-tone hover:underline">
              {personFullName(person)}
            </PageLink>
            {person.id === ownId && ' (tú)'}
          </li>
        ))}
      </ul>
    </Alert>
  );
}
