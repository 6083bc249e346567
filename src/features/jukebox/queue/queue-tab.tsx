/** The songs that members ask for in a branch, below the card of what this computer plays. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useGymContext } from '@/common/session/use-gym-context';
import { Card } from '@/common/ui/display/card';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { describeJukeboxError } from '../client/jukebox-errors';
import { useQueue } from '../client/jukebox-queries';
import type { JukeboxQueueEntry } from '../client/jukebox-records';
import { NowPlayingCard } from '../now-playing/now-playing-card';
import { nowPlayingStore, useNowPlaying } from '../now-playing/now-playing-store';
import { answerForCurrentTrack, playingRequestState, withManualTrack } from '../now-playing/playing-song';
import { useAnswerNowPlaying, useNowTicker } from '../now-playing/use-now-playing-actions';
import { JukeboxAlert } from '../songs/jukebox-notices';
import { JukeboxNotEnabledPanel } from '../songs/song-pieces';
import { detectPlayer } from './player-search';
import { QueueList } from './queue-list';
import { useEnFilaMarks } from './queue-marks';
import { splitQueueForCard } from './split-queue';
import { useQueueActions } from './use-queue-actions';

/**
 * The branch on show together with the means to change it. The field for choosing needs both
 * `elegir` and at least two `sucursales`.
 */
export interface QueueBranch {
  /** Whose queue shows; null in a gym without branches. */
  branchId: string | null;
  /** Null when the session has a branch of its own. */
  elegir: ((branchId: string) => void) | null;
  sucursales: readonly { id: string; name: string }[];
}

interface QueueTabProps {
  sucursal: QueueBranch;
  /** Opens the settings tab; absent for those who don't see it. */
  onIrAAjustes?: (() => void) | undefined;
}

/**
 * Used only for splitting the queue. `entries` itself stays undefined until a read succeeds, which
 * keeps the list from showing as empty and the marks from being pruned against nothing.
 */
const NO_ENTRIES: readonly JukeboxQueueEntry[] = [];

/**
 * Joins two sources: the queue read from the server and the now-playing store of this computer.
 * The match for the current track decides which entry moves from the list to the card, and both
 * places settle songs through the same `settleEntry`. The store also supplies the hand mark and
 * the pending check, so a change there can move a song without a new read of the queue.
 */
export function QueueTab({ sucursal, onIrAAjustes }: QueueTabProps) {
  const { branchId } = sucursal;
  const queue = useQueue(branchId, branchId !== null);
  const network = useOnlineOnlyAction();
  const { hasAccess: maySettle } = usePermissionGuard({ access: 'jukebox.queue.resolve' });
  const { branchId: sessionBranchId } = useGymContext();
  const { status, manual, respuesta } = useNowPlaying((state) => state);
  // The session's branch comes first and the configured one counts only without it: session `b1`
  // and config `b2` give true for `b1` alone. The null check is needed because with no branch
  // anywhere null would equal null.
  const playsHere = branchId !== null && (sessionBranchId ?? status?.config.branchId) === branchId;
  const { settle, markAsPlaying, settling, check } = useQueueActions(branchId, playsHere);
  const answerSong = useAnswerNowPlaying();

  const { data: entries, meta } = queue.data ?? {};
  // Without `meta` the list counts as complete, so marks of songs that aren't in it are dropped.
  const hasMore = meta?.hasMore ?? false;
  const { enFila, alternar } = useEnFilaMarks(branchId, entries, hasMore);

  const shown = withManualTrack(status, manual);
  // `shown` is a different object from `status` only when the hand mark has taken the place of the
  // player's track. A mark made for another branch is left out, so it doesn't affect this queue.
  const handMarked = shown !== status && manual?.branchId === branchId ? manual : null;
  // Looked up for `shown`, not for `status`, so a song marked by hand is matched with its own
  // answer.
  const answer = answerForCurrentTrack(shown, respuesta, branchId);
  const match = answer?.data.match ?? null;
  // Only a sure match with a time for the automatic notice has a countdown, so a tick each second
  // is asked for in that case alone; otherwise the tab would render every second for nothing.
  const now = useNowTicker(match?.level === 'sure' && match.queue?.autoResolveAt ? 1000 : null);
  const recognised = playingRequestState(match, now);
  // The sure song leaves the list for the card. The song that plays, whether matched or marked by
  // hand, is also kept out of the recently played ones.
  const { enLaLista, enLaTarjeta, yaSonaron } = splitQueueForCard(
    entries ?? NO_ENTRIES,
    meta?.recentlyPlayed ?? [],
    match,
    recognised,
    handMarked?.songId ?? null,
  );

  // Other errors show only while there is no data, so a failed refresh leaves the last list in
  // place. This return has to stay below the hooks, which must run in the same order on each
  // render.
  const error = queue.error && describeJukeboxError(queue.error);
  if (error?.kind === 'not_enabled') return <JukeboxNotEnabledPanel />;

  // Title and artist come from the answer that carried the match, so the refusal names the very
  // pair that the server matched.
  function refuseMatch() {
    if (!answer || !match?.song || !branchId) return;
    const { title, artist } = answer;
    answerSong.mutate({ branchId, title, artist, songId: match.song.id, answer: 'different' });
  }

  const settleEntry = ({ songKey, song }: JukeboxQueueEntry, outcome: 'played' | 'skipped') =>
    settle({ songKey, title: song.title }, outcome);
  // Also tells TypeScript that `enLaTarjeta` isn't null inside the callbacks of the card.
  const mayAnswer = maySettle && enLaTarjeta !== null;
  return (
    <div className="flex flex-col gap-3">
      <NowPlayingCard
        onIrAAjustes={onIrAAjustes}
        pedido={enLaTarjeta && recognised && { cuantos: enLaTarjeta.requestCount, segundos: recognised.segundos }}
        onAvisarAlPedido={mayAnswer ? () => settleEntry(enLaTarjeta, 'played') : undefined}
        onNoEsElPedido={mayAnswer ? refuseMatch : undefined}
        pedidoBloqueado={network.blocked || settling !== null}
        motivoBloqueo={network.reason}
        comprobando={check}
        onCancelarComprobacion={nowPlayingStore.getState().dejarDeEsperar}
      />
      <BranchChoice {...sucursal} />
      {error && !queue.data && (
        <JukeboxAlert action={<RetryButton isLoading={queue.isFetching} onClick={() => void queue.refetch()} />}>
          {error.message}
        </JukeboxAlert>
      )}
      {queue.isLoading && (
        <Card aria-busy className="p-4">
          <SkeletonLines />
        </Card>
      )}
      {entries && (
        <QueueList
          entries={enLaLista}
          recentlyPlayed={yaSonaron}
          hasMore={hasMore}
          likely={recognised && !recognised.segura ? recognised.songKey : null}
          enFila={enFila}
          player={detectPlayer(status?.config.sourceAppId)}
          actions={
            maySettle
              ? {
                  onAlternar: alternar,
                  onEstaSonando: markAsPlaying,
                  onAtender: settleEntry,
                  settling,
                  checking: check?.songKey ?? null,
                  network,
                }
              : null
          }
        />
      )}
    </div>
  );
}

/**
 * Renders nothing when the session fixes the branch or there is nothing to choose: one branch
 * gives no field, two give one.
 */
const BranchChoice = ({ branchId, elegir, sucursales }: QueueBranch) =>
  elegir &&
  sucursales.length > 1 && (
    <SelectField
      aria-label="Sucursal de la Cola"
      placeholder="Elige la sucursal"
      value={branchId}
      onValueChange={elegir}
      className="max-w-72"
    >
      {sucursales.map(({ id, name }) => (
        <SelectItem key={id} value={id}>
          {name}
        </SelectItem>
      ))}
    </SelectField>
  );
