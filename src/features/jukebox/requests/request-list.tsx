/** The proposed songs that wait for a review. The arrow keys go through them. */
import { type KeyboardEvent, memo, type RefObject } from 'react';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import type { JukeboxRequest } from '../client/jukebox-records';
import { relativeTimeText } from '../songs/jukebox-texts';
import { SongAvatar } from '../songs/song-pieces';
import { authorNameOf, type MemberNames } from './member-names';

interface RequestListProps {
  /**
   * The tab passes a deferred list, so for a moment it may still hold a song that has just been
   * reviewed.
   */
  requests: readonly JukeboxRequest[];
  selectedId: string | null;
  /**
   * Belongs to the tab, which focuses this row when the focused element has left the page with a
   * reviewed song.
   */
  selectedRow: RefObject<HTMLButtonElement | null>;
  /** The song of the round that a request repeats. */
  findInRound: (request: JukeboxRequest) => JukeboxRequest | null;
  /**
   * Only the map, not the whole `MemberNames`: that object is new on every render and would defeat
   * the memo.
   */
  members: MemberNames['members'];
  now: number;
  /** How many more the server has than it sent. */
  moreCount: number;
  onSelect: (id: string) => void;
}

/**
 * Any other key finds no step here and keeps its usual effect.
 */
const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };

/** Memoized, like its rows: after a review only the next song is drawn again. */
export const RequestList = memo(function RequestList(props: RequestListProps) {
  const { requests, selectedId, selectedRow, findInRound, members, now, moreCount, onSelect } = props;

  // Listens on the list, where the keys of the row buttons bubble up. With four songs and the
  // third selected, ArrowDown gives place 2 + 1 = 3, the last one; pressed again it gives 4, where
  // there is no song, and nothing changes. ArrowUp on the first gives -1 and ends the same way.
  // With nothing selected the index is -1, so ArrowDown goes to the first song.
  function followArrows(event: KeyboardEvent<HTMLElement>) {
    const step = STEPS[event.key];
    if (!step) return;
    // Comes before the check of the place, so that an arrow at either end doesn't scroll the list
    // instead.
    event.preventDefault();
    const place = requests.findIndex(({ id }) => id === selectedId) + step;
    if (!requests[place]) return;
    onSelect(requests[place].id);
    // Finds the button by its place among all the buttons of the list, which holds only while each
    // row has exactly one. A second button in a row would shift the focus to the wrong song.
    event.currentTarget.querySelectorAll('button')[place]?.focus();
  }

  return (
    <Card aria-label="Canciones por revisar" className="max-h-72 p-2 md:max-h-[calc(100dvh-10rem)]">
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- its buttons take the keys */}
      <ul className="-m-1 flex min-h-0 flex-col gap-px overflow-y-auto p-1" onKeyDown={followArrows}>
        {requests.map((request) => {
          const isSelected = request.id === selectedId;
          return (
            <li key={request.id} className="shrink-0 [contain-intrinsic-size:auto_56px] [content-visibility:auto]">
              <RequestRow
                request={request}
                buttonRef={isSelected ? selectedRow : undefined}
                isSelected={isSelected}
                isRepeated={findInRound(request) !== null}
                details={[request.artist, authorNameOf(request, members), relativeTimeText(request.sentAt, now)]
                  .filter(Boolean)
                  .join(' · ')}
                onSelect={onSelect}
              />
            </li>
          );
        })}
      </ul>
      {moreCount > 0 && (
        <p className="px-2 pt-2 pb-1 text-sm text-secondary">Y {moreCount} más: aparecen al revisar éstas.</p>
      )}
    </Card>
  );
});

interface RequestRowProps {
  request: JukeboxRequest;
  buttonRef: RefObject<HTMLButtonElement | null> | undefined;
  isSelected: boolean;
  isRepeated: boolean;
  /**
   * Joined into one string, which the memo compares by its content; an array would be new each
   * time and redraw every row.
   */
  details: string;
  onSelect: (id: string) => void;
}

/**
 * Only the selected row can be reached with Tab; the arrows move between the others. A new
 * selection changes the props of just two rows, as long as `onSelect` stays the same function.
 */
const RequestRow = memo(function RequestRow(props: RequestRowProps) {
  const { request, buttonRef, isSelected, isRepeated, details, onSelect } = props;
  return (
    <button
      ref={buttonRef}
      type="button"
      aria-current={isSelected}
      tabIndex={isSelected ? 0 : -1}
      className="flex w-full items-center gap-3 rounded-control p-2 text-left -outline-offset-2 hover:bg-hovered aria-[current=true]:bg-accent-soft"
      onClick={() => onSelect(request.id)}
    >
      <SongAvatar title={request.title} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{request.title}</span>
        <span className="flex items-center gap-1.5 text-sm text-secondary">
          {isRepeated && <Badge color="yellow">¿Repetida?</Badge>}
          <span className="truncate">{details}</span>
        </span>
      </span>
    </button>
  );
});
