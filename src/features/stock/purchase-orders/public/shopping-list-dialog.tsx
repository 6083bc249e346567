/** The shopping list, opened from the stock projections and from the inventory alerts. */
import { mergeClassNames } from '@/common/ui/class-names';
import { FORM_DIALOG_CLASS } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogContent } from '@/common/ui/overlays/dialog';
import { ShoppingList, type ShoppingListProps } from '../shopping-list/shopping-list';

interface ListaDeComprasDialogProps extends ShoppingListProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Each opening begins with what the projection proposes. */
export const ListaDeComprasDialog = ({ open, onOpenChange, ...list }: ListaDeComprasDialogProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogContent className={mergeClassNames(FORM_DIALOG_CLASS, 'max-h-[90dvh] w-[1120px]')}>
      <ShoppingList {...list} />
    </DialogContent>
  </Dialog>
);
