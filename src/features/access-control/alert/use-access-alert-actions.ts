/** What reception can do from the access alert. Its state lives as long as the user's session. */
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { toast } from '@/common/ui/feedback/toast';
import type { ReturnedLoan } from '@/features/facilities/loans/public/return-loan-dialog';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { accessEventStore, useAccessEventStore } from '../events/access-event-store';
import { useAlertPayments } from './use-alert-payments';
import { type CardClosing, useStaffPassReturns } from './use-staff-pass-returns';

function useLoanReturns() {
  const { hasAccess } = usePermissionGuard({ access: 'reception.access.return_loan' });
  // Kept over events: the next one may still list a loan whose return hasn't come back by sync.
  const [resolvedLoanIds, setResolvedLoanIds] = useState<ReadonlySet<string>>(new Set());
  const [returnTarget, setReturnTarget] = useState<ReturnedLoan | null>(null);
  const [returnDialogOpen, setReturnDialogOpen] = useState(false);
  return {
    canReturnLoans: hasAccess,
    resolvedLoanIds,
    returnTarget,
    returnDialogOpen,
    setReturnDialogOpen,
    openReturnDialog: (loan: ReturnedLoan) => {
      setReturnTarget(loan);
      setReturnDialogOpen(true);
    },
    handleReturned: (loanId: string, earlier?: string) => {
      setResolvedLoanIds((before) => new Set(before).add(loanId));
      setReturnDialogOpen(false);
      toast.success(earlier ?? 'Devolución registrada correctamente');
    },
    handleReturnFailed: (description: string) =>
      void toast.error(
        'No se pudo registrar la devolución. Verifica la conexión o hazlo desde el módulo de Préstamos.',
        { description },
      ),
  };
}

function useManualAccess() {
  const shown = useAccessEventStore((state) => state.currentEvent);
  const [manualAccessTarget, setTarget] = useState<AccessEvent | null>(null);
  const [manualAccessOpen, setManualAccessOpen] = useState(false);
  // The same person may have gone to another door meanwhile.
  if (manualAccessTarget && shown !== manualAccessTarget && shown?.memberId === manualAccessTarget.memberId)
    setTarget(shown);
  return {
    manualAccessTarget,
    manualAccessOpen,
    setManualAccessOpen,
    openManualAccess: (event: AccessEvent) => {
      setTarget(event);
      setManualAccessOpen(true);
    },
  };
}

export function useAccessAlertActions() {
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  const payments = useAlertPayments();
  const loans = useLoanReturns();
  const manualAccess = useManualAccess();

  const settleStaffCard = useStaffPassReturns();

  /** Leaves a staff member's card unanswered, so that it comes back. */
  const hide = () => {
    payments.setPaymentDialogOpen(false);
    loans.setReturnDialogOpen(false);
    manualAccess.setManualAccessOpen(false);
    accessEventStore.getState().closeAlertModal();
  };
  /** Only from where the card is in sight: closing it declines the registration. */
  const close = (closing: CardClosing = {}) => {
    const { currentEvent } = accessEventStore.getState();
    if (currentEvent) settleStaffCard(currentEvent, closing);
    hide();
  };
  const goToDaySales = () => {
    hide();
    navigate(ROUTES.SALES.DAY_SALES);
  };
  return {
    ...payments,
    ...loans,
    ...manualAccess,
    hide,
    close,
    goToDaySales: opensPage(ROUTES.SALES.DAY_SALES) ? goToDaySales : undefined,
  };
}

export type AccessAlertActions = ReturnType<typeof useAccessAlertActions>;
