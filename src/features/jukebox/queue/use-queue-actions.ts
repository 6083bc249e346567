/** Settling the songs that members ask for, and saying which of them plays. */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useAction } from '@/common/async/use-action';
import { refreshUnwatched } from '@/common/query-keys';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { jukeboxClient } from '../client/jukebox-client';
import { jukeboxQueryKeys } from '../client/jukebox-queries';
import type { JukeboxQueueEntry } from '../client/jukebox-records';
import { type OperationResult, queueResolutionIds, queueResolutionKey, runWithOpId } from '../client/operation-ids';
import { sourceName } from '../now-playing/now-playing-card-view';
import { nowPlayingStore, useNowPlaying } from '../now-playing/now-playing-store';
import {
  answerForCurrentTrack,
  compareQueueWithTrack,
  isSourcePaused,
  isTrackUnknown,
  isWaitingForTrack,
  MATCH_WAIT_MS,
  trackKey,
} from '../now-playing/playing-song';

/**
 * Decides the notice: after `played` staff read that whoever asked has been told, after `skipped`
 * only that the song left the queue.
 */
type Outcome = 'played' | 'skipped';

interface Resolution {
  branchId: string;
  songKey: string;
  outcome: Outcome;
}

/** Never fails: the result tells. Each song is settled once, however often the button is pressed. */
function useResolveQueueMutation() {
  const cache = useQueryClient();
  // The title is split off because it serves the notices alone; what remains is the body sent to
  // the server.
  return useAction(
    async ({ title, ...resolution }: Resolution & { title: string }): Promise<OperationResult<unknown>> => {
      const { songKey, branchId, outcome } = resolution;
      // The operation id is filed under song, branch and outcome, so playing and skipping the same
      // song are separate operations.
      const result = await runWithOpId(queueResolutionIds, queueResolutionKey(songKey, branchId, outcome), (playOpId) =>
        jukeboxClient.resolveQueue({ ...resolution, playOpId }),
      );
      if (!result.ok) toast.error(result.error.message);
      else if (outcome === 'played') toast.success(`«${title}»: ya le avisamos a quien la pidió.`);
      else toast.success(`«${title}» salió de la Cola.`);
      // Starts after a refusal too, as the list on screen may be out of date, but only a success
      // waits for it.
      const refreshed = refreshUnwatched(cache, jukeboxQueryKeys.queue(branchId));
      // Until it has left the list, the song could be settled again.
      if (result.ok) await refreshed;
      return result;
    },
    { targetOf: ({ songKey }) => songKey, onError: ({ message }) => toast.error(message) },
  );
}

/**
 * Taken from what `disputar` accepts, minus the branch and the track key, which this hook adds
 * itself.
 */
type Song = Omit<Parameters<ReturnType<typeof nowPlayingStore.getState>['disputar']>[0], 'branchId' | 'clave'>;

/** @param playsHere this computer plays the music of that branch */
export function useQueueActions(branchId: string | null, playsHere: boolean) {
  const resolve = useResolveQueueMutation();
  const { status, respuesta, espera } = useNowPlaying((state) => state);
  // A wait begun for another branch is treated as none, so it is neither shown nor evaluated here.
  const check = espera?.branchId === branchId ? espera : null;
  // Used for its actions only. This snapshot's state grows old, so the functions below call
  // `getState()` again when they need current values.
  const store = nowPlayingStore.getState();

  // Turns a refusal, a thrown error and a missing branch alike into false, so callers need no
  // error handling of their own.
  async function settle({ songKey, title }: Pick<Song, 'songKey' | 'title'>, outcome: Outcome): Promise<boolean> {
    if (!branchId) return false;
    const result = await resolve.mutateAsync({ branchId, songKey, outcome, title }).catch(() => null);
    return result?.ok ?? false;
  }

  async function markByHand(song: Song): Promise<void> {
    if (!branchId) return;
    const { songKey, songId, title, artist } = song;
    // Only a computer that plays for this branch and has no track to report gets a hand mark;
    // elsewhere the song is just settled.
    const mark =
      playsHere && isWaitingForTrack(nowPlayingStore.getState().status)
        ? { songKey, songId, title, artist, branchId, at: Date.now() }
        : null;
    if (mark) store.marcarAMano(mark);
    // The mark is set before this wait and withdrawn if settling fails. Comparing by identity
    // spares a newer mark made in the meantime.
    const isSettled = await settle(song, 'played');
    // Members would see a song as playing that nobody was told about.
    if (!isSettled && mark && nowPlayingStore.getState().manual === mark) store.terminarLoMarcado();
  }

  // The order of the cases matters. A known track leads to a question, a paused player to a hint,
  // and a track not yet known to a wait; none of these tells members anything yet. What is left,
  // such as a computer that doesn't play for this branch, is settled at once.
  function markAsPlaying({ songKey, song: { id: songId, title, artist } }: JukeboxQueueEntry): void {
    if (!branchId) return;
    const song = { songKey, songId, title, artist };
    if (playsHere && status?.config.enabled && !status.config.hidden && status.track)
      store.disputar({ ...song, branchId, clave: trackKey(status.track) });
    else if (playsHere && isSourcePaused(status))
      toast.info(
        `En ${sourceName(status)} no está sonando nada. Ponla y vuelve a marcarla; si ya terminó, usa «Ya sonó».`,
      );
    else if (playsHere && isTrackUnknown(status)) store.esperar({ ...song, branchId, at: Date.now() });
    else void markByHand(song);
  }

  // Runs on each relevant change and once at the deadline. The stable callback keeps the effect
  // from restarting at each render while still reading the latest `check`.
  const evaluate = useStableCallback(() => {
    const now = nowPlayingStore.getState();
    // The wait may have been cancelled or replaced since the last render; acting on the old one
    // would settle a song nobody is waiting for.
    if (!check || now.espera !== check) return;
    const answer = answerForCurrentTrack(now.status, now.respuesta, branchId);
    const outcome = compareQueueWithTrack(check, now.status, answer?.data.match ?? null, Date.now());
    if (outcome.tipo === 'seguir') return;
    // Ends the wait before acting, so an evaluation triggered by the next change stops at the
    // check above and the song isn't settled twice.
    store.dejarDeEsperar();
    const { at: _at, ...song } = check;
    if (outcome.tipo === 'coincide') void settle(song, 'played');
    else if (outcome.tipo === 'no-coincide') store.disputar({ ...song, clave: outcome.clave });
    else if (outcome.tipo === 'a-mano') void markByHand(song);
    else toast.info(`«${check.title}» no se marcó: ${sourceName(now.status)} dejó de sonar.`);
  });
  useEffect(() => {
    if (!check) return;
    evaluate();
    // Counted from the start of the wait, so a rerun 3 seconds in sets a timer 3 seconds shorter
    // instead of starting over. The extra 50 ms put the evaluation past the deadline, in case no
    // change arrives to trigger one.
    const timer = setTimeout(evaluate, check.at + MATCH_WAIT_MS + 50 - Date.now());
    return () => clearTimeout(timer);
  }, [check, status, respuesta, evaluate]);
  // A check that nobody watches would mark its song later, unexpectedly.
  useEffect(() => () => nowPlayingStore.getState().dejarDeEsperar(), [branchId]);

  return {
    // Drops the promise: the notices have already told the outcome, and buttons have nothing to
    // wait for.
    settle: (song: Pick<Song, 'songKey' | 'title'>, outcome: Outcome) => void settle(song, outcome),
    markAsPlaying,
    /** The key of the song that is being settled. */
    settling: resolve.isPending ? (resolve.variables?.songKey ?? null) : null,
    check,
  };
}
