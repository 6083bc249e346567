/** The values of the template dialog, and the template that they make. */
import { z } from 'zod';
import type { DayString } from '@/common/days/calendar-days';
import { changedValues } from '@/common/ui/forms/changed-values';
import type { TaskTemplate } from '../public/task-records';
import type { TaskTemplateInput } from '../public/use-tasks';
import { storedDays } from '../records/recurrence';

/**
 * The values as the dialog's inputs hold them. Where the stored template has null for a
 * description, user, role or end date, the form has '' instead; formOfTemplate and templateOf
 * translate in the two directions.
 */
export interface TaskTemplateForm extends Pick<
  TaskTemplate,
  'title' | 'priority' | 'color' | 'recurrenceType' | 'assignmentType' | 'isActive'
> {
  description: string;
  /** From 0, a Sunday. */
  daysOfWeek: number[];
  daysOfMonth: number[];
  assignedUserId: string;
  assignedRoleId: string;
  startDate: DayString;
  endDate: DayString;
}

/**
 * Starts with assignment to a user but with no user and no title, so taskTemplateSchema refuses it
 * until both are filled in.
 */
export const newTemplate = (today: DayString): TaskTemplateForm => ({
  title: '',
  description: '',
  priority: 'MEDIUM',
  color: 'default',
  recurrenceType: 'NONE',
  daysOfWeek: [],
  daysOfMonth: [],
  assignmentType: 'USER',
  assignedUserId: '',
  assignedRoleId: '',
  isActive: true,
  startDate: today,
  endDate: '',
});

export function formOfTemplate(template: TaskTemplate): TaskTemplateForm {
  // Without a list from storedDays the form opens with no day chosen, and a weekly or monthly
  // template then needs one before the schema lets it through.
  const days = storedDays(template.recurrenceDays) ?? [];
  return {
    title: template.title,
    description: template.description ?? '',
    priority: template.priority,
    color: template.color,
    recurrenceType: template.recurrenceType,
    daysOfWeek: template.recurrenceType === 'WEEKLY' ? days : [],
    daysOfMonth: template.recurrenceType === 'MONTHLY' ? days : [],
    assignmentType: template.assignmentType,
    assignedUserId: template.assignedUserId ?? '',
    assignedRoleId: template.assignedRoleId ?? '',
    isActive: template.isActive,
    startDate: template.startDate,
    endDate: template.endDate ?? '',
  };
}

/** The days of the chosen recurrence: those chosen for another one stay in the form, but not in the template. */
function daysOf({ recurrenceType, daysOfWeek, daysOfMonth }: TaskTemplateForm): number[] | null {
  if (recurrenceType === 'WEEKLY') return daysOfWeek;
  return recurrenceType === 'MONTHLY' ? daysOfMonth : null;
}

/**
 * Used both for the values being saved and for the stored template in changesOfTemplate. Both
 * sides of that comparison are thus trimmed, sorted and emptied to null in the same way.
 */
function templateOf(form: TaskTemplateForm): TaskTemplateInput {
  // The days become JSON in numeric order, so 20 chosen before 3 still gives '[3,20]', and the
  // order of the clicks does not count as a change. toSorted copies, which leaves the form's own
  // array as it was.
  const days = daysOf(form);
  return {
    title: form.title.trim(),
    description: form.description.trim() || null,
    priority: form.priority,
    color: form.color,
    recurrenceType: form.recurrenceType,
    recurrenceDays: days && JSON.stringify(days.toSorted((a, b) => a - b)),
    assignmentType: form.assignmentType,
    assignedUserId: form.assignmentType === 'USER' ? form.assignedUserId : null,
    assignedRoleId: form.assignmentType === 'ROLE' ? form.assignedRoleId : null,
    isActive: form.isActive,
    startDate: form.startDate,
    endDate: form.endDate || null,
  };
}

/** Fields that make sense only together: half of them beside another desk's half would be a template that nobody made. */
const TOGETHER = [
  ['recurrenceType', 'recurrenceDays'],
  ['assignmentType', 'assignedUserId', 'assignedRoleId'],
] as const;

/** `before` is the template as it is stored now, which the form follows. */
export function changesOfTemplate(edited: TaskTemplateInput, before: TaskTemplate): Partial<TaskTemplateInput> {
  const changes = changedValues(edited, templateOf(formOfTemplate(before)), 'title', 'startDate');
  // One changed field brings in its whole group: going from weekly to monthly with the same day
  // numbers changes recurrenceType alone, yet recurrenceDays is sent too. A changed title brings
  // in neither group.
  const belonging = TOGETHER.filter((fields) => fields.some((field) => field in changes)).flat();
  return { ...changes, ...Object.fromEntries(belonging.map((field) => [field, edited[field]])) };
}

/**
 * z.custom without a check accepts any value, so the rules are those of superRefine. The transform
 * runs after they pass, and the output is a TaskTemplateInput, no longer a form.
 */
export const taskTemplateSchema = z
  .custom<TaskTemplateForm>()
  .superRefine((form, context) => {
    // Adds an issue and carries on, so an empty title and a missing user are reported together,
    // each at its own field.
    const require = (isMissing: boolean, field: keyof TaskTemplateForm, message: string) => {
      if (isMissing) context.addIssue({ code: 'custom', path: [field], message });
    };
    const { recurrenceType, assignmentType } = form;
    require(form.title.trim() === '', 'title', 'El título es requerido');
    require(form.startDate === '', 'startDate', 'La fecha de inicio es requerida');
    // Looks at the list of the chosen recurrence: days of the month left over from an earlier
    // choice do not satisfy a weekly template.
    require(recurrenceType === 'WEEKLY' &&
      form.daysOfWeek.length === 0, 'daysOfWeek', 'Selecciona al menos un día de la semana');
    require(recurrenceType === 'MONTHLY' &&
      form.daysOfMonth.length === 0, 'daysOfMonth', 'Selecciona al menos un día del mes');
    require(assignmentType === 'USER' && form.assignedUserId === '', 'assignedUserId', 'Selecciona un usuario');
    require(assignmentType === 'ROLE' && form.assignedRoleId === '', 'assignedRoleId', 'Selecciona un rol');
  })
  .transform(templateOf);
