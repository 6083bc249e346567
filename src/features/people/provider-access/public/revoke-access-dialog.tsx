/** Asks before a provider's access to the portal is taken away. */
import { messageForUser } from '@/common/async/action-error';
import type { ServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';

interface RevokeAccessDialogProps {
  provider: { id: string; name: string };
  description: string;
  /**
   * Its variable is the provider's id. The caller creates the action, so the pending and blocked
   * states shown here are the caller's too.
   */
  revoking: ServerAction<string, unknown>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function RevokeAccessDialog(props: RevokeAccessDialogProps) {
  const { provider, description, revoking, open, onOpenChange } = props;

  // Never rejects for a failed request: the error ends in a toast, which is why the click handler
  // can drop the promise.
  async function revoke() {
    try {
      await revoking.mutateAsync(provider.id);
      toast.success(`${provider.name} ya no entra al portal`);
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo quitar el acceso'));
    }
    // Reached after success and failure alike. The toast carries the error, so the dialog need not
    // stay for it.
    onOpenChange(false);
  }

  // Requests to close are ignored while the removal is pending; `revoke` closes the dialog through
  // `onOpenChange` directly.
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => revoking.isPending || onOpenChange(next)}
      title="Quitar el acceso al portal"
      description={description}
      actionLabel="Quitar acceso"
      variant="danger"
      isLoading={revoking.isPending}
      disabledReason={revoking.blocked && revoking.reason}
      onConfirm={(event) => {
        // Stops the click's default, so that closing is left to `revoke`, after the answer.
        event.preventDefault();
        void revoke();
      }}
    />
  );
}
