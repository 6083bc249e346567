/** Creates or edits a template of tasks. */
import { useState } from 'react';
import { type Control, useController, useWatch } from 'react-hook-form';
import { useTodayDateString } from '@/common/clock/use-today';
import { personFullName } from '@/common/people/person-name';
import { choicesWith } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Combobox } from '@/common/ui/fields/combobox';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Input } from '@/common/ui/fields/input';
import { withRequiredMark } from '@/common/ui/fields/label';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { useAssignableRoles } from '@/features/people/users/public/user-roles';
import { taskTemplates } from '@main/powersync/tables/reception.tables';
import { TASK_PRIORITY_LABELS } from '../public/task-labels';
import type { TaskTemplate } from '../public/task-records';
import { useCreateTaskTemplate, useUpdateTaskTemplate } from '../public/use-tasks';
import { shadeOf, TASK_COLOR_LABELS, WEEKDAY_LABELS } from './task-look';
import { useTaskPeople } from './task-people';
import {
  changesOfTemplate,
  formOfTemplate,
  newTemplate,
  type TaskTemplateForm,
  taskTemplateSchema,
} from './task-template-form';

/**
 * Keyed by the stored codes. The dialog tests WEEKLY and MONTHLY below to decide which day buttons
 * to show.
 */
const RECURRENCES = { NONE: 'Una sola vez', DAILY: 'Diaria', WEEKLY: 'Semanal', MONTHLY: 'Mensual' };
const ASSIGNMENTS = { USER: 'Usuario específico', ROLE: 'Todos los usuarios con un rol' };

/**
 * What is passed as stored is the code saved in the template, not the one now chosen in the form,
 * so it doesn't move while somebody edits. It is undefined for a new template.
 */
const itemsOf = (labels: Readonly<Record<string, string>>, stored: string | undefined) =>
  choicesWith(labels, stored).map(([value, label]) => (
    <SelectItem key={value} value={value}>
      {label}
    </SelectItem>
  ));

/**
 * The template given decides between creating and editing, while current follows the record as the
 * dialog stands open. Null and undefined differ in current: null blocks saving, undefined doesn't.
 */
interface TaskTemplateDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** As it was when the dialog opened; null for a new one. */
  template: TaskTemplate | null;
  /** As it is now: null once it was deleted, undefined while that can't be read. */
  current: TaskTemplate | null | undefined;
}

/** Mount it anew for each opening. */
export function TaskTemplateDialog({ open, onOpenChange, template: opened, current }: TaskTemplateDialogProps) {
  const today = useTodayDateString();
  // Starts from the prop and then goes its own way: later changes to the template prop are not
  // taken up, which is why each opening needs a new mount.
  const [template, setTemplate] = useState(opened);
  // Takes over a newer record while the dialog is open, during the render, so that the old one is
  // never painted. Null and undefined are passed over: after a deletion the last known template
  // stays, the title still speaks of editing, and only the disabled reason changes. Objects are
  // compared by identity, so a new object counts as a newer record.
  if (current && current !== template) setTemplate(current);
  // The values are made from the adopted template, so a change that arrives from elsewhere gets to
  // useStoredForm as well. The current day only matters for a new template.
  const form = useStoredForm(taskTemplateSchema, template ? formOfTemplate(template) : newTemplate(today));
  const { control, setValue } = form;
  const creating = useCreateTaskTemplate();
  const updating = useUpdateTaskTemplate();
  // These four steer the dialog itself as somebody edits: the priority goes into the shade of the
  // colour samples, the recurrence picks the weekday or month buttons, the assignment picks the
  // user or role field, and isActive feeds the checkbox, which is tied to the form by hand through
  // setValue.
  const [priority, recurrence, assignment, isActive] = useWatch({
    control,
    name: ['priority', 'recurrenceType', 'assignmentType', 'isActive'],
  });

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={template ? 'Editar Plantilla' : 'Nueva Plantilla de Tarea'}
      description={
        template
          ? 'Modifica los detalles de la plantilla de tarea'
          : 'Define una tarea que se asignará automáticamente según la configuración'
      }
      submitLabel={template ? 'Guardar cambios' : 'Crear plantilla'}
      disabledReason={template && current === null && 'Esta plantilla ya no existe'}
      onSubmit={async (data) => {
        // Only the write stands inside the try. If it throws, the message is shown and false is
        // returned, so the success toast below can't follow a failed save.
        try {
          // An edit sends what changesOfTemplate makes of the form and the template as last
          // adopted; a new template sends the form's data whole.
          if (template)
            await updating.mutateAsync({ templateId: template.id, data: changesOfTemplate(data, template) });
          else await creating.mutateAsync(data);
        } catch (error) {
          toast.error('Error', { description: (error as Error).message });
          return false;
        }
        // Reached only once the write has finished, and the true at the end tells FormDialog so.
        if (template)
          toast.success('Plantilla actualizada', { description: 'Los cambios se han guardado correctamente' });
        else toast.success('Plantilla creada', { description: 'La nueva plantilla de tarea ha sido creada' });
        return true;
      }}
    >
      <FormField control={control} name="title" label="Título *" className="col-span-full">
        {(field) => (
          <Input
            {...field}
            maxLength={taskTemplates.columns.title.maxLength}
            placeholder="Ej: Realizar pre-corte de caja"
          />
        )}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-full">
        {(field) => <Textarea {...field} rows={2} placeholder="Descripción detallada de la tarea..." />}
      </FormField>
      <FormField control={control} name="priority" label="Prioridad">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar prioridad">
            {itemsOf(TASK_PRIORITY_LABELS, template?.priority)}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="color" label="Color">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar color">
            {choicesWith(TASK_COLOR_LABELS, template?.color).map(([value, label]) => (
              <SelectItem key={value} value={value}>
                <span
                  aria-hidden
                  style={{ backgroundColor: shadeOf({ priority, color: value as TaskTemplate['color'] }) }}
                  className="mr-2 inline-block size-2.5 shrink-0 rounded-full"
                />
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="recurrenceType" label="Recurrencia">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar frecuencia">
            {itemsOf(RECURRENCES, template?.recurrenceType)}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="assignmentType" label="Tipo de asignación">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar tipo">
            {itemsOf(ASSIGNMENTS, template?.assignmentType)}
          </SelectField>
        )}
      </FormField>
      {recurrence === 'WEEKLY' && (
        <DayButtons control={control} name="daysOfWeek" label="Días de la semana *" days={WEEKDAYS} />
      )}
      {recurrence === 'MONTHLY' && (
        <DayButtons control={control} name="daysOfMonth" label="Días del mes *" days={MONTH_DAYS} />
      )}
      {assignment === 'USER' ? (
        <UserField control={control} current={template?.assignedUser ?? null} />
      ) : (
        <RoleField control={control} current={template?.assignedRole ?? null} />
      )}
      <FormField control={control} name="startDate" label="Fecha inicio *">
        {(field) => <Input {...field} type="date" />}
      </FormField>
      <FormField control={control} name="endDate" label="Fecha fin (opcional)">
        {(field) => <Input {...field} type="date" />}
      </FormField>
      <LabeledCheckbox
        className="col-span-full"
        label="Plantilla activa"
        checked={isActive}
        onCheckedChange={(checked) => setValue('isActive', checked)}
      />
    </FormDialog>
  );
}

/**
 * The last type argument of Control is the shape of the data after the schema has processed it.
 * The fields here don't depend on it, so any lets them take the control whatever that shape is.
 */
interface FieldOfTemplate {
  control: Control<TaskTemplateForm, unknown, any>;
}

/**
 * The position in the list is the stored number of the day, from 0 for Dom to 6 for Sáb.
 * Reordering the labels would change the meaning of saved templates.
 */
const WEEKDAYS = WEEKDAY_LABELS.map((label, day) => ({ day, label }));
/**
 * Counted from 1, unlike the weekdays: position 0 becomes day 1 and position 30 becomes day 31.
 */
const MONTH_DAYS = Array.from({ length: 31 }, (_, at) => ({ day: at + 1, label: String(at + 1) }));

/**
 * The name is limited to the two form fields that hold lists of day numbers, so one component
 * serves both.
 */
interface DayButtonsProps extends FieldOfTemplate {
  name: 'daysOfWeek' | 'daysOfMonth';
  label: string;
  days: readonly { day: number; label: string }[];
}

/**
 * A group of toggle buttons acting as one form field. It keeps no state of its own: the chosen
 * days and the error come from useController, and each click hands a whole new list to
 * field.onChange. The ref sits on the first button because the form needs one element to focus
 * when this field fails validation.
 */
function DayButtons({ control, name, label, days }: DayButtonsProps) {
  const { field, fieldState } = useController({ control, name });
  const chosen = field.value;
  return (
    <fieldset aria-label={label} disabled={field.disabled} className="col-span-full mb-1">
      <legend className={`mb-1 text-sm font-medium ${fieldState.error ? 'text-danger' : ''}`}>
        {withRequiredMark(label)}
      </legend>
      <div className="flex flex-wrap gap-1">
        {days.map((option) => {
          // The comparison is strict, so the form has to hold numbers. With [1, 3] as weekdays,
          // Lun and Mié appear pressed; the text '1' would press nothing.
          const isChosen = chosen.includes(option.day);
          return (
            <Button
              key={option.day}
              // Takes the focus when none is chosen.
              ref={option === days[0] ? field.ref : undefined}
              size="small"
              variant={isChosen ? 'primary' : 'neutral'}
              aria-pressed={isChosen}
              className="min-w-9 px-2"
              onClick={() => field.onChange(toggleInList(chosen, option.day))}
            >
              {option.label}
            </Button>
          );
        })}
      </div>
      <div className="mt-1 min-h-4">
        <ErrorLine>{fieldState.error?.message}</ErrorLine>
      </div>
    </fieldset>
  );
}

/** Whoever has the task now stays offered, also when the list isn't there. */
function UserField({ control, current }: FieldOfTemplate & { current: TaskTemplate['assignedUser'] }) {
  // An empty list can mean that nobody has arrived yet or that the read failed; emptyMessage is
  // set only for the failure.
  const { people, emptyMessage } = useTaskPeople();
  // The current person is put first only if the list lacks them, so nobody is offered twice. When
  // the list can't be read, they are the single option and the field can still show a name for the
  // saved id.
  const offered =
    current && !people.some(({ id }) => id === current.id)
      ? [{ id: current.id, name: personFullName(current), email: current.email ?? '' }, ...people]
      : people;
  return (
    <FormField control={control} name="assignedUserId" label="Usuario *" className="col-span-full">
      {(field) => (
        <Combobox
          {...field}
          placeholder="Seleccionar usuario"
          emptyMessage={emptyMessage}
          options={offered.map(({ id, name, email }) => ({ value: id, label: name, hint: email || 'sin correo' }))}
        />
      )}
    </FormField>
  );
}

/**
 * Works like the user field, with the role the template already has. A role that is no longer
 * among the assignable ones stays selectable, so opening an old template doesn't leave the field
 * without its name.
 */
function RoleField({ control, current }: FieldOfTemplate & { current: TaskTemplate['assignedRole'] }) {
  const { data } = useAssignableRoles();
  // No roles while they load and none when the read fails; in both cases the current role is all
  // that the next line offers.
  const roles = data?.success ? data.data : [];
  const offered = current && !roles.some(({ id }) => id === current.id) ? [current, ...roles] : roles;
  return (
    <FormField control={control} name="assignedRoleId" label="Rol *" className="col-span-full">
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder="Seleccionar rol">
          {offered.map(({ id, name }) => (
            <SelectItem key={id} value={id}>
              {name}
            </SelectItem>
          ))}
        </SelectField>
      )}
    </FormField>
  );
}
