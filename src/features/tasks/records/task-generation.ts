/** Makes the signed-in user's tasks of the day from the templates. */
import { oneAtATime } from '@/common/async/one-at-a-time';
import { readTodayForGym } from '@/common/clock/read-gym-days';
import type { DayString } from '@/common/days/calendar-days';
import { buildInsert } from '@/common/powersync/write-builders';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { readRows } from '@/common/replica/read-rows';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { taskInstances } from '@main/powersync/tables/reception.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import type { TaskTemplate } from '../public/task-records';
import { isTaskDueOn } from './recurrence';

/** The user's templates that may apply on the day and have no task for it yet, done or not. */
const missingTasksQuery = ({ userId, gymId, date }: TasksOfDay): SqlStatement => ({
  sql: `SELECT t.id, t.title, t.description, t.priority, t.color, t.recurrence_type, t.recurrence_days, t.start_date
    FROM task_templates t
    WHERE t.gym_id = ? AND +t.deleted_at IS NULL AND t.is_active = 1
      AND t.start_date <= ? AND (t.end_date IS NULL OR t.end_date >= ?)
      AND ((t.assignment_type = 'USER' AND t.assigned_user_id = ?)
        OR (t.assignment_type = 'ROLE' AND t.assigned_role_id IN (
          SELECT ur.role_id FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
          WHERE ur.user_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL AND r.is_active = 1)))
      AND NOT EXISTS (SELECT 1 FROM task_instances i
        WHERE i.template_id = t.id AND i.scheduled_date = ? AND i.assigned_user_id = ? AND i.deleted_at IS NULL)`,
  params: [gymId, date, date, userId, userId, date, userId],
});

interface MissingTask {
  id: string;
  title: string;
  description: string | null;
  priority: TaskTemplate['priority'];
  color: TaskTemplate['color'] | null;
  recurrence_type: TaskTemplate['recurrenceType'];
  recurrence_days: string | null;
  start_date: DayString;
}

interface TasksOfDay {
  userId: string;
  gymId: string;
  date: DayString;
}

const WRITE_OPTIONS = writeOptionsOf(taskInstances);

async function createMissing(tasks: TasksOfDay): Promise<number> {
  const { userId, gymId, date } = tasks;
  const { sql, params } = missingTasksQuery(tasks);
  let created = 0;
  for (const task of await readRows<MissingTask>(sql, params)) {
    if (!isTaskDueOn(task.recurrence_type, task.recurrence_days, task.start_date, date)) continue;
    const now = new Date().toISOString();
    const row = {
      id: crypto.randomUUID(),
      gymId,
      templateId: task.id,
      title: task.title,
      description: task.description,
      priority: task.priority,
      color: task.color ?? 'default',
      scheduledDate: date,
      assignedUserId: userId,
      status: 'PENDING',
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // One transaction for each, so that a task that the server refuses takes no other with it.
    const insert = buildInsert(taskInstances.name, row, WRITE_OPTIONS);
    const answer = await writeLocally([insert], null, 'Failed to create task');
    if (answer.success) created++;
    else console.error(`[TaskGen] Failed to create occurrence for template ${task.id}:`, answer.error.message);
  }
  if (created > 0) console.log(`[TaskGen] Created ${created} occurrence(s) for ${date}`);
  return created;
}

/** The sign-in and the task list ask at nearly the same moment: the second must find what the first has made. */
const inTurn = oneAtATime();

/** Resolves to how many were made. In "Ver como" none is. */
export const generateDailyTaskInstances = (tasks: TasksOfDay): Promise<number> =>
  inTurn(async () => (isPreviewActive() ? 0 : createMissing(tasks)));

/** Never fails: whoever signs in must not wait for it, nor be kept out by it. */
export async function generateTasksOnLogin(userId: string): Promise<void> {
  try {
    const gymId = useAuthStore.getState().currentGymContext?.gymId;
    if (!gymId) return console.log('[Tasks] No gym context yet — skipping task generation');
    const date = await readTodayForGym(gymId);
    if (!date) return console.log('[Tasks] La réplica aún no trae el gimnasio — las tareas se generan al llegar');
    await generateDailyTaskInstances({ userId, gymId, date });
  } catch (error) {
    console.error('[Tasks] Error generating tasks on login:', error);
  }
}
