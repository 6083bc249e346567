/** Asks before a record is deleted, and stays open until that has succeeded. */
import type { ReactNode } from 'react';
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

export const DeletionDialog = ({ open, onOpenChange, isDeleting, onDelete, ...texts }: DeletionDialogProps) => (
  <ConfirmDialog
    {...texts}
    open={open}
    onOpenChange={(next) => isDeleting || onOpenChange(next)}
    actionLabel={isDeleting ? 'Eliminando...' : 'Eliminar'}
    variant="danger"
    isLoading={isDeleting}
    onConfirm={(event) => {
      event.preventDefault();
      void onDelete().then((isGone) => isGone && onOpenChange(false));
    }}
  />
);
