/** The edits of the official list. The page holds them, so that a look at another tab keeps them. */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { toast } from '@/common/ui/feedback/toast';
import { officialListQuery } from '../client/jukebox-queries';
import type { JukeboxOfficialList } from '../client/jukebox-records';
import { draftOf, type OfficialListDraft, recoverOfficialListDraft, savedValues } from './official-list-draft';
import { useSetOfficialListMutation } from './save-official-list';

export function useOfficialListDraft() {
  const cache = useQueryClient();
  const { mutateAsync } = useSetOfficialListMutation();
  /** Null until the first change: the server's list shows until then. */
  const [draft, setDraft] = useState<OfficialListDraft | null>(null);

  const readAgain = () =>
    cache.fetchQuery({ ...officialListQuery, staleTime: 0 }).then(
      ({ data }) => data,
      () => null,
    );

  const saving = useAction(async (saved: OfficialListDraft) => {
    const result = await mutateAsync(savedValues(saved));
    if (result.ok) {
      setDraft(null);
      toast.success('Lista oficial guardada.');
      return;
    }
    const { code, kind, status, message } = result.error;
    if (code === 'jukebox_list_version_conflict') setDraft(null);
    else if (kind === 'nubo' && (status === 404 || status === 422)) {
      const { borrador, aviso } = recoverOfficialListDraft(saved, await readAgain(), message);
      setDraft(borrador);
      toast.error(aviso);
      return;
    }
    toast.error(message);
  });

  return {
    draft,
    change: (server: JukeboxOfficialList, edit: (draft: OfficialListDraft) => OfficialListDraft) =>
      setDraft((current) => edit(current ?? draftOf(server))),
    discard: () => setDraft(null),
    /** A winner was added from its round's results: the edits get it too, and can still be saved. */
    takeAdded: (added: JukeboxOfficialList['songs'], from: number, to: number) =>
      setDraft((current) =>
        current?.version === from ? { ...current, version: to, songs: [...current.songs, ...added] } : current,
      ),
    save: saving.mutate,
    isSaving: saving.isPending,
  };
}

export type OfficialListEditing = ReturnType<typeof useOfficialListDraft>;
export type TakeAddedSongs = OfficialListEditing['takeAdded'];
