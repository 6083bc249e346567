import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent } from '@/common/ui/overlays/dialog';
import { useOpeningKey } from '../sending/use-opening-key';
import { TemplatesManager } from './templates-manager';

interface AnnouncementTemplatesDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function AnnouncementTemplatesDialog({ open, onOpenChange }: AnnouncementTemplatesDialogProps) {
  const opening = useOpeningKey(open);
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      {/* A fixed height, so that the filters stay in place while the list shrinks. */}
      <DialogContent size="wide" className={`${FORM_DIALOG_CLASS} h-[660px]`}>
        <FormDialogHeader title="Plantillas de aviso" />
        <TemplatesManager key={opening} closeButton={<DialogCancel>Cerrar</DialogCancel>} />
      </DialogContent>
    </Dialog>
  );
}
