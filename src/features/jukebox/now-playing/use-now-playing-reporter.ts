/** Runs the reporter while somebody is signed in, and keeps the window's store of what this computer plays. */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { refreshUnwatched } from '@/common/query-keys';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import { jukeboxClient } from '../client/jukebox-client';
import { jukeboxQueryKeys } from '../client/jukebox-queries';
import { NowPlayingReporter, type ReporterInput } from './now-playing-reporter';
import { nowPlayingStore, useNowPlaying } from './now-playing-store';
import { HAND_MARK_MS, type NowPlayingAnswer, withManualTrack } from './playing-song';

/**
 * The pause before the second and last attempt: load(1) allows one retry.
 */
const FIRST_READ_RETRY_MS = 5000;

/** False for the previewed role too: a preview writes nothing. */
const canReportNowPlaying = () => {
  // Read from the store at the time of the call. The reporter is built once, so values taken from
  // a render would stay those of the first one.
  const { isAuthenticated, preview } = useAuthStore.getState();
  return isAuthenticated && !preview;
};

/**
 * The session's branch wins over the one in the configuration. Until a status has arrived there is
 * no config, so permitido is false and the track is null.
 */
function reporterInput(
  status: NowPlayingStatus | null,
  sessionBranchId: string | null,
  hasAccess: boolean,
  isPreview: boolean,
): ReporterInput {
  const config = status?.config;
  return {
    track: status?.track ?? null,
    branchId: sessionBranchId ?? config?.branchId ?? null,
    autoResolve: config?.autoResolve ?? false,
    permitido: Boolean(config?.enabled && !config.hidden && hasAccess && !isPreview),
  };
}

/** The events tell every later status. Returns the function that gives up. */
function loadFirstStatus(): () => void {
  // Clearing the timer can't stop a request that is already under way, so its answer has to look
  // at this flag.
  let isOver = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  async function load(triesLeft: number): Promise<void> {
    try {
      const answer = await window.api?.nowPlaying.getStatus();
      // A status pushed during the request is already in the store, and this answer must not
      // replace it.
      if (isOver || nowPlayingStore.getState().status) return;
      if (answer?.success && answer.data) return nowPlayingStore.getState().setStatus(answer.data);
      console.error(
        '[NowPlaying] Error cargando el estado inicial:',
        answer?.success === false && answer.error.message,
      );
    } catch (error) {
      console.error('[NowPlaying] Error cargando el estado inicial:', error);
    }
    // Tested again because a rejected call skips the check above. Without it, a failure after
    // giving up would start a new timer that nobody clears.
    if (triesLeft > 0 && !isOver) timer = setTimeout(() => void load(triesLeft - 1), FIRST_READ_RETRY_MS);
  }
  void load(1);
  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}

/** Draws nothing. */
export function NowPlayingReporterRun(): null {
  useNowPlayingReporter();
  return null;
}

function useNowPlayingReporter(): void {
  const cache = useQueryClient();
  const { branchId } = useGymContext();
  const hasAccess = useAuthStore((state) => state.can('jukebox.queue.resolve'));
  const isPreview = useAuthStore((state) => state.preview !== null);
  const { status, manual, reenvios } = useNowPlaying((state) => state);

  // The reporter keeps the version of this function from the first render. It may use the query
  // cache and its argument, but a prop or state read here would go stale.
  function tellAnswer(answer: NowPlayingAnswer) {
    nowPlayingStore.getState().setRespuesta(answer);
    const { match, autoResolved } = answer.data;
    if (!autoResolved) return;
    toast.success(`«${match.song?.title ?? answer.title}»: se marcó sola. Ya le avisamos a quien la pidió.`);
    // The branch comes from the answer, since the session may have moved to another one while the
    // report was on its way.
    void refreshUnwatched(cache, jukeboxQueryKeys.queue(answer.branchId));
  }

  // The initialiser runs once per mount, so one reporter, with whatever it remembers, serves all
  // later renders.
  const [reporter] = useState(
    () =>
      new NowPlayingReporter({
        enviar: jukeboxClient.setNowPlaying,
        alResponder: tellAnswer,
        alDejarDeValer: () => nowPlayingStore.getState().setRespuesta(null),
        alCambiarElProblema: (problem) => nowPlayingStore.getState().setProblema(problem),
        puedeEnviar: canReportNowPlaying,
        ahora: Date.now,
        programar: (job, ms) => setTimeout(job, ms),
        cancelar: (timer) => clearTimeout(timer),
      }),
  );

  // Without a given time withManualTrack uses the current one, so a tick that comes more than ten
  // minutes after the mark no longer reports the marked song.
  const update = useStableCallback(() => {
    const current = nowPlayingStore.getState();
    const shown = withManualTrack(current.status, current.manual);
    reporter.actualizar(reporterInput(shown, branchId, hasAccess, isPreview));
  });

  useEffect(() => {
    const { setStatus, olvidar } = nowPlayingStore.getState();
    const giveUpLoading = loadFirstStatus();
    const endStatus = onBridgeEvent('now-playing:status', (pushed) => pushed?.config && setStatus(pushed));
    // The input is brought up to date first, so that the beat doesn't work from an older track or
    // an expired mark.
    const endTicks = onBridgeEvent('now-playing:tick', () => {
      update();
      reporter.latido();
    });
    // The sources of new statuses are shut before the store is emptied. In the opposite order, a
    // late one could fill it again.
    return () => {
      giveUpLoading();
      endStatus();
      endTicks();
      reporter.detener();
      olvidar();
    };
  }, [reporter, update]);

  // A mark made four minutes ago gets a timer of six. One that is already too old gives a negative
  // delay, which fires at once. A new mark clears the old timer first.
  useEffect(() => {
    if (!manual) return;
    // Not left to the ticks: where the player can't be read, none come.
    const timer = setTimeout(nowPlayingStore.getState().terminarLoMarcado, manual.at + HAND_MARK_MS - Date.now());
    return () => clearTimeout(timer);
  }, [manual]);
  // update reads status and manual from the store itself: they are listed only so that a change of
  // either runs it.
  useEffect(update, [update, status, manual, branchId, hasAccess, isPreview]);
  // Effects run in the order in which they are written, so a resend asked for in the same render
  // finds the input already updated.
  useEffect(() => reporter.verReenvios(reenvios), [reporter, reenvios]);
}
