/** Invites a member by e-mail to link the member app. */
import { Mail } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { NuboLinkStatus } from '@/features/people/nubo-link/public/nubo-link';
import { useInviteToNubo } from '../card/use-invite-to-nubo';
import { usableContact } from '../compose/recipient';

interface InviteToNuboButtonProps {
  memberId: string;
  memberDisplayName: string;
  memberEmail: string | null | undefined;
  /**
   * Without a status there is no partner to name, and the button is not rendered.
   */
  status: NuboLinkStatus | null | undefined;
}

/**
 * The button only opens the confirmation; the invitation starts there. While it is pending,
 * requests to open or close the dialog are ignored, and the callback given to the invitation hook
 * closes it.
 */
export function InviteToNuboButton({ memberId, memberDisplayName, memberEmail, status }: InviteToNuboButtonProps) {
  const [isAsking, setAsking] = useState(false);
  const invitation = useInviteToNubo(() => setAsking(false));
  // Has to stay below the hooks: React needs the same hooks in each render, and the status may
  // change between renders.
  if (!status?.partnerName || status.status === 'active') return null;

  // An unusable contact disables the button with the reason that no e-mail is registered, so the
  // dialog is not opened without a recipient.
  const email = usableContact(memberEmail);
  // A revoked link counts as a resend even without an earlier invitation date. The warning about
  // the previous invitation needs that date, so the two can differ.
  const isResend = status.status === 'revoked' || Boolean(status.lastInviteAt);
  const label = `${isResend ? 'Reenviar invitación a' : 'Invitar a'} ${status.partnerName}`;

  return (
    <PermissionGuard module="members" permissionLevel="update">
      <Button
        variant="neutral"
        size="small"
        icon={<Mail aria-hidden />}
        isLoading={invitation.isPending}
        disabledReason={email ? invitation.reason : 'El socio no tiene email registrado'}
        onClick={() => setAsking(true)}
      >
        {label}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(open) => invitation.isPending || setAsking(open)}
        title={`¿${label}?`}
        description={
          <>
            Se enviará un correo a <strong className="wrap-anywhere">{email}</strong> con un enlace para que{' '}
            <strong>{memberDisplayName}</strong> {isResend ? 'vuelva a vincular' : 'vincule'} su cuenta. El enlace
            expira en 7 días y solo puede usarse una vez.
          </>
        }
        actionLabel={invitation.isPending ? 'Enviando...' : 'Enviar invitación'}
        isLoading={invitation.isPending}
        disabledReason={invitation.reason}
        onConfirm={(event) => {
          // Leaves closing to the invitation's callback, so the dialog can stay up and show the
          // pending state.
          event.preventDefault();
          // It is still on screen while it fades out, and a second invitation would void the first.
          if (isAsking) invitation.mutate(memberId);
        }}
      >
        {status.lastInviteAt && (
          <p className="text-sm text-warning">La invitación anterior quedará invalidada al enviar esta.</p>
        )}
      </ConfirmDialog>
    </PermissionGuard>
  );
}
