/** The dialog in which a cashier counts the drawer, explains any difference and closes their session. */
import { CircleCheck, Printer } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { isDesktopApp } from '@/common/desktop-app';
import { formatMoney } from '@/common/money/money-display';
import { Button } from '@/common/ui/controls/button';
import { Stepper, type Step } from '@/common/ui/controls/stepper';
import { onFirstClick } from '@/common/ui/double-clicks';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { CountStep } from './count-step';
import { AssessmentBadge, ReviewStep } from './review-step';
import { type CloseDayFlow, type CloseDayStep, REPORT_SKIPPED, useCloseDayFlow } from './use-close-day-flow';

/**
 * The order is that of the work, and progress is read from the position in this list. The label
 * also names the focusable body for screen readers.
 */
const STEPS: readonly [CloseDayStep, string][] = [
  ['count', 'Contar'],
  ['review', 'Revisar'],
  ['success', 'Listo'],
];

/**
 * At "review" the position is 1, so "count" is done, "review" active and "success" pending. At
 * "success" the last step is active, never done.
 */
function stepsAt(current: CloseDayStep): Step[] {
  const at = STEPS.findIndex(([id]) => id === current);
  return STEPS.map(([id, label], index) => ({
    id,
    label,
    status: index === at ? 'active' : index < at ? 'done' : 'pending',
  }));
}

/**
 * Parts that are not known are dropped together with their separator, so a session without a
 * branch starts at "Turno de". While nothing has loaded the result is an empty string, and the
 * dialog's header falls back to "Corte de caja".
 */
function useSessionLabel({ summary }: CloseDayFlow): string {
  const zone = useGymTimeZone();
  const session = summary.data?.session;
  const openedAt = leerMarcaDeTiempo(session?.openedAt);
  return [
    session?.branch?.name,
    session?.user?.name && `Turno de ${session.user.name}`,
    openedAt && `desde las ${timeOfDayInZone(openedAt, zone)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The cut does not wait for its report, so the warning about the report can appear while this step
 * is already being read.
 */
function ClosedStep({ flow, sessionLabel }: { flow: CloseDayFlow; sessionLabel: string }) {
  const { assessment, isPrinting, hasPrinted } = flow;
  return (
    <div className="flex flex-col items-center gap-3 py-4 text-center">
      <CircleCheck aria-hidden className="size-10 text-success" />
      <div>
        <p className="text-xl font-semibold">Corte cerrado</p>
        {sessionLabel && <p className="text-secondary">{sessionLabel}</p>}
      </div>
      <p className="text-3xl font-semibold tabular-nums">{formatMoney(flow.counted)}</p>
      {assessment && <AssessmentBadge assessment={assessment} />}
      {flow.isReportSkipped && (
        <Alert kind="warning" className="text-left">
          {REPORT_SKIPPED}
        </Alert>
      )}
      {isDesktopApp() && (
        <Button variant="neutral" icon={<Printer aria-hidden />} isLoading={isPrinting} onClick={flow.print}>
          {hasPrinted ? 'Reimprimir ticket' : 'Imprimir ticket'}
        </Button>
      )}
    </div>
  );
}

/**
 * Picks one view, and the order of the checks matters: an error is tested before the missing data,
 * because a failed load without data would otherwise spin forever.
 */
function StepBody({ flow, sessionLabel }: { flow: CloseDayFlow; sessionLabel: string }) {
  const { summary, step, frozen } = flow;
  // Must come first: the session is no longer open once its own cut has succeeded, and the cashier
  // would be told that another register had closed it.
  if (step === 'success') return <ClosedStep flow={flow} sessionLabel={sessionLabel} />;
  if (summary.error)
    return (
      <Alert kind="danger" action={<RetryButton onClick={() => void summary.refetch()} />}>
        No se pudieron cargar los datos del corte: {summary.error.message}
      </Alert>
    );
  if (!summary.data) return <LoadingSpinner text="Cargando datos del corte…" className="py-10" />;
  if (!flow.sessionIsOpen)
    return (
      <Alert kind="danger">
        Este corte ya fue cerrado, probablemente desde otra caja. No hay nada que confirmar aquí.
      </Alert>
    );
  // The frozen figures decide between the two steps, and the review gets them as a value that
  // cannot be null.
  return frozen ? <ReviewStep flow={flow} figures={frozen} /> : <CountStep flow={flow} />;
}

/**
 * The footer's hint, or null when nothing stands in the way. It follows the same order of doubts
 * as the body: the data, the session, then what the current step still needs.
 */
function whyItCannotGoOn({ step, summary, sessionIsOpen, counted, missing }: CloseDayFlow): string | null {
  if (step === 'success' || summary.isLoading) return null;
  // A session also counts as not open when its data never arrived, so the error tells the two
  // cases apart.
  if (!sessionIsOpen) return summary.error ? 'Faltan los datos del corte.' : 'El corte ya no está abierto.';
  // Only null means that nothing was counted. A count of 0 is an empty drawer and may go on.
  if (step === 'count') return counted === null ? 'Escribe cuánto efectivo contaste.' : null;
  // A short form of what is missing; null passes through as it is.
  return missing && 'Falta explicar la diferencia.';
}

/** Mounted for one closing; `onClose` comes when it has left the screen. */
export function CloseCashSessionDialog({ sessionId, onClose }: { sessionId: string; onClose: () => void }) {
  // Closing has two stages: this flag starts it, and onClose follows when the dialog has finished
  // leaving. Calling onClose at once would let the parent remove it in the middle of that.
  const [isOpen, setOpen] = useState(true);
  const close = () => setOpen(false);
  const flow = useCloseDayFlow(sessionId, close);
  const { step, isSubmitting } = flow;
  const sessionLabel = useSessionLabel(flow);

  // Focusable from code only, by its tabIndex of -1. It takes the focus after a change of step and
  // is the one place where Enter stands for the main button.
  const body = useRef<HTMLDivElement>(null);
  // The count step is left out because its money field takes the focus by itself.
  useEffect(() => {
    // The button that led here is gone; the keyboard goes on from the top of what is new.
    if (step !== 'count') body.current?.focus();
  }, [step]);

  // On `keypress`, which follows only where nobody prevented the key: the Enter of a barcode scan must not sign the cut.
  const pressMainButton = (event: KeyboardEvent<HTMLElement>) => {
    // A button or field that has the focus keeps its own Enter, so a press is never handled twice.
    // Repeats of a held key are dropped, or holding the Enter that led to the review could sign
    // the cut.
    if (event.key !== 'Enter' || event.repeat || event.target !== body.current) return;
    // On the review an Enter that cannot confirm leads to the list of reasons, the usual thing
    // still missing; where there is no such list, nothing happens.
    if (step === 'success') close();
    else if (flow.canConfirm) flow.confirm();
    else body.current?.querySelector<HTMLElement>('[role=combobox]')?.focus();
  };

  // While the cut is being submitted every request to close is ignored, so the cashier stays to
  // see how it ends. The main button of the review takes only the first click of a double click,
  // since the second click on "Continuar" can land on it.
  return (
    <Dialog
      open={isOpen}
      onOpenChange={(open) => !open && !isSubmitting && close()}
      onOpenChangeComplete={(open) => !open && onClose()}
    >
      <DialogContent className={FORM_DIALOG_CLASS} onKeyPress={pressMainButton}>
        <FormDialogHeader title="Cerrar corte" description={sessionLabel || 'Corte de caja'} />
        <Stepper items={stepsAt(step)} orientation="horizontal" className="px-6 pb-4" />
        <div
          ref={body}
          role="group"
          aria-label={STEPS.find(([id]) => id === step)![1]}
          tabIndex={-1}
          className="min-h-0 flex-1 overflow-y-auto px-6 pb-5 outline-none"
        >
          <StepBody flow={flow} sessionLabel={sessionLabel} />
        </div>
        <DialogFooter hint={whyItCannotGoOn(flow)}>
          {step === 'success' ? (
            <Button onClick={close}>Listo</Button>
          ) : (
            <>
              <DialogCancel disabled={isSubmitting} />
              {step === 'review' && (
                <Button variant="neutral" disabled={isSubmitting} onClick={flow.backToCount}>
                  Volver a contar
                </Button>
              )}

              {step === 'review' ? (
                <Button disabled={!flow.canConfirm} isLoading={isSubmitting} onClick={onFirstClick(flow.confirm)}>
                  {isSubmitting ? 'Cerrando…' : 'Cerrar corte'}
                </Button>
              ) : (
                <Button disabled={!flow.canContinue} onClick={flow.goToReview}>
                  Continuar
                </Button>
              )}
            </>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
