/** The editor's first sections: what the discount is called, how much it takes off, when and from what. */
import { CalendarDays, Percent, ShoppingBag, Tag } from 'lucide-react';
import { useWatch } from 'react-hook-form';
import { labelOf } from '@/common/text/codes';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { APPLIED_DISCOUNT_TYPE_LABELS } from '../discount-labels';
import { AppliesToGrid } from '../public/applies-to-grid';
import { FormSection } from '../public/form-section';
import type { SectionProps } from './section-props';

/**
 * Draws the first four numbered sections of the discount editor, all bound to the one form object
 * that the caller passes in. The sections keep no state of their own: inputs write to the form,
 * and a section that must react to a value watches it there. Two locks run through them.
 * isExisting freezes the code and the discount type, while isUsed freezes the amount, the
 * percentage, its cap and the kinds of items covered. The name, description, way of offering and
 * dates stay open under both.
 */
export function GeneralSection({ form: { control }, isExisting }: SectionProps) {
  // Watched so that the hint below the select changes together with the choice. The form holds a
  // boolean while the select works with text, so true is shown as 'coupon' and 'coupon' is stored
  // as true; 'promotion' stands for false.
  const requiresCode = useWatch({ control, name: 'requiresCode' });
  return (
    <FormSection number="01" title="Información General" icon={<Tag />}>
      <FormField control={control} name="code" label="Código *">
        {(field) => (
          <Input
            {...field}
            autoFocus={!isExisting}
            autoComplete="off"
            disabled={field.disabled || isExisting}
            placeholder="Ej: PROMO10"
            className="font-mono"
            onChange={({ target }) => {
              // Changed in the field itself, so that the caret stays where it is.
              const { selectionStart, selectionEnd } = target;
              // The selection has to be read before this assignment, because writing a different
              // value to an input moves its caret to the end. Typing "o" into "PR|MO" gives
              // "PRoMO" with the caret at 3; the text becomes "PROMO" and the next line puts the
              // caret back at 3.
              target.value = target.value.toUpperCase();
              target.setSelectionRange(selectionStart, selectionEnd);
              // The form gets the upper-case text, the same that the input already shows, so the
              // render that follows has nothing to rewrite and the restored caret survives.
              field.onChange(target.value);
            }}
          />
        )}
      </FormField>
      <FormField control={control} name="name" label="Nombre *">
        {(field) => (
          <Input {...field} autoFocus={isExisting} autoComplete="off" placeholder="Ej: 10% Descuento Verano" />
        )}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Descripción opcional del descuento" />}
      </FormField>
      <FormField
        control={control}
        name="requiresCode"
        label="Cómo se ofrece"
        className="col-span-full"
        hint={
          requiresCode
            ? 'La caja nunca lo sugiere: sólo aplica si el cajero teclea el código.'
            : 'La caja lo sugiere a todo cliente que cumpla sus condiciones.'
        }
      >
        {({ value, onChange, ...field }) => (
          <SelectField
            {...field}
            value={value ? 'coupon' : 'promotion'}
            onValueChange={(mode) => onChange(mode === 'coupon')}
          >
            <SelectItem value="promotion">Se ofrece solo en caja (promoción)</SelectItem>
            <SelectItem value="coupon">Sólo con código (cupón privado)</SelectItem>
          </SelectField>
        )}
      </FormField>
    </FormSection>
  );
}

/**
 * The type decides which value fields exist: FIXED_AMOUNT shows one money field, PERCENTAGE shows
 * the percentage and its optional cap, and any other type shows neither. Such a type has no item
 * in the select, so only the placeholder can name it. The type is locked as soon as the discount
 * exists, the values only once it has been used.
 */
export function ValueSection({ form: { control, clearErrors }, isExisting, isUsed }: SectionProps) {
  const type = useWatch({ control, name: 'discountType' });
  return (
    <FormSection number="02" title="Valor del Descuento" icon={<Percent />}>
      <FormField control={control} name="discountType" label="Tipo de Descuento *">
        {({ onChange, disabled, ...field }) => (
          <SelectField
            {...field}
            disabled={disabled || isExisting}
            // Names the types that can't be chosen here.
            placeholder={labelOf(APPLIED_DISCOUNT_TYPE_LABELS, type)}
            onValueChange={(next) => {
              // Both messages go, since the field that was wrong may be the one about to
              // disappear. Only the errors are cleared here; the numbers typed so far are not
              // reset by this call.
              clearErrors(['percentageValue', 'fixedAmountValue']);
              onChange(next);
            }}
          >
            <SelectItem value="PERCENTAGE">Porcentaje (%)</SelectItem>
            <SelectItem value="FIXED_AMOUNT">Monto Fijo ($)</SelectItem>
          </SelectField>
        )}
      </FormField>
      {type === 'FIXED_AMOUNT' && (
        <FormField control={control} name="fixedAmountValue" label="Monto ($)">
          {(field) => <MoneyInput {...field} disabled={field.disabled || isUsed} />}
        </FormField>
      )}
      {type === 'PERCENTAGE' && (
        <>
          <FormField control={control} name="percentageValue" label="Porcentaje (%)">
            {(field) => (
              <NumberInput
                {...field}
                disabled={field.disabled || isUsed}
                fallback={0}
                min={0.01}
                max={100}
                step={0.01}
              />
            )}
          </FormField>
          <FormField
            control={control}
            name="maxDiscountAmount"
            label="Monto Máximo de Descuento (opcional)"
            hint="Limita el descuento calculado a un máximo (ej: 10% con tope de $50)"
            className="col-span-full"
          >
            {(field) => <MoneyInput {...field} disabled={field.disabled || isUsed} placeholder="Sin límite" />}
          </FormField>
        </>
      )}
    </FormSection>
  );
}

/**
 * Takes neither lock, so the period of a discount that sales have already used can still be moved
 * or extended. Both inputs are native date fields, whose values are text such as 2000-01-31,
 * without a time. Nothing here compares the two dates.
 */
export const ValiditySection = ({ form: { control } }: SectionProps) => (
  <FormSection number="03" title="Vigencia" icon={<CalendarDays />}>
    <FormField control={control} name="validFrom" label="Válido Desde *">
      {(field) => <Input {...field} type="date" />}
    </FormField>
    <FormField control={control} name="validUntil" label="Válido Hasta *">
      {(field) => <Input {...field} type="date" />}
    </FormField>
  </FormSection>
);

/**
 * The grid is not wrapped in a FormField, so nothing hands it a disabled state; it is therefore
 * locked here by hand, both while the form is busy and once the discount has been used.
 */
export function AppliesToSection({ form, isUsed }: SectionProps) {
  const value = useWatch({ control: form.control, name: 'appliesTo' });
  return (
    <FormSection number="04" title="Aplica a" icon={<ShoppingBag />}>
      <AppliesToGrid
        value={value}
        hint="Selecciona a qué tipos de items aplica este descuento"
        disabled={form.isBusy || isUsed}
        // Each flag is a field of its own, so that the others still follow another desk's changes.
        onChange={(flag, isOn) => {
          // Switching memberships off also empties the list of allowed plans, so no selection
          // stays behind for a kind that is no longer covered. Switching them on again therefore
          // starts from an empty list. The other flags leave the list alone.
          if (flag === 'appliesToMemberships' && !isOn) form.setValue('allowedMembershipIds', []);
          // Writes a single nested field, for example 'appliesTo.appliesToMemberships'. Setting
          // the whole object instead would also write the other flags, with the values this render
          // happened to hold.
          form.setValue(`appliesTo.${flag}`, isOn);
        }}
      />
    </FormSection>
  );
}
