/** The songs that members ask for in one branch, in playing order, and what was played lately. */
import { Ellipsis } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { EditHereToggle } from '@/common/preview/edit-here';
import type { OnlineOnlyAction } from '@/common/server/use-online-only-action';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardFooter } from '@/common/ui/display/card';
import { onFirstClick } from '@/common/ui/double-clicks';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import type { JukeboxQueueEntry, RecentlyPlayedSong } from '../client/jukebox-records';
import { JukeboxEmptyState } from '../songs/jukebox-notices';
import { MAYBE_PLAYING_TEXT, recentlyPlayedText, relativeTimeText, requestCountText } from '../songs/jukebox-texts';
import { ListenButton, SongAvatar } from '../songs/song-pieces';
import { enFilaProgressText, type Player, playerQueueName } from './player-search';
import { SongSearchButtons } from './song-search-buttons';

/**
 * Held together so that a null switches off the marks, the progress line and the row's buttons at
 * once. The parent owns the state and is told of changes through these calls.
 */
interface QueueListActions {
  /** Changes the mark that says that the song is in the player's own queue. */
  onAlternar: (entry: JukeboxQueueEntry) => void;
  onEstaSonando: (entry: JukeboxQueueEntry) => void;
  onAtender: (entry: JukeboxQueueEntry, outcome: 'played' | 'skipped') => void;
  /** The song that is being settled; meanwhile no other can be. */
  settling: string | null;
  /** The song that is being compared with what the player shows. */
  checking: string | null;
  network: OnlineOnlyAction;
}

interface QueueListProps {
  entries: readonly JukeboxQueueEntry[];
  recentlyPlayed: readonly RecentlyPlayedSong[];
  hasMore: boolean;
  /** The key of the song that may be the one that plays. */
  likely: string | null;
  /** Keys of the songs that are in the player's own queue. */
  enFila: ReadonlySet<string>;
  player: Player | null;
  /** Null for those who may only look. */
  actions: QueueListActions | null;
}

export function QueueList({ entries, recentlyPlayed, hasMore, player, actions, enFila, likely }: QueueListProps) {
  const zone = useGymTimeZone();
  // The clock's tick renders the list again, so the texts of how long ago a song was asked for
  // keep up without new data.
  const now = useClockTick();
  const list = useFocusOnNextRow(entries, actions?.settling ?? null);
  // Counts rows rather than the size of the set, so a mark for a song that is not listed does not
  // count. With 5 rows and 3 marks, one of them for an unlisted song, the text says "2 de 5" and
  // "Faltan 3".
  const marked = entries.filter(({ songKey }) => enFila.has(songKey)).length;
  // A song can have been played more than once, so playedAt is joined to its key to tell the lines
  // of recentlyPlayed apart. The rows use songKey alone, so it must be unique among the entries;
  // the focus handling relies on that too.
  return (
    <Card aria-label="Canciones pedidas" className="overflow-hidden">
      {entries.length === 0 && (
        <JukeboxEmptyState
          titulo="Nadie ha pedido canciones"
          detalle="Cuando un socio con check-in de hoy pida una, aparece aquí."
        />
      )}
      {actions && marked > 0 && (
        <p role="status" className="border-b border-line px-4 py-2 text-sm text-secondary">
          {enFilaProgressText(player, marked, entries.length)}
        </p>
      )}
      <ol ref={list} className="divide-y divide-line">
        {entries.map((entry, index) => (
          <QueueRow
            key={entry.songKey}
            entry={entry}
            position={index + 1}
            askedSince={relativeTimeText(entry.since, now)}
            isLikely={entry.songKey === likely}
            isMarked={actions !== null && enFila.has(entry.songKey)}
            player={player}
            actions={actions}
          />
        ))}
      </ol>
      <CardFooter className="flex-col items-start gap-0.5">
        {hasMore && <p>Hay más canciones pedidas: se ven al marcar las de arriba.</p>}
        {recentlyPlayed.map((played) => (
          <p key={`${played.songKey} ${played.playedAt}`}>{recentlyPlayedText(played, zone)}</p>
        ))}
        <p>Se actualiza sola cada 15 s</p>
        <EditHereToggle k="jukebox.queue.resolve" />
      </CardFooter>
    </Card>
  );
}

/** Whoever works with the keys goes on with the song that takes the place of the one just settled. */
function useFocusOnNextRow(entries: readonly JukeboxQueueEntry[], settling: string | null) {
  const list = useRef<HTMLOListElement>(null);
  // Where the settling song stood. It has to be remembered, because the entries no longer hold the
  // song once its row has gone.
  const last = useRef<{ songKey: string; index: number }>(null);
  // A layout effect runs after React has changed the rows and before the browser paints, so the
  // focus moves without a visible gap. The row has to be gone by the render in which settling
  // turns null: last is emptied in that run, and a removal that comes later moves no focus.
  useLayoutEffect(() => {
    const indexOf = (key: string) => entries.findIndex(({ songKey }) => songKey === key);
    if (settling !== null) {
      // The place is taken once for a settling song. If the entries change meanwhile, looking
      // again could give another index, or -1 once the row is gone.
      if (last.current?.songKey !== settling) last.current = { songKey: settling, index: indexOf(settling) };
      return;
    }
    const settled = last.current;
    // Emptied before the checks, so each settlement gets one try and later refreshes leave the
    // focus alone.
    last.current = null;
    // Only where it fell with the row: the user may have gone on.
    if (!settled || indexOf(settled.songKey) >= 0 || document.activeElement !== document.body) return;
    // Removing index 1 of 4 leaves 3 rows, and index 1 is now the song that came after. Removing
    // the last one, index 3, is capped to 2. With no rows left the index is -1, children gives
    // undefined and nothing is focused.
    const row = list.current?.children[Math.min(settled.index, entries.length - 1)];
    (row as HTMLElement | undefined)?.focus({ preventScroll: true });
  }, [entries, settling]);
  return list;
}

interface QueueRowProps {
  entry: JukeboxQueueEntry;
  position: number;
  askedSince: string;
  isLikely: boolean;
  isMarked: boolean;
  player: Player | null;
  actions: QueueListActions | null;
}

function QueueRow({ entry, position, askedSince, isLikely, isMarked, player, actions }: QueueRowProps) {
  const { song, requestCount } = entry;
  // The tabIndex of -1 keeps the row out of the Tab order but lets useFocusOnNextRow focus it;
  // without it, focus() on the row would do nothing.
  return (
    <li
      tabIndex={-1}
      className={mergeClassNames(
        'relative flex flex-wrap items-center gap-x-3 gap-y-2 px-4 py-2 -outline-offset-2',
        position === 1 && 'bg-accent-soft',
        isMarked && 'before:absolute before:inset-y-0 before:left-0 before:w-0.75 before:bg-accent',
      )}
    >
      <span className="w-5 text-right text-sm text-secondary tabular-nums">{position}</span>
      <SongAvatar title={song.title} />
      <div className="min-w-48 flex-1">
        <p className="truncate font-medium" title={song.title}>
          {song.title}
        </p>
        <p className="truncate text-sm text-secondary">
          {song.artist} · la piden desde {askedSince}
        </p>
        {isLikely && <p className="text-sm text-warning">{MAYBE_PLAYING_TEXT}</p>}
      </div>
      <Badge className="max-lg:hidden">{requestCountText(requestCount)}</Badge>
      <div className="flex min-w-26 items-center gap-1">
        <SongSearchButtons song={song} donde={player} />
        <ListenButton link={song.link} compacto />
      </div>
      {actions && <RowActions entry={entry} isMarked={isMarked} player={player} {...actions} />}
    </li>
  );
}

interface RowActionsProps extends QueueListActions, Pick<QueueRowProps, 'entry' | 'isMarked' | 'player'> {}

/**
 * What remains in "on" are the three callbacks.
 */
function RowActions({ entry, isMarked, player, settling, checking, network, ...on }: RowActionsProps) {
  const { songKey, song } = entry;
  const isChecking = checking === songKey;
  // Settling one song blocks the buttons that use this on every row, while checking blocks them on
  // its own row alone.
  const isBusy = settling !== null || isChecking;
  // Names what a press will do, so it changes with the state, which aria-pressed tells.
  const mark = isMarked
    ? `Quitar la marca: no está en ${playerQueueName(player)}`
    : `Marcar: ya la agregué a ${playerQueueName(player)}`;
  // "En fila" depends on neither isBusy nor the network, so it stays enabled offline and during a
  // settlement. It is a toggle: the second click of a double click would undo the first, hence
  // onFirstClick. The menu waits for a settlement and the network, but not for a check. "Ya sonó"
  // and "Saltar" end in the same onAtender and differ by outcome.
  return (
    <>
      <div role="group" aria-label="Estado del pedido" className="ml-auto flex gap-1.5">
        <Button
          variant={isMarked ? 'primary' : 'neutral'}
          outline={isMarked}
          size="small"
          aria-pressed={isMarked}
          aria-label={`En fila. ${mark}`}
          title={mark}
          onClick={onFirstClick(() => on.onAlternar(entry))}
        >
          En fila
        </Button>
        <Button
          variant="neutral"
          size="small"
          // As wide as its longer text.
          className="min-w-34"
          isLoading={isChecking}
          disabled={isBusy}
          disabledReason={network.reason}
          title={network.blocked ? undefined : 'Ya la puse: avísale a quien la pidió'}
          onClick={() => on.onEstaSonando(entry)}
        >
          {isChecking ? 'Comprobando…' : 'Está sonando'}
        </Button>
        <Button
          variant="neutral"
          size="small"
          isLoading={settling === songKey}
          disabled={isBusy}
          disabledReason={network.reason}
          onClick={() => on.onAtender(entry, 'played')}
        >
          Ya sonó
        </Button>
      </div>
      <DropdownMenu>
        <DropdownMenuTrigger
          disabled={network.blocked || settling !== null}
          render={
            <IconButton
              icon={<Ellipsis aria-hidden />}
              title="Más acciones"
              label={`Más acciones de «${song.title}»`}
            />
          }
        />
        <DropdownMenuContent align="end">
          <DropdownMenuItem onClick={() => on.onAtender(entry, 'skipped')}>Saltar</DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  );
}
