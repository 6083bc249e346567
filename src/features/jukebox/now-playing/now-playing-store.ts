/** What this window knows of the song that its computer plays. The reporter fills it; it ends with the session. */
import { createStore, useStore } from 'zustand';
import type { NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import type { NowPlayingMatch } from '../client/jukebox-records';
import {
  type HandMarkedSong,
  isSourcePaused,
  type NowPlayingAnswer,
  type SongCheck,
  type SongDispute,
  trackKey,
} from './playing-song';

/**
 * Why members may not see the song:
 * - `no-encendida`: the gym's jukebox isn't switched on
 * - `sin-ruta`: the server doesn't take songs yet
 * - `sin-entregar`: no report has reached the server lately
 */
export type NowPlayingProblem = 'no-encendida' | 'sin-ruta' | 'sin-entregar' | null;

interface NowPlayingState {
  /** Null until this computer's reader has told it. */
  status: NowPlayingStatus | null;
  respuesta: NowPlayingAnswer | null;
  problema: NowPlayingProblem;
  /** Whenever it grows, the reporter reports again at once. */
  reenvios: number;
  manual: HandMarkedSong | null;
  disputa: SongDispute | null;
  /** A song of the queue that is being compared with what the player shows. */
  espera: SongCheck | null;
}

interface NowPlayingStore extends NowPlayingState {
  setStatus: (status: NowPlayingStatus) => void;
  setRespuesta: (respuesta: NowPlayingAnswer | null) => void;
  /** Ignored once the answer is about another song. */
  setMatch: (match: NowPlayingMatch, about: Pick<NowPlayingAnswer, 'branchId' | 'title' | 'artist'>) => void;
  setProblema: (problema: NowPlayingProblem) => void;
  pedirReenvio: () => void;
  /** For the end of the session. */
  olvidar: () => void;
  marcarAMano: (manual: HandMarkedSong) => void;
  terminarLoMarcado: () => void;
  disputar: (disputa: SongDispute) => void;
  cerrarDisputa: () => void;
  esperar: (espera: SongCheck) => void;
  dejarDeEsperar: () => void;
}

const NOTHING_KNOWN = { status: null, respuesta: null, problema: null, manual: null, disputa: null, espera: null };

export const nowPlayingStore = createStore<NowPlayingStore>((set) => ({
  ...NOTHING_KNOWN,
  reenvios: 0,
  setStatus: (status) =>
    set(({ manual, disputa, espera }) => {
      const { track, config } = status;
      return {
        status,
        manual: track || !config.enabled || isSourcePaused(status) ? null : manual,
        disputa: track && disputa?.clave === trackKey(track) ? disputa : null,
        espera: config.enabled ? espera : null,
      };
    }),
  setRespuesta: (respuesta) => set({ respuesta }),
  setMatch: (match, { branchId, title, artist }) =>
    set(({ respuesta }) => {
      const isAboutIt = respuesta?.branchId === branchId && respuesta.title === title && respuesta.artist === artist;
      return isAboutIt ? { respuesta: { ...respuesta, data: { ...respuesta.data, match } } } : {};
    }),
  setProblema: (problema) => set({ problema }),
  pedirReenvio: () => set(({ reenvios }) => ({ reenvios: reenvios + 1 })),
  olvidar: () => set(NOTHING_KNOWN),
  marcarAMano: (manual) => set({ manual }),
  terminarLoMarcado: () => set({ manual: null }),
  disputar: (disputa) => set({ disputa }),
  cerrarDisputa: () => set({ disputa: null }),
  esperar: (espera) => set({ espera, disputa: null }),
  dejarDeEsperar: () => set({ espera: null }),
}));

export const useNowPlaying = <T>(select: (state: NowPlayingStore) => T): T => useStore(nowPlayingStore, select);
