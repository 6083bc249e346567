/** The edited copy of the official list, and what is left of it after the server has refused one of its songs. */
import type { JukeboxOfficialList } from '../client/jukebox-records';
import { removedFromListText } from '../songs/jukebox-texts';

export interface OfficialListDraft {
  /** Of the list that it was made from. */
  version: number;
  songs: JukeboxOfficialList['songs'];
  note: string;
  /** Of the list that it was made from. */
  noteBefore: string;
}

export const draftOf = ({ version, songs, note }: JukeboxOfficialList): OfficialListDraft => ({
  version,
  songs,
  note: note ?? '',
  noteBefore: note ?? '',
});

/** A move past either end changes nothing. */
export function moveSong(draft: OfficialListDraft, place: number, step: 1 | -1): OfficialListDraft {
  const songs = [...draft.songs];
  const [moved, passed] = [songs[place], songs[place + step]];
  if (!moved || !passed) return draft;
  [songs[place], songs[place + step]] = [passed, moved];
  return { ...draft, songs };
}

export const removeSong = (draft: OfficialListDraft, id: string): OfficialListDraft => ({
  ...draft,
  songs: draft.songs.filter(({ song }) => song.id !== id),
});

const idsOf = (songs: OfficialListDraft['songs']) => songs.map(({ song }) => song.id);

/**
 * What is sent of a draft: the note only when it changed, and null when it was emptied. Not compared with the list as it is
 * by now: after a lost answer that may hold the new note already, and the repetition must be the same request.
 */
export function savedValues(draft: OfficialListDraft) {
  const note = draft.note.trim();
  return {
    expectedVersion: draft.version,
    requestIds: idsOf(draft.songs),
    ...(note !== draft.noteBefore.trim() && { note: note || null }),
  };
}

type PrunedDraft =
  | { kind: 'descartado' }
  | {
      kind: 'podado';
      /** Null when nothing is left to save. */
      borrador: OfficialListDraft | null;
      quitadas: OfficialListDraft['songs'];
    };

/** Takes out of the draft the songs that the server's list no longer holds. */
function pruneOfficialListDraft(draft: OfficialListDraft, server: JukeboxOfficialList): PrunedDraft {
  const held = new Set(idsOf(server.songs));
  const quitadas = draft.songs.filter(({ song }) => !held.has(song.id));
  if (server.version !== draft.version || quitadas.length === 0) return { kind: 'descartado' };
  const songs = draft.songs.filter(({ song }) => held.has(song.id));
  const isSame =
    JSON.stringify(idsOf(songs)) === JSON.stringify(idsOf(server.songs)) &&
    draft.note.trim() === (server.note ?? '').trim();
  return { kind: 'podado', borrador: isSame ? null : { ...draft, songs }, quitadas };
}

/** After a refusal. `server` is the list as it is now; null when it couldn't be read. */
export function recoverOfficialListDraft(
  draft: OfficialListDraft,
  server: JukeboxOfficialList | null,
  message: string,
): { borrador: OfficialListDraft | null; aviso: string } {
  if (!server)
    return {
      borrador: draft,
      aviso: `${message} No pudimos recargar la lista oficial para saber cuál es: tus cambios siguen aquí. Vuelve a guardar en un momento, o descarta los cambios.`,
    };
  const pruned = pruneOfficialListDraft(draft, server);
  if (pruned.kind === 'descartado')
    return { borrador: null, aviso: `${message} Recargamos la lista oficial: vuelve a hacer tus cambios.` };
  const removed = pruned.quitadas.map(({ song }) => song);
  return { borrador: pruned.borrador, aviso: removedFromListText(removed, pruned.borrador !== null) };
}
