/** What staff change and answer about the song that this computer plays. */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { toast } from '@/common/ui/feedback/toast';
import type { NowPlayingConfig } from '@main/bridge/types/now-playing.types';
import { jukeboxClient, type NowPlayingAnswerBody } from '../client/jukebox-client';
import { describeJukeboxError } from '../client/jukebox-errors';
import { nowPlayingStore } from './now-playing-store';

/** Rejects with the main process's reason. */
export const useSaveNowPlayingConfig = () =>
  useAction(
    async (change: Partial<NowPlayingConfig>) => {
      const answer = await window.api?.nowPlaying.updateConfig(change);
      if (answer?.success && answer.data) return answer.data;
      const reason = answer?.success === false && answer.error.message;
      throw new ActionError(reason || 'No se pudo guardar la configuración.');
    },
    {
      // The main process applies changes in the order in which they arrive.
      targetOf: (change) => JSON.stringify(change),
      onSuccess: (status) => nowPlayingStore.getState().setStatus(status),
      onError: ({ message }) => toast.error(message),
    },
  );

/** The players that are open on this computer now. */
export const useNowPlayingSources = (enabled = true) =>
  useQuery({
    queryKey: ['jukebox', 'now-playing', 'sources'],
    queryFn: async () => {
      const answer = await window.api?.nowPlaying.listSources();
      if (answer?.success) return answer.data;
      throw new ActionError(answer?.error.message || 'No se pudo leer qué reproduce esta computadora.');
    },
    enabled,
    staleTime: 60_000,
    retry: false,
  });

/** Tells the server whether the song that plays is the one that it took it for. */
export const useAnswerNowPlaying = () =>
  useAction(
    (answer: Omit<NowPlayingAnswerBody, 'answerId'>) =>
      jukeboxClient.answerNowPlaying({ ...answer, answerId: crypto.randomUUID() }),
    {
      onSuccess({ data }, answer) {
        nowPlayingStore.getState().setMatch(data.match, answer);
        // The server applies the answer with the next report.
        nowPlayingStore.getState().pedirReenvio();
      },
      onError: (error) => toast.error(describeJukeboxError(error).message),
    },
  );

/** The current instant, renewed on this step; null stops it. */
export function useNowTicker(intervalMs: number | null): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const renew = () => setNow(Date.now());
    renew();
    if (intervalMs === null) return;
    const timer = setInterval(renew, intervalMs);
    return () => clearInterval(timer);
  }, [intervalMs]);
  return now;
}
