/** Asks before a challenge is published, cancelled or deleted. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { mayHaveWinners } from '@/common/rules/challenges/challenge-rules';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { ASK_FOR_WINNERS, type Challenge } from '../records/challenge';
import { useDeleteGymChallenge, useSetGymChallengeStatus } from '../records/use-challenge-changes';
import { useSyncChallengeWinners } from '../records/use-prize-changes';
import { whyNotDeletable } from './challenge-item';

/**
 * `as const` keeps `'danger'` a literal type, so that the chosen entry can be spread into the
 * dialog's props.
 */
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
  /** Undefined while no winners are known here. */
  pendingPrizes: number | undefined;
}

/**
 * Shown when the app names no winner for a published challenge but hasn't settled the result
 * either: zero winners isn't final then.
 */
const NOT_SETTLED =
  'La app todavía no da a conocer a los ganadores. Elimina el reto después, o cancélalo antes si ya no habrá premios.';

/** Deletes the challenge once it is certain that nobody has won a prize which the gym doesn't know of. */
function useDeletion(challenge: Challenge, pendingPrizes: number | undefined) {
  const deletion = useDeleteGymChallenge();
  // The callback has nothing to do, because `run` reads the answer from `mutateAsync`.
  const winners = useSyncChallengeWinners(() => {});
  // A known count, zero included, makes the question needless. The time is a parameter because
  // rendering goes by the clock tick and `run` by the present moment.
  const mustAsk = (now: number) => pendingPrizes === undefined && mayHaveWinners(challenge, now);
  const asks = mustAsk(useClockTick());
  // Asking for the winners needs a permission of its own. Without it, a challenge that may have
  // winners can't be deleted here, and `disabledReason` says so.
  const { hasAccess: mayAsk } = usePermissionGuard({ access: 'challenges.detail.sync' });
  return {
    isPending: deletion.isPending || winners.isPending,
    disabledReason: asks && (mayAsk ? winners.blocked && winners.reason : ASK_FOR_WINNERS),
    // The winners must be asked for before the deletion. If that request fails, the rejection
    // leaves this method before anything is deleted.
    async run(): Promise<void> {
      // The time is read anew, as the last tick may lie before the moment from which there can be
      // winners.
      if (mustAsk(Date.now())) {
        const answer = await winners.mutateAsync(challenge.id);
        // Returns normally, so `confirm` adds no error toast to this warning.
        if (answer.winners > 0) return void toast.warning(`No se eliminó: ${whyNotDeletable(answer.winners)}`);
        // A cancelled challenge may go without a settled result; a published one may not.
        if (!answer.settled && challenge.status === 'PUBLISHED') return void toast.warning(NOT_SETTLED);
      }
      await deletion.mutateAsync(challenge.id);
    },
  };
}

export function ChallengeConfirmation({ action, challenge, pendingPrizes, ...dialog }: ChallengeConfirmationProps) {
  const { id, title } = challenge;
  const statusChange = useSetGymChallengeStatus();
  const deletion = useDeletion(challenge, pendingPrizes);
  const isDeleting = action === 'delete';
  // Follows the write that this question leads to, not the other one, though both hooks run on
  // each render.
  const isLoading = (isDeleting ? deletion : statusChange).isPending;

  function confirm() {
    // It takes clicks while it fades out.
    if (!dialog.open) return;
    const write = isDeleting
      ? deletion.run()
      : statusChange.mutateAsync({ id, status: action === 'publish' ? 'PUBLISHED' : 'CANCELLED' });
    // Both writes end here, so a rejection from the winners request, the deletion or the status
    // change appears as a toast and isn't left unhandled.
    write.catch((error: Error) => toast.error(error.message));
  }

  return (
    <ConfirmDialog
      {...dialog}
      {...wordsFor(title)[action]}
      {...(isLoading && { isLoading, actionLabel: isDeleting ? 'Eliminando…' : 'Procesando…' })}
      disabledReason={isDeleting && (deletion.disabledReason || whyNotDeletable(pendingPrizes ?? 0))}
      onConfirm={confirm}
    />
  );
}
