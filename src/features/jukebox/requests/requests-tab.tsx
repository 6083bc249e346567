/** "Por revisar": the songs that members propose, reviewed one after another, also by keyboard alone. */
import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { pause } from '@/common/async/pause';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Card } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { UNREAD_MS } from '@/common/ui/held-enter';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { createLoneKeys, SCANNER_DELAY_MS } from '@/common/ui/key-burst';
import { useOpenRound, usePendingRequests } from '../client/jukebox-queries';
import type { JukeboxRequest } from '../client/jukebox-records';
import { JukeboxEmptyState } from '../songs/jukebox-notices';
import { jukeboxReadState } from '../songs/jukebox-read-state';
import { duplicateFinder } from '../songs/song-identity';
import { authorIdsOf, useMemberNames } from './member-names';
import { EMPTY_REASON } from './reject-reason-picker';
import { RequestDetail, type ReviewPanel } from './request-detail';
import { RequestList } from './request-list';
import { type JukeboxReviewInput, reviewOutcome, useReviewRequestMutation } from './review-requests';
import { isOverlayOpen, nextSelectedRequest, REVIEW_AREA, reviewShortcut } from './review-selection';

interface ReviewTabProps {
  /** The branch whose queue the page shows; null when it shows none. */
  sucursalDeLaCola: string | null;
}

export function ReviewTab({ sucursalDeLaCola }: ReviewTabProps) {
  const pending = usePendingRequests();
  const { data: requests, meta } = pending.data ?? {};
  const missing = jukeboxReadState(pending);
  if (missing || !requests) return missing;
  if (requests.length === 0)
    return (
      <Card>
        <JukeboxEmptyState
          titulo="No hay canciones por revisar"
          detalle="Las que propongan los socios aparecen aquí."
        />
      </Card>
    );
  return (
    <ReviewArea
      requests={requests}
      moreCount={(meta?.pendingCount ?? 0) - requests.length}
      queueBranchId={sucursalDeLaCola}
    />
  );
}

/** Who types on makes no longer pause between two letters. */
const TYPING_PAUSE_MS = 2000;

const CLOSED: ReviewPanel = { aviso: null, unir409: null, rechazo: null };

/** What is selected, and what is open beside it. Both follow the list: another desk may review the selected song. */
function useSelection(requests: readonly JukeboxRequest[]) {
  const [state, setState] = useState({ requests, selectedId: requests[0]?.id ?? null, panel: CLOSED });
  let { selectedId, panel } = state;
  if (state.requests !== requests) {
    selectedId = nextSelectedRequest(state.requests, requests, state.selectedId);
    if (selectedId !== state.selectedId) panel = CLOSED;
    setState({ requests, selectedId, panel });
  }
  const select = useCallback((id: string) => setState((before) => ({ ...before, selectedId: id, panel: CLOSED })), []);
  const changePanel = (change: (before: ReviewPanel) => Partial<ReviewPanel>) =>
    setState((before) => ({ ...before, panel: { ...before.panel, ...change(before.panel) } }));
  return { selectedId, panel, select, changePanel };
}

interface ReviewAreaProps {
  requests: readonly JukeboxRequest[];
  moreCount: number;
  queueBranchId: string | null;
}

function ReviewArea({ requests, moreCount, queueBranchId }: ReviewAreaProps) {
  const { selectedId, panel, select, changePanel } = useSelection(requests);
  // The next song shows before the long list has followed.
  const listed = useDeferredValue(requests);
  const selected = requests.find(({ id }) => id === selectedId);
  const latestSelection = useLatestRef(selectedId);
  const { aprobadas } = useOpenRound();
  const inRound = aprobadas.data?.data;
  const findInRound = useMemo(() => duplicateFinder(inRound ?? []), [inRound]);
  const names = useMemberNames(authorIdsOf([...requests, ...(inRound ?? [])]));
  const now = useClockTick(60_000);
  const { hasAccess: canReview } = usePermissionGuard({ access: 'jukebox.requests.review' });
  const network = useOnlineOnlyAction();
  const { review, isPending, sending } = useReviewRequestMutation();

  /** When a decision last brought up another song. */
  const decidedAt = useRef(-Infinity);
  const hasChosen = useRef(false);
  const selectSong = useCallback(
    (id: string) => {
      decidedAt.current = -Infinity;
      hasChosen.current = true;
      select(id);
    },
    [select],
  );
  /** A letter takes effect only after some milliseconds. */
  const isSecondPress = (afterMs = 0) => performance.now() + afterMs - decidedAt.current < UNREAD_MS;
  const lastKey = useRef<Pick<KeyboardEvent, 'target' | 'timeStamp'>>(null);

  async function send(decision: Omit<JukeboxReviewInput, 'requestId'>) {
    if (!selected || !canReview || network.blocked) return;
    // The second press of a key would decide about a song that nobody has read yet. Whoever has chosen a reason has read it.
    if (decision.decision !== 'reject' && isSecondPress()) return;
    const input = { requestId: selected.id, ...decision };
    changePanel(() => ({ aviso: null }));
    lastKey.current = null;
    hasChosen.current = false;
    const result = await review(input);
    if (!result) return;
    // The lists have changed by now, and what they show next comes before the notice.
    await pause(0);
    if (!hasChosen.current && latestSelection.current !== input.requestId) decidedAt.current = performance.now();
    const outcome = reviewOutcome(result, input, selected.title, latestSelection.current, queueBranchId);
    if (outcome.toast) toast[outcome.toast.tipo](outcome.toast.texto);
    if (outcome.panel) {
      const { aviso, unir409, cerrarRechazo } = outcome.panel;
      changePanel(({ rechazo }) => ({ aviso, unir409, rechazo: cerrarRechazo ? null : rechazo }));
    }
  }

  const approve = () => void send({ decision: 'approve', authorExternalMemberId: selected?.author?.externalMemberId });
  const reject = () => {
    const { reason, note } = panel.rechazo ?? EMPTY_REASON;
    if (reason) void send({ decision: 'reject', reason, note });
  };

  const commandOf = useLatestRef((event: KeyboardEvent): (() => void) | undefined => {
    const { target, timeStamp } = event;
    const before = lastKey.current;
    // When another desk reviews the song, its note goes away while it is being written. These letters are still the note's.
    const isForNote =
      before?.target instanceof HTMLTextAreaElement &&
      !before.target.isConnected &&
      timeStamp - before.timeStamp < TYPING_PAUSE_MS;
    lastKey.current = { target: isForNote ? before.target : target, timeStamp };
    if (isForNote) return undefined;
    const apagado = !canReview || network.blocked || isPending;
    const command = reviewShortcut(event, { apagado, capaAbierta: !apagado && isOverlayOpen(document) });
    if (!command) return undefined;
    event.preventDefault();
    if (command === 'rechazar') return () => changePanel(({ rechazo }) => ({ rechazo: rechazo ?? EMPTY_REASON }));
    return panel.rechazo || isSecondPress(SCANNER_DELAY_MS) ? undefined : approve;
  });
  useEffect(() => {
    const keys = createLoneKeys();
    const listen = (event: KeyboardEvent) => keys.follow(event, commandOf.current(event));
    addEventListener('keydown', listen);
    return () => {
      removeEventListener('keydown', listen);
      keys.stop();
    };
  }, [commandOf]);

  const selectedRow = useRef<HTMLButtonElement>(null);
  const focused = useRef<Element>(null);
  useEffect(() => {
    // It left with the reviewed song.
    if (focused.current?.isConnected === false && document.activeElement === document.body)
      selectedRow.current?.focus();
  });

  return (
    <div
      {...REVIEW_AREA}
      // A click on a text puts the focus here, where the keys still work.
      tabIndex={-1}
      onFocus={({ target }) => (focused.current = target)}
      onBlur={({ target }) => {
        // A button that is off while it works loses the focus too.
        if (target.isConnected && !target.matches(':disabled')) focused.current = null;
      }}
      className="grid items-start gap-3 outline-none md:grid-cols-[minmax(18rem,24rem)_1fr]"
    >
      <RequestList
        requests={listed}
        selectedId={selectedId}
        selectedRow={selectedRow}
        findInRound={findInRound}
        members={names.members}
        now={now}
        moreCount={moreCount}
        onSelect={selectSong}
      />
      {selected ? (
        <RequestDetail
          request={selected}
          names={names}
          now={now}
          panel={panel}
          duplicate={findInRound(selected)}
          canReview={canReview}
          network={network}
          sending={sending}
          onRejectChange={(rechazo) => changePanel(() => ({ rechazo }))}
          onApprove={approve}
          onReject={reject}
          onMerge={(mergeIntoId) => void send({ decision: 'merge', mergeIntoId })}
        />
      ) : (
        <Card>
          <JukeboxEmptyState titulo="Elige una canción de la lista" />
        </Card>
      )}
      <UnsavedChangesGuard
        guardsHistory
        when={Boolean(panel.rechazo?.note.trim())}
        what="la nota para quien propuso la canción"
      />
    </div>
  );
}
