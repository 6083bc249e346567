import { mergeClassNames } from '@/common/ui/class-names';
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
      <DialogContent className={mergeClassNames(FORM_DIALOG_CLASS, 'h-[660px] w-[720px]')}>
        <FormDialogHeader title="Plantillas de aviso" />
        <TemplatesManager key={opening} closeButton={<DialogCancel>Cerrar</DialogCancel>} />
      </DialogContent>
    </Dialog>
  );
}
