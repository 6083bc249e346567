/*
 * Wraps the category creator in a guarded dialog for adding categories from elsewhere in the
 * program. The caller owns the open state; the creator's signal that the categories were created
 * is passed on as a request to close, and the optional tab decides where the creator starts.
 */
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogContent } from '@/common/ui/overlays/dialog';
import { AltaDeCategorias, type CreatorTab } from '../category-creator';

interface AddCategoryDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  defaultTab?: CreatorTab;
}

/** Each opening starts with nothing chosen. */
export const AddCategoryDialog = ({ open, onOpenChange, defaultTab }: AddCategoryDialogProps) => (
  <GuardedDialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className={FORM_DIALOG_CLASS}>
      <FormDialogHeader
        title="Agregar Categoría"
        description="Elige las que vendes —con el lápiz cambias nombre, ícono o color— o crea una a tu medida."
      />
      <AltaDeCategorias pestanaInicial={defaultTab} columnas={2} enDialogo onCreadas={() => onOpenChange(false)} />
    </DialogContent>
  </GuardedDialog>
);
