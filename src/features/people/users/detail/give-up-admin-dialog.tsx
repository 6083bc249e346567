/** Asks before administrators take their own role away: nobody below them can give it back. */
import { personFullName } from '@/common/people/person-name';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { useOtherAdmins } from '../public/role-holders';

interface GiveUpAdminDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  roleName: string;
  onConfirm: () => void;
}

/**
 * Names the other administrators, or warns that there are none. While they are being read the
 * button is in its loading state; if the read fails, an alert says so and the role can still be
 * given up.
 */
export function GiveUpAdminDialog({ open, onOpenChange, roleName, onConfirm }: GiveUpAdminDialogProps) {
  // Reads only while the dialog is open.
  const others = useOtherAdmins({ enabled: open });
  // Has three outcomes that must stay apart: undefined when nothing was read, '' when nobody else
  // holds the role, and otherwise the names. The warning tests for '' exactly, so a failed read
  // isn't passed off as "nobody".
  const names = others.data?.map(personFullName).join(', ');
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      title={`¿Quitarte el rol «${roleName}»?`}
      description={`Dejas de tener lo que te da.${names ? ` Después sólo te lo puede devolver otro administrador: ${names}.` : ''}`}
      actionLabel={others.isLoading ? 'Comprobando…' : 'Quitarme el rol'}
      variant="danger"
      isLoading={others.isLoading}
      // It is still on screen while it fades out.
      onConfirm={() => open && onConfirm()}
    >
      {others.error && <ReadFailureAlert read={others} what="los demás administradores" />}
      {names === '' && (
        <Alert kind="warning" title="Nadie más tiene este rol">
          Puede que después nadie del gimnasio te lo pueda devolver. Dáselo antes a otra persona.
        </Alert>
      )}
    </ConfirmDialog>
  );
}
