/** Chooses in what a product is measured, and who supplies it. */
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import type { Supplier, UnitOfMeasure } from '@main/powersync/tables/row-types';
import type { ProductFormControl } from './product-form-control';

/**
 * Two select fields, each bound to a fixed field of the form and storing the id of what is chosen.
 * Both are locked while their options load. The unit is required and offers no way back to none;
 * the supplier is optional and has an option for that.
 */
interface CampoDeUnidadProps {
  /** Of a form with the field `unit`. */
  control: ProductFormControl;
  units: readonly Pick<UnitOfMeasure, 'id' | 'name' | 'abbreviation'>[];
  loadingData: boolean;
}

/**
 * `onChange` and `disabled` are taken out of the field's props: the select reports through
 * `onValueChange`, and a field that the form has disabled must stay so once the units are loaded.
 */
export const CampoDeUnidad = ({ control, units, loadingData }: CampoDeUnidadProps) => (
  <FormField control={control} name="unit" label="Unidad de medida" mark="required">
    {({ onChange, disabled, ...field }) => (
      <SelectField
        {...field}
        onValueChange={onChange}
        disabled={disabled || loadingData}
        placeholder={loadingData ? 'Cargando...' : 'Selecciona una unidad'}
      >
        {units.map(({ id, name, abbreviation }) => (
          <SelectItem key={id} value={id}>
            {name} ({abbreviation})
          </SelectItem>
        ))}
      </SelectField>
    )}
  </FormField>
);

/** The option that takes the supplier off again. */
const NO_SUPPLIER = 'none';

interface CampoDeProveedorProps {
  /** Of a form with the field `supplier`. */
  control: ProductFormControl;
  /**
   * Shown in the order given, after the option for none.
   */
  suppliers: readonly Pick<Supplier, 'id' | 'name'>[];
  loadingData: boolean;
}

/**
 * 'none' exists only inside the select and never gets into the form: choosing it stores an empty
 * string, while any other option stores the supplier's id unchanged. Code that reads the form has
 * to treat the empty string as no supplier.
 */
export const CampoDeProveedor = ({ control, suppliers, loadingData }: CampoDeProveedorProps) => (
  <FormField control={control} name="supplier" label="Proveedor" mark="optional">
    {({ onChange, disabled, ...field }) => (
      <SelectField
        {...field}
        onValueChange={(id) => onChange(id === NO_SUPPLIER ? '' : id)}
        disabled={disabled || loadingData}
        placeholder={loadingData ? 'Cargando...' : 'Selecciona un proveedor'}
      >
        <SelectItem value={NO_SUPPLIER}>Sin proveedor</SelectItem>
        {suppliers.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            {name}
          </SelectItem>
        ))}
      </SelectField>
    )}
  </FormField>
);
