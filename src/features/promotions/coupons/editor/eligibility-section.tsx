/** The editor's section on who may take the discount, and on which days. */
import { Users } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useController, useWatch } from 'react-hook-form';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { IDENTITY_GENDER_LABELS } from '@/features/people/identity/public/identity-rules';
import type { MembershipPlan } from '@/features/plans/public/membership-plans';
import { useMembershipsQuery } from '@/features/plans/public/use-membership-plans';
import { FormSection } from '../public/form-section';
import type { SectionProps } from './section-props';

/** Monday first; the key counts from Sunday. */
const WEEKDAYS = ['Lun', 'Mar', 'Mié', 'Jue', 'Vie', 'Sáb', 'Dom'].map((label, at) => ({
  key: String((at + 1) % 7),
  label,
}));

/**
 * The line under the choices says in words what the selection means, which matters most when
 * nothing is selected, as that stands for everything.
 */
const Choices = ({ title, count, children }: { title: string; count: string; children: ReactNode }) => (
  <div className="col-span-full mb-1 flex flex-col items-start gap-1">
    <p className="text-sm font-medium">{title}</p>
    {children}
    <p className="text-xs text-secondary">{count}</p>
  </div>
);

/**
 * Leaving a filter empty lifts that restriction. The weekdays and the plans follow this too: an
 * empty list reads as all days or all memberships.
 */
export function EligibilitySection(props: SectionProps) {
  const { control, isBusy } = props.form;
  const membersOnly = useController({ control, name: 'requiresMembership' }).field;
  // Controlled by hand because the toggles edit a list: a press passes the current list and the
  // day through toggleInList and writes the result back.
  const days = useController({ control, name: 'allowedDaysOfWeek' }).field;
  // Watched, so that the choice of plans appears or goes as soon as memberships are ticked or
  // unticked among what the discount applies to.
  const coversMemberships = useWatch({ control, name: 'appliesTo' }).appliesToMemberships;
  // The toggle keys are text while the form holds numbers, hence the Number() around a day. 'Lun'
  // is at position 0 and has key '1'; 'Dom' is at position 6 and wraps round to '0'.
  return (
    <FormSection number="05" title="Restricciones de Elegibilidad" icon={<Users />}>
      <p className="col-span-full mb-1 text-sm text-secondary">
        Si no se configura un filtro, el descuento aplica para todos
      </p>
      <FormField control={control} name="minimumAge" label="Edad mínima">
        {(field) => <NumberInput {...field} min={0} max={120} placeholder="Sin mínimo" />}
      </FormField>
      <FormField control={control} name="maximumAge" label="Edad máxima">
        {(field) => <NumberInput {...field} min={0} max={120} placeholder="Sin máximo" />}
      </FormField>
      <FormField control={control} name="allowedGender" label="Género">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder={field.value || 'Todos los géneros'}>
            {Object.entries({ ALL: 'Todos', ...IDENTITY_GENDER_LABELS }).map(([value, label]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <LabeledCheckbox
        label="Solo miembros activos"
        checked={membersOnly.value}
        onCheckedChange={membersOnly.onChange}
        disabled={isBusy}
        className="sm:mt-6"
      />
      {coversMemberships && <AllowedPlans {...props} />}
      <Choices
        title="Días de la semana"
        count={days.value.length === 0 ? 'Todos los días' : `${days.value.length} día(s) seleccionado(s)`}
      >
        <ToggleGroup
          label="Días de la semana"
          options={WEEKDAYS}
          isPressed={(day) => days.value.includes(Number(day))}
          onPress={(day) => days.onChange(toggleInList(days.value, Number(day)))}
        />
      </Choices>
    </FormSection>
  );
}

/** The plans on sale, and the others that the discount is limited to: without a box those could never be removed. */
function planChoices(plans: readonly MembershipPlan[], storedIds: readonly string[]) {
  // An empty array drops the id from the result and an object adds a choice. Plans still on sale
  // are dropped here because the return below lists them already, so they don't appear twice.
  const others = storedIds.flatMap((id) => {
    const plan = plans.find((known) => known.id === id);
    // An unknown id has no plan, so the optional chain gives undefined and it counts as not
    // active; it is then labelled as deleted, and a known plan as inactive.
    return plan?.isActive ? [] : { id, name: plan ? `${plan.name} (inactiva)` : '(plan borrado)' };
  });
  // Plans on sale come first, followed by the retired or deleted ones that the discount was
  // limited to.
  return [...plans.filter(({ isActive }) => isActive), ...others];
}

/**
 * Mounted while the discount covers memberships, and it loads the plans itself. What it shows
 * depends on the query: a notice with a retry, nothing, or a checkbox for a plan.
 */
function AllowedPlans({ form }: SectionProps) {
  const { data, error, refetch } = useMembershipsQuery();
  const { value, onChange } = useController({ control: form.control, name: 'allowedMembershipIds' }).field;
  // Keeps the ids as they were when this was mounted. With the live value instead, unticking an
  // inactive plan would remove its box at once, and it couldn't be ticked again.
  const [storedIds] = useState(value);
  // Returned after the hooks have run, since React needs them called in the same order on every
  // render.
  if (error)
    return (
      <div className="col-span-full">
        <FailedNotice what="las membresías" message={error.message} retry={refetch} className="p-2" />
      </div>
    );
  // Until the plans have arrived there are no choices. Running planChoices on an empty list
  // instead would label the stored plans as deleted while loading.
  const plans = data ? planChoices(data.memberships, storedIds) : [];
  // Covers both loading and a gym with no plans to offer, so no heading appears above an empty
  // grid.
  if (plans.length === 0) return null;
  const title = 'Tipos de membresía permitidos';
  // The title is used twice: as visible text and as the accessible name of the group of
  // checkboxes.
  return (
    <Choices title={title} count={value.length === 0 ? 'Todas las membresías' : `${value.length} seleccionada(s)`}>
      <div role="group" aria-label={title} className="grid w-full grid-cols-3 gap-x-4">
        {plans.map(({ id, name }) => (
          <LabeledCheckbox
            key={id}
            label={name}
            checked={value.includes(id)}
            disabled={form.isBusy}
            onCheckedChange={() => onChange(toggleInList(value, id))}
          />
        ))}
      </div>
    </Choices>
  );
}
