/** Asks before an adjustment or a batch is undone. */
import { useState } from 'react';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';

interface UndoConfirmationOptions<Row> {
  title: string;
  questionOf: (row: Row) => string;
  isUndoing: boolean;
  onConfirm: (row: Row) => void;
}

/**
 * The caller has to render `confirmation`, or `askToUndo` shows nothing. Being offline is given as
 * the reason before a running undo is.
 */
export function useUndoConfirmation<Row>({ title, questionOf, isUndoing, onConfirm }: UndoConfirmationOptions<Row>) {
  const network = useOnlineOnlyAction();
  // The row stays while the dialog fades out.
  const [asked, setAsked] = useState<{ row: Row; open: boolean } | null>(null);
  // Closing only turns `open` off. `onConfirm` therefore checks `open` again, so a click during
  // the fade-out doesn't undo the row a second time.
  return {
    // A new row replaces the one asked about before.
    askToUndo: (row: Row) => setAsked({ row, open: true }),
    confirmation: (
      <ConfirmDialog
        open={asked?.open ?? false}
        onOpenChange={(open) => setAsked(asked && { ...asked, open })}
        title={title}
        description={asked && questionOf(asked.row)}
        actionLabel="Deshacer"
        variant="danger"
        disabledReason={network.reason ?? (isUndoing && asked?.open && 'Espera a que termine el anterior.')}
        onConfirm={() => asked?.open && onConfirm(asked.row)}
      />
    ),
  };
}
