/** The winners of a round. Whoever may edit the official list puts them into it from here. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { useApprovedRequests, useOfficialList } from '../client/jukebox-queries';
import type { JukeboxRound, JukeboxRoundWinner, JukeboxSong } from '../client/jukebox-records';
import { useSetOfficialListMutation } from '../official-list/save-official-list';
import type { TakeAddedSongs } from '../official-list/use-official-list-draft';
import { SongAvatar } from '../songs/song-pieces';
import { creditAndVotes } from './round-winners-text';

interface RoundWinnersListProps {
  round: JukeboxRound;
  /** By rank. */
  ganadoras: readonly JukeboxRoundWinner[];
  /** Hears of each song that enters the official list. */
  onAdded?: TakeAddedSongs | undefined;
}

export function RoundWinnersList({ round, ganadoras, onAdded }: RoundWinnersListProps) {
  const { hasAccess: seesList } = usePermissionGuard({ access: 'jukebox.official_list' });
  const { hasAccess: editsList } = usePermissionGuard({ access: 'jukebox.official_list.edit' });
  // Both permissions are needed, because adding a song sends the whole list back and so has to
  // read it first. The same flag goes to the two queries below.
  const canAdd = seesList && editsList;
  const list = useOfficialList(canAdd).data?.data;
  const approved = useApprovedRequests(round.id, canAdd).data?.data;
  const network = useOnlineOnlyAction();
  // The variables are those of the latest save. The button compares their last id with its own
  // song to know whether the spinner belongs to it.
  const { mutateAsync: save, isPending, variables } = useSetOfficialListMutation();

  async function add(song: JukeboxSong) {
    // Without the current list there is nothing to append to, and a save built on a missing list
    // would drop its songs.
    if (!list || isPending) return;
    // The full list is sent with the new song last: A and B on the list plus C gives A, B, C. The
    // spinner check below relies on that last place.
    const requestIds = [...list.songs.map((listed) => listed.song.id), song.id];
    // The version goes along to tell the server which state of the list these ids were built on.
    const result = await save({ expectedVersion: list.version, requestIds });
    if (!result.ok) {
      toast.error(result.error.message);
      return;
    }
    // Passes on the new entry as the server returned it, with the version before and after the
    // save, so that the receiver can match it with the list it holds.
    const { songs, version } = result.value.data.list;
    onAdded?.(
      songs.filter((listed) => listed.song.id === song.id),
      list.version,
      version,
    );
    toast.success(`«${song.title}» está en la lista oficial.`);
  }

  // The cases go from strongest to weakest: no permission shows nothing, a listed song shows its
  // status, a song not among the round's approved requests shows nothing, and the rest get the
  // button. The button stays disabled until the list has been read.
  const placeOf = (song: JukeboxSong) => {
    if (!canAdd) return null;
    if (list?.songs.some((listed) => listed.song.id === song.id)) return <Status>En la lista oficial</Status>;
    if (!approved?.some(({ id }) => id === song.id)) return null;
    return (
      <Button
        variant="neutral"
        size="small"
        disabledReason={network.reason}
        disabled={!list || isPending}
        isLoading={isPending && variables?.requestIds.at(-1) === song.id}
        onClick={() => void add(song)}
      >
        Agregar a la lista
      </Button>
    );
  };

  return (
    <ol className="divide-y divide-line px-4 py-1">
      {ganadoras.map((winner) => (
        <li key={winner.song.id} className="flex items-center gap-3 py-2">
          <span className="w-6 text-center font-display text-lg font-bold text-accent-tone tabular-nums">
            {winner.rank}
          </span>
          <SongAvatar title={winner.song.title} />
          <div className="min-w-0 flex-1">
            <p className="truncate font-medium">{winner.song.title}</p>
            <p className="truncate text-sm text-secondary">
              {winner.song.artist} · {creditAndVotes(winner)}
            </p>
          </div>
          {placeOf(winner.song)}
        </li>
      ))}
    </ol>
  );
}
