/** Takes a song out of the round, with a reason for the member who proposed it. */
import { useState } from 'react';
import { validateReviewDecision } from '@/common/rules/jukebox/review-rules';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import {
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import type { JukeboxRequest } from '../client/jukebox-records';
import { EMPTY_REASON, RejectReasonPicker } from '../requests/reject-reason-picker';
import type { useReviewRequestMutation } from '../requests/review-requests';
import { JukeboxAlert } from '../songs/jukebox-notices';

interface RemoveSongDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  song: JukeboxRequest;
  /**
   * Resolves to null, with nothing sent, while another review from the same hook is under way.
   */
  review: ReturnType<typeof useReviewRequestMutation>['review'];
  isSending: boolean;
  offlineReason: string | undefined;
}

export function RemoveSongDialog(props: RemoveSongDialogProps) {
  const { open, onOpenChange, song, review, isSending, offlineReason } = props;
  // Holds the reason and the note together, so the picker, the validation and the dialog's edits
  // all work from one value.
  const [value, setValue] = useState(EMPTY_REASON);
  const [failure, setFailure] = useState<string | null>(null);
  const { reason, note } = value;
  // Being offline comes before a missing reason. The same text is the footer's hint and disables
  // the button, so the member of staff sees why it can't be pressed.
  const blocked = offlineReason ?? validateReviewDecision({ decision: 'remove', ...value });

  // Needs no catch for a refusal or a lost connection: submitReview turns those into results,
  // which are told apart by kind below.
  async function remove() {
    // The dialog is still on screen while it fades out.
    if (!reason || !open) return;
    // Clears the message of the last attempt, so it doesn't stand beside one that is still
    // running.
    setFailure(null);
    const result = await review({ requestId: song.id, decision: 'remove', reason, note });
    // Null says nothing about this song, so neither a success nor a failure is shown and the
    // dialog stays as it is.
    if (!result) return;
    if (result.kind === 'ok') {
      toast.success(`«${song.title}» salió de la ronda. Ya le avisamos al socio.`);
      // Only a success closes the dialog. After a failure it stays open with the reason and note
      // still filled in, ready for another try.
      onOpenChange(false);
    } else setFailure(result.kind === 'error' ? result.error.message : result.message);
  }

  return (
    <GuardedDialog open={open} mustStay={isSending} edits={value} onOpenChange={onOpenChange}>
      <DialogContent size="narrow">
        <DialogHeader>
          <DialogTitle>{`Quitar «${song.title}» de la ronda`}</DialogTitle>
          <DialogDescription>Sus votos dejan de contar y al socio le llega el motivo.</DialogDescription>
        </DialogHeader>
        {failure && <JukeboxAlert>{failure}</JukeboxAlert>}
        <RejectReasonPicker titulo="¿Por qué sale?" value={value} onChange={setValue} disabled={isSending} />
        <DialogFooter hint={blocked}>
          <DialogCancel disabled={isSending} />
          <Button variant="danger" isLoading={isSending} disabled={Boolean(blocked)} onClick={() => void remove()}>
            Quitar de la ronda
          </Button>
        </DialogFooter>
      </DialogContent>
    </GuardedDialog>
  );
}
