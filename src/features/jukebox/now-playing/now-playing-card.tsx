/** At the top of the queue: what this computer plays, whether members see it, and what the server made of it. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { NowPlayingCardView, type QueueRowProps } from './now-playing-card-view';
import { nowPlayingStore, useNowPlaying } from './now-playing-store';
import { answerForCurrentTrack, trackKey, withManualTrack } from './playing-song';
import { useAnswerNowPlaying, useSaveNowPlayingConfig } from './use-now-playing-actions';

interface NowPlayingCardProps extends QueueRowProps {
  /** Absent for those who may not open the settings tab. */
  onIrAAjustes?: (() => void) | undefined;
}

/**
 * Joins the reader's status, the server's last answer and this user's rights, and hands the view
 * plain values and callbacks. The row props pass through untouched.
 */
export function NowPlayingCard({ onIrAAjustes, ...row }: NowPlayingCardProps) {
  const { status, manual, respuesta, problema, disputa } = useNowPlaying((state) => state);
  const { branchId: sessionBranchId } = useGymContext();
  const enVistaPrevia = useAuthStore((state) => state.preview !== null);
  const { hasAccess: puedeAtender } = usePermissionGuard({ access: 'jukebox.queue.resolve' });
  const { hasAccess: puedeConfigurar } = usePermissionGuard({ access: 'settings.workstation' });
  const save = useSaveNowPlayingConfig();
  const answerSong = useAnswerNowPlaying();
  // Outside the desktop program nobody ever tells the status.
  if (!status) return null;

  // The manual song is laid over the reader's status. The next line tells by identity whether that
  // happened, so withManualTrack has to return the very same object when it changes nothing; a
  // copy would make every song count as marked by hand.
  const shown = withManualTrack(status, manual);
  const aMano = shown !== status;
  // The session's branch wins; the one saved on this computer counts only when the session has
  // none.
  const branchId = sessionBranchId ?? status.config.branchId;
  const answer = answerForCurrentTrack(shown, respuesta, branchId);
  const match = answer?.data.match ?? null;
  const { track } = status;
  // A dispute counts only for the branch and the track it was opened on. It is compared with the
  // player's own track, not with a song marked by hand.
  const dispute = track && disputa?.branchId === branchId && disputa.clave === trackKey(track) ? disputa : null;
  const { terminarLoMarcado, cerrarDisputa } = nowPlayingStore.getState();

  function respond(reply: 'same' | 'different') {
    if (!answer || !match?.song) return;
    const { title, artist } = answer;
    answerSong.mutate({ branchId: answer.branchId, title, artist, songId: match.song.id, answer: reply });
  }

  // Title and artist come from the player's track and the song id from the dispute, so the server
  // learns that the two are the same song.
  async function confirmDispute() {
    if (!dispute || !track) return;
    const { title, artist } = track;
    const { songId } = dispute;
    try {
      await answerSong.mutateAsync({ branchId: dispute.branchId, title, artist, songId, answer: 'same' });
    } catch {
      // Told by the hook; the question stays.
      return;
    }
    // Another dispute may have replaced this one during the wait. Comparing the object itself
    // closes only the one that was answered.
    if (nowPlayingStore.getState().disputa === dispute) cerrarDisputa();
  }

  return (
    <NowPlayingCardView
      {...row}
      status={shown}
      aMano={aMano}
      haySucursal={Boolean(branchId)}
      enVistaPrevia={enVistaPrevia}
      match={match}
      problema={problema}
      puedeAtender={puedeAtender}
      puedeConfigurar={puedeConfigurar && onIrAAjustes !== undefined}
      ocupado={save.isPending || answerSong.isPending}
      noCoincide={dispute}
      onOcultar={(hidden) => save.mutate({ hidden })}
      onResponder={respond}
      onConfigurar={onIrAAjustes}
      onTerminarLoMarcado={puedeAtender && aMano ? terminarLoMarcado : undefined}
      onEsLaMisma={puedeAtender && dispute ? () => void confirmDispute() : undefined}
      onMeEquivoque={cerrarDisputa}
    />
  );
}
