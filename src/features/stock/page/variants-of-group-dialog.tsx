/** Edits a product with variants as a whole. */
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogContent } from '@/common/ui/overlays/dialog';
import { PRODUCT_SHEET_PANEL } from '@/features/inventory/products/public/product-sheet';
import { HojaDeVariantes, type VarianteParaFicha } from '@/features/inventory/products/public/variants-sheet';

/**
 * Puts the variants sheet, in edit mode, inside a guarded dialog. The caller owns the open state:
 * a close asked by the dialog or by the sheet reaches the same onOpenChange.
 */
interface VariantesDelGrupoDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  groupId: string;
  /** The product whose row is shown first. */
  productId: string;
  /**
   * Receives the variant whose own sheet was asked for. In the products table it closes this
   * dialog and opens the single editor.
   */
  onOpenVariant?: (product: VarianteParaFicha) => void;
}

export const VariantesDelGrupoDialog = (props: VariantesDelGrupoDialogProps) => {
  const { open, onOpenChange, groupId, productId, onOpenVariant } = props;
  return (
    <GuardedDialog open={open} onOpenChange={onOpenChange}>
      <DialogContent size="extraWide" className={PRODUCT_SHEET_PANEL}>
        <HojaDeVariantes
          mode="edit"
          grupoId={groupId}
          enfoque={productId}
          onClose={() => onOpenChange(false)}
          onAbrirFicha={onOpenVariant}
        />
      </DialogContent>
    </GuardedDialog>
  );
};
