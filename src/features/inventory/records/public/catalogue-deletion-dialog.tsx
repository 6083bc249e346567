/** Asks before something leaves the catalogue, and tells how it went. */
import type { ReactNode } from 'react';
import type { ActionError } from '@/common/async/action-error';
import { toast, type ToastOptions } from '@/common/ui/feedback/toast';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';

interface Notice extends ToastOptions {
  title: string;
}

interface CatalogueDeletionDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  /** As the question names it. */
  name: string;
  consequence: string;
  /** What else speaks against it. */
  children?: ReactNode;
  isDeleting: boolean;
  onDelete: () => Promise<unknown>;
  done: Notice;
  /** For failures that need more than their message. */
  explain?: (error: ActionError) => Notice | false;
}

export function CatalogueDeletionDialog(props: CatalogueDeletionDialogProps) {
  const { name, consequence, onDelete, done, explain, ...dialog } = props;

  async function remove() {
    try {
      await onDelete();
    } catch (caught) {
      const error = caught as ActionError;
      const { title, ...options } = explain?.(error) || { title: 'Error al eliminar', description: error.message };
      toast.error(title, options);
      return false;
    }
    const { title, ...options } = done;
    toast.success(title, options);
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      description={
        <>
          ¿Estás seguro de que deseas eliminar <b>{name}</b>? {consequence}
        </>
      }
      onDelete={remove}
    />
  );
}
