/** Asks before a challenge is published, cancelled or deleted. */
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { Challenge } from '../records/challenge';
import { useDeleteGymChallenge, useSetGymChallengeStatus } from '../records/use-challenge-changes';

const wordsFor = (title: string) =>
  ({
    publish: {
      title: 'Publicar reto',
      description: `Al publicar “${title}” se enviará a la app de tus socios y comprometes los premios configurados. ¿Continuar?`,
      cancelLabel: 'Volver',
      actionLabel: 'Publicar',
    },
    cancel: {
      title: 'Cancelar reto',
      description: `Cancelar “${title}” lo retira de la app y notifica a los socios que ya se unieron. ¿Continuar?`,
      cancelLabel: 'Volver',
      actionLabel: 'Cancelar reto',
      variant: 'danger',
    },
    delete: {
      title: 'Eliminar reto',
      description: `¿Seguro que deseas eliminar el reto “${title}”? Esta acción no se puede deshacer desde aquí.`,
      actionLabel: 'Eliminar',
      variant: 'danger',
    },
  }) as const;

export interface ChallengeQuestion {
  action: 'publish' | 'cancel' | 'delete';
  challenge: Challenge;
}

interface ChallengeConfirmationProps extends ChallengeQuestion {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function ChallengeConfirmation({ action, challenge: { id, title }, ...dialog }: ChallengeConfirmationProps) {
  const statusChange = useSetGymChallengeStatus();
  const deletion = useDeleteGymChallenge();
  const isDeleting = action === 'delete';
  const isLoading = (isDeleting ? deletion : statusChange).isPending;

  function confirm() {
    // It takes clicks while it fades out.
    if (!dialog.open) return;
    const write = isDeleting
      ? deletion.mutateAsync(id)
      : statusChange.mutateAsync({ id, status: action === 'publish' ? 'PUBLISHED' : 'CANCELLED' });
    write.catch((error: Error) => toast.error(error.message));
  }

  return (
    <ConfirmDialog
      {...dialog}
      {...wordsFor(title)[action]}
      {...(isLoading && { isLoading, actionLabel: isDeleting ? 'Eliminando…' : 'Procesando…' })}
      onConfirm={confirm}
    />
  );
}
