/** Asks before an adjustment or a batch is undone. */
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';

interface UndoConfirmationOptions<Row> {
  title: string;
  questionOf: (row: Row) => string;
  isUndoing: boolean;
  onConfirm: (row: Row) => void;
}

/**
 * The confirm handler runs only while the dialog is open and holds a row, so a click that lands
 * after closing undoes nothing. A reason from the network check wins over the wait message, which
 * appears only when the dialog is open while an earlier undo is still running.
 */
export function useUndoConfirmation<Row>({ title, questionOf, isUndoing, onConfirm }: UndoConfirmationOptions<Row>) {
  const network = useOnlineOnlyAction();
  const { subject: row, show, dialog } = useDialogFor<Row>();
  return {
    askToUndo: show,
    confirmation: (
      <ConfirmDialog
        {...dialog}
        title={title}
        description={row && questionOf(row)}
        actionLabel="Deshacer"
        variant="danger"
        disabledReason={network.reason ?? (isUndoing && dialog.open && 'Espera a que termine el anterior.')}
        onConfirm={() => dialog.open && row && onConfirm(row)}
      />
    ),
  };
}
