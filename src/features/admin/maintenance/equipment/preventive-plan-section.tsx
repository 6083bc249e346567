/** Every how many days a machine gets a service, and when it last had one. */
import { X } from 'lucide-react';
import { Controller, useWatch } from 'react-hook-form';
import { useTodayDateString } from '@/common/clock/use-today';
import { hasShortYear } from '@/common/days/short-years';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { NumberInput } from '@/common/ui/fields/number-input';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { type EquipmentFormValues, intervalOf } from './equipment-form';
import { NextServicePreview, type PlanHistory } from './next-service-preview';

/**
 * Edits the plan's three form fields: the switch, the interval in days and the day of the last
 * service. The shortcuts write to the same field as the number input, so either way of choosing
 * ends in one value. The watched values decide what is shown and feed the preview, which follows
 * the typing before anything is saved.
 */
const INTERVAL_SHORTCUTS = [
  { key: '30', label: 'Mensual' },
  { key: '60', label: 'Bimestral' },
  { key: '90', label: 'Trimestral' },
  { key: '180', label: 'Semestral' },
].map((option) => ({ ...option, title: `Cada ${option.key} días` }));

interface PreventivePlanSectionProps {
  form: ZodForm<EquipmentFormValues>;
  history: PlanHistory;
  isEdit: boolean;
}

export function PreventivePlanSection({ form, history, isEdit }: PreventivePlanSectionProps) {
  const { control, setValue } = form;
  // Serves as the latest day of the date input, as the test for a future day when the switch goes
  // off, and as the limit for what reaches the preview.
  const today = useTodayDateString();
  // The values come back in the order of `name`, so the two lists must change together.
  const [scheduled, interval, baseline] = useWatch({
    control,
    name: ['scheduled', 'maintenanceIntervalDays', 'baselineMaintenanceAt'],
  });
  // Goes with each `setValue` here, since a value set from code doesn't mark the form as changed
  // by itself. Validation runs only once the user has tried to submit, so no error shows up early.
  const change = { shouldDirty: true, shouldValidate: form.formState.isSubmitted };
  // The shortcut keys are text, so the interval is compared as text: 60 presses "Bimestral", 45
  // presses none. The preview gets an empty baseline in place of a future day, and so counts from
  // the machine's history while the field keeps what was typed.
  return (
    <section className="flex min-w-0 flex-col">
      <Controller
        control={control}
        name="scheduled"
        render={({ field: { value, onChange } }) => (
          <LabeledSwitch
            label="Mantenimiento preventivo"
            help="Apágalo para bancas, racks y lo que no lleva servicio."
            checked={value}
            onCheckedChange={(isOn) => {
              // The dates are compared as year-month-day text, whose alphabetical order is that of
              // the calendar: "2025-03-10" > "2025-03-09". An empty baseline is never later than
              // today. A past day with a full year is kept, so switching the plan off and on again
              // brings it back.
              onChange(isOn);
              // Nobody sees a hidden field's error: a future day would block the form, and a year of two digits be saved.
              if (!isOn && (baseline > today || hasShortYear(baseline))) setValue('baselineMaintenanceAt', '', change);
            }}
            className="mb-1.5"
          />
        )}
      />
      {scheduled ? (
        <>
          <FormField control={control} name="maintenanceIntervalDays" label="Servicio cada">
            {(field) => (
              <div className="flex items-center gap-2">
                <NumberInput {...field} min={1} step={1} placeholder="60" className="w-24" />
                <span className="text-secondary">días</span>
              </div>
            )}
          </FormField>
          <ToggleGroup
            label="Periodicidad"
            small
            options={INTERVAL_SHORTCUTS}
            isPressed={(key) => key === String(interval)}
            onPress={(key) => setValue('maintenanceIntervalDays', Number(key), change)}
          />
          <div className="mt-2.5 flex items-end gap-1">
            <FormField
              control={control}
              name="baselineMaintenanceAt"
              label={
                <>
                  Último servicio <span className="font-normal text-secondary">· si lo sabes</span>
                </>
              }
              mark={undefined}
              className="flex-1"
            >
              {(field) => <Input {...field} type="date" max={today} />}
            </FormField>
            {baseline && (
              <Button
                variant="neutral"
                text
                aria-label="Quitar la fecha del último servicio"
                title="Quitar la fecha"
                icon={<X aria-hidden />}
                className="mb-6"
                onClick={() => setValue('baselineMaintenanceAt', '', change)}
              />
            )}
          </div>
          <NextServicePreview
            interval={intervalOf({ scheduled, maintenanceIntervalDays: interval })}
            baseline={baseline <= today ? baseline : ''}
            history={history}
            isEdit={isEdit}
          />
        </>
      ) : (
        <p className="text-sm text-secondary">
          Sin programa: este equipo no aparecerá en las alertas de mantenimiento. Sus órdenes se registran igual.
        </p>
      )}
    </section>
  );
}
