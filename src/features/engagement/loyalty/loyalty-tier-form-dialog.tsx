/** Creates a loyalty level, or changes one. */
import { Filter, Percent, ShoppingBag, Tag } from 'lucide-react';
import { type Control, useController, useWatch } from 'react-hook-form';
import { choicesWith } from '@/common/text/codes';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { AppliesToGrid } from '@/features/promotions/coupons/public/applies-to-grid';
import { FormSection } from '@/features/promotions/coupons/public/form-section';
import { schemaChecking } from '@/features/promotions/coupons/public/offer-forms';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';
import { type LevelScopes, type Scope, scopeName } from './level-scopes';
import {
  LOYALTY_TIER_DEFAULTS,
  type LoyaltyTierForm,
  loyaltyTierFormOf,
  loyaltyTierInputOf,
  type PricedPlan,
  tierPreviewLine,
  validateLoyaltyTier,
} from './loyalty-tier-form';
import { useCreateLoyaltyConfig, useUpdateLoyaltyConfig } from './use-loyalty-changes';

/**
 * Besides the dialog's state, the scopes bring the plans and branches. Both are used as live reads
 * that may still lack data or carry an error.
 */
interface LoyaltyTierFormDialogProps extends LevelScopes {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** As it is stored now; null for a new one. */
  config: LoyaltyTier | null;
}

/**
 * Built once outside the component, so every render passes the same schema to the form. The checks
 * themselves are in validateLoyaltyTier, which works on amounts in cents.
 */
const schema = schemaChecking(validateLoyaltyTier);

/** Mount it anew for each opening. */
export function LoyaltyTierFormDialog({ open, onOpenChange, config, plans, branches }: LoyaltyTierFormDialogProps) {
  // A change is sent whole, so the fields that nobody touches here must follow another desk's changes.
  const form = useStoredForm(schema, config ? loyaltyTierFormOf(config) : LOYALTY_TIER_DEFAULTS);
  // While the form is busy, the switch and the grid of flags are disabled by hand, because they
  // are not wrapped in a FormField.
  const { control, isBusy } = form;
  // The switch takes `checked` and `onCheckedChange` in place of the usual field props, so its
  // field is bound here and handed over piece by piece.
  const active = useController({ control, name: 'isActive' }).field;
  // Subscribes to the whole group of flags, so the grid is drawn again after setValue changes one
  // of them.
  const appliesTo = useWatch({ control, name: 'appliesTo' });
  // Both hooks run on every render, since hooks must not depend on a condition. Which of the two
  // mutations is sent is decided in save.
  const creation = useCreateLoyaltyConfig();
  const update = useUpdateLoyaltyConfig();

  // Resolves to true once the mutation has succeeded and to false when it fails. A failed mutation
  // is shown as a toast and does not reject, so the caller must look at the result to know whether
  // the level was stored.
  async function save(values: LoyaltyTierForm) {
    // Turns the form's cents into pesos and drops the amount that doesn't belong to the chosen
    // discount type. The form's values must not be sent without this step.
    const body = loyaltyTierInputOf(values);
    try {
      // The presence of `config` decides: with a stored level its id goes along with the body, and
      // without one the same body creates a new level.
      await (config ? update.mutateAsync({ id: config.id, body }) : creation.mutateAsync(body));
      return true;
    } catch (error) {
      // A caught value has no known type, so the cast assumes an Error; its message is shown to
      // the user as it is.
      toast.error((error as Error).message);
      return false;
    }
  }

  // Until the plans have loaded, the discount section gets an empty list and so shows no preview.
  // The two scope fields get the whole read instead, because they also show its error.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="wide"
      title={config ? 'Editar Configuración de Lealtad' : 'Nueva Configuración de Lealtad'}
      description={config ? 'Modifica los datos del nivel de lealtad' : 'Crea un nuevo nivel de descuento por lealtad'}
      submitLabel={config ? 'Guardar Cambios' : 'Crear Configuración'}
      disabledReason={creation.reason}
      onSubmit={save}
    >
      <FormSection number="01" title="Información Básica" icon={<Tag />}>
        <FormField control={control} name="name" label="Nombre *" className="col-span-full">
          {(field) => (
            <Input {...field} autoFocus autoComplete="off" placeholder="Ej: Descuento 6 meses consecutivos" />
          )}
        </FormField>
        <FormField control={control} name="description" label="Descripción" className="col-span-full">
          {(field) => <Textarea {...field} rows={2} placeholder="Descripción opcional del nivel de lealtad" />}
        </FormField>
        <LabeledSwitch
          label="Configuración activa"
          help="Desactiva para pausar este nivel de lealtad"
          checked={active.value}
          onCheckedChange={active.onChange}
          disabled={isBusy}
          className="col-span-full pt-0"
        />
      </FormSection>
      <DiscountSection form={form} plans={plans.data ?? []} />
      <FormSection number="03" title="Filtro de Membresía" icon={<Filter />}>
        <ScopeField
          control={control}
          name="membershipId"
          label="Aplicar a Membresía"
          allLabel="Todas las membresías"
          hint="Con una membresía elegida, el nivel sólo aplica cuando se está comprando esa membresía. Deja «Todas» para que aplique en cualquier venta"
          scope={plans}
        />
        <ScopeField
          control={control}
          name="branchId"
          label="Sucursal"
          allLabel="Todas las sucursales"
          hint="Con una sucursal elegida, el nivel sólo aplica en las ventas de esa sucursal"
          scope={branches}
        />
      </FormSection>
      <FormSection number="04" title="Aplica a" icon={<ShoppingBag />}>
        <AppliesToGrid
          value={appliesTo}
          // Each flag is a field of its own, so that the others still follow another desk's changes.
          onChange={(flag, isOn) => form.setValue(`appliesTo.${flag}`, isOn)}
          disabled={isBusy}
          hint="Selecciona a qué tipos de artículos aplica este descuento por lealtad"
        />
      </FormSection>
    </FormDialog>
  );
}

/**
 * The keys are the stored codes that validation, conversion and the conditional fields below
 * compare with. A renamed key must change in all of those places.
 */
const DISCOUNT_TYPES = { PERCENTAGE: 'Porcentaje (%)', FIXED_AMOUNT: 'Monto Fijo ($)' };

/**
 * A component of its own because it watches every value: typing in any field draws this section
 * again without the dialog having to subscribe to everything. The type chosen decides which amount
 * fields are mounted, and a type other than the two known ones shows none of them.
 */
function DiscountSection({ form, plans }: { form: ZodForm<LoyaltyTierForm>; plans: readonly PricedPlan[] }) {
  const { control } = form;
  // The preview depends on the type, the amounts, the plan and the flags together, so no single
  // field name is enough. The identity `compute` hands back the whole form typed as
  // LoyaltyTierForm.
  const values = useWatch({ control, compute: (all: LoyaltyTierForm) => all });
  // Worked out from values that are not yet validated, so it follows the typing. With 10 % on a
  // plan of $500 it reads "descuento $50.00 → paga $450.00"; null leaves the line out.
  const preview = tierPreviewLine(values, plans);
  return (
    <FormSection number="02" title="Configuración del Descuento" icon={<Percent />}>
      <FormField
        control={control}
        name="discountType"
        label="Tipo de Descuento *"
        hint="El monto fijo se descuenta una vez por venta"
      >
        {({ onChange, ...field }) => (
          <SelectField
            {...field}
            onValueChange={(type) => {
              // The checks of these fields depend on the type. A message left from the former
              // type, such as a missing fixed amount, would no longer apply once PERCENTAGE is
              // chosen, so all three are cleared before the type changes.
              form.clearErrors(['discountPercentage', 'discountAmount', 'maxDiscountAmount']);
              // The field's own onChange was taken out of the spread above, because the select
              // reports through onValueChange; without this call the form would never learn the
              // new type.
              onChange(type);
            }}
          >
            {choicesWith(DISCOUNT_TYPES, form.formState.defaultValues?.discountType).map(([type, label]) => (
              <SelectItem key={type} value={type}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField
        control={control}
        name="minConsecutiveMonths"
        label="Meses Requeridos *"
        hint="Meses consecutivos pagados"
      >
        {(field) => <NumberInput {...field} fallback={1} min={1} max={120} />}
      </FormField>
      {values.discountType === 'FIXED_AMOUNT' && (
        <FormField
          control={control}
          name="discountAmount"
          label="Monto ($) *"
          hint="En pesos enteros; nunca descuenta más de lo que cubre en la venta"
          className="col-span-full"
        >
          {(field) => <MoneyInput {...field} signed placeholder="Ej: 100" />}
        </FormField>
      )}
      {values.discountType === 'PERCENTAGE' && (
        <>
          <FormField
            control={control}
            name="discountPercentage"
            label="Descuento (%) *"
            hint="Se redondea al peso hacia abajo"
          >
            {(field) => <NumberInput {...field} fallback={0} min={0.01} max={100} step={0.01} />}
          </FormField>
          <FormField
            control={control}
            name="maxDiscountAmount"
            label="Descuento Máximo (opcional)"
            hint="Vacío = sin límite"
          >
            {(field) => <MoneyInput {...field} signed placeholder="Sin límite" />}
          </FormField>
        </>
      )}
      {preview && (
        <p className="col-span-full mb-2 rounded-control bg-recessed px-3 py-2 text-sm tabular-nums">{preview}</p>
      )}
      <FormField
        control={control}
        name="priority"
        label="Prioridad"
        hint="Se aplica el nivel que más descuenta en la venta; si dos descuentan lo mismo, gana el de mayor prioridad"
        className="col-span-full"
      >
        {(field) => <NumberInput {...field} fallback={0} min={0} className="w-32" />}
      </FormField>
    </FormSection>
  );
}

interface ScopeFieldProps {
  control: Control<LoyaltyTierForm>;
  /**
   * Only the two nullable ids fit here, since the field writes null for "no restriction".
   */
  name: 'membershipId' | 'branchId';
  label: string;
  hint: string;
  allLabel: string;
  /**
   * The whole read and not just its rows: the field needs the error as well as the options.
   */
  scope: Scope;
}

/**
 * Stands for null inside the select, whose items carry string values. It must never reach the
 * form, and no plan or branch may have it as its id.
 */
const ALL = 'all';

/**
 * Translates in both directions: a null value selects the "all" item, and choosing that item
 * writes null back, while any other choice writes its id, such as 'plus'. While the options are
 * loading only the "all" item is listed. A failed read appears as the field's own error, so an
 * incomplete list doesn't go unexplained.
 */
const ScopeField = ({ allLabel, scope, ...labelled }: ScopeFieldProps) => (
  <FormField {...labelled} error={scope.error?.message}>
    {({ value, onChange, ...field }) => (
      <SelectField
        {...field}
        value={value ?? ALL}
        // Shows when the chosen one isn't among the options.
        placeholder={scopeName(scope, value)}
        onValueChange={(id) => onChange(id === ALL ? null : id)}
      >
        <SelectItem value={ALL}>{allLabel}</SelectItem>
        {scope.data?.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            {name}
          </SelectItem>
        ))}
      </SelectField>
    )}
  </FormField>
);
