/** Takes a song out of the round, with a reason for the member who proposed it. */
import { useState } from 'react';
import { validateReviewDecision } from '@/common/rules/jukebox/review-rules';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { JukeboxRequest } from '../client/jukebox-records';
import { EMPTY_REASON, RejectReasonPicker } from '../requests/reject-reason-picker';
import type { useReviewRequestMutation } from '../requests/review-requests';
import { JukeboxAlert } from '../songs/jukebox-notices';

interface RemoveSongDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  song: JukeboxRequest;
  review: ReturnType<typeof useReviewRequestMutation>['review'];
  isSending: boolean;
  offlineReason: string | undefined;
}

export function RemoveSongDialog(props: RemoveSongDialogProps) {
  const { open, onOpenChange, song, review, isSending, offlineReason } = props;
  const [value, setValue] = useState(EMPTY_REASON);
  const [failure, setFailure] = useState<string | null>(null);
  const { reason, note } = value;

  async function remove() {
    // The dialog is still on screen while it fades out.
    if (!reason || !open) return;
    setFailure(null);
    const result = await review({ requestId: song.id, decision: 'remove', reason, note });
    if (!result) return;
    if (result.kind === 'ok') {
      toast.success(`«${song.title}» salió de la ronda. Ya le avisamos al socio.`);
      onOpenChange(false);
    } else setFailure(result.kind === 'error' ? result.error.message : result.message);
  }

  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => isSending || onOpenChange(next)}
      title={`Quitar «${song.title}» de la ronda`}
      description="Sus votos dejan de contar y al socio le llega el motivo."
      actionLabel="Quitar de la ronda"
      variant="danger"
      isLoading={isSending}
      disabledReason={offlineReason ?? validateReviewDecision({ decision: 'remove', ...value })}
      onConfirm={(event) => {
        event.preventDefault();
        void remove();
      }}
    >
      {failure && <JukeboxAlert>{failure}</JukeboxAlert>}
      <RejectReasonPicker titulo="¿Por qué sale?" value={value} onChange={setValue} disabled={isSending} />
    </ConfirmDialog>
  );
}
