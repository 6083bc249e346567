/** The dialog in which staff change one stored product, also one that is a variant of another. */
import { Layers } from 'lucide-react';
import { useEffectEvent, useLayoutEffect } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { useGymContext } from '@/common/session/use-gym-context';
import { normalizarIdentidad } from '@/common/text/identity';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Form } from '@/common/ui/forms/form';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { DialogContent } from '@/common/ui/overlays/dialog';
import { useVeCostosDeProductos } from '@/features/inventory/records/public/product-costs';
import { useDefaultTaxRate } from '@/features/settings/taxes/public/use-tax-regime';
import type { Product } from '@main/powersync/tables/row-types';
import { SeccionGeneralDelProducto } from '../sheet/general-section';
import { SeccionDeInventario } from '../sheet/inventory-section';
import { type ProductForm, SheetActions, SheetAside } from '../sheet/live-parts';
import { FotoDelProducto } from '../sheet/photo-field';
import { esquemaDelProducto, NOMBRE_DEL_PRODUCTO, type ProductFormOutput } from '../sheet/product-form';
import { LotesDelProducto } from '../sheet/product-lots';
import { repeatedCodeIn } from '../sheet/repeated-codes';
import {
  type EditableProduct,
  formValuesOf,
  groupOf,
  productChangesOf,
  siblingChangesOf,
} from '../sheet/stored-product';
import { useSheetLookups } from '../sheet/use-sheet-lookups';
import { SeccionDePrecios } from './price-section';
import { costoOfrecido } from './product-form-rules';
import { useProducto } from './product-reads';
import { FichaDelProducto, PRODUCT_SHEET_FORM, PRODUCT_SHEET_PANEL } from './product-sheet';
import { useActualizarProducto } from './use-product-changes';
import { contarVariantes } from './variant-count';
import { leerGrupoDeVariantes, useGrupoDeVariantes } from './variant-groups';
import { productVariantGroupsLocalService } from './variant-groups-local-service';
import { LARGO_MAXIMO_DE_VARIANTE, LARGO_MAXIMO_DEL_NOMBRE_COMPLETO, nombreCompletoDeVariante } from './variant-names';

export type { EditableProduct } from '../sheet/stored-product';

interface EditarProductoDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * With null nothing is rendered, so `open` has an effect only together with a product.
   */
  product: EditableProduct | null;
  /** Opens the sheet of all variants; only offered when given. */
  onAbrirProductoConVariantes?: (groupId: string, productId: string) => void;
}

/**
 * The id is the key, so another product mounts a fresh editor, and the typed values, changed
 * fields and errors of the one before don't carry over. The same product passed again with newer
 * data keeps the editor that is mounted.
 */
export const EditarProductoDialog = ({ product, ...props }: EditarProductoDialogProps) =>
  product && <ProductEditor key={product.id} {...props} product={product} />;

/**
 * Narrows `product` to non-null: the dialog mounts the editor only when there is one, so the code
 * below reads it without a check.
 */
type EditorProps = EditarProductoDialogProps & { product: EditableProduct };

/** The stock is only shown. It may be negative: something was sold whose arrival nobody recorded. */
const storedSchemaOf = (name: z.ZodType<string, string>) =>
  esquemaDelProducto(name).extend({ stock: z.number().nullable() });

/**
 * Both schemas are built once at module level, so renders hand the form the same object.
 */
const SINGLE_SCHEMA = storedSchemaOf(NOMBRE_DEL_PRODUCTO);
/**
 * For a variant, the name field holds just the variant's own part; the group's name is put before
 * saving into the full name. Spaces are trimmed first, so a name of blanks fails the minimum of
 * one character and the maximum counts what is left.
 */
const VARIANT_SCHEMA = storedSchemaOf(
  z
    .string()
    .trim()
    .min(1, 'Escribe la variante')
    .max(LARGO_MAXIMO_DE_VARIANTE, `Máximo ${LARGO_MAXIMO_DE_VARIANTE} caracteres`),
);

/**
 * Membership of a group decides which schema checks the name. The save handler only answers true
 * or false; closing the dialog is left to `onSaved`, and `mustStay` holds the dialog while the
 * form is busy.
 */
function ProductEditor({ open, onOpenChange, product, onAbrirProductoConVariantes }: EditorProps) {
  const form = useZodForm(groupOf(product) ? VARIANT_SCHEMA : SINGLE_SCHEMA, formValuesOf(product));
  const save = useSaving(form, product);
  // An effect event sees the form of the latest render without being a dependency, so the effect
  // below runs when `open` changes and not whenever the form object does.
  const restart = useEffectEvent(() => form.restart());
  // A layout effect runs before the browser paints, so a dialog that opens again doesn't show the
  // state of its last opening for a frame. Closing leaves the form as it is.
  useLayoutEffect(() => {
    if (open) restart();
  }, [open]);
  return (
    <GuardedDialog open={open} mustStay={form.isBusy} onOpenChange={onOpenChange}>
      <DialogContent size="extraWide" className={PRODUCT_SHEET_PANEL}>
        <Form
          form={form}
          onSubmit={save}
          onSaved={() => onOpenChange(false)}
          disabled={!open}
          className={PRODUCT_SHEET_FORM}
        >
          <StoredProductSheet form={form} product={product} onAbrirProductoConVariantes={onAbrirProductoConVariantes} />
        </Form>
      </DialogContent>
    </GuardedDialog>
  );
}

const GONE = 'Este producto ya no existe: otra caja lo eliminó';

/**
 * Collects through hooks what a save depends on and returns the submit handler, which works with
 * the values of the render it was made in. The handler reports its own failures, on a field or in
 * a toast, and returns true only after the product itself was written.
 */
function useSaving(form: ProductForm, product: EditableProduct) {
  const branchRate = useDefaultTaxRate(useGymContext().branchId);
  // The sheet decides with the same rule and the same arguments whether to offer the cost field.
  // Change both together, or the save would treat the cost differently from what was on screen.
  const seesCost = costoOfrecido(useVeCostosDeProductos(), product.cost);
  const { hasAccess: mayChangePrice } = usePermissionGuard({ accion: 'precioDeProducto' });
  const updating = useActualizarProducto();
  const live = useProducto(product.id);
  // React Hook Form tracks the parts of `formState` that are read while rendering. Reading
  // `dirtyFields` first inside the handler could give a stale answer.
  const { dirtyFields: changed } = form.formState;
  const group = groupOf(product);

  /** The other variants as they are stored now, and the group's present name. */
  async function readSiblings(): Promise<{ groupName: string | null; siblings: Product[] }> {
    // A product without a group gets a null name and no siblings, so the check for twins finds
    // nothing and no other product is updated.
    if (!group) return { groupName: null, siblings: [] };
    // Read at the moment of saving, because another desk may have renamed the group or added a
    // variant since the last render.
    const { grupo, variantes } = await leerGrupoDeVariantes(group.id);
    // If the group isn't found, the name that came with the product stands in. The product itself
    // is left out; otherwise it would count as its own twin whenever its name stayed the same.
    return { groupName: grupo?.name ?? group.name, siblings: variantes.filter(({ id }) => id !== product.id) };
  }

  // Returns false so that a check can mark its field and end the save in one statement.
  function refuse(field: 'name' | 'sku' | 'barcode', message: string) {
    form.setError(field, { message });
    return false;
  }

  return async (values: ProductFormOutput) => {
    try {
      // Strictly null: data that is still `undefined` doesn't stop the save. Spreading `undefined`
      // into the context below adds nothing, so the product as it was opened is then used alone.
      if (live.data === null) throw new ActionError(GONE);
      const { groupName, siblings } = await readSiblings();
      // Compared with null and not by truthiness, because null is what marks a product without a
      // group.
      const fullName = groupName === null ? values.name : nombreCompletoDeVariante(groupName, values.name);
      // Checked only when the name was changed, so a product whose stored name is already too long
      // can still get a new price. The schema can't do this for a variant: it limits the variant's
      // own part, and the group's name comes on top.
      if (changed.name && fullName.length > LARGO_MAXIMO_DEL_NOMBRE_COMPLETO)
        return refuse('name', 'El nombre completo queda demasiado largo');
      // Both sides are normalised before comparing, so spellings that `normalizarIdentidad` makes
      // equal count as the same variant. Siblings without a variant name are skipped.
      const variantKey = normalizarIdentidad(values.name);
      const twin = siblings.find(({ variantName }) => variantName && normalizarIdentidad(variantName) === variantKey);
      if (twin) return refuse('name', `«${twin.variantName}» ya es una variante de ${groupName}`);
      // The answer names the field at fault, so the message lands on the code that has to change.
      // Nothing has been written up to here, and each refusal leaves the stored data as it was.
      const repeated = await repeatedCodeIn(values, product.id);
      if (repeated) return refuse(repeated.field, repeated.message);

      // Another desk may have changed its price or its tax since the dialog opened.
      const context = {
        product: { ...product, ...live.data },
        groupName,
        changed,
        branchRate,
        seesCost,
        mayChangePrice,
      };
      // The product goes before its siblings: if this write throws, the catch below ends the save
      // and no sibling has been touched.
      await updating.mutateAsync({ id: product.id, data: productChangesOf(values, context) });
      // Each sibling gets changes worked out against its own row, from the same values and
      // context. Failures of single siblings come back as outcomes with `ok` false.
      const outcomes = await productVariantGroupsLocalService.actualizarVariantes(
        siblings.map((sibling) => ({ id: sibling.id, data: siblingChangesOf(values, context, sibling) })),
      );
      // Only a warning, since the product itself is already stored by now: the success toast
      // follows and the save still returns true.
      if (outcomes.some(({ ok }) => !ok)) toast.warning(`No se pudo actualizar a todas las variantes de ${groupName}`);
      toast.success('Producto actualizado', { description: `${fullName} ha sido actualizado correctamente.` });
      return true;
    } catch (error) {
      const description = messageForUser(error, 'No se pudo actualizar el producto.');
      toast.error('Error al actualizar producto', { description });
      return false;
    }
  };
}

interface StoredProductSheetProps extends Pick<EditorProps, 'product' | 'onAbrirProductoConVariantes'> {
  form: ProductForm;
}

/**
 * Follows the live product and group while the dialog is open, so a new group name or photo from
 * another desk shows at once. What the user types stays in the form.
 */
function StoredProductSheet({ form, product, onAbrirProductoConVariantes }: StoredProductSheetProps) {
  const { categories, units, suppliers, loadingData, failure } = useSheetLookups(form);
  const live = useProducto(product.id);
  const group = groupOf(product);
  // Without a group the id is undefined; the parts that use the result are rendered only when
  // there is a group.
  const { grupo, variantes } = useGrupoDeVariantes(group?.id);
  const seesCosts = useVeCostosDeProductos();
  const { hasAccess: mayChangePrice } = usePermissionGuard({ accion: 'precioDeProducto' });
  const { control, isBusy } = form;
  const { isDirty: isChanged } = form.formState;

  // The live name wins, then the one that came with the product. The empty string is for products
  // without a group, where no part of the sheet displays it.
  const groupName = grupo?.name ?? group?.name ?? '';
  // Once the live group is there its option name counts, even when empty: `||` then gives
  // «Variante» and not the older name that came with the product.
  const axis = (grupo ? grupo.optionName : group?.optionName) || 'Variante';
  // The minimum of 1 matches `VARIANT_SCHEMA`; change both together. For a product without a
  // group, undefined leaves the aside and the actions to their own rule.
  const nameRule = group ? { label: axis, minimo: 1 } : undefined;
  // Asks whether the live row is there, not whether it has an image. With `??` on the image, a
  // photo that was removed elsewhere would come back from the product as it was opened.
  const imageKey = live.data ? live.data.imageUrl : product.imageUrl;
  // While the group's variants are still loading their count is 0, and `|| 1` counts the product
  // itself. «Ver todas» is held back while there are unsaved changes. A service gets neither lots
  // nor days of consumption.
  return (
    <FichaDelProducto
      title="Editar producto"
      description="Los cambios llegan a la caja al guardar."
      notice={failure}
      isBusy={isBusy}
      sections={{
        general: (
          <SeccionGeneralDelProducto
            control={control}
            categories={categories}
            loadingData={loadingData}
            nameLabel={group ? axis : undefined}
            nameDescription={group && <NameAtTill form={form} groupName={groupName} />}
            imageSlot={<FotoDelProducto productId={product.id} currentImageUrl={imageKey} disabled={isBusy} />}
            variantesSlot={
              group && (
                <div className="flex items-center gap-3 rounded-control border border-line px-3 py-2.5">
                  <Layers aria-hidden className="size-4 shrink-0 text-secondary" />
                  <div className="min-w-0 flex-1">
                    <p className="font-medium">
                      {axis} de {groupName}
                    </p>
                    <p className="text-xs text-secondary">
                      {contarVariantes(grupo?.optionName ?? group.optionName, variantes.length || 1)}. Categoría, IVA,
                      unidad y proveedor se guardan en todas.
                    </p>
                  </div>
                  {onAbrirProductoConVariantes && (
                    <Button
                      variant="neutral"
                      size="small"
                      disabledReason={isChanged && 'Guarda primero los cambios'}
                      onClick={() => onAbrirProductoConVariantes(group.id, product.id)}
                    >
                      Ver todas
                    </Button>
                  )}
                </div>
              )
            }
          />
        ),
        inventario: (
          <SeccionDeInventario
            control={control}
            units={units}
            suppliers={suppliers}
            loadingData={loadingData}
            mode="edit"
            showConsumptionDays={!product.isService}
            lots={!product.isService && <LotesDelProducto productId={product.id} />}
          />
        ),
        precios: (
          <SeccionDePrecios
            control={control}
            isDisabled={isBusy}
            ofreceCosto={costoOfrecido(seesCosts, product.cost)}
            precioEditable={mayChangePrice}
          />
        ),
      }}
      aside={<SheetAside form={form} categories={categories} nameRule={nameRule} imagenKey={imageKey} />}
      actions={<SheetActions form={form} nameRule={nameRule} submitLabel="Guardar cambios" />}
    />
  );
}

/**
 * A component of its own so that watching the name re-renders this one line with each keystroke
 * and not the whole sheet.
 */
function NameAtTill({ form, groupName }: { form: ProductForm; groupName: string }) {
  const name = useWatch({ control: form.control, name: 'name' });
  return `En la caja: «${nombreCompletoDeVariante(groupName, name)}»`;
}
