/** Asks before a record is deleted, and stays open until that has succeeded. */
import type { ReactNode } from 'react';
import { useAction } from '../../async/use-action';
import { ConfirmDialog } from './confirm-dialog';

interface DeletionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: ReactNode;
  /** What else speaks for or against it. */
  children?: ReactNode;
  isDeleting: boolean;
  /** True once the record is gone. */
  onDelete: () => Promise<boolean>;
}

export function DeletionDialog({ open, onOpenChange, isDeleting, onDelete, ...texts }: DeletionDialogProps) {
  // A second press shares the first one's outcome, which is told once.
  const deleting = useAction<void, void>(async () => {
    if (await onDelete()) onOpenChange(false);
  });
  return (
    <ConfirmDialog
      {...texts}
      open={open}
      onOpenChange={(next) => isDeleting || onOpenChange(next)}
      actionLabel={isDeleting ? 'Eliminando...' : 'Eliminar'}
      variant="danger"
      isLoading={isDeleting}
      onConfirm={(event) => {
        event.preventDefault();
        // It is still on screen while it fades out.
        if (open) deleting.mutate();
      }}
    />
  );
}
