/** When a product expires, and how long a customer takes to use it up. */
import { useGymContext } from '@/common/session/use-gym-context';
import { Input } from '@/common/ui/fields/input';
import { PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { FormField } from '@/common/ui/forms/form';
import { useProjectionConfig } from '@/features/inventory/projections/public/projection-config';
import type { ProductFormControl } from './product-form-control';

/** Days before its expiry on which a lot is no longer sold, unless the product says otherwise. */
export const useExpiryMargin = (): number => useProjectionConfig(useGymContext().branchId).data.expiryMarginDays;

interface CampoDiasParaConsumirProps {
  control: ProductFormControl;
  /**
   * Path of the field within the form, so forms of different shape can use it.
   */
  name: string;
  inputClassName?: string;
}

/**
 * Left empty, the product follows the branch's general margin, and the placeholder states that
 * margin: 1 gives «1 día», 5 gives «5 días». Staff see what an empty field means without opening
 * the settings.
 */
export function CampoDiasParaConsumir({ control, name, inputClassName }: CampoDiasParaConsumirProps) {
  const margin = useExpiryMargin();
  // A missing value is shown as an empty string because React treats an input whose value is null
  // or undefined as uncontrolled, and it could then keep old text after a reset.
  return (
    <FormField
      control={control}
      name={name}
      label="Días para consumirlo"
      mark="optional"
      hint="Sólo para lo que caduca: cuánto tarda el cliente en terminarlo (ej. 60 tomas, una al día = 60). Se deja de vender esos días antes de caducar y se avisa a tiempo si un lote no se alcanza a vender."
    >
      {(field) => (
        <Input
          {...field}
          value={field.value ?? ''}
          inputMode="numeric"
          autoComplete="off"
          placeholder={`Vacío = margen general (${margin} ${margin === 1 ? 'día' : 'días'})`}
          className={inputClassName}
        />
      )}
    </FormField>
  );
}

interface CampoDeCaducidadProps {
  control: ProductFormControl;
  name: string;
  /**
   * Left to the caller, while label and optional mark are the same wherever the field is used.
   */
  hint: string;
}

/** Checked by `esquemaDeCaducidad`. */
export const CampoDeCaducidad = ({ control, name, hint }: CampoDeCaducidadProps) => (
  <FormField control={control} name={name} hint={hint} label="Caducidad del lote" mark="optional">
    {(field) => <PartialDayInput {...field} data-own-partial-error />}
  </FormField>
);
