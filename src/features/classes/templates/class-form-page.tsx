/** Creates a recurring class, or changes one. The server makes its sessions. */
import { type ReactNode, useMemo, useState } from 'react';
import { type Control, useWatch } from 'react-hook-form';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, parseDay, toDayString } from '@/common/days/calendar-days';
import { useBranchName } from '@/common/gym-identity';
import { fromCents, roundMoney } from '@/common/money/cents';
import { FormPage, type FormPageProps } from '@/common/page/form-page';
import { RecordGate } from '@/common/page/record-gate';
import { ROUTES } from '@/common/routing/routes';
import { useLeavePage } from '@/common/routing/use-leave-page';
import { CLASS_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { priceWithoutTax } from '@/common/rules/sales/tax-regime';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { Combobox } from '@/common/ui/fields/combobox';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import { useTodayUntilChosen } from '@/common/ui/forms/use-today-until-chosen';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { ClassesGuard } from '@/features/classes/calendar/public/classes-guard';
import { useDefaultTaxRate, useDesglosaImpuestos } from '@/features/settings/taxes/public/use-tax-regime';
import {
  classChanges,
  classDuration,
  classFormSchema,
  type ClassFormValues,
  newClassBody,
  newClassValues,
  repeatsOnWeekDays,
  storedClassValues,
} from './class-form-values';
import {
  CLASS_DIFFICULTY_LABELS,
  CLASS_FREQUENCY_LABELS,
  CLASS_LOCATION_LABELS,
  WEEKDAY_LABELS,
  type WeekDay,
} from './public/class-labels';
import { type ClassTemplate, useClassTemplate } from './public/class-templates';
import { useInstructors } from './public/instructors';
import { useCreateClassTemplate, useUpdateClassTemplate } from './use-class-template-changes';

/**
 * The presence of `id` decides everything: the permission asked for, the words shown and whether a
 * stored class is loaded first.
 */
export const NewClassPage = ({ id }: { id?: string }) => (
  <ClassesGuard
    access={id ? 'classes.group_classes.edit_class' : 'classes.group_classes.new_class'}
    subtitle={`No tienes permisos para ${id ? 'editar' : 'crear'} clases`}
    needs={id ? 'actualización' : 'creación'}
  >
    {id ? <StoredClass id={id} /> : <NewClass />}
  </ClassesGuard>
);

/**
 * The key mounts everything anew when the id changes, so what was typed for one class can't end up
 * in the form of another.
 */
const StoredClass = ({ id }: { id: string }) => (
  <RecordGate
    key={id}
    read={useClassTemplate(id)}
    title="Editar Clase"
    backTo={ROUTES.CLASSES.LIST}
    backLabel="Volver a Clases"
    what="los datos de la clase"
    keepsForm
    empty={{ title: 'Clase no encontrada', action: <Button linkTo={ROUTES.CLASSES.LIST}>Volver</Button> }}
  >
    {(template) => <EditClass template={template} />}
  </RecordGate>
);

/**
 * Turns the result into true or false and doesn't reject when `save` fails: the error is logged
 * and shown as a toast. Whatever comes after the request inside `save`, such as the success toast
 * and leaving the page, runs only if the request succeeded.
 */
async function saving(save: () => Promise<unknown>, failure: string): Promise<boolean> {
  try {
    await save();
    return true;
  } catch (error) {
    console.error('Error saving class:', error);
    toast.error(messageForUser(error, failure));
    return false;
  }
}

function NewClass() {
  const leaveFor = useLeavePage();
  const { branchId } = useGymContext();
  const create = useCreateClassTemplate();
  // However often it is sent, one visit of this page makes one class.
  const [id] = useState(() => crypto.randomUUID());
  const today = useTodayDateString();
  const form = useZodForm(classFormSchema, newClassValues(today));
  useTodayUntilChosen(form, 'startDate', today);

  const save = (values: ClassFormValues) =>
    saving(async () => {
      // Awaited, so that a failure reaches the catch in `saving` and the user stays on the page
      // with the form. A missing branch is sent as null.
      await create.mutateAsync(newClassBody(id, branchId ?? null, values));
      toast.success('Clase creada exitosamente');
      leaveFor(ROUTES.CLASSES.LIST);
    }, 'Error al crear la clase');

  return (
    <ClassForm
      title="Nueva Clase"
      subtitle="Configura una nueva clase grupal y su horario recurrente"
      cancelTo={ROUTES.CLASSES.LIST}
      saveLabel="Guardar Clase"
      form={form}
      onSubmit={save}
      disabledReason={create.reason}
      firstDay={today}
    />
  );
}

/**
 * Starts from a template that has already been read. After saving it leads to the detail of the
 * class and not to the list, as a new class does.
 */
function EditClass({ template }: { template: ClassTemplate }) {
  const leaveFor = useLeavePage();
  const update = useUpdateClassTemplate();
  const today = useTodayDateString();
  // One object serves both as the start of the form and as what `classChanges` compares with. The
  // memo keeps it the same between renders until the template itself changes.
  const stored = useMemo(() => storedClassValues(template), [template]);
  const form = useStoredForm(classFormSchema, stored);

  const detail = ROUTES.CLASSES.TEMPLATES.DETAIL(template.id);
  const save = (values: ClassFormValues) =>
    saving(async () => {
      // Gets the typed and the stored values, since the typed ones alone don't tell what was
      // changed.
      await update.mutateAsync({ id: template.id, data: classChanges(values, stored) });
      toast.success('Clase actualizada exitosamente');
      leaveFor(detail);
    }, 'Error al actualizar la clase');

  // A class that began last month keeps its own start as the first day, so its date remains
  // selectable; one that begins next month may be moved forward as far as today. The two days are
  // compared as text, which relies on both being written year first with padded parts.
  return (
    <ClassForm
      title="Editar Clase"
      subtitle="Modifica la configuración de la clase grupal"
      backTo={detail}
      saveLabel="Guardar Cambios"
      form={form}
      onSubmit={save}
      disabledReason={update.reason}
      firstDay={stored.startDate < today ? stored.startDate : today}
      instructorName={template.instructor?.fullName}
    />
  );
}

/** Some names differ from the lists elsewhere. */
const CLASS_TYPE_OPTIONS = { ...CLASS_TYPE_LABELS, crossfit: 'Crossfit' };

/** With the value that the class has, even if it isn't offered any more. */
const optionsOf = (labels: Readonly<Record<string, string>>, value: string) =>
  Object.entries(value && !Object.hasOwn(labels, value) ? { ...labels, [value]: value } : labels).map(
    ([code, label]) => (
      <SelectItem key={code} value={code}>
        {label}
      </SelectItem>
    ),
  );

/**
 * Everything else belongs to `FormPage` and is passed on to it; `children` is left out because
 * `ClassForm` fills it with the sections.
 */
interface ClassFormProps extends Omit<FormPageProps<ClassFormValues, ClassFormValues>, 'children'> {
  /** The earliest day on which the class may begin. */
  firstDay: string;
  /** Of an instructor who isn't on offer any more, but still has the class. */
  instructorName?: string | undefined;
}

/**
 * From the `sm` width on, the fields stand in two columns; one that needs the whole row has to ask
 * for it with `col-span-full`.
 */
const Section = ({ title, line, children }: { title: string; line: string; children: ReactNode }) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      <CardDescription>{line}</CardDescription>
    </CardHeader>
    <div className="grid gap-x-4 p-4 pt-3 sm:grid-cols-2">{children}</div>
  </Card>
);

/**
 * Takes out the two props that only its sections know and hands the rest to `FormPage`. `form`
 * goes both ways: the page and all the sections work on the same one, so a field in one section
 * can depend on another's value.
 */
function ClassForm({ firstDay, instructorName, ...page }: ClassFormProps) {
  const { form } = page;
  return (
    <FormPage {...page}>
      <div className="grid items-start gap-3 xl:grid-cols-2">
        <div className="flex flex-col gap-3">
          <BasicSection form={form} instructorName={instructorName} />
          <AdvancedSection form={form} />
        </div>
        <div className="flex flex-col gap-3">
          <ScheduleSection form={form} firstDay={firstDay} />
          <PlaceSection form={form} />
          <PriceSection form={form} />
        </div>
      </div>
    </FormPage>
  );
}

type SectionProps = Pick<ClassFormProps, 'form'>;

function BasicSection({ form: { control }, instructorName }: SectionProps & Pick<ClassFormProps, 'instructorName'>) {
  // Only active instructors are on offer. When the class still has one who isn't, no option
  // matches the stored id, so the name comes in through the placeholder of the field; without it
  // the class would seem to have no instructor. An empty list is told apart from one that hasn't
  // been read: only a length of 0 asks the user to create an instructor, while undefined data
  // gives no such hint.
  const instructors = useInstructors({ status: 'active' });
  return (
    <Section title="Información Básica" line="Detalles generales de la clase">
      <FormField control={control} name="name" label="Nombre de la Clase *" className="col-span-full">
        {(field) => <Input {...field} placeholder="Ej: Yoga Principiantes" />}
      </FormField>
      <FormField control={control} name="type" label="Tipo de Clase *">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar tipo">
            {optionsOf(CLASS_TYPE_OPTIONS, field.value)}
          </SelectField>
        )}
      </FormField>
      <FormField
        control={control}
        name="instructorId"
        label="Instructor *"
        // At once: whoever leaves to create one loses what was typed here.
        hint={instructors.data?.length === 0 && 'Crea antes uno en la pestaña Instructores'}
        error={instructors.error && 'No se pudieron leer los instructores'}
      >
        {(field) => (
          <Combobox
            {...field}
            options={(instructors.data ?? []).map(({ id, fullName }) => ({ value: id, label: fullName }))}
            loading={instructors.isLoading}
            loadingMessage="Cargando instructores…"
            placeholder={(field.value && instructorName) || 'Seleccionar instructor'}
            searchPlaceholder="Buscar instructor…"
            emptyMessage={
              instructors.data?.length === 0
                ? 'Todavía no hay instructores activos. Crea el primero en la pestaña Instructores de Clases y vuelve aquí.'
                : 'Ningún instructor coincide.'
            }
          />
        )}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Describe brevemente la clase..." />}
      </FormField>
    </Section>
  );
}

/**
 * The level goes through `optionsOf`, so a stored one that has no label is still listed, under its
 * own code; an empty value adds no option.
 */
const AdvancedSection = ({ form: { control } }: SectionProps) => (
  <Section title="Configuración Avanzada" line="Opciones adicionales para la clase">
    <FormField control={control} name="difficulty" label="Nivel de Dificultad">
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar nivel">
          {optionsOf(CLASS_DIFFICULTY_LABELS, field.value)}
        </SelectField>
      )}
    </FormField>
    <FormField control={control} name="equipment" label="Equipamiento Necesario" className="col-span-full">
      {(field) => <Textarea {...field} rows={2} placeholder="Lista el equipamiento separado por comas..." />}
    </FormField>
  </Section>
);

/**
 * The order written here is the order of the buttons, from Monday on. Wednesday is X because M
 * already stands for Tuesday. `satisfies` makes a missing or misspelt day a type error;
 * `Object.entries` then widens the keys to plain strings, which is why the cast is needed below.
 */
const WEEK_DAY_OPTIONS = Object.entries({
  monday: 'L',
  tuesday: 'M',
  wednesday: 'X',
  thursday: 'J',
  friday: 'V',
  saturday: 'S',
  sunday: 'D',
} satisfies Record<WeekDay, string>).map(([key, label]) => {
  // One letter says too little to a screen reader or on hover, so the full name goes into both the
  // label and the title.
  const name = WEEKDAY_LABELS[key as WeekDay];
  return { key, label, ariaLabel: name, title: name };
});

function ScheduleSection({ form, firstDay }: SectionProps & Pick<ClassFormProps, 'firstDay'>) {
  const { control, clearErrors, setValue } = form;
  // Watched because other parts of the section depend on them: the earliest end date, the button
  // that removes it, the duration in the hint and whether the days of the week are shown. Reading
  // the values once would leave these behind while the user types.
  const [startDate, endDate, startTime, endTime, frequency] = useWatch({
    control,
    name: ['startDate', 'endDate', 'startTime', 'endTime', 'frequency'],
  });
  // The end must be at least one day after the start: with a start on the 10th, the 11th is the
  // first day that can be picked. No end date is stored as empty text, which the button sets; it
  // validates at once, so an error about the removed date doesn't linger. The picker gets
  // undefined for it, since there is no day to parse.
  return (
    <Section title="Programación" line="Fecha, hora y recurrencia">
      <FormField control={control} name="startDate" label="Fecha de Inicio *">
        {({ value, onChange }) => (
          <DatePicker
            className="h-10 w-full"
            date={parseDay(value)}
            onDateChange={(date) => onChange(toDayString(date))}
            disabled={{ before: parseDay(firstDay) }}
          />
        )}
      </FormField>
      <FormField
        control={control}
        name="endDate"
        label="Fecha de Fin (opcional)"
        hint={
          endDate && (
            <button
              type="button"
              className="rounded-sm text-accent-tone hover:underline"
              onClick={() => setValue('endDate', '', { shouldDirty: true, shouldValidate: true })}
            >
              Quitar fecha de fin (clase indefinida)
            </button>
          )
        }
      >
        {({ value, onChange }) => (
          <DatePicker
            className="h-10 w-full"
            date={value ? parseDay(value) : undefined}
            onDateChange={(date) => onChange(toDayString(date))}
            disabled={{ before: parseDay(addDaysToDay(startDate, 1)) }}
          />
        )}
      </FormField>
      <FormField control={control} name="startTime" label="Hora de Inicio" mark="required">
        {({ onChange, ...field }) => (
          <TimePicker
            {...field}
            quarterHours
            onChange={(time) => {
              // An error at the end time was judged against the former start, so it may no longer
              // hold once the start changes. The message is only taken away here; the new pair of
              // times isn't checked by this call.
              clearErrors('endTime');
              onChange(time);
            }}
          />
        )}
      </FormField>
      <FormField
        control={control}
        name="endTime"
        label="Hora de Fin"
        mark="required"
        hint={`Duración: ${classDuration({ startTime, endTime })} minutos`}
      >
        {(field) => <TimePicker {...field} quarterHours />}
      </FormField>
      <FormField control={control} name="frequency" label="Recurrencia *">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar recurrencia">
            {optionsOf(CLASS_FREQUENCY_LABELS, field.value)}
          </SelectField>
        )}
      </FormField>
      {repeatsOnWeekDays({ frequency }) && (
        <FormField control={control} name="weekDays" label="Días de la Semana *">
          {({ value, onChange }) => (
            <ToggleGroup
              label="Días de la Semana"
              options={WEEK_DAY_OPTIONS}
              isPressed={(day) => value.includes(day)}
              onPress={(day) => onChange(toggleInList(value, day))}
            />
          )}
        </FormField>
      )}
    </Section>
  );
}

/**
 * The capacity is kept whole and at least 1 with each change: 12.7 becomes 12, while an emptied
 * field, 0 and -3 become 1. The upper limit of 100 is only handed to `NumberInput`; this handler
 * doesn't apply it.
 */
const PlaceSection = ({ form: { control } }: SectionProps) => (
  <Section title="Capacidad y Ubicación" line="Detalles de espacio y aforo">
    <FormField control={control} name="maxCapacity" label="Capacidad Máxima *">
      {({ onChange, ...field }) => (
        <NumberInput
          {...field}
          min={1}
          max={100}
          fallback={1}
          onChange={(places) => onChange(Math.max(1, Math.trunc(places ?? 1)))}
          placeholder="Ej: 20"
        />
      )}
    </FormField>
    <FormField control={control} name="location" label="Ubicación">
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar ubicación">
          {optionsOf(CLASS_LOCATION_LABELS, field.value)}
        </SelectField>
      )}
    </FormField>
  </Section>
);

/**
 * The field holds cents, which `TaxBreakdown` turns into pesos: 15000 is a price of $150.00. The
 * breakdown gets `control` and watches the price itself, so the section needn't render again with
 * each keystroke.
 */
const PriceSection = ({ form: { control } }: SectionProps) => (
  <Section title="Precio de la Clase" line="Configura el costo por inscripción a esta clase">
    <FormField
      control={control}
      name="classPrice"
      label="Precio por Inscripción (MXN)"
      hint="Deja en $0 si la clase está incluida en la membresía"
    >
      {(field) => <MoneyInput {...field} signed placeholder="Ej: 150.00" />}
    </FormField>
    <TaxBreakdown control={control} />
  </Section>
);

/**
 * Takes pesos, not cents, and writes two decimals without separators for thousands: 1500 gives
 * $1500.00.
 */
const amountText = (pesos: number) => `$${pesos.toFixed(2)}`;

/** What of the price is tax, for branches that show it. The class keeps no rate of its own. */
function TaxBreakdown({ control }: { control: Control<ClassFormValues, unknown, any> }) {
  // The rate and the choice to show it both follow the branch of the session, not one stored with
  // the class, so the same class may show another breakdown in another branch.
  const { branchId } = useGymContext();
  const branchName = useBranchName();
  const rate = useDefaultTaxRate(branchId);
  const isShown = useDesglosaImpuestos(branchId);
  // An emptied price counts as 0, which hides the breakdown.
  const price = fromCents(useWatch({ control, name: 'classPrice' }) ?? 0);
  // Stands after all the hooks, because React needs the same hooks to run at each render, shown or
  // not.
  if (!isShown || price <= 0) return null;
  // The price already includes the tax. The base is rounded first and the tax is what remains, so
  // the two lines add up to the total: of 100 at a rate of 0.16, the base is 86.21 and the tax
  // 13.79. Rounding each from the rate on its own could leave them a cent apart from the price.
  const base = roundMoney(priceWithoutTax(price, rate));
  // The rate is a fraction. Rounding it at ten thousandths gives a percentage with at most two
  // decimals: 0.16 shows as 16 and 0.0825 as 8.25, without the stray digits of floating point. The
  // branch is named only when its name is known.
  const rows = [
    ['Precio base:', base],
    [`IVA ${Math.round(rate * 10_000) / 100} %${branchName ? ` · el de ${branchName}` : ''}`, roundMoney(price - base)],
    ['Total:', price],
  ] as const;
  return (
    <dl className="self-center text-sm tabular-nums">
      {rows.map(([name, amount]) => (
        <div key={name} className="flex justify-between gap-3 last:font-medium">
          <dt className="text-secondary">{name}</dt>
          <dd>{amountText(amount)}</dd>
        </div>
      ))}
    </dl>
  );
}
