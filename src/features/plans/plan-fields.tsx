/** The fields of both plan dialogs. */
import { useWatch } from 'react-hook-form';
import { Separator } from '@/common/ui/display/separator';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { AppointmentAccessEditor, ClassAccessEditor } from './access-editor';
import { PLAN_DURATION_OPTIONS, PLAN_NAME_MAX, type PlanFormValues, type ValidPlan } from './plan-form';

/**
 * Text, price and duration are bound through FormField. The switches and the two access editors
 * are wired by hand instead: they show what plan holds and write back with setValue.
 */
export function PlanFields({ form }: { form: ZodForm<PlanFormValues, ValidPlan> }) {
  const { control, setValue } = form;
  // Without a name, useWatch follows the whole form, so a change of any field renders this again
  // and the switches stay current. Its type allows missing values; the cast relies on both dialogs
  // starting from a complete set.
  const plan = useWatch({ control }) as PlanFormValues;
  // A copy for each render, so that adding an entry below doesn't alter the shared options.
  const durations = new Map(PLAN_DURATION_OPTIONS);
  // A plan may last any number of days, for instance after an import.
  const stored = form.formState.defaultValues?.durationDays;
  // A stored 45 adds the option "45 días" at the end; without it the select would have no item for
  // the plan's own duration. It comes from the default value and not from the watched one, so it
  // remains on offer after another duration was picked.
  if (stored && !durations.has(stored)) durations.set(stored, `${stored} días`);

  // Covers the plain yes or no benefits. Class and appointment access are not among them because
  // their switches belong to the editors, next to the list of types.
  const switchOf = (name: 'hasTrainerAccess' | 'hasMobileAppAccess' | 'isActive') => ({
    checked: plan[name],
    onCheckedChange: (next: boolean) => setValue(name, next),
    className: 'col-span-full',
  });

  // The handlers of an access switch set only its flag and leave the list of types in the form;
  // the rows of an access that is switched off are removed on saving. The duration's onChange is
  // passed on as onValueChange because the select reports the chosen value itself, and the map's
  // keys keep it a number. The name takes the focus, so typing can start as soon as the fields
  // appear.
  return (
    <>
      <FormField control={control} name="name" label="Nombre" className="col-span-full">
        {(field) => <Input {...field} autoFocus maxLength={PLAN_NAME_MAX} placeholder="ej. Básica, Premium, VIP" />}
      </FormField>
      <FormField control={control} name="description" label="Descripción" optional className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Descripción del plan de membresía" />}
      </FormField>
      <FormField control={control} name="price" label="Precio">
        {(field) => <MoneyInput {...field} />}
      </FormField>
      <FormField control={control} name="durationDays" label="Duración" mark="required">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccione la duración">
            {[...durations].map(([days, label]) => (
              <SelectItem key={days} value={days}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <h3 className="col-span-full border-t border-line pt-3 font-semibold">Accesos y Beneficios</h3>
      <ClassAccessEditor
        enabled={plan.hasClassAccess}
        onEnabledChange={(next) => setValue('hasClassAccess', next)}
        configs={plan.classes}
        onConfigsChange={(next) => setValue('classes', next)}
      />
      <LabeledSwitch
        {...switchOf('hasTrainerAccess')}
        label="Acceso a Entrenadores"
        help="Los entrenadores del gimnasio lo orientan, sin agendar cita"
      />
      <AppointmentAccessEditor
        enabled={plan.hasAppointmentAccess}
        onEnabledChange={(next) => setValue('hasAppointmentAccess', next)}
        configs={plan.appointments}
        onConfigsChange={(next) => setValue('appointments', next)}
      />
      <LabeledSwitch
        {...switchOf('hasMobileAppAccess')}
        label="Acceso a App Móvil"
        help="Funcionalidades premium en la aplicación móvil"
      />
      <Separator className="col-span-full" />
      <LabeledSwitch {...switchOf('isActive')} label="Membresía Activa" help="Disponible para nuevos suscriptores" />
    </>
  );
}
