/** The sections "General" and "Inventario": what all variants share. */
import { Layers } from 'lucide-react';
import { useController, useWatch } from 'react-hook-form';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Input } from '@/common/ui/fields/input';
import { Switch } from '@/common/ui/fields/switch';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { SheetSectionTitle } from '@/common/ui/forms/sheet-form';
import { CampoDeCategoria } from '../../public/category-field';
import { CampoDeCaducidad, CampoDiasParaConsumir } from '../../public/expiry-fields';
import type { ProductFormControl } from '../../public/product-form-control';
import type { useSheetLookups } from '../../public/product-sheet-lookups';
import { InterruptorDeCaja } from '../../public/till-switch';
import { CampoDeProveedor, CampoDeUnidad } from '../../public/unit-and-supplier-fields';
import { axisWordsOf } from './variants-table';

/**
 * The text shown is also the value the form holds, so a changed word here leaves products stored
 * with the old one under OTHER. A new sheet starts on 'Sabor', so one of these is pressed from the
 * beginning.
 */
const PRESETS = ['Sabor', 'Tamaño', 'Color'];
/**
 * Serves as a key and label of the toggle only. Pressing it writes an empty text or nothing, not
 * this word.
 */
const OTHER = 'Otro';
/**
 * Limits what can be typed into the free text input; a longer text that was already stored is
 * still shown whole.
 */
const LONGEST_AXIS = 40;

/**
 * Taken from the return type of the hook, so the lists and the loading flag can't drift from what
 * the lookups deliver.
 */
interface SectionProps extends Omit<ReturnType<typeof useSheetLookups>, 'failure'> {
  control: ProductFormControl;
  /**
   * True while the product is being created. It decides on the autofocus, the switch that leaves
   * variants, and the expiry date of the initial stock.
   */
  isNew: boolean;
}

interface GeneralDeLaHojaProps extends SectionProps {
  /** The user wants a product without variants after all. */
  onSinVariantes: () => void;
}

export const GeneralDeLaHoja = (props: GeneralDeLaHojaProps) => (
  <div className="flex flex-col gap-1.5">
    <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
      <FormField
        control={props.control}
        name="name"
        label="Nombre"
        mark="required"
        hint="Sin el sabor: «MONSTER», no «MONSTER Mango»."
      >
        {(field) => <Input {...field} autoFocus={props.isNew} autoComplete="off" placeholder="Ej. MONSTER" />}
      </FormField>
      <CampoDeCategoria control={props.control} categories={props.categories} loadingData={props.loadingData} />
    </div>
    <VariantsBox {...props} />
    <FormField control={props.control} name="description" label="Descripción" mark="optional">
      {(field) => <Textarea {...field} rows={2} placeholder="Una nota para el equipo" />}
    </FormField>
  </div>
);

/**
 * Keeps no state of its own: the form's optionName alone decides which button is pressed and
 * whether the input shows. 'Sabor' presses that button and hides the input, while 'Presentación'
 * presses OTHER and appears in the input.
 */
function VariantsBox({ control, isNew, onSinVariantes }: GeneralDeLaHojaProps) {
  const { value, onChange } = useController({ control, name: 'optionName' }).field;
  const axis = String(value);
  // The match is exact, so 'sabor' in lower case counts as a free text. The empty text is no
  // preset either, which is what opens the input after OTHER is pressed.
  const isPreset = PRESETS.includes(axis);
  // The switch is fixed to checked. Turning it off only calls onSinVariantes, and it is up to the
  // parent to replace this section. A stored product gets an icon in its place, as it can't go
  // back from here.
  return (
    <div className="mb-2 flex flex-col gap-3 rounded-control border border-line p-3">
      <div className="flex items-center gap-3">
        {!isNew && <Layers aria-hidden className="size-4 shrink-0 text-accent-tone" />}
        <div className="min-w-0 flex-1">
          <p className="font-medium">{isNew ? 'Tiene variantes' : 'Producto con variantes'}</p>
          <p className="text-xs text-secondary">
            Cada una con su código, su SKU y su stock. En la caja se ve una sola tarjeta.
          </p>
        </div>
        {isNew && <Switch aria-label="Tiene variantes" checked onCheckedChange={onSinVariantes} />}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <ToggleGroup
          label="Tipo de variante"
          options={[...PRESETS, OTHER].map((key) => ({ key, label: key }))}
          isPressed={(key) => (key === OTHER ? !isPreset : key === axis)}
          onPress={(key) => {
            // A press on OTHER clears the text only when coming from a preset. Pressed again while
            // a free text is there, it does nothing, so what was typed isn't lost.
            if (key !== OTHER) onChange(key);
            else if (isPreset) onChange('');
          }}
        />
        {!isPreset && (
          <Input
            aria-label="Tipo de variante"
            placeholder="Ej. Presentación"
            autoComplete="off"
            maxLength={LONGEST_AXIS}
            value={axis}
            onChange={onChange}
            className="h-8 w-48"
          />
        )}
      </div>
    </div>
  );
}

/**
 * The expiry date belongs to the batch of the initial stock, so it is offered only while the
 * product is new. The days for consumption describe the product itself and stay editable
 * afterwards.
 */
export function InventarioDeLaHoja({ control, units, suppliers, loadingData, isNew }: SectionProps) {
  // Subscribes to the field that the general section writes, so the hint below changes its word as
  // soon as another type is picked, without a prop between the two sections.
  const { word } = axisWordsOf(String(useWatch({ control, name: 'optionName' })));
  return (
    <div className="flex flex-col gap-4">
      <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
        <CampoDeUnidad control={control} units={units} loadingData={loadingData} />
        <CampoDeProveedor control={control} suppliers={suppliers} loadingData={loadingData} />
      </div>
      <div className="flex flex-col gap-2">
        <SheetSectionTitle note="Sólo si el producto caduca">Caducidad</SheetSectionTitle>
        <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
          {isNew && (
            <CampoDeCaducidad
              control={control}
              name="batchExpirationDate"
              hint={`La del stock inicial de cada ${word}. Vacía si no caduca.`}
            />
          )}
          <CampoDiasParaConsumir control={control} name="consumptionDays" />
        </div>
      </div>
      <InterruptorDeCaja
        control={control}
        name="isDiscountable"
        label="Participa en descuentos"
        description="Le aplican cupones y promociones automáticas."
      />
    </div>
  );
}
