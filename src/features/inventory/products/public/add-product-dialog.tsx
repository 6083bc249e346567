/** The dialog in which staff create one product, with its cost, its first lot and its picture. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { fromCents } from '@/common/money/cents';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { Form } from '@/common/ui/forms/form';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { DialogContent } from '@/common/ui/overlays/dialog';
import { useVeCostosDeProductos } from '@/features/inventory/records/public/product-costs';
import { useDefaultTaxRate } from '@/features/settings/taxes/public/use-tax-regime';
import { SeccionGeneralDelProducto } from '../sheet/general-section';
import { SeccionDeInventario } from '../sheet/inventory-section';
import { type ProductForm, SheetActions, SheetAside } from '../sheet/live-parts';
import { FotoDelProducto } from '../sheet/photo-field';
import { EMPTY_PRODUCT, esquemaDelProducto, NOMBRE_DEL_PRODUCTO, type ProductFormOutput } from '../sheet/product-form';
import { repeatedCodeIn } from '../sheet/repeated-codes';
import { useSheetLookups } from '../sheet/use-sheet-lookups';
import { SeccionDePrecios } from './price-section';
import { useRegistrarLote } from './product-batches';
import { costoOfrecido, parcheDeCosto } from './product-form-rules';
import { FichaDelProducto, PRODUCT_SHEET_FORM, PRODUCT_SHEET_PANEL } from './product-sheet';
import { precioSinImpuesto, resolverImpuestoDelProducto, tasaEfectiva } from './product-tax';
import { useCrearProducto, useSubirImagenDeProducto } from './use-product-changes';
import { HojaDeVariantes } from './variants-sheet';

interface AddProductDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * What passes between this form and the variants sheet in both directions, so that switching costs
 * the user neither value.
 */
interface NameAndCategory {
  name: string;
  category: string;
}

const SCHEMA = esquemaDelProducto(NOMBRE_DEL_PRODUCTO);

/** What was typed stays for the next opening until it is saved, except a product with variants: that one is asked about. */
export function AddProductDialog({ open, onOpenChange }: AddProductDialogProps) {
  // Held here and not inside the form element, which is unmounted while the variants sheet is
  // shown; the other values are still there on the way back.
  const form = useZodForm(SCHEMA, EMPTY_PRODUCT);
  // The chosen file is kept apart from the form's values, because it is uploaded after the product
  // exists. It has to be cleared separately for the same reason.
  const [photo, setPhoto] = useState<File | null>(null);
  const { save, ofreceCosto } = useSaving(form, photo);
  /** While set, the sheet for a product with variants has the place of this form. */
  const [variantsFrom, setVariantsFrom] = useState<NameAndCategory | null>(null);

  // Runs after a save and when the variants sheet closes, and empties the form in both cases. It
  // leaves variantsFrom alone: that is reset when the dialog has finished closing, so the single
  // form doesn't flash up in the meantime.
  function finish() {
    form.restart();
    setPhoto(null);
    onOpenChange(false);
  }

  function continueWithoutVariants({ name, category }: NameAndCategory) {
    // Setting a value from code doesn't mark it as changed by itself. With shouldDirty the form
    // treats both values as typed by the user.
    form.setValue('name', name, { shouldDirty: true });
    form.setValue('category', category, { shouldDirty: true });
    setVariantsFrom(null);
  }

  // While the variants sheet is shown, the dialog doesn't close at once but asks first; while the
  // form is busy it must stay open.
  return (
    <GuardedDialog
      open={open}
      closesAtOnce={!variantsFrom}
      mustStay={form.isBusy}
      onOpenChange={onOpenChange}
      onOpenChangeComplete={(isOpen) => isOpen || setVariantsFrom(null)}
    >
      <DialogContent size="extraWide" className={PRODUCT_SHEET_PANEL}>
        {variantsFrom ? (
          <HojaDeVariantes
            mode="create"
            inicial={variantsFrom}
            onClose={finish}
            onSinVariantes={continueWithoutVariants}
          />
        ) : (
          <Form form={form} onSubmit={save} onSaved={finish} disabled={!open} className={PRODUCT_SHEET_FORM}>
            <NewProductSheet
              form={form}
              photo={photo}
              onPhotoChange={setPhoto}
              ofreceCosto={ofreceCosto}
              onVariants={() => {
                // Read at the moment of the click, so the sheet starts with what is typed now,
                // valid or not.
                const { name, category } = form.getValues();
                setVariantsFrom({ name, category });
              }}
            />
          </Form>
        )}
      </DialogContent>
    </GuardedDialog>
  );
}

/** The product comes first: without its lot or its picture it is still saved, and the user is told. */
function useSaving(form: ProductForm, photo: File | null) {
  // Returned along with save, so that the price section and the cost patch below go by the same
  // decision.
  const ofreceCosto = costoOfrecido(useVeCostosDeProductos());
  // The rate of the current branch, needed for a product that inherits its tax and so has no rate
  // of its own.
  const branchRate = useDefaultTaxRate(useGymContext().branchId);
  const creating = useCrearProducto();
  const registering = useRegistrarLote();
  const uploading = useSubirImagenDeProducto();
  // Read while rendering on purpose: the form state tracks a property once a render has read it.
  // Read for the first time inside save, it could be out of date.
  const { dirtyFields } = form.formState;

  // Checks the codes, creates the product, then adds the lot and the picture. It answers false
  // while no product exists and true from then on, even if one of the later steps fails.
  async function save(values: ProductFormOutput) {
    // The form yields cents and the product stores pesos: 11600 becomes 116, and with an effective
    // rate of 0.16 the base price below is 100.
    const price = fromCents(values.price ?? 0);
    const tax = resolverImpuestoDelProducto(values.taxMode, values.taxCustom, values.taxCustomRate);
    const stock = values.stock ?? 0;
    let productId: string;
    try {
      // Done before anything is written, so that the message lands on the field concerned. It sits
      // inside the try, so a lookup that fails also stops the creation and is reported.
      const repeated = await repeatedCodeIn(values);
      if (repeated) {
        form.setError(repeated.field, { message: repeated.message });
        return false;
      }
      // Awaited because the lot and the picture need the new id. The spread of tax adds its mode,
      // rate and taxable flag; the cost patch is given the changed fields as well as the value, so
      // it can tell an untouched cost from a cleared one.
      const product = await creating.mutateAsync({
        name: values.name,
        sku: values.sku,
        barcode: values.barcode,
        description: values.description || null,
        categoryId: values.category,
        unitId: values.unit,
        salePrice: price,
        basePrice: precioSinImpuesto(price, tasaEfectiva(tax, branchRate)),
        ...tax,
        ...parcheDeCosto({ ofrecido: ofreceCosto, camposCambiados: dirtyFields, valor: values.cost }),
        currentStock: stock,
        minimumStock: values.minStock ?? 0,
        consumptionDays: values.consumptionDays,
        supplierId: values.supplier || null,
        isService: false,
        isActive: values.active,
        isDiscountable: values.isDiscountable,
      });
      productId = product.id;
    } catch (error) {
      toast.error('Error al agregar producto', {
        description: messageForUser(error, 'No se pudo agregar el producto'),
      });
      // Nothing was created, so the typed values stay for another try.
      return false;
    }
    // From here on the product exists, so failures are caught one by one and end in a warning.
    // Answering false would invite a second save and with it a duplicate. A lot needs both stock
    // and an expiry date; with 0 pieces, a date alone is ignored.
    if (stock > 0 && values.batchExpirationDate)
      await registering
        .mutateAsync({ productId, quantity: stock, expirationDate: values.batchExpirationDate })
        .catch((error: unknown) => {
          console.warn('[Products] The first lot was not stored:', error);
          toast.warning('Producto creado sin lote', {
            description: 'El producto se creó pero no se pudo registrar la caducidad del lote.',
          });
        });
    // Independent of the lot: its failure was caught above, so the picture is still tried.
    if (photo)
      await uploading.mutateAsync({ productId, file: photo }).catch((error: unknown) => {
        console.warn('[Products] The picture was not stored:', error);
        toast.warning('Producto creado sin imagen', {
          description: 'El producto se creó pero hubo un error al subir la imagen.',
        });
      });
    // Shown after a warning too, because the product itself was stored.
    toast.success('Producto agregado', { description: `${values.name} ha sido agregado al inventario.` });
    return true;
  }
  return { save, ofreceCosto };
}

interface NewProductSheetProps {
  form: ProductForm;
  /**
   * Not uploaded yet; the photo field and the preview beside the form both show this same file.
   */
  photo: File | null;
  onPhotoChange: (photo: File | null) => void;
  ofreceCosto: boolean;
  onVariants: () => void;
}

/**
 * Fills the shared product sheet with the sections for a new product. The variants switch is fixed
 * at off, since turning it on replaces this whole form by the other sheet and it has no on state
 * to show here.
 */
function NewProductSheet(props: NewProductSheetProps) {
  const { form, photo, onPhotoChange, ofreceCosto, onVariants } = props;
  // A failure to load the lists appears as a notice on the sheet, and the form stays usable.
  const { categories, units, suppliers, loadingData, failure } = useSheetLookups(form);
  const { control, isBusy } = form;
  return (
    <FichaDelProducto
      title="Agregar producto"
      description="A la derecha, cómo lo verá el cajero."
      notice={failure}
      isBusy={isBusy}
      sections={{
        general: (
          <SeccionGeneralDelProducto
            control={control}
            categories={categories}
            loadingData={loadingData}
            imageSlot={<FotoDelProducto pendingImage={photo} onPendingImageChange={onPhotoChange} disabled={isBusy} />}
            variantesSlot={
              <LabeledSwitch
                label="Tiene variantes"
                help="Sabores, tamaños o colores, cada uno con su código y su stock. En la caja se ven en una sola tarjeta."
                checked={false}
                disabled={isBusy}
                onCheckedChange={onVariants}
                className="mb-2 rounded-control border border-line px-3 py-2"
              />
            }
          />
        ),
        inventario: (
          <SeccionDeInventario
            control={control}
            units={units}
            suppliers={suppliers}
            loadingData={loadingData}
            mode="create"
            showConsumptionDays
          />
        ),
        precios: <SeccionDePrecios control={control} isDisabled={isBusy} ofreceCosto={ofreceCosto} precioEditable />,
      }}
      aside={<SheetAside form={form} categories={categories} imagenPendiente={photo} />}
      actions={<SheetActions form={form} submitLabel="Guardar producto" />}
    />
  );
}
