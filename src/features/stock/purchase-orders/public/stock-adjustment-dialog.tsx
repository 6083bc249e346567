/** Registers one stock movement by hand: goods that come in, goods that leave without a sale, or a correction. */
import { useEffect, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { ActionError } from '@/common/async/action-error';
import { esDiaValido } from '@/common/days/calendar-days';
import { fromCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { toast } from '@/common/ui/feedback/toast';
import { Combobox } from '@/common/ui/fields/combobox';
import { withRequiredMark } from '@/common/ui/fields/label';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { CampoDeCaducidad } from '@/features/inventory/products/public/expiry-fields';
import { useAjustarExistencias } from '@/features/inventory/products/public/use-product-changes';
import { useProductosQuery } from '@/features/inventory/products/public/use-products-query';
import { useTieneElParDeCostos } from '@/features/inventory/records/public/product-costs';
import {
  adjustmentSchema,
  adjustmentTypeOf,
  type AdjustmentValues,
  emptyAdjustment,
  MOTIVOS_POR_MOVIMIENTO,
  type Movimiento,
  MOVIMIENTOS_DE_AJUSTE,
  purchaseTotal,
  reasonLabel,
} from '../adjustment/adjustment-rules';
import { AdjustmentSummary } from '../adjustment/adjustment-summary';
import { stockFailure } from '../adjustment/stock-failure';

interface AjusteDeInventarioDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  preSelectedProductId?: string | null | undefined;
}

/**
 * Asks for the whole catalogue as a single page, because the chosen product is looked up by id in
 * that result and one on a later page would count as not found.
 */
const EVERY_PRODUCT = { page: 1, pageSize: Number.MAX_SAFE_INTEGER };

/**
 * Both conditions matter, since goods can also come in for reasons that are not a purchase. The
 * answer decides the button's label, the success message and whether a cost is asked for.
 */
const isPurchase = ({ movement, reason }: Pick<AdjustmentValues, 'movement' | 'reason'>) =>
  movement === 'add' && reason === 'purchase';

/**
 * The movement decides first; the reason only tells a purchase from other goods that come in.
 */
function submitLabelOf(values: AdjustmentValues): string {
  if (values.movement === 'set') return 'Fijar existencias';
  if (values.movement === 'remove') return 'Registrar salida';
  return isPurchase(values) ? 'Registrar compra' : 'Registrar entrada';
}

/**
 * The watched form values drive everything drawn here: the product, the reasons on offer, the cost
 * field, the label of the button and the summary. A cost is held in cents inside the form and
 * turned back into an amount only when it is sent. The summary gets the expiry only once it is a
 * valid day, so a date typed in part reaches it as empty.
 */
export function AjusteDeInventarioDialog({ open, onOpenChange, preSelectedProductId }: AjusteDeInventarioDialogProps) {
  // Nothing is queried while the dialog is closed.
  const products = useProductosQuery(EVERY_PRODUCT, { enabled: open });
  // Services are left out because they hold no stock. While the products load, or when they can't
  // be read, the list is empty and so no product is found below.
  const offered = products.data?.data.filter(({ isService }) => !isService) ?? [];
  const seesCosts = useTieneElParDeCostos();
  const adjusting = useAjustarExistencias();
  const form = useZodForm(adjustmentSchema, emptyAdjustment(preSelectedProductId ?? ''));
  const { control, setValue } = form;
  // Watching the whole form draws the dialog again on each change, which keeps the label, the
  // limit and the summary in step with what is typed. The cast is needed because useWatch types
  // its values as possibly missing.
  const values = useWatch({ control }) as AdjustmentValues;
  const { movement, reason } = values;
  const product = offered.find(({ id }) => id === values.product);
  // Decides three things together: whether the field is drawn, whether the catalogue may fill it,
  // and whether a cost is sent.
  const asksCost = seesCosts && isPurchase(values);
  // An empty quantity counts as 0 here, so the warning waits for a number. With 3 in stock, 3 may
  // leave and 5 may not.
  const lacksStock = movement === 'remove' && product !== undefined && (values.quantity ?? 0) > product.currentStock;

  // Anything but a number, such as a missing product or cost, becomes null, which leaves the field
  // empty instead of showing 0.
  const knownCost = typeof product?.cost === 'number' ? toCents(product.cost) : null;
  /** The cost follows the catalogue until the user types another one for the product. */
  const [isCostTyped, setCostTyped] = useState(false);
  // Set while rendering, so React draws again at once with the new value; the check of isCostTyped
  // is what keeps this from looping. After closing, the next opening follows the catalogue again.
  if (!open && isCostTyped) setCostTyped(false);
  // Runs again when the product changes or a sync brings another cost, and also when the cost
  // field comes back after a different movement or reason. Once the user has typed a cost it does
  // nothing, so that amount stays.
  useEffect(() => {
    if (open && asksCost && !isCostTyped) setValue('unitCost', knownCost);
  }, [open, asksCost, isCostTyped, values.product, knownCost, setValue]);

  // Each movement has its own reasons. One that the new movement also offers is kept; otherwise
  // its first reason is taken, so the select never holds a value it doesn't list. The quantity's
  // error goes because its limits depend on the movement.
  function chooseMovement(next: Movimiento) {
    setValue('movement', next);
    const reasons = MOTIVOS_POR_MOVIMIENTO[next];
    if (!reasons.includes(reason)) setValue('reason', reasons[0]);
    form.clearErrors('quantity');
  }

  // Ends in one of three ways: false after an error was put on the quantity, a thrown error with a
  // message for the user, or true once the server accepted the movement. The product, the movement
  // and asksCost are those of the render that this function belongs to.
  async function save({ quantity: typed, unitCost, notes, expiry }: AdjustmentValues) {
    // The assertion holds only as long as the form's validation refuses an empty quantity before
    // calling this.
    const quantity = typed!;
    // Read at the moment of sending, without a subscription: a change of session doesn't draw the
    // dialog again, yet the movement carries the current user and branch.
    const { user, currentGymContext } = useAuthStore.getState();
    if (!product) throw new ActionError('Producto no encontrado');
    const { id: productId, name, currentStock: stock } = product;
    if (!user?.id || !currentGymContext?.branchId) throw new ActionError('No se pudo obtener el contexto del usuario');
    const refuseQuantity = (message: string) => {
      form.setError('quantity', { message });
      return false;
    };
    // The same limit as lacksStock, applied once more to the values that were submitted. It puts
    // the message on the field itself.
    if (movement === 'remove' && quantity > stock) return refuseQuantity(`Solo hay ${stock} unidades en stock`);
    // Setting the stock to what it already is would send a movement of 0, so it is refused.
    if (movement === 'set' && quantity === stock) return refuseQuantity(`El stock de ${name} ya es ${stock}`);
    // The server gets the change, not the final count. With 3 in stock, adding 10 sends 10,
    // removing 1 sends -1 and setting 0 sends 0 - 3 = -3. The last one therefore depends on the
    // stock read above.
    const signed = { add: quantity, remove: -quantity, set: quantity - stock };
    // The form may still hold a cost from before the movement or reason changed; without asksCost
    // it is ignored.
    const cost = asksCost ? unitCost : null;
    try {
      // Spreading false or an empty string adds no key. So costPerUnit is absent, not null, when
      // there is no cost, and expirationDate is sent only for goods that come in with a date. A
      // cost of 0 is still sent, since only null is left out.
      await adjusting.mutateAsync({
        productId,
        input: {
          quantity: signed[movement],
          adjustmentType: adjustmentTypeOf(reason),
          reason,
          notes,
          userId: user.id,
          branchId: currentGymContext.branchId,
          ...(cost !== null && { costPerUnit: fromCents(cost) }),
          ...(movement === 'add' && expiry && { expirationDate: expiry }),
        },
      });
    } catch (error) {
      // Throwing skips the success message. After a lost answer the movement may have been
      // registered all the same, and a retry with unchanged values sends the same body again.
      throw stockFailure(
        error,
        'Sin conexión con el servidor. Los ajustes de inventario requieren internet; intenta de nuevo al reconectar.',
        'No se pudo actualizar el stock',
      );
    }
    // Uses the cost that was sent, so the message shows no amount for a purchase registered
    // without one.
    const total = cost === null ? '' : ` (${formatMoney(purchaseTotal(cost, quantity))})`;
    const done = {
      add: isPurchase(values) ? `Compra registrada: +${quantity}${total}` : `Se agregaron ${quantity} unidades`,
      remove: `Se removieron ${quantity} unidades`,
      set: `El stock se estableció en ${quantity} unidades`,
    };
    toast.success('Inventario ajustado', { description: `${done[movement]} de ${name}` });
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title="Ajuste de inventario"
      description="Registra compras, salidas y correcciones. Cada movimiento queda en el historial del producto."
      submitLabel={submitLabelOf(values)}
      busyLabel="Guardando…"
      disabledReason={lacksStock && `Sólo hay ${product.currentStock} en existencia: no se puede quitar más.`}
      onSubmit={save}
    >
      <div className="flex min-w-0 flex-col gap-1.5">
        <FormField
          control={control}
          name="product"
          label="Producto*"
          error={products.error && 'No se pudieron leer los productos. Cierra la ventana e inténtalo de nuevo.'}
        >
          {(field) => (
            <Combobox
              {...field}
              onChange={(id) => {
                // Only a change from one product to another forgets the typed cost. Choosing the
                // same product again keeps it, and so does the first choice in an empty form,
                // where a cost may already have been typed.
                if (field.value && id !== field.value) setCostTyped(false);
                field.onChange(id);
              }}
              options={offered.map(({ id, name, currentStock }) => ({
                value: id,
                label: name,
                hint: `Stock: ${currentStock}`,
              }))}
              loading={products.isLoading}
              disabled={field.disabled || products.isLoading}
              placeholder={products.isLoading ? 'Cargando productos…' : 'Selecciona un producto'}
              searchPlaceholder="Buscar producto…"
              emptyMessage="No se encontraron productos."
            />
          )}
        </FormField>
        <MovementChoice movement={movement} onChoose={chooseMovement} />
        <div className={`grid gap-x-3 ${asksCost ? 'grid-cols-[5fr_6fr]' : 'grid-cols-[2fr_3fr]'}`}>
          <FormField control={control} name="quantity" label={movement === 'set' ? 'Existencia final*' : 'Cantidad*'}>
            {(field) => (
              <NumberInput
                {...field}
                autoFocus={Boolean(preSelectedProductId)}
                min={movement === 'set' ? 0 : 1}
                step={1}
              />
            )}
          </FormField>
          <FormField control={control} name="reason" label="Razón*">
            {({ onChange, ...field }) => (
              <SelectField {...field} onValueChange={onChange} placeholder="Selecciona una razón">
                {MOTIVOS_POR_MOVIMIENTO[movement].map((offeredReason) => (
                  <SelectItem key={offeredReason} value={offeredReason}>
                    {reasonLabel(offeredReason)}
                  </SelectItem>
                ))}
              </SelectField>
            )}
          </FormField>
          {asksCost && (
            <FormField control={control} name="unitCost" label="Costo por pieza">
              {(field) => (
                <MoneyInput
                  {...field}
                  signed
                  onChange={(cents) => {
                    // Without this mark the next cost that arrives from the catalogue would
                    // replace what the user typed.
                    setCostTyped(true);
                    field.onChange(cents);
                  }}
                />
              )}
            </FormField>
          )}
          {movement === 'add' && (
            <div className={asksCost ? undefined : 'col-span-2'}>
              <CampoDeCaducidad control={control} name="expiry" hint="Vacía si no caduca." />
            </div>
          )}
        </div>
        <FormField control={control} name="notes" label="Notas">
          {(field) => (
            <Textarea
              {...field}
              rows={2}
              placeholder={
                reason === 'other' ? 'Describe el motivo del ajuste' : 'Opcional: factura, proveedor, quién lo detectó…'
              }
            />
          )}
        </FormField>
      </div>
      <AdjustmentSummary
        product={product}
        values={{ ...values, expiry: esDiaValido(values.expiry) ? values.expiry : '' }}
        asksCost={asksCost}
        isOpen={open}
      />
    </FormDialog>
  );
}

interface MovementChoiceProps {
  movement: Movimiento;
  onChoose: (movement: Movimiento) => void;
}

/**
 * Holds no state of its own: the pressed option is the form's movement, and a press goes through
 * onChoose so that the reason is adjusted along with it. The line below the options explains the
 * one that is pressed.
 */
const MovementChoice = ({ movement, onChoose }: MovementChoiceProps) => (
  <div className="mb-2 flex flex-col gap-1">
    <span className="text-sm font-medium">{withRequiredMark('Movimiento*')}</span>
    <ToggleGroup
      label="Tipo de movimiento"
      options={MOVIMIENTOS_DE_AJUSTE.map(({ value, label }) => ({ key: value, label }))}
      isPressed={(value) => value === movement}
      onPress={onChoose}
    />
    <p className="text-xs text-secondary">{MOVIMIENTOS_DE_AJUSTE.find(({ value }) => value === movement)?.hint}</p>
  </div>
);
