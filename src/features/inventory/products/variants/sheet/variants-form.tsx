/** The form of the variants sheet, for a new product or a stored one. */
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Form } from '@/common/ui/forms/form';
import { useDiscardConfirmation } from '@/common/ui/forms/unsaved-changes-guard';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { configDeCategoria } from '@/features/inventory/categories/public/category-look';
import { useVeCostosDeProductos } from '@/features/inventory/records/public/product-costs';
import { useDefaultTaxRate, useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import type { Product, ProductVariantGroup } from '@main/powersync/tables/row-types';
import type { ProductFormControl } from '../../public/product-form-control';
import { esquemaDeCaducidad, esquemaDeDiasParaConsumir } from '../../public/product-form-rules';
import { RequisitosParaGuardar } from '../../public/product-requirements';
import { BarraDeGuardado, FichaDelProducto, PRODUCT_SHEET_FORM } from '../../public/product-sheet';
import { useSheetLookups } from '../../public/product-sheet-lookups';
import { TilePreview } from '../../public/tile-preview';
import { precioDesde } from '../../public/tile-state';
import { contarVariantes } from '../../public/variant-count';
import { useProductosParaUnicidad } from '../../public/variant-groups';
import { limpiarEspacios } from '../../public/variant-names';
import { PreciosDeLaHoja } from './cost-table';
import { GeneralDeLaHoja, InventarioDeLaHoja } from './shared-sections';
import {
  duenosDeCodigos,
  leerEnteroDeFila,
  precioDeFila,
  type RequisitoDeLaHoja,
  requisitosDeLaHoja,
  textoDeLoQueFaltaEnLaHoja,
  validarHojaDeVariantes,
} from './sheet-rows';
import type { FilaDeLaHoja, ValoresCompartidos, ValoresDeLaHoja, VarianteParaFicha } from './sheet-values';
import { useGroupCleanUp } from './use-group-clean-up';
import { useSaveSheet } from './use-save-sheet';
import { useSheetRows } from './use-sheet-rows';
import { axisWordsOf, TablaDeVariantes, type VariantAction } from './variants-table';

/**
 * The same four ids are the keys of the `sections` object handed to `FichaDelProducto`, so a
 * change here needs its counterpart there.
 */
const SECTIONS = [
  { id: 'general', label: 'General' },
  { id: 'variantes', label: 'Variantes' },
  { id: 'inventario', label: 'Inventario' },
  { id: 'precios', label: 'Precios' },
];

/** The rest is checked by what the save bar asks for. */
const SCHEMA = z.object({
  name: z.string(),
  optionName: z.string(),
  category: z.string(),
  description: z.string(),
  unit: z.string(),
  supplier: z.string(),
  consumptionDays: esquemaDeDiasParaConsumir,
  isDiscountable: z.boolean(),
  taxMode: z.enum(['INHERIT', 'CUSTOM']),
  taxCustom: z.enum(['zero', 'border', 'other', 'exempt']),
  taxCustomRate: z
    .union([z.string(), z.number(), z.null()])
    .transform(Number)
    .pipe(z.number('Escribe un porcentaje').min(0, 'Mínimo 0 %').max(100, 'Máximo 100 %')),
  batchExpirationDate: esquemaDeCaducidad,
});

/** What the form needs to know of a stored product. */
interface StoredGroup {
  id: string;
  /**
   * While this is null, a variant is opened with a null `variantGroup`.
   */
  record: ProductVariantGroup | null;
  /** Its variants by id, as they are now. */
  stored: ReadonlyMap<string, Product>;
  /**
   * A missing id and a null are different: `onAction` passes null on as it is, but turns a missing
   * id into the masked amount.
   */
  costs: ReadonlyMap<string, MaybeMasked | null>;
  onDeleting: () => void;
}

interface VariantsFormProps {
  initial: ValoresDeLaHoja;
  /** Absent for a new product. */
  group?: StoredGroup;
  focusedId?: string | null | undefined;
  /**
   * When absent, the table is told that variants can't be opened, and the menu entry is disabled.
   */
  onOpenVariant?: ((product: VarianteParaFicha) => void) | undefined;
  onSinVariantes?: (typed: { name: string; category: string }) => void;
  onClose: () => void;
}

/** What a product without variants takes over from the sheet. */
const HANDED_BACK = ['name', 'category'];

/**
 * Kept outside the component, like the empty map of costs, so that a new product hands the same
 * object down on every render instead of a fresh one.
 */
const NO_PRODUCTS: ReadonlyMap<string, Product> = new Map();
const NO_COSTS: StoredGroup['costs'] = new Map();

/**
 * The state lives in two places: the fields shared by all variants are in the form, checked by
 * `SCHEMA`, while rows, SKU base, shared price and shared cost are in `useSheetRows`. Both feed
 * the validation and the requirements, which enable saving. On submit, the two are put together
 * with the values the sheet started from and given to `guardarHojaDeVariantes`. Without a `group`
 * the product is new, and that also decides the titles, the proposed unit and whether the tax can
 * be edited without the price permission.
 */
export function VariantsForm({ initial, group, focusedId, onOpenVariant, onSinVariantes, onClose }: VariantsFormProps) {
  const isNew = group === undefined;
  const stored = group?.stored ?? NO_PRODUCTS;
  const costs = group?.costs ?? NO_COSTS;
  const { branchId } = useGymContext();
  const branchRate = useDefaultTaxRate(branchId);
  const showsTax = useDesglosaImpuestos(branchId);
  const seesCosts = useVeCostosDeProductos();
  const { hasAccess: mayChangePrices } = usePermissionGuard({ accion: 'precioDeProducto' });
  const sheet = useSheetRows(initial);
  const { rows, skuBase } = sheet;
  // Rows and SKU base are not fields of the form, so they are passed in separately as edits.
  // Otherwise a change to them alone would be unknown to it.
  const form = useZodForm(SCHEMA, initial.compartidos, { alsoEdited: { rows: sheet.isChanged, skuBase } });
  // Going back to a product without variants hands over name and category, so the question is
  // about the other fields.
  const { confirmDiscard, discardDialog } = useDiscardConfirmation({
    when: () => form.hasChanges(HANDED_BACK),
    what: 'los datos que escribiste aquí, salvo el nombre y la categoría',
  });
  const lists = useSheetLookups(form);
  const { isBusy } = form;
  const control = form.control as ProductFormControl;
  const values = useWatch({ control }) as ValoresCompartidos;

  // A new row has no stored price to protect, so its price can be typed without the permission.
  // The shared price uses the same test and passes over locked rows.
  const isPriceEditable = (row: FilaDeLaHoja) => mayChangePrices || row.productId === null;
  // One that is hidden from the viewer is never written.
  const isCostOffered = ({ productId }: FilaDeLaHoja) =>
    seesCosts && !(productId !== null && isMaskedAmount(costs.get(productId)));

  const codes = useProductosParaUnicidad();
  const products = codes.data;
  // Joined into a string so that the memo below compares contents: `rows` is a new array after
  // each edit, but the ids rarely change. Rows with ids a, null and b give "a,b"; typing a name
  // leaves that as it is, and the owners are not worked out again.
  const ownIds = rows.flatMap(({ productId }) => productId ?? []).join();
  const owners = useMemo(() => duenosDeCodigos(products ?? [], new Set(ownIds.split(','))), [products, ownIds]);
  const validation = useMemo(
    () => validarHojaDeVariantes(values.name, rows, skuBase, owners),
    [values.name, rows, skuBase, owners],
  );
  const countText = contarVariantes(values.optionName, rows.length);
  // The last argument tells whether the codes of the other products have been read. Until then the
  // owners come from an empty list, so finding no clash proves nothing yet.
  const requirements = requisitosDeLaHoja(values, rows, validation, countText, products !== undefined);
  // Null means that nothing is missing; any text disables the form and is shown in the save bar.
  const missing = textoDeLoQueFaltaEnLaHoja(requirements);
  const axis = useMemo(() => axisWordsOf(values.optionName), [values.optionName]);

  const hasNewRows = rows.some(({ productId }) => productId === null);
  const cleanUp = useGroupCleanUp({ groupId: group?.id, hasNewRows, onClose, onDeleting: () => group?.onDeleting() });
  // `sheet.remove` also takes the row out of the rows that changes are measured against. With A, B
  // and C stored, taking out B compares A, C with A, C, so a variant that has already left does
  // not count as an unsaved change.
  const { guardarHojaDeVariantes, quitarDeLaHoja, eliminarDeLaHoja } = useSaveSheet({
    groupId: group?.id,
    cleanUp,
    onLeft: sheet.remove,
  });
  const deletion = useDialogFor<Product>();

  // A stored product gets an empty list, so nothing is ever proposed for it. For a new one, a unit
  // that has been chosen already wins over the proposal.
  useProposedUnit(isNew ? lists.units : [], (id) => values.unit || form.setValue('unit', id));

  const table = useRef<HTMLDivElement>(null);
  // Depends on the number of rows, so it runs again when one is added or removed, but not while
  // somebody types or reorders.
  useEffect(() => {
    if (!focusedId) return;
    // The attribute holds the row's `clave`, so this finds a row only where that equals the id.
    // The escape is needed because an id may hold characters with a meaning in selectors.
    const row = table.current?.querySelector(`[data-variante="${CSS.escape(focusedId)}"]`);
    row?.scrollIntoView({ block: 'center' });
  }, [focusedId, rows.length]);

  function goTo(field: RequisitoDeLaHoja) {
    // Only these three requirements name a form field that can take the focus. The others concern
    // the rows, which the form does not know, so the section around the table is scrolled into
    // view.
    if (field === 'name' || field === 'category' || field === 'unit') form.setFocus(field);
    else table.current?.closest('section')?.scrollIntoView({ block: 'start' });
  }

  // Leaving the product is carried out at once, whereas deleting only opens the dialog, whose
  // confirmation calls `eliminarDeLaHoja`.
  function onAction(action: VariantAction, product: Product) {
    const { id } = product;
    if (action === 'leave') return void quitarDeLaHoja(product);
    if (action === 'delete') return deletion.show(product);
    const record = group?.record;
    // `has` is asked instead of testing the value, because a stored cost may be null. An id
    // without an entry is shown as masked, not as a product without a cost.
    onOpenVariant?.({
      ...product,
      cost: costs.has(id) ? costs.get(id)! : MASKED_AMOUNT,
      variantGroup: record ? { id: record.id, name: record.name, optionName: record.optionName } : null,
    });
  }

  const shared = { control, isNew, ...lists };
  return (
    <Form
      form={form}
      disabled={missing !== null}
      className={PRODUCT_SHEET_FORM}
      onSubmit={(valid) =>
        guardarHojaDeVariantes({
          values: valid,
          rows,
          skuBase,
          branchRate,
          seesCosts,
          loaded: { values: initial.compartidos, rows: initial.variantes },
          mayChangePrices,
          isCostOffered,
        })
      }
    >
      <FichaDelProducto
        title={isNew ? 'Agregar producto' : 'Editar producto con variantes'}
        description={isNew ? 'A la derecha, cómo lo verá el cajero.' : 'Los cambios llegan a la caja al guardar.'}
        sectionList={SECTIONS}
        notice={
          lists.failure ??
          (codes.error && (
            <Alert
              kind="danger"
              title="No se pudieron leer los códigos de los demás productos"
              action={<RetryButton onClick={() => void codes.refetch()} />}
            >
              {codes.error.message}
            </Alert>
          ))
        }
        isBusy={isBusy}
        sections={{
          general: (
            <GeneralDeLaHoja
              {...shared}
              onSinVariantes={() =>
                confirmDiscard(() => onSinVariantes?.({ name: values.name, category: values.category }))
              }
            />
          ),
          variantes: (
            <div ref={table}>
              <TablaDeVariantes
                sheet={sheet}
                validation={validation}
                axis={axis}
                countText={countText}
                stored={stored}
                isNew={isNew}
                focusedId={focusedId}
                isPriceEditable={isPriceEditable}
                canOpen={onOpenVariant !== undefined}
                hasUnsavedChanges={form.formState.isDirty || sheet.isChanged}
                onAction={onAction}
              />
            </div>
          ),
          inventario: <InventarioDeLaHoja {...shared} />,
          precios: (
            <PreciosDeLaHoja
              control={control}
              sheet={sheet}
              validation={validation}
              axis={axis}
              seesCosts={seesCosts}
              costs={costs}
              isCostOffered={isCostOffered}
              isTaxEditable={isNew || mayChangePrices}
              branchRate={branchRate}
              showsTax={showsTax}
            />
          ),
        }}
        aside={
          <>
            <TileOfVariants values={values} rows={rows} stored={stored} categories={lists.categories} />
            <RequisitosParaGuardar requirements={requirements} onGo={goTo} />
          </>
        }
        actions={
          <BarraDeGuardado
            submitLabel={isNew ? `Guardar ${countText}` : 'Guardar cambios'}
            pending={isBusy}
            missing={missing}
          />
        }
      />
      {discardDialog}
      {deletion.subject && (
        <ConfirmDialog
          {...deletion.dialog}
          title={`¿Eliminar ${deletion.subject.name}?`}
          description={
            'Deja de venderse y de contarse. Sus ventas y movimientos se conservan.' +
            (deletion.subject.currentStock > 0 ? ` Tiene ${deletion.subject.currentStock} piezas en stock.` : '')
          }
          actionLabel="Eliminar"
          variant="danger"
          onConfirm={() => void eliminarDeLaHoja(deletion.subject!)}
        />
      )}
    </Form>
  );
}

/** Most products are sold by the piece. */
function useProposedUnit(units: readonly { id: string; abbreviation: string | null }[], propose: (id: string) => void) {
  // An effect event reads the current units and the current `propose` without making them
  // dependencies, so a new callback on each render does not propose again.
  const onKnown = useEffectEvent(() => {
    // Spaces and case are ignored, so " pz " matches too. If no unit matches, or its abbreviation
    // is null, the field is left alone.
    const piece = units.find(({ abbreviation }) => abbreviation?.trim().toUpperCase() === 'PZ');
    if (piece) propose(piece.id);
  });
  // Only the step from an empty list to a filled one triggers the proposal. Going from 4 units to
  // 5 later keeps this true, so a unit that somebody changed in the meantime is not proposed over.
  const isKnown = units.length > 0;
  useEffect(() => {
    if (isKnown) onKnown();
  }, [isKnown]);
}

interface TileOfVariantsProps {
  values: ValoresCompartidos;
  rows: readonly FilaDeLaHoja[];
  stored: ReadonlyMap<string, Product>;
  /**
   * Takes whatever `configDeCategoria` accepts, plus the id by which the chosen category is found.
   */
  categories: readonly (Parameters<typeof configDeCategoria>[0] & { id: string })[];
}

function TileOfVariants({ values, rows, stored, categories }: TileOfVariantsProps) {
  // A price or stock that can't be read counts as 0, so the preview can be drawn while the rows
  // are half typed.
  const variantes = rows.map((row) => ({
    salePrice: precioDeFila(row) ?? 0,
    currentStock: leerEnteroDeFila(row.stock) ?? 0,
  }));
  // New rows, variants missing from `stored` and those without a picture all become null, which is
  // the one value the search below skips. The first picture in row order wins, so moving rows can
  // change the one shown.
  const images = rows.map(({ productId }) => (productId && stored.get(productId)?.imageUrl) || null);
  const imagenUrl = usePresignedImageUrl(images.find((image) => image !== null));
  // Undefined until a category is chosen and the list holds it; the tile then gets no category.
  const category = categories.find(({ id }) => id === values.category);
  return (
    <section>
      <h4 className="mb-1.5 text-sm font-medium">Así se verá en la caja</h4>
      <TilePreview
        nombre={limpiarEspacios(values.name) || 'Nombre del producto'}
        tipo={limpiarEspacios(values.optionName) || null}
        variantes={variantes}
        {...precioDesde(variantes)}
        imagenUrl={imagenUrl}
        categoria={category && configDeCategoria(category)}
      />
    </section>
  );
}
