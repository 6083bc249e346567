/** The fields of the agreement form: who the company is, what its employees get, and for how long. */
import { type FieldPathByValue, useController, useWatch } from 'react-hook-form';
import { formatMoney } from '@/common/money/money-display';
import { parseAllowedMembershipIds } from '@/common/rules/agreements/agreement-tiers';
import { useGymContext } from '@/common/session/use-gym-context';
import { choicesWith } from '@/common/text/codes';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FORM_LABEL_CLASS } from '@/common/ui/forms/form-dialog';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import type { MembershipPlan } from '@/features/plans/public/membership-plans';
import { useMembershipsQuery } from '@/features/plans/public/use-membership-plans';
import { useBranchesQuery } from '@/features/settings/branches/public/branches';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { BENEFIT_LABELS, INSCRIPTION_BENEFIT_LABELS } from '../agreement-texts';
import type { AgreementFields } from '../records/agreements-local-service';
import { type AgreementValues, ALL_BRANCHES } from './agreement-form';

/**
 * The two type parameters are the two sides of the schema: what the inputs hold and what
 * submitting yields.
 */
interface FieldsProps {
  form: ZodForm<AgreementValues, AgreementFields>;
}

/**
 * FieldPathByValue narrows the name to fields that hold this kind of value, so a tick can't be
 * bound to a text, nor a text field to a boolean.
 */
interface NamedFieldProps<Value> extends FieldsProps {
  name: FieldPathByValue<AgreementValues, Value>;
  label: string;
}

/**
 * `inCapitals` goes with plain text inputs. Browsers refuse setSelectionRange on types such as
 * email or date, so it must not be combined with those.
 */
function TextField({
  form,
  name,
  label,
  type,
  inCapitals,
}: NamedFieldProps<string> & { type?: string; inCapitals?: boolean }) {
  return (
    <FormField control={form.control} name={name} label={label}>
      {({ onChange, ...field }) => (
        <Input
          {...field}
          type={type}
          autoComplete="off"
          onChange={({ target }) => onChange(inCapitals ? capitalize(target) : target.value)}
        />
      )}
    </FormField>
  );
}

/** Changed in the field itself: a value that comes from React would send the caret to the end. */
function capitalize(field: HTMLInputElement): string {
  // Read before the value is replaced, because assigning a different value moves the caret.
  const { selectionStart, selectionEnd } = field;
  // With the caret after "ae" in "aero", the field becomes "AERO" and the next line puts the caret
  // back after "AE". The text returned is then the same as the one on screen, so React has nothing
  // left to rewrite.
  field.value = field.value.toUpperCase();
  field.setSelectionRange(selectionStart, selectionEnd);
  return field.value;
}

/**
 * Each choice is a pair of stored value and visible label. The value is also the React key, so it
 * must not occur twice in one list.
 */
interface ChoiceFieldProps extends NamedFieldProps<string> {
  choices: readonly (readonly [value: string, label: string])[];
  error?: string | null;
}

/**
 * The select reports its value through onValueChange instead of a change event, so onChange is
 * taken out of the field props and passed under that name.
 */
const ChoiceField = ({ form, choices, ...rest }: ChoiceFieldProps) => (
  <FormField control={form.control} {...rest}>
    {({ onChange, ...field }) => (
      <SelectField {...field} onValueChange={onChange}>
        {choices.map(([value, label]) => (
          <SelectItem key={value} value={value}>
            {label}
          </SelectItem>
        ))}
      </SelectField>
    )}
  </FormField>
);

/** `errorAt` names the field whose error a change of this one may end. */
function Tick({ form, name, label, errorAt }: NamedFieldProps<boolean> & { errorAt?: keyof AgreementValues }) {
  // `deps` makes react-hook-form validate the named field again when this one is validated.
  // Without it, ticking "Inscripciones" would leave "El convenio tiene que aplicar a algo"
  // standing under "Membresías", although the rule is now met.
  const { field, fieldState } = useController({ control: form.control, name, rules: { deps: errorAt } });
  return (
    <LabeledCheckbox
      label={label}
      checked={field.value}
      onCheckedChange={field.onChange}
      error={fieldState.error?.message}
    />
  );
}

/**
 * The code and the RFC are typed in capitals, the rest as entered. The names must match keys of
 * the schema, which trims these texts and turns the optional ones into null when left empty.
 */
export const CompanyFields = ({ form }: FieldsProps) => (
  <>
    <TextField form={form} name="name" label="Empresa *" />
    <TextField form={form} name="code" label="Código *" inCapitals />
    <TextField form={form} name="legalName" label="Razón social" />
    <TextField form={form} name="taxId" label="RFC" inCapitals />
    <div className="col-span-full grid gap-x-4 sm:grid-cols-3">
      <TextField form={form} name="contactName" label="Contacto de RH" />
      <TextField form={form} name="contactEmail" label="Correo" type="email" />
      <TextField form={form} name="contactPhone" label="Teléfono" />
    </div>
  </>
);

interface BenefitFieldsProps extends FieldsProps {
  /** As saved. A branch or a plan that it names stays among the choices when it is no longer active. */
  agreement: CorporateAgreement | undefined;
}

/**
 * What is offered depends both on the saved agreement, which keeps old choices available, and on
 * the current form values, which show or hide the inscription fields.
 */
export function BenefitFields({ form, agreement }: BenefitFieldsProps) {
  const { control } = form;
  // Inactive branches are read too, because the filter below may need the one that the agreement
  // already names.
  const branches = useBranchesQuery(useGymContext().gymId, { includeInactive: true });
  // If the agreement is saved with branch B and B has since been closed, B stays in the list as
  // "(inactiva)", while other inactive branches are left out. Without it the select would have no
  // item for its own value.
  const offered = branches.data.filter(({ id, isActive }) => isActive || id === agreement?.branchId);
  // Two levels of detail hang on these values: the kind of benefit shows once inscriptions are
  // ticked, and the percentage only when that kind is PERCENTAGE. The schema uses the same two
  // conditions to decide whether the percentage must be valid.
  const [onInscriptions, inscriptionBenefit] = useWatch({
    control,
    name: ['appliesToInscriptions', 'inscriptionBenefit'],
  });
  return (
    <>
      <ChoiceField
        form={form}
        name="benefitType"
        label="Tipo de beneficio"
        choices={choicesWith(BENEFIT_LABELS, agreement?.benefitType)}
      />
      <ChoiceField
        form={form}
        name="branchId"
        label="Sucursal"
        choices={[
          [ALL_BRANCHES, 'Todas las sedes'],
          ...offered.map(({ id, name, isActive }) => [id, isActive ? name : `${name} (inactiva)`] as const),
        ]}
        error={branches.error && 'No se pudieron leer las sucursales'}
      />
      <fieldset className="col-span-full mb-3 grid gap-x-4 sm:grid-cols-3">
        <legend className={FORM_LABEL_CLASS}>Aplica a</legend>
        <Tick form={form} name="appliesToMemberships" label="Membresías" />
        <Tick form={form} name="appliesToInscriptions" label="Inscripciones" errorAt="appliesToMemberships" />
        <Tick form={form} name="appliesToMaintenance" label="Mantenimiento" errorAt="appliesToMemberships" />
      </fieldset>
      {onInscriptions && (
        <ChoiceField
          form={form}
          name="inscriptionBenefit"
          label="Beneficio de inscripción"
          choices={choicesWith(INSCRIPTION_BENEFIT_LABELS, agreement?.inscriptionBenefit)}
        />
      )}
      {onInscriptions && inscriptionBenefit === 'PERCENTAGE' && (
        <FormField control={control} name="inscriptionPercentage" label="% de inscripción">
          {(field) => <NumberInput {...field} min={0} max={100} />}
        </FormField>
      )}
      <CoveredPlans form={form} agreement={agreement} />
    </>
  );
}

/** Hidden, a covered plan would keep the agreement from every other one while no plan looks ticked. */
function planChoices(plans: readonly MembershipPlan[], coveredIds: readonly string[]) {
  // With A active, B and C inactive, and B and D covered, where D no longer exists, the list is A,
  // B as "inactivo", then D as "Plan eliminado". C is left out, because nobody could newly choose
  // it.
  const known = plans
    .filter(({ id, isActive }) => isActive || coveredIds.includes(id))
    .map(({ id, name, price, isActive }) => ({ id, label: `${name} · ${isActive ? formatMoney(price) : 'inactivo'}` }));
  // Ids that the agreement covers but that match no plan read. They have no name or price left,
  // yet need a box so that the user can untick them.
  const deleted = coveredIds.filter((id) => !plans.some((plan) => plan.id === id));
  return [...known, ...deleted.map((id) => ({ id, label: 'Plan eliminado' }))];
}

/**
 * Ticks come from the form, but the choices come from the agreement as saved. So unticking an
 * inactive plan doesn't make its box vanish, and the user can tick it again before saving.
 */
function CoveredPlans({ form, agreement }: BenefitFieldsProps) {
  const plans = useMembershipsQuery();
  // Called before the early returns, as hooks must run in the same order on each render, whether
  // the plans have been read or not.
  const { value: ticked, onChange } = useController({ control: form.control, name: 'allowedMembershipIds' }).field;
  // A failed read must not look like a gym without plans, which shows nothing at all.
  if (plans.error)
    return (
      <div className="col-span-full mb-3">
        <ReadFailureAlert read={plans} what="los planes" />
      </div>
    );
  // Undefined until the plans arrive. Building the list earlier would label each covered plan as
  // deleted.
  const choices =
    plans.data && planChoices(plans.data.memberships, agreement ? parseAllowedMembershipIds(agreement) : []);
  // Hides the whole section, both while there is no data and when there is no plan to offer.
  if (!choices?.length) return null;
  return (
    <fieldset className="col-span-full mb-3 grid gap-x-4 sm:grid-cols-2">
      <legend className={FORM_LABEL_CLASS}>Planes cubiertos</legend>
      {choices.map(({ id, label }) => (
        <LabeledCheckbox
          key={id}
          label={label}
          checked={ticked.includes(id)}
          onCheckedChange={(isTicked) => onChange(isTicked ? [...ticked, id] : ticked.filter((other) => other !== id))}
        />
      ))}
      <p className="col-span-full text-xs text-secondary">Sin marcar ninguno, el convenio cubre todos los planes.</p>
    </fieldset>
  );
}

/**
 * The minimums of 1 and 0 are those that the schema checks again. A verification has to last at
 * least a day, while a grace of 0 days is allowed. An emptied number counts as 0 there, so it is
 * refused for the first field and accepted for the second.
 */
export const ValidityFields = ({ form }: FieldsProps) => (
  <>
    <FormField
      control={form.control}
      name="verificationValidDays"
      label="La verificación vale (días)"
      hint="Vencida, el beneficio deja de aplicar y el socio entra a «por revalidar»."
      className="col-start-1"
    >
      {(field) => <NumberInput {...field} min={1} />}
    </FormField>
    <FormField
      control={form.control}
      name="countingGraceDays"
      label="Ventana de gracia del conteo (días)"
      hint="Un socio acreditado cuenta desde el alta, aunque su membresía aún no esté vigente. Así cinco empleados que llegan juntos cobran los cinco con descuento."
    >
      {(field) => <NumberInput {...field} min={0} />}
    </FormField>
    <TextField form={form} name="validFrom" label="Vigente desde" type="date" />
    <TextField form={form} name="validUntil" label="Vigente hasta" type="date" />
    <Tick form={form} name="requiresEvidence" label="Exigir evidencia al acreditar" />
    <Tick form={form} name="isActive" label="Convenio activo" />
  </>
);
