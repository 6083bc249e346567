/** Decides the differences that were too large to be adjusted by themselves. Approving one moves the server's stock. */
import { useState } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import type { Read } from '@/common/async/read';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { ROUTES } from '@/common/routing/routes';
import { MAX_COUNT_NOTE_LENGTH, MIN_COUNT_NOTE_LENGTH } from '@/common/rules/counts/count-tolerance';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Textarea } from '@/common/ui/fields/textarea';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import type { CountLineWithCosts } from '../records/count-costs';
import { useCorrectedSince } from '../records/count-records';
import { COUNT_REASON_LABELS } from '../records/count-texts';
import { type CountDecision, useResolveCount } from '../records/use-count-changes';
import { LineDifference } from './line-difference';
import { countedText, expectedQtyOf, isShort, productNameOf } from './line-texts';

/**
 * `as const` keeps the keys as literals, so a pressed option can be stored as a `decision` without
 * a cast. The array order is the order of the buttons.
 */
const COUNT_DECISION_OPTIONS = [
  { key: 'APPROVE', label: 'Aprobar' },
  { key: 'REJECT', label: 'Rechazar' },
  { key: 'RECOUNT', label: 'Recontar' },
] as const;

/**
 * What has been picked for one line but not yet sent.
 */
interface Choice {
  /**
   * Null means undecided, and such a line is left out of what is sent.
   */
  decision: CountDecision['decision'] | null;
  /**
   * Kept as typed, spaces included; it is trimmed only when measured and when sent.
   */
  note: string;
}

/**
 * Shared by the lines that have no entry in `choices`. Changes build a new object, so this one
 * must never be mutated.
 */
const UNDECIDED: Choice = { decision: null, note: '' };

/**
 * Only a rejection needs an explanation. Spaces at the ends don't count, so a note of blanks alone
 * is as good as none.
 */
const isUnexplained = ({ decision, note }: Choice) =>
  decision === 'REJECT' && note.trim().length < MIN_COUNT_NOTE_LENGTH;

interface CountResolutionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  countId: string;
  /** Those to decide, with their values as the viewer may see them. */
  lines: Read<CountLineWithCosts[]>;
  /**
   * Goes with `figure` to each line's difference, where it decides whether the value is shown,
   * masked or left out.
   */
  mode: FigureMode;
  figure: string;
}

/** Give it a new `key` for each opening, so that earlier choices are forgotten. */
export function CountResolutionDialog(props: CountResolutionDialogProps) {
  // Choices are kept here by line, turned into `decisions` on each render and sent together by
  // `apply`. The rows hold no state of their own.
  const { open, onOpenChange, countId, lines, mode, figure } = props;
  // Keyed by line id rather than by position, so a refreshed or reordered list keeps each choice
  // with its line. An entry whose line has left the list stays here, but is not sent.
  const [choices, setChoices] = useState<Readonly<Record<string, Choice>>>({});
  const { connected } = useSyncStatus();
  const { mutateAsync, isPending, error, blocked } = useResolveCount();
  // Either signal is enough to hold the button back: the mutation reporting itself blocked, or the
  // sync status not being connected.
  const isOffline = blocked || !connected;
  // While the dialog is closed, or its lines have not loaded, the list of ids is empty.
  const correctedSince = useCorrectedSince(open ? (lines.data ?? []).map(({ id }) => id) : []);

  // Another desk may have resolved a line meanwhile: only those still listed are sent.
  const decided = (lines.data ?? []).flatMap(({ id }) => {
    // An untouched line has no entry yet and counts as undecided.
    const { decision, note } = choices[id] ?? UNDECIDED;
    // The empty array makes `flatMap` drop the line. With three lines listed and one decided,
    // `decided` has one entry and the button reads "Aplicar (1)".
    return decision ? [{ lineId: id, decision, note }] : [];
  });
  // Only a rejection carries a note, trimmed here and renamed to `resolutionNote`; the other
  // decisions go with the line id alone.
  const decisions = decided.map(({ lineId, decision, note }) =>
    decision === 'REJECT' ? { lineId, decision, resolutionNote: note.trim() } : { lineId, decision },
  );
  // A failure stays on screen as `error`.
  const apply = () =>
    void mutateAsync({ countId, decisions }).then(
      () => onOpenChange(false),
      () => {},
    );

  // The first reason that applies wins, so being offline hides the other two. It is `false` when
  // nothing is missing. The same value feeds the footer's hint and the button's `disabledReason`,
  // so the two can't disagree.
  const missing =
    (isOffline && 'Hace falta conexión con el servidor.') ||
    (decided.length === 0 && 'Elige qué hacer con al menos una diferencia.') ||
    (decided.some(isUnexplained) && `Explica cada rechazo con al menos ${MIN_COUNT_NOTE_LENGTH} caracteres.`);

  // `isPending` holds the whole dialog still while decisions are being sent: it sets `mustStay`
  // and disables cancelling, the option buttons and the notes, so the choices on screen stay those
  // that were sent. Until the corrections have been read, or if that fails, each row gets 0 and
  // shows no warning of its own; the alert above the list covers the failure.
  return (
    <GuardedDialog open={open} mustStay={isPending} edits={choices} onOpenChange={onOpenChange}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title="Diferencias pendientes"
          description="Aprobar aplica el ajuste al stock. Rechazar no revierte nada, porque todavía no se aplicó nada."
        />
        {isOffline && (
          <Alert kind="warning" className="mx-6 mb-3 shrink-0">
            Sin conexión. Aprobar mueve el stock del servidor, así que hay que hacerlo en línea.
          </Alert>
        )}
        {correctedSince.error && (
          <Alert
            kind="warning"
            title="No se pudo consultar si alguna ya se ajustó a mano"
            action={<RetryButton onClick={() => void correctedSince.refetch()} />}
            className="mx-6 mb-3 shrink-0"
          >
            Revísalo antes de aprobar: el stock se movería dos veces.
          </Alert>
        )}
        <DataView
          read={lines}
          what="las diferencias pendientes"
          className="min-h-40 px-6"
          empty={{ title: 'No hay diferencias esperando aprobación.' }}
        >
          {(rows) => (
            <ul className="min-h-0 flex-1 divide-y divide-line overflow-y-auto border-t border-line px-6">
              {rows.map((line) => (
                <PendingDifference
                  key={line.id}
                  line={line}
                  correctedSince={correctedSince.data?.get(line.id) ?? 0}
                  mode={mode}
                  figure={figure}
                  choice={choices[line.id] ?? UNDECIDED}
                  onChange={(choice) => setChoices((all) => ({ ...all, [line.id]: choice }))}
                  disabled={isPending}
                />
              ))}
            </ul>
          )}
        </DataView>
        {error && (
          <Alert kind="danger" className="mx-6 my-3 shrink-0">
            {error.message || 'No se pudieron resolver las diferencias.'}
          </Alert>
        )}
        <DialogFooter hint={missing}>
          <DialogCancel disabled={isPending} />
          <Button isLoading={isPending} disabledReason={missing} onClick={apply}>
            {decided.length > 0 ? `Aplicar (${decided.length})` : 'Aplicar'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </GuardedDialog>
  );
}

/**
 * One row of the list, controlled by the dialog: it receives its choice and reports each change.
 */
interface PendingDifferenceProps extends Pick<CountResolutionDialogProps, 'mode' | 'figure'> {
  line: CountLineWithCosts;
  /** In pieces. */
  correctedSince: number;
  choice: Choice;
  /**
   * Receives the whole new choice, which replaces the old one for this line.
   */
  onChange: (choice: Choice) => void;
  disabled: boolean;
}

function PendingDifference(props: PendingDifferenceProps) {
  // The row is drawn from `choice` alone, so what is pressed and typed here is what the dialog
  // will send.
  const { line, correctedSince, mode, figure, choice, onChange, disabled } = props;
  // Also part of the accessible labels below, which tell the otherwise equal controls of each row
  // apart.
  const name = productNameOf(line);
  const isRejected = choice.decision === 'REJECT';
  // Pressing the chosen option again clears it. Moving to "Aprobar" or "Recontar" empties the
  // note, but pressing "Rechazar" twice keeps it: the field goes away with the decision and
  // returns with its text at the next press. The note is also cut in code, so the stored text
  // can't exceed the maximum whatever the field lets through.
  return (
    <li className="flex flex-col gap-2 py-3">
      <div className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <p className="font-medium">{name}</p>
          <p className="text-sm text-secondary">
            {countedText(line)}
            {line.reason && ` · ${labelOf(COUNT_REASON_LABELS, line.reason)}`}
          </p>
          {line.reasonNote && <p className="text-sm wrap-anywhere text-secondary italic">«{line.reasonNote}»</p>}
          {correctedSince !== 0 && (
            // The server can't tell such a correction from goods that came or went.
            <p className="text-sm text-warning">
              Después de contarlo ya se ajustó a mano ({correctedSince > 0 && '+'}
              {correctedSince}). Si fue por esta misma diferencia, no la apruebes: el stock se movería dos veces.
            </p>
          )}
        </div>
        <div className="flex flex-col items-end gap-1.5">
          <LineDifference line={line} mode={mode} figure={figure} />
          <ToggleGroup
            small
            label={`Qué hacer con ${name}`}
            options={COUNT_DECISION_OPTIONS.map((option) => ({ ...option, disabled }))}
            isPressed={(decision) => decision === choice.decision}
            onPress={(decision) =>
              onChange({
                decision: decision === choice.decision ? null : decision,
                note: decision === 'REJECT' ? choice.note : '',
              })
            }
          />
        </div>
      </div>
      {isShort(line) && (
        // After the decisions: the dialog opens with the focus on the first of its controls, and this one leaves the page.
        <PageLink
          isAction
          href={ROUTES.INVENTORY.COUNTS.ANALYSIS(line.countId, line.productId)}
          className="-mt-1 self-start text-sm text-accent-tone hover:underline"
        >
          Ver desde cuándo falta y quién estuvo
        </PageLink>
      )}
      {isRejected && (
        <div>
          <Textarea
            rows={2}
            aria-label={`Por qué se rechaza la diferencia de ${name}`}
            placeholder="¿Por qué no se acepta esta diferencia?"
            value={choice.note}
            maxLength={MAX_COUNT_NOTE_LENGTH}
            aria-invalid={isUnexplained(choice)}
            disabled={disabled}
            onChange={(event) => onChange({ ...choice, note: event.target.value.slice(0, MAX_COUNT_NOTE_LENGTH) })}
          />
          <p className="mt-1 text-sm text-secondary">El stock NO se ajustará; sigue en {expectedQtyOf(line) ?? '—'}.</p>
        </div>
      )}
    </li>
  );
}
