/*
 * Shows the templates manager in a dialog whose open state belongs to the caller. The manager is
 * keyed by the value from `useOpeningKey`, so React mounts a fresh one, without the earlier
 * filters and edits, whenever that value changes. The close button is handed to the manager, which
 * places it.
 */
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogCancel, DialogContent } from '@/common/ui/overlays/dialog';
import { useOpeningKey } from '../sending/use-opening-key';
import { TemplatesManager } from './templates-manager';

interface AnnouncementTemplatesDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function AnnouncementTemplatesDialog({ open, onOpenChange }: AnnouncementTemplatesDialogProps) {
  const opening = useOpeningKey(open);
  return (
    <GuardedDialog open={open} onOpenChange={onOpenChange}>
      {/* A fixed height, so that the filters stay in place while the list shrinks. */}
      <DialogContent size="wide" className={`${FORM_DIALOG_CLASS} h-[660px]`}>
        <FormDialogHeader title="Plantillas de aviso" />
        <TemplatesManager key={opening} closeButton={<DialogCancel>Cerrar</DialogCancel>} />
      </DialogContent>
    </GuardedDialog>
  );
}
