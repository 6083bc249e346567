/** Recurring tasks of the staff (templates), and what each employee has to do on a day (instances). */
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf, UnknownCode } from '@main/powersync/tables/define-table';
import type { TaskColor } from '@main/powersync/tables/enums';
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { recordOf } from '@main/powersync/tables/rows';

/** Both are the beginning of a key: the reads add what they depend on. */
export const TASK_TEMPLATES_KEY = ['task-templates'] as const;
/**
 * The list in use-tasks.ts appends 'user', the gym, the user and the date, so that another day or
 * another user is another key.
 */
export const TASK_INSTANCES_KEY = ['task-instances'] as const;

interface Person {
  id: string;
  name: string;
  lastName: string | null;
}

/**
 * The instance select reads no email for the completer, so the address belongs to the assignee and
 * not to `Person`.
 */
interface Assignee extends Person {
  email: string | null;
}

export interface TaskTemplate extends Omit<RecordOf<typeof taskTemplates>, 'color'> {
  /**
   * The stored color may be null. Both mappers put 'default' in its place, which is why the field
   * is omitted above and declared anew.
   */
  color: TaskColor | UnknownCode;
  assignedUser: Assignee | null;
  /**
   * Depends on the role id alone: when the join finds no role for it, the object is still there,
   * with an empty key and name.
   */
  assignedRole: { id: string; key: string; name: string } | null;
}

export interface TaskInstance extends Omit<RecordOf<typeof taskInstances>, 'color'> {
  color: TaskColor | UnknownCode;
  /** Null for a task of its own, and once the template is deleted. */
  template: { id: string; title: string; recurrenceType: TaskTemplate['recurrenceType'] } | null;
  assignedUser: Assignee | null;
  completedByUser: Person | null;
}

/** What `mapTaskInstanceRow` needs; the alias `i` is the instance. */
export const TASK_INSTANCE_SELECT = `SELECT i.*, a.name AS assignee_name, a.last_name AS assignee_last_name,
    a.email AS assignee_email, c.name AS completer_name, c.last_name AS completer_last_name,
    t.title AS template_title, t.recurrence_type AS template_recurrence_type
  FROM task_instances i
  LEFT JOIN "USERS" a ON a.id = i.assigned_user_id
  LEFT JOIN "USERS" c ON c.id = i.completed_by_user_id
  LEFT JOIN task_templates t ON t.id = i.template_id`;

/** What `mapTaskTemplateRow` needs; the alias `t` is the template. */
export const TASK_TEMPLATE_SELECT = `SELECT t.*, a.name AS assignee_name, a.last_name AS assignee_last_name,
    a.email AS assignee_email, r.key AS role_key, r.name AS role_name
  FROM task_templates t
  LEFT JOIN "USERS" a ON a.id = t.assigned_user_id
  LEFT JOIN "ROLES" r ON r.id = t.assigned_role_id`;

/**
 * A LEFT JOIN without a match leaves null in its columns; a required name becomes the empty text
 * instead.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

/**
 * Both selects give the assignee's columns the same aliases, so that templates and instances can
 * share this. The id decides, not the join: 'u1' without a row in "USERS" gives { id: 'u1', name:
 * '', lastName: null, email: null }, and the task doesn't pass for unassigned.
 */
const assigneeOf = (id: string | null, row: SqlRow): Assignee | null =>
  id === null
    ? null
    : {
        id,
        name: textOf(row.assignee_name),
        lastName: textOrNull(row.assignee_last_name),
        email: textOrNull(row.assignee_email),
      };

export function mapTaskTemplateRow(row: SqlRow): TaskTemplate {
  const template = recordOf(taskTemplates, row);
  const { assignedRoleId } = template;
  return {
    ...template,
    color: template.color ?? 'default',
    assignedUser: assigneeOf(template.assignedUserId, row),
    assignedRole: assignedRoleId
      ? { id: assignedRoleId, key: textOf(row.role_key), name: textOf(row.role_name) }
      : null,
  };
}

/**
 * Missing rows are treated in two ways. A template id whose joined title is null gives `template:
 * null`, though `templateId` stays in the record. A completer without a user row is still
 * returned, with an empty name, so that the task keeps who did it. An empty title isn't null and
 * keeps its template.
 */
export function mapTaskInstanceRow(row: SqlRow): TaskInstance {
  const instance = recordOf(taskInstances, row);
  const { templateId, completedByUserId } = instance;
  const templateTitle = textOrNull(row.template_title);
  return {
    ...instance,
    color: instance.color ?? 'default',
    template:
      templateId && templateTitle !== null
        ? {
            id: templateId,
            title: templateTitle,
            recurrenceType: row.template_recurrence_type as TaskTemplate['recurrenceType'],
          }
        : null,
    assignedUser: assigneeOf(instance.assignedUserId, row),
    completedByUser: completedByUserId
      ? {
          id: completedByUserId,
          name: textOf(row.completer_name),
          lastName: textOrNull(row.completer_last_name),
        }
      : null,
  };
}
