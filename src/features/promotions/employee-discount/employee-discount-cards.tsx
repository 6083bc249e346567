/** The fields of the employee discount page. */
import { useController, useWatch } from 'react-hook-form';
import { formatMoney } from '@/common/money/money-display';
import { APPLIES_TO_FLAGS } from '@/common/rules/sales/discount-rules';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { InputAffix } from '@/common/ui/forms/sheet-form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { useActiveMembershipPlans } from '@/features/plans/public/use-membership-plans';
import { APPLIES_TO_FORM_LABELS } from '@/features/promotions/coupons/public/applies-to-grid';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import type { EmployeeDiscountForm } from './employee-discount-form';

/**
 * Draws three cards over the one employee discount form: the main settings, the limits with the
 * kinds of items covered, and the membership plans. The cards never call each other; they meet in
 * the form's values. Switching memberships off in the limits card makes the plans card show its
 * warning, because both read the same appliesTo value.
 */
interface CardProps {
  form: ZodForm<EmployeeDiscountForm>;
}

/**
 * The active switch isn't inside a FormField, so it is tied to the form through a controller and
 * disabled by hand while the form is busy. Switching it off changes its help text but doesn't lock
 * the other fields, so a disabled discount can still be prepared.
 */
export function MainSettingsCard({ form: { control, isBusy } }: CardProps) {
  const active = useController({ control, name: 'isActive' }).field;
  return (
    <SettingsCard title="Configuración Principal" description="Define el porcentaje y límites del descuento">
      <LabeledSwitch
        label="Descuento Activo"
        help={active.value ? 'Los empleados pueden recibir este descuento' : 'El descuento está deshabilitado'}
        checked={active.value}
        onCheckedChange={active.onChange}
        disabled={isBusy}
        className="mb-2 pt-0"
      />
      <FormField control={control} name="name" label="Nombre del Descuento">
        {(field) => <Input {...field} autoComplete="off" placeholder="Ej: Descuento Empleados" />}
      </FormField>
      <FormField control={control} name="description" label="Descripción (opcional)">
        {(field) => <Textarea {...field} rows={3} placeholder="Describe los beneficios del descuento..." />}
      </FormField>
      <FormField
        control={control}
        name="discountPercentage"
        label="Porcentaje de Descuento"
        hint="El porcentaje que se descontará del total de la compra"
      >
        {(field) => (
          <div className="relative w-32">
            <NumberInput {...field} fallback={0} min={0} max={100} step={0.5} className="pr-8" />
            <InputAffix>%</InputAffix>
          </div>
        )}
      </FormField>
    </SettingsCard>
  );
}

/**
 * The names are kept as literal types by the closing "as const", which lets them serve as field
 * names of the form. The placeholder is split off when these are drawn, since it belongs to the
 * input while the rest goes to the field around it.
 */
const LIMITS = [
  {
    name: 'minPurchaseAmount',
    label: 'Compra Mínima (opcional)',
    placeholder: 'Sin mínimo',
    hint: 'Monto mínimo de compra para aplicar el descuento',
  },
  {
    name: 'maxDiscountAmount',
    label: 'Descuento Máximo (opcional)',
    placeholder: 'Sin límite',
    hint: 'Monto máximo que se puede descontar',
  },
] as const;

/**
 * An amount of 0 is stored as null, so typing zero means no minimum or no limit: 0 || null gives
 * null, while 1500 stays 1500. Without this, a maximum of 0 would be kept as a real cap.
 */
export function LimitsCard({ form: { control, isBusy } }: CardProps) {
  // The flags are held as one value here, so a switch has to send a copy of the whole object with
  // its own flag replaced. Sending the flag alone would drop the others.
  const { value: flags, onChange } = useController({ control, name: 'appliesTo' }).field;
  return (
    <SettingsCard title="Límites y Restricciones" description="Define los montos mínimos y máximos">
      <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-1 xl:grid-cols-2">
        {LIMITS.map(({ placeholder, ...labelled }) => (
          <FormField key={labelled.name} control={control} {...labelled}>
            {(field) => (
              <MoneyInput {...field} placeholder={placeholder} onChange={(cents) => field.onChange(cents || null)} />
            )}
          </FormField>
        ))}
      </div>
      <div role="group" aria-label="Aplica a" className="grid grid-cols-2 gap-x-8">
        <p className="col-span-full mb-1 text-sm font-medium">Aplica a:</p>
        {APPLIES_TO_FLAGS.map((flag) => (
          <LabeledSwitch
            key={flag}
            label={APPLIES_TO_FORM_LABELS[flag]}
            checked={flags[flag]}
            disabled={isBusy}
            onCheckedChange={(isOn) => onChange({ ...flags, [flag]: isOn })}
          />
        ))}
      </div>
    </SettingsCard>
  );
}

/**
 * Offers the active plans only. An id in the form whose plan is no longer in that list gets no
 * switch here, so it can't be seen or removed from this card. A plan without a price is listed
 * without the help text.
 */
export function EligiblePlansCard({ form: { control, isBusy } }: CardProps) {
  const plans = useActiveMembershipPlans();
  // Holds the ids of the chosen plans; each switch is on when its plan's id is in the list, and a
  // click passes the list with that one id toggled. An empty list means that no membership is
  // eligible, not all of them.
  const { value: ids, onChange } = useController({ control, name: 'membershipIds' }).field;
  // Only read, to decide on the warning. The plan switches stay usable while memberships are off,
  // and the ids are not cleared, so the selection is there again when the flag returns.
  const { appliesToMemberships } = useWatch({ control, name: 'appliesTo' });
  return (
    <SettingsCard
      title="Membresías Elegibles"
      description="Planes de membresía que un empleado puede comprar con este descuento. Sin selección, ninguna membresía es elegible."
    >
      {!appliesToMemberships && (
        <Alert kind="warning">
          El descuento no aplica a membresías (apágalo/préndelo en "Aplica a"). La selección se conserva pero no tendrá
          efecto hasta activarlo.
        </Alert>
      )}
      <DataView read={plans} what="las membresías" empty={{ title: 'No hay membresías activas para seleccionar.' }}>
        {(list) => (
          <div className="grid grid-cols-2 gap-x-8">
            {list.map(({ id, name, price }) => (
              <LabeledSwitch
                key={id}
                label={name}
                help={price === null ? null : formatMoney(price)}
                checked={ids.includes(id)}
                disabled={isBusy}
                onCheckedChange={() => onChange(toggleInList(ids, id))}
              />
            ))}
          </div>
        )}
      </DataView>
    </SettingsCard>
  );
}
