/** Asks before a coupon or a loyalty level is deleted, and stays open until the server has done it. */
import type { ServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog, type ConfirmDialogProps } from '@/common/ui/overlays/confirm-dialog';

interface DeleteOfferDialogProps extends Pick<ConfirmDialogProps, 'open' | 'onOpenChange' | 'title' | 'description'> {
  offer: { id: string; name: string };
  deletion: ServerAction<string, unknown>;
}

export function DeleteOfferDialog({ offer, deletion, ...dialog }: DeleteOfferDialogProps) {
  const remove = () =>
    deletion.mutateAsync(offer.id).then(
      () => dialog.onOpenChange(false),
      (error: Error) => toast.error(error.message, { id: `delete-${offer.id}` }),
    );
  return (
    <ConfirmDialog
      {...dialog}
      onOpenChange={(next) => deletion.isPending || dialog.onOpenChange(next)}
      actionLabel="Eliminar"
      variant="danger"
      isLoading={deletion.isPending}
      disabledReason={deletion.reason}
      onConfirm={(event) => {
        event.preventDefault();
        // It can still be pressed while it fades out.
        if (dialog.open) void remove();
      }}
    >
      <p className="truncate rounded-control bg-recessed px-3 py-2 font-medium">{offer.name}</p>
    </ConfirmDialog>
  );
}
