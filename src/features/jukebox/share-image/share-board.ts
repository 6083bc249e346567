/** What the picture of a round shows, and where. */
import { addDaysToDay, dayStringInZone, daysBetween } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { JukeboxRequest } from '../client/jukebox-records';
import { rankRoundSongs, wouldWinCount } from '../songs/song-identity';

interface ShareImageFormat {
  ancho: number;
  alto: number;
  /** Songs that fit. */
  filas: number;
  nombre: string;
  detalle: string;
  /** Free space above and below, and the height of a row. */
  arriba: number;
  abajo: number;
  fila: number;
}

export const SHARE_IMAGE_FORMATS = {
  post: {
    ancho: 1080,
    alto: 1350,
    filas: 6,
    nombre: 'Publicación · 4:5',
    detalle: 'Para el feed. Lleva las 6 más votadas.',
    arriba: 80,
    abajo: 64,
    fila: 100,
  },
  historia: {
    ancho: 1080,
    alto: 1920,
    filas: 9,
    nombre: 'Historia · 9:16',
    detalle: 'Lleva las 9 más votadas y deja libre abajo el lugar del sticker del enlace.',
    arriba: 200,
    // The link's sticker goes here.
    abajo: 300,
    fila: 96,
  },
} as const satisfies Record<string, ShareImageFormat>;

export type ShareImageFormatKey = keyof typeof SHARE_IMAGE_FORMATS;

export interface ShareRow {
  /** From 1. */
  lugar: number;
  titulo: string;
  artista: string;
  /** Null when the server doesn't count them. */
  votos: number | null;
  /** Of the most voted song's votes. */
  proporcion: number;
}

export interface ShareBoard {
  filas: ShareRow[];
  /** Songs that didn't fit. */
  restantes: number;
  /** How many would win if the round closed now. */
  ganarian: number;
  conVotos: boolean;
}

type VotedSong = Pick<JukeboxRequest, 'id' | 'title' | 'artist' | 'votes' | 'statusChangedAt'>;

export function buildShareBoard(songs: readonly VotedSong[], formato: ShareImageFormatKey): ShareBoard {
  const ranked = rankRoundSongs(songs);
  const most = Math.max(0, ...ranked.map(({ votes }) => votes ?? 0));
  const filas = ranked.slice(0, SHARE_IMAGE_FORMATS[formato].filas).map(({ title, artist, votes }, index) => ({
    lugar: index + 1,
    titulo: title.trim(),
    artista: artist.trim(),
    votos: votes,
    proporcion: most > 0 ? (votes ?? 0) / most : 0,
  }));
  return {
    filas,
    restantes: ranked.length - filas.length,
    ganarian: wouldWinCount(ranked),
    conVotos: ranked.some(({ votes }) => votes !== null),
  };
}

/** Rounds are numbered by this calendar wherever the gym is. */
const WEEK_ZONE = 'America/Mexico_City';

/** For a round that starts on a Sunday, the ISO week of the Monday after it. */
export function roundWeekNumber(startsAt: string): number | null {
  const start = leerMarcaDeTiempo(startsAt);
  if (start === null) return null;
  const middle = addDaysToDay(dayStringInZone(start, WEEK_ZONE), 4);
  return Math.floor(daysBetween(`${middle.slice(0, 4)}-01-01`, middle) / 7) + 1;
}

export const LOGO_SIZE = 56;
export const FOOTER_HEIGHT = 128;

/** Top edges. `restantes` is null when every song fits. */
export function shareImageLayout(formato: ShareImageFormatKey, { filas, restantes }: ShareBoard) {
  const { alto, arriba, abajo, fila } = SHARE_IMAGE_FORMATS[formato];
  const rotulo = arriba + LOGO_SIZE + 36;
  const titular = rotulo + 30 + 14;
  const subtitulo = titular + 76 + 6;
  const nota = subtitulo + 50 + 10;
  const firstRow = nota + 34 + 32;
  return {
    encabezado: arriba,
    rotulo,
    titular,
    subtitulo,
    nota,
    filas: firstRow,
    restantes: restantes > 0 ? firstRow + filas.length * fila + 16 : null,
    pie: alto - abajo - FOOTER_HEIGHT,
  };
}
