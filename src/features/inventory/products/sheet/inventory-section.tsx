/** What of a product is in stock, when it expires, who supplies it and whether the till shows it. */
import type { ReactNode } from 'react';
import { useWatch } from 'react-hook-form';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDay } from '@/common/days/date-texts';
import { Alert } from '@/common/ui/feedback/alert';
import { NumberInput } from '@/common/ui/fields/number-input';
import { FormField } from '@/common/ui/forms/form';
import { InputAffix, SheetSectionTitle } from '@/common/ui/forms/sheet-form';
import type { Supplier, UnitOfMeasure } from '@main/powersync/tables/row-types';
import { CampoDeCaducidad, CampoDiasParaConsumir, useExpiryMargin } from '../public/expiry-fields';
import type { ProductFormControl } from '../public/product-form-control';
import { ultimoDiaDeVenta } from '../public/product-form-rules';
import { InterruptorDeCaja } from '../public/till-switch';
import { CampoDeProveedor, CampoDeUnidad } from '../public/unit-and-supplier-fields';

interface SeccionDeInventarioProps {
  control: ProductFormControl;
  /**
   * Also searched for the abbreviation shown inside both stock inputs.
   */
  units: readonly Pick<UnitOfMeasure, 'id' | 'name' | 'abbreviation'>[];
  suppliers: readonly Pick<Supplier, 'id' | 'name'>[];
  /**
   * Goes to the unit and supplier fields, whose lists may still be on their way.
   */
  loadingData: boolean;
  /** The stock of an existing product moves by adjustments only. */
  mode: 'create' | 'edit';
  /**
   * Decides on the field for days to consume, and is also one of the three reasons to show the
   * expiry block at all.
   */
  showConsumptionDays: boolean;
  /**
   * Placed at the end of the expiry block; passing it is enough to make that block appear while
   * editing.
   */
  lots?: ReactNode;
}

/**
 * Stock can be typed only for a new product. While editing, its input is disabled whatever the
 * form says, and the expiry block disappears unless there are consumption days or lots to show.
 */
export function SeccionDeInventario(props: SeccionDeInventarioProps) {
  const { control, units, suppliers, loadingData, mode, showConsumptionDays, lots } = props;
  const isNew = mode === 'create';
  // Watched rather than read once, so that the abbreviation beside both stock inputs follows the
  // chosen unit.
  const unitId = useWatch({ control, name: 'unit' }) as string;
  // Undefined while no unit is chosen or the list does not hold it yet.
  const abbreviation = units.find(({ id }) => id === unitId)?.abbreviation;
  // One element serves both inputs. Without an abbreviation it is undefined or an empty text, and
  // React draws nothing for either.
  const affix = abbreviation && <InputAffix>{abbreviation}</InputAffix>;
  // In the stock field `disabled` is taken out of `field` to be joined with the mode; spreading it
  // afterwards would let the form's value enable the input of an existing product. The expiry date
  // and the notice on the last day of sale belong to the first lot, so they appear only on
  // creation.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-col gap-2">
        <SheetSectionTitle>Existencias</SheetSectionTitle>
        <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-3">
          <CampoDeUnidad control={control} units={units} loadingData={loadingData} />
          <FormField
            control={control}
            name="stock"
            label="Stock actual"
            hint={isNew ? undefined : 'Cámbialo con «Ajustar stock».'}
          >
            {({ disabled, ...field }) => (
              <div className="relative">
                <NumberInput {...field} disabled={disabled || !isNew} min={0} className="pr-12" />
                {affix}
              </div>
            )}
          </FormField>
          <FormField control={control} name="minStock" label="Stock mínimo">
            {(field) => (
              <div className="relative">
                <NumberInput {...field} min={0} className="pr-12" />
                {affix}
              </div>
            )}
          </FormField>
        </div>
      </div>
      {(isNew || showConsumptionDays || lots) && (
        <div className="flex flex-col gap-2">
          <SheetSectionTitle note="Sólo si el producto caduca">Caducidad</SheetSectionTitle>
          <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
            {isNew && (
              <CampoDeCaducidad
                control={control}
                name="batchExpirationDate"
                hint="La del stock inicial. Vacía si no caduca."
              />
            )}
            {showConsumptionDays && <CampoDiasParaConsumir control={control} name="consumptionDays" />}
          </div>
          {isNew && <AvisoDeUltimoDiaDeVenta control={control} />}
          {lots}
        </div>
      )}
      <CampoDeProveedor control={control} suppliers={suppliers} loadingData={loadingData} />
      <div className="flex flex-col gap-2">
        <SheetSectionTitle>En la caja</SheetSectionTitle>
        <div className="grid gap-2 sm:grid-cols-2">
          <InterruptorDeCaja
            control={control}
            name="active"
            label="Activo"
            description="Visible en el catálogo de la caja."
          />
          <InterruptorDeCaja
            control={control}
            name="isDiscountable"
            label="Participa en descuentos"
            description="Le aplican cupones y promociones automáticas."
          />
        </div>
      </div>
    </div>
  );
}

/** Until when the first lot can be sold. */
function AvisoDeUltimoDiaDeVenta({ control }: { control: ProductFormControl }) {
  const margin = useExpiryMargin();
  const today = useTodayDateString();
  // The values come back in the order of `name`; the destructuring and the cast must change
  // together with that list. Watching all three updates the notice while the user types.
  const [expiry, days, stock] = useWatch({
    control,
    name: ['batchExpirationDate', 'consumptionDays', 'stock'],
  }) as [string, string | number | null, number | null];
  const last = ultimoDiaDeVenta(expiry, days, margin);
  // Comes before the stock check, so without a last day nothing is said, even when the stock is 0.
  if (last === null) return null;
  // Written as a negation so that an empty stock, zero, a negative number and NaN all end here;
  // `Number(stock) <= 0` would let NaN through.
  if (!(Number(stock) > 0))
    return <p className="text-sm text-secondary">Con el stock en 0 no hay lote: la caducidad no se guarda.</p>;
  const day = <b>{formatDay(last)}</b>;
  // Texts are compared, which matches the calendar only while both have the year first and
  // zero-padded months and days. A last day equal to today is still in time and gets the plain
  // line.
  return last < today ? (
    <Alert kind="warning">Llega fuera de plazo: su último día de venta era el {day}.</Alert>
  ) : (
    <p className="text-sm text-secondary">Último día de venta: {day}</p>
  );
}
