/** The form of a new event, which can't be saved yet. */
import { addDays } from 'date-fns';
import { z } from 'zod';
import { useTodayDate } from '@/common/clock/use-today';
import { DatePicker } from '@/common/ui/dates/date-picker';
import { HOUR_OPTIONS } from '@/common/ui/dates/hour-options';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { FIRST_CATEGORIES, NOT_STORED } from './gym-events';

/**
 * The trim runs before the length check, so a title of spaces is refused like an empty one. The
 * other texts accept '', the value they start with, and so never hold back the form.
 */
const schema = z.object({
  title: z.string().trim().min(1, 'Escribe el título del evento'),
  date: z.date().optional(),
  hour: z.string(),
  allDay: z.boolean(),
  endDate: z.date().optional(),
  category: z.string(),
  description: z.string(),
});

/**
 * The texts start as '' rather than undefined, which keeps their inputs controlled from the first
 * render. The two dates are left out: undefined is what the schema and the pickers take for no day
 * chosen.
 */
const EMPTY = { title: '', hour: '', allDay: false, category: '', description: '' };

interface AddCalendarEventDialogProps {
  /**
   * Held by the page, whose button opens the dialog; the dialog reports its closing through
   * onOpenChange.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * What is typed here reaches no list of events: onSubmit does nothing but return false, and
 * NOT_STORED goes to the dialog as the reason why saving is disabled. The selects hand over the
 * chosen value instead of a DOM event, so their fields take onChange out and pass it on as
 * onValueChange. A category is held by its key, not by the name on the screen.
 */
export function AddCalendarEventDialog(props: AddCalendarEventDialogProps) {
  const form = useZodForm(schema, EMPTY);
  // Links each FormField to this form; the name given beside it must be a key of the schema.
  const { control } = form;
  // watch makes the component render again when the value changes, and that is what removes the
  // hour field for an event of the whole day. The switch is not inside a FormField, so it needs
  // both halves: this value to show and setValue to change it.
  const allDay = form.watch('allDay');
  // The first day that can be chosen as the end. The picker disables what lies before it, so on 2
  // July the choice starts at 3 July and today is closed. addDays also carries over the end of a
  // month or year: 31 December gives 1 January.
  const tomorrow = addDays(useTodayDate(), 1);
  return (
    <FormDialog
      {...props}
      form={form}
      title="Añadir Nuevo Evento"
      description="Crea un nuevo evento en el calendario del gimnasio"
      submitLabel="Guardar Evento"
      disabledReason={NOT_STORED}
      onSubmit={() => false}
    >
      <FormField control={control} name="title" label="Título del Evento" className="col-span-full">
        {(field) => <Input {...field} autoFocus autoComplete="off" placeholder="Ej: Día festivo - Cerrado" />}
      </FormField>
      <FormField control={control} name="date" label="Fecha de Inicio">
        {({ value, onChange }) => <DatePicker date={value} onDateChange={onChange} className="h-10 w-full" />}
      </FormField>
      {!allDay && (
        <FormField control={control} name="hour" label="Hora">
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar hora">
              {HOUR_OPTIONS.map(({ value, label }) => (
                <SelectItem key={value} value={value}>
                  {label}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
      )}
      <LabeledSwitch
        label="Todo el día"
        checked={allDay}
        onCheckedChange={(checked) => form.setValue('allDay', checked)}
        className="col-span-full"
      />
      <FormField control={control} name="endDate" label="Fecha de Fin (opcional)">
        {({ value, onChange }) => (
          <DatePicker
            date={value}
            onDateChange={onChange}
            disabled={{ before: tomorrow }}
            placeholder="Seleccionar fecha de fin"
            className="h-10 w-full"
          />
        )}
      </FormField>
      <FormField control={control} name="category" label="Categoría">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar categoría">
            {FIRST_CATEGORIES.map(({ key, name }) => (
              <SelectItem key={key} value={key}>
                {name}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-full">
        {(field) => <Textarea {...field} rows={3} placeholder="Detalles adicionales sobre el evento" />}
      </FormField>
    </FormDialog>
  );
}
