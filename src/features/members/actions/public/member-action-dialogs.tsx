/** Confirmations for suspending and reactivating a member, and for removing them from the access terminals. */
import { type ReactNode, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Alert } from '@/common/ui/feedback/alert';
import { ConfirmDialog, type ConfirmDialogProps } from '@/common/ui/overlays/confirm-dialog';
import { type AnyMember, memberDisplayName } from '@/features/members/records/public/member-record';

interface MemberActionDialogProps {
  /** Open while there is one. */
  member: AnyMember | null;
  /**
   * Called by the dialog when it wants to open or close. The owner has to set `member` to null for
   * it to close, as `open` is derived from that alone.
   */
  onOpenChange: (open: boolean) => void;
  onConfirm: () => void;
}

/**
 * `open` and `description` are left out because `MemberQuestion` works them out itself: the first
 * from `member`, the second by handing the bold name to `describe`.
 */
type MemberQuestionProps = MemberActionDialogProps &
  Omit<ConfirmDialogProps, 'open' | 'description'> & { describe: (name: ReactNode) => ReactNode };

function MemberQuestion({ member, describe, ...dialog }: MemberQuestionProps) {
  // The name stays while the dialog fades away.
  const [named, setNamed] = useState(member);
  // Setting state during render makes React render again at once, before the old name is shown.
  // The comparison stops that from looping. When `member` goes from Ana to null, nothing is set:
  // `open` turns false while `named` still holds Ana.
  if (member && member !== named) setNamed(member);
  // Null until a first member is given, and the dialog is closed for as long as that lasts.
  const name = named && memberDisplayName(named);
  return (
    <ConfirmDialog {...dialog} open={member !== null} description={describe(<b className="text-main">{name}</b>)} />
  );
}

export const SuspendMemberDialog = (props: MemberActionDialogProps) => (
  <MemberQuestion
    {...props}
    title="¿Suspender socio?"
    describe={(name) => (
      <>¿Estás seguro de que deseas suspender a {name}? Esta acción puede revertirse más tarde reactivando el socio.</>
    )}
    actionLabel="Suspender"
    variant="danger"
  />
);

export const ReactivateMemberDialog = (props: MemberActionDialogProps) => (
  <MemberQuestion
    {...props}
    title="¿Reactivar socio?"
    describe={(name) => (
      <>¿Estás seguro de que deseas reactivar a {name}? El socio volverá a estar activo y podrá acceder al gimnasio.</>
    )}
    actionLabel="Reactivar"
  />
);

/**
 * Without the permission the question still opens, with a shorter label on its action and the
 * reason why it can't be done. With it, `disabledReason` is false, so no reason is given.
 */
export function RemoveFromDevicesConfirmation(props: MemberActionDialogProps) {
  const { hasAccess } = usePermissionGuard({ access: 'members.remove_device' });
  return (
    <MemberQuestion
      {...props}
      title={
        <>
          Eliminar del Dispositivo
          <span className="block font-sans text-sm font-normal text-secondary">Control de acceso biométrico</span>
        </>
      }
      describe={(name) => (
        <>¿Está seguro de que desea eliminar a {name} de todos los dispositivos de control de acceso?</>
      )}
      actionLabel={hasAccess ? 'Eliminar del Dispositivo' : 'Eliminar'}
      disabledReason={!hasAccess && 'No tienes permiso para hacerlo.'}
      variant="danger"
    >
      <Alert kind="warning">
        Esta acción eliminará el registro del socio de los dispositivos Hikvision. El socio perderá el acceso mediante
        reconocimiento facial hasta que sea sincronizado nuevamente.
      </Alert>
    </MemberQuestion>
  );
}
