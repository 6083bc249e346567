/** A small expense paid from the branch's open drawer. */
import { useState } from 'react';
import { useGymContext } from '@/common/session/use-gym-context';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { PettyCashExpenseDialog } from '@/features/finance/expenses/public/petty-cash-expense-dialog';
import { useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { ReadFailure } from '../page/read-failure';

interface QuickExpenseDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** The drawer is read only while the dialog is open: it changes with every sale. */
export const QuickExpenseDialog = ({ open, onOpenChange }: QuickExpenseDialogProps) =>
  open && <QuickExpense onOpenChange={onOpenChange} />;

function QuickExpense({ onOpenChange }: Pick<QuickExpenseDialogProps, 'onOpenChange'>) {
  const { branchId } = useGymContext();
  const { isLoading, sessionId, enCaja, deOtraPersona, errorDelResumen, reintentar } = useEfectivoDelCajon();
  // Only the first answer decides: a later failure must not take away a form whose expense may have been sent already.
  const [isOpened, setOpened] = useState(false);
  if (!isOpened) {
    if (errorDelResumen && enCaja === null)
      return (
        <Dialog open onOpenChange={onOpenChange}>
          <DialogContent>
            <DialogHeader>
              <DialogTitle>Registrar Egreso de Caja Chica</DialogTitle>
            </DialogHeader>
            <ReadFailure what="el cajón" read={{ refetch: reintentar, isFetching: false }} />
          </DialogContent>
        </Dialog>
      );
    // Without its answer the dialog would say that no drawer is open.
    if (isLoading) return null;
    setOpened(true);
  }
  return (
    <PettyCashExpenseDialog
      open
      onOpenChange={onOpenChange}
      sessionId={sessionId}
      drawerOwner={deOtraPersona}
      branchId={branchId ?? ''}
      availableCash={sessionId ? enCaja : 0}
      retryCash={errorDelResumen && reintentar}
    />
  );
}
