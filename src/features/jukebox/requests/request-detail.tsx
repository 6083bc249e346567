/** The selected song: who proposed it, whether it is in the round already, and the decision. */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import type { JukeboxReviewDecision } from '@/common/rules/jukebox/review-rules';
import type { OnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { Kbd } from '@/common/ui/controls/kbd';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Alert } from '@/common/ui/feedback/alert';
import type { JukeboxRequest } from '../client/jukebox-records';
import { JukeboxAlert } from '../songs/jukebox-notices';
import { relativeTimeText } from '../songs/jukebox-texts';
import { ListenButton, SongAvatar } from '../songs/song-pieces';
import { authorNameOf, authorText, type MemberNames } from './member-names';
import { EMPTY_REASON, isReasonComplete, type RejectReason, RejectReasonPicker } from './reject-reason-picker';
import type { MergeOffer } from './review-requests';

/** What is open beside the selected request. */
export interface ReviewPanel {
  /**
   * A notice about this song. It is cleared when a new decision is sent and when another song is
   * selected.
   */
  aviso: string | null;
  /**
   * Set from the outcome of a review; it goes before the repeat that the tab finds by itself.
   */
  unir409: MergeOffer | null;
  /** Null while the reject form is closed. */
  rechazo: RejectReason | null;
}

interface RequestDetailProps {
  request: JukeboxRequest;
  names: MemberNames;
  /**
   * Comes from a clock that ticks once a minute, so the relative time is never read from the
   * system while drawing.
   */
  now: number;
  panel: ReviewPanel;
  /** The song of the round that this one repeats. */
  duplicate: JukeboxRequest | null;
  /**
   * Without it the buttons and the reject form aren't drawn at all, instead of being drawn
   * disabled.
   */
  canReview: boolean;
  /**
   * Only its reason is read here, to explain a disabled button. The tab checks `blocked` again
   * before it sends.
   */
  network: OnlineOnlyAction;
  /** The decision on its way to the server. */
  sending: JukeboxReviewDecision | undefined;
  /**
   * A value opens the form or updates its draft; null closes it.
   */
  onRejectChange: (rechazo: RejectReason | null) => void;
  onApprove: () => void;
  onReject: () => void;
  /**
   * Takes the id of the song that stays in the round, not the id of this request.
   */
  onMerge: (mergeIntoId: string) => void;
}

/**
 * Only exactly 1 is singular, so 0 reads "0 me gusta apartados". Null votes never get here: the
 * badge is left out.
 */
const likesText = (votes: number) => (votes === 1 ? '1 me gusta apartado' : `${votes} me gusta apartados`);

/**
 * The offer in the panel wins, then the repeat found in the round, otherwise null and no alert.
 * For BRISA beside a «Brisa » in the round, `existing` is the song of the round, whose id the
 * merge button sends. A repeat with an empty title is called «otra».
 */
const mergeOfferOf = ({ unir409 }: ReviewPanel, duplicate: JukeboxRequest | null): MergeOffer | null =>
  unir409 ??
  (duplicate && {
    existing: duplicate,
    message: `¿Repetida? Se parece a «${duplicate.title || 'otra'}» de la ronda. Al unirla se vuelve un voto y al socio le regresa su propuesta.`,
  });

/**
 * Draws from its props alone and decides nothing: every button calls back to the tab, which holds
 * the panel and makes the last checks before sending.
 */
export function RequestDetail(props: RequestDetailProps) {
  const { request, names, now, panel, duplicate, canReview, network, sending } = props;
  const { onRejectChange, onApprove, onReject, onMerge } = props;
  const { title, artist, link, votes, sentAt } = request;
  // Worked out for everybody: who can't review still reads the warning, but gets no merge button.
  const offer = mergeOfferOf(panel, duplicate);
  // Any decision on its way disables every button, while only its own shows that it loads. With
  // `sending` at "merge", approving and rejecting are off and the merge button spins. The button
  // that opens the reject form sets the same two props by hand, because it sends nothing and must
  // not spin.
  const sendButton = (decision: JukeboxReviewDecision) => ({
    disabledReason: network.reason,
    disabled: sending !== undefined,
    isLoading: sending === decision,
  });
  return (
    <Card aria-label={`Revisar ${title}`} className="gap-4 p-4">
      <div className="flex items-center gap-4">
        <SongAvatar title={title} size="lg" />
        <div className="min-w-0">
          <h2 className="font-display text-xl font-semibold wrap-anywhere">{title}</h2>
          <p className="text-secondary wrap-anywhere">
            {artist} · {authorText(request, names)} {relativeTimeText(sentAt, now)}
          </p>
        </div>
      </div>
      <div className="flex flex-wrap items-center gap-2 empty:hidden">
        <ListenButton link={link} />
        {votes !== null && <Badge>{likesText(votes)}</Badge>}
      </div>
      {panel.aviso && <JukeboxAlert>{panel.aviso}</JukeboxAlert>}
      {offer && (
        <Alert kind="warning">
          <div className="flex flex-wrap items-center justify-between gap-2">
            <p className="min-w-56 flex-1">{offer.message}</p>
            {canReview && (
              <Button
                variant="neutral"
                size="small"
                {...sendButton('merge')}
                onClick={onFirstClick(() => onMerge(offer.existing.id))}
              >
                Unir con la de la ronda
              </Button>
            )}
          </div>
        </Alert>
      )}
      {canReview && (
        <div className="flex gap-2">
          <Button {...sendButton('approve')} className="gap-2" aria-keyshortcuts="A" onClick={onFirstClick(onApprove)}>
            Aprobar
            <KeyOf>A</KeyOf>
          </Button>
          <Button
            variant="neutral"
            className="gap-2"
            disabledReason={network.reason}
            disabled={sending !== undefined}
            aria-keyshortcuts="R"
            aria-expanded={panel.rechazo !== null}
            onClick={() => onRejectChange(panel.rechazo ?? EMPTY_REASON)}
          >
            Rechazar
            <KeyOf>R</KeyOf>
          </Button>
        </div>
      )}
      {canReview && panel.rechazo && (
        <RejectForm
          value={panel.rechazo}
          authorName={authorNameOf(request, names.members)}
          sendButton={sendButton('reject')}
          onChange={onRejectChange}
          onSend={onReject}
        />
      )}
    </Card>
  );
}

/**
 * Hidden from screen readers, so that the letter doesn't become part of the button's name. They
 * get the key from `aria-keyshortcuts`.
 */
const KeyOf = ({ children }: { children: string }) => (
  <span aria-hidden>
    <Kbd className="border-current/40 text-current">{children}</Kbd>
  </span>
);

interface RejectFormProps {
  value: RejectReason;
  authorName: string | null;
  /**
   * Made by the parent for the reject decision. Its `disabled` also locks the picker, the cancel
   * button and Escape, so the draft can't change or vanish while it is being sent.
   */
  sendButton: Pick<ButtonProps, 'disabled' | 'disabledReason' | 'isLoading' | 'onKeyDown'>;
  onChange: (value: RejectReason | null) => void;
  onSend: () => void;
}

/**
 * Mounted only while the panel holds a draft, so the effect with no dependencies runs once for
 * each opening and doesn't pull the focus back while someone types.
 */
function RejectForm({ value, authorName, sendButton, onChange, onSend }: RejectFormProps) {
  const form = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Not at once: the group doesn't know its options yet, and would lose the first arrow key. Who has chosen an option
    // meanwhile keeps it: the next key would choose the first one.
    const timer = setTimeout(() => {
      if (form.current?.contains(document.activeElement)) return;
      form.current?.querySelector<HTMLElement>('[role="radio"]')?.focus();
    });
    // A form that closes before the timer has run takes its pending focus along.
    return () => clearTimeout(timer);
  }, []);
  // Drops the reason and the note too: the next opening starts from `EMPTY_REASON`.
  const close = () => onChange(null);
  // "Ana Ruiz" gives "Ana". A null name gives undefined and a blank one gives an empty string;
  // both fall back to the label without a name.
  const [firstName] = authorName?.trim().split(/\s+/) ?? [];
  return (
    <div
      ref={form}
      role="presentation"
      className="flex flex-col gap-3 border-t border-line pt-4"
      onKeyDown={(event: KeyboardEvent) => event.key === 'Escape' && !sendButton.disabled && close()}
    >
      <RejectReasonPicker
        titulo="¿Por qué no entra?"
        value={value}
        disabled={sendButton.disabled}
        onChange={onChange}
      />
      <div className="flex justify-end gap-2">
        <CancelButton disabled={sendButton.disabled} onClick={close} />
        <Button
          variant="danger"
          {...sendButton}
          disabled={sendButton.disabled || !isReasonComplete(value)}
          onClick={onSend}
        >
          {firstName ? `Rechazar y avisar a ${firstName}` : 'Rechazar y avisar al socio'}
        </Button>
      </div>
    </div>
  );
}
