/** Closing a cash session: count the drawer, answer for the difference, sign. Holds the rules; the dialog shows them. */
import { useMutation } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type Pesos, toCents } from '@/common/money/cents';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import type { CashDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { useCashSessionDaySummary } from '@/features/sales/drawer/public/use-cash-day-summary';
import { useGymBranding, useTicketBranding } from '@/features/settings/ticket-branding/public/use-branding';
import { usePrinterConfig } from '@/features/settings/ticket-branding/public/use-printer-config';
import { errorMessageOr } from '@main/bridge/envelope';
import { useCloseCashSession } from '../use-cash-session-steps';
import { assessCashCount, buildClosingNotes, missingExplanation } from './count-assessment';
import {
  type CashCount,
  EMPTY_COUNT,
  firstCountOf,
  keepFirstCount,
  loadCountDraft,
  loadFirstCount,
  removeFirstCount,
} from './count-drafts';
import { buildCashCutReport, buildCashCutTicketData, type CashCut, cashCutReportService } from './cut-documents';
import { denominationsEmpty, denominationsTotal } from './denominations';
import { useCountDraftAutosave } from './use-count-draft-autosave';

export type CloseDayStep = 'count' | 'review' | 'success';

const PRINT_FAILURE = 'Error al imprimir el corte de caja';

/**
 * Also told when the device seemed online but the server couldn't be reached.
 */
export const REPORT_SKIPPED =
  'Sin conexión: el corte quedó cerrado y se sincronizará solo. El reporte por correo no se envió.';

/**
 * Nobody waits for the report, and a cut without one is still signed. Returns whether the server could be reached: only
 * that concerns the cashier.
 */
async function mailReport(cut: CashCut, branchId: string, logoR2Key: string | null): Promise<boolean> {
  const answer = await cashCutReportService.send(buildCashCutReport(cut, branchId, logoR2Key));
  // A success that reached nobody stays silent but still counts as reached.
  if (answer.success) {
    if (answer.data.sent > 0) toast.success(`Reporte enviado a ${answer.data.sent} destinatario(s)`);
    return true;
  }
  console.error('Cash-cut report email error:', answer.error.code, answer.error.message);
  // Any other error means that the server did answer; it is logged and not shown to the cashier.
  return answer.error.code !== 'NETWORK_ERROR';
}

function useCutPrinting() {
  const { printTicket } = usePrinterConfig();
  return useMutation({
    mutationKey: ['cashRegisterSessions', 'print-cut'],
    // The ticket is built anew for each print from the same signed cut. `printTicket` supplies the
    // printer settings.
    mutationFn: (cut: CashCut) =>
      printTicket(
        (settings) => window.api!.printer.printCashCutTicket({ cashCutData: buildCashCutTicketData(cut), ...settings }),
        PRINT_FAILURE,
      ),
    onSuccess: () => void toast.success('Corte de caja impreso correctamente'),
    // An error without a message gives an empty string, which `||` replaces with the general text.
    onError: (error) => void toast.error(errorMessageOr(error, '') || PRINT_FAILURE),
  });
}

/**
 * Leads from count to review to success. `goToReview` freezes the figures, `backToCount` lets go
 * of them, and a successful `sign` stores the cut; the step, the assessment and what is missing
 * are derived from that on each render. The draft and the first count are read only on the first
 * render, so another session needs a fresh mount.
 */
export function useCloseDayFlow(sessionId: string, onClose: () => void) {
  const { gymId, branchId } = useGymContext();
  const userId = useAuthStore(({ user }) => user?.id ?? null);
  const closedBy = useAuthStore(({ user }) => user?.name || user?.email || 'Usuario');
  const zone = useGymTimeZone();
  const gymLogo = useGymBranding(gymId).data?.logoR2Key;
  const ticketLogo = useTicketBranding(branchId).data?.ticketLogoR2Key;
  const summary = useCashSessionDaySummary(sessionId);
  const closing = useCloseCashSession();
  const printing = useCutPrinting();

  // Kept as the very object that was loaded: `goToReview` compares identities to tell whether the
  // draft was touched.
  const [draft] = useState(() => loadCountDraft(sessionId));
  const [count, setCount] = useState<CashCount>(draft ?? EMPTY_COUNT);
  /** What was first taken to the review. */
  const [firstCount, setFirstCount] = useState(() => loadFirstCount(sessionId));
  const [isDraftTold, setDraftTold] = useState(draft === null);
  /** The difference that made the cashier count again. */
  const [recountOf, setRecountOf] = useState<Pesos | null>(null);
  /** The figures that the count is judged by: what comes in meanwhile doesn't change them. */
  const [frozen, setFrozen] = useState<CashDaySummary | null>(null);
  const [cut, setCut] = useState<CashCut | null>(null);
  const [isReportSkipped, setReportSkipped] = useState(false);
  // A ref, because the answer about the report may arrive after the dialog is gone, when state can
  // no longer tell.
  const isShown = useRef(false);
  useEffect(() => {
    // Set here and not only as initial value, since React's Strict Mode runs the cleanup and then
    // the effect again in development.
    isShown.current = true;
    return () => void (isShown.current = false);
  }, []);
  const removeDraft = useCountDraftAutosave(sessionId, count);

  const current = summary.data;
  const sessionIsOpen = current?.session.status === 'OPEN';
  // The cut goes first because `frozen` stays set after signing.
  const step: CloseDayStep = cut ? 'success' : frozen ? 'review' : 'count';

  // An open panel without pieces doesn't override the typed total. Three bills of 500 and two
  // coins of 20 do, with 1,540.
  const isDerivedTotal = count.denominationsOpen && !denominationsEmpty(count.denominations);
  const counted = isDerivedTotal ? denominationsTotal(count.denominations) : count.typedPesos;
  const expected = frozen?.cashDrawer.expectedCash ?? 0;
  // Compared with null, as 0 is a valid count of an empty drawer.
  const assessment = frozen && counted !== null ? assessCashCount(counted, expected) : null;
  const missing = assessment?.requiresReason ? missingExplanation(count.reason, count.note) : null;

  // Makes a new object each time, so `count` stops being the draft after the first change. It also
  // marks who counted last.
  const change = (changes: Partial<CashCount>) => setCount((known) => ({ ...known, ...changes, countedBy: userId }));

  // Closes the session first and tidies up afterwards. If the closing fails, nothing below it
  // runs, so the draft and the first count are still there for another try.
  async function sign() {
    if (!frozen || !assessment || counted === null || missing) return;
    if (current && !sessionIsOpen) {
      toast.error('Esta sesión ya está cerrada.');
      return onClose();
    }
    const { reason, note } = count;
    const notes = buildClosingNotes({
      assessment,
      counted,
      expected,
      firstCount: firstCount?.counted ?? null,
      reason,
      note,
    });
    await closing.mutateAsync({ id: sessionId, data: { actualClosingBalance: counted, closingNotes: notes } });
    removeDraft();
    removeFirstCount(sessionId);
    // Holds the frozen figures, so the print and the mail tell what was signed, whatever came in
    // since.
    const signed = { figures: frozen, counted, difference: assessment.amount, notes, closedBy, zone };
    setCut(signed);
    toast.success('Corte de caja cerrado');
    // The report is not awaited, so the success step doesn't depend on it. Without a branch none
    // is sent.
    if (!navigator.onLine) setReportSkipped(true);
    else if (branchId) void mailReport(signed, branchId, gymLogo ?? ticketLogo ?? null).then(tellIfSkipped);
  }

  function tellIfSkipped(isReached: boolean) {
    if (isReached) return;
    if (isShown.current) setReportSkipped(true);
    // A server that doesn't answer is given up after seconds, when the cashier may have gone on.
    else toast.warning(REPORT_SKIPPED, { duration: 10_000 });
  }

  const signing = useAction<void, void>(sign, {
    onError: (error) => toast.error('Error al cerrar el corte de caja', { description: messageForUser(error, '') }),
  });
  const isSubmitting = signing.isPending;

  return {
    summary,
    step,
    sessionIsOpen,
    frozen,
    count,
    counted,
    isDerivedTotal,
    assessment,
    missing,
    isSubmitting,
    recountOf,
    /** When the draft that was taken up was saved; null once the cashier knows. */
    draftSavedAt: isDraftTold ? null : (draft?.savedAt ?? null),
    isOwnDraft: draft?.countedBy === userId,
    dismissDraftNotice: () => setDraftTold(true),
    hasDrifted: Boolean(frozen && current) && toCents(expected) !== toCents(current!.cashDrawer.expectedCash),
    canContinue: counted !== null && sessionIsOpen,
    canConfirm: assessment !== null && missing === null && sessionIsOpen && !isSubmitting,
    change(changes: Partial<CashCount>) {
      // New amounts end the recount notice; a change of reason or note leaves it.
      if ('typedPesos' in changes || 'denominations' in changes) setRecountOf(null);
      // Calls the function declared above, not this method: a method's name is not in scope inside
      // it.
      change(changes);
    },
    /** Closing the panel keeps what was counted in it. */
    setDenominationsOpen: (denominationsOpen: boolean) =>
      change({ denominationsOpen, ...(isDerivedTotal && !denominationsOpen && { typedPesos: counted }) }),
    // The first count survives this, so starting over doesn't erase what was once taken to review.
    clearCount() {
      setCount(EMPTY_COUNT);
      setRecountOf(null);
      setDraftTold(true);
      removeDraft();
    },
    goToReview() {
      if (counted === null || !current || !sessionIsOpen) return;
      const next = { counted, expected: current.cashDrawer.expectedCash };
      // An untouched draft is flagged, because its total may date from before later sales. One of
      // 3803 against 4442 must not count as a wrong first count.
      const first = firstCountOf(firstCount, next, count === draft);
      setFirstCount(first);
      keepFirstCount(sessionId, first);
      setFrozen(current);
    },
    /** A difference that must be explained is looked for piece by piece first. */
    backToCount() {
      if (assessment?.requiresReason) {
        // In the open panel, the pieces of an earlier count would replace the total that was typed since.
        const isOfThisCount = toCents(denominationsTotal(count.denominations)) === toCents(counted ?? 0);
        // If the pieces add up to 1,540 but 1,600 was typed since, the pieces are emptied and the
        // 1,600 stands.
        change({ denominationsOpen: true, ...(!isOfThisCount && { denominations: {} }) });
        // Nothing clears this until an amount changes, as the inner `change` leaves it alone.
        setRecountOf(assessment.amount);
      }
      setFrozen(null);
    },
    confirm: () => signing.mutate(),
    isReportSkipped,
    // Does nothing before the cut is signed; afterwards it can be repeated.
    print: () => cut && printing.mutate(cut),
    isPrinting: printing.isPending,
    hasPrinted: printing.isSuccess,
  };
}

export type CloseDayFlow = ReturnType<typeof useCloseDayFlow>;
