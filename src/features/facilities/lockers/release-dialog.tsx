/** Asks before a locker is freed, which ends its rental. */
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { DisplayedLocker } from './locker-display';

interface ReleaseDialogProps {
  locker: Pick<DisplayedLocker, 'number' | 'renterName'>;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  isReleasing: boolean;
  onRelease: () => void;
}

/** It stays open until the release has succeeded, which closes the dialog around it. */
export const ReleaseDialog = ({ locker, open, onOpenChange, isReleasing, onRelease }: ReleaseDialogProps) => (
  <ConfirmDialog
    open={open}
    onOpenChange={(next) => isReleasing || onOpenChange(next)}
    title="Confirmar Liberación"
    description={`¿Está seguro de que desea liberar el casillero #${locker.number}?`}
    actionLabel="Liberar"
    variant="danger"
    isLoading={isReleasing}
    onConfirm={(event) => {
      event.preventDefault();
      if (open) onRelease();
    }}
  >
    {locker.renterName && <p>Actualmente rentado por: {locker.renterName}</p>}
    <p>Esta acción cancelará cualquier renta activa.</p>
  </ConfirmDialog>
);
