/** Writes tasks into the replica, which uploads them. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRows } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { placeholders } from '@/common/text/sql-lists';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlValue } from '@main/bridge/types/db.types';
import { taskTemplates } from '@main/powersync/tables/reception.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import type { TaskInstance, TaskTemplate } from '../public/task-records';

export interface TaskTemplateInput
  extends
    Pick<TaskTemplate, 'title' | 'assignmentType' | 'startDate'>,
    Partial<
      Pick<
        TaskTemplate,
        | 'description'
        | 'priority'
        | 'color'
        | 'recurrenceType'
        | 'assignedUserId'
        | 'assignedRoleId'
        | 'endDate'
        | 'isActive'
      >
    > {
  /** Weekdays or days of the month, as a list or as its JSON text. */
  recurrenceDays?: readonly number[] | string | null;
}

type Saved = Promise<ResultEnvelope<{ id: string }, null>>;

const TEMPLATE_OPTIONS = writeOptionsOf(taskTemplates);

/** What every pending task of a template follows. */
const COPIED = ['title', 'description', 'priority', 'color'] as const;

/**
 * A daily task may have a thousand that nobody ticked. Each is a request, and whatever is sold meanwhile waits behind
 * them: a lost request repeats its transaction, so that one with all of them might never end.
 */
const TASKS_AT_ONCE = 25;

/** Today's first. Of the others, which are only kept, an old title does no harm if the computer goes off in between. */
async function updatePending(templateId: string, changes: Partial<TaskTemplateInput>): Promise<void> {
  const copied = COPIED.filter((field) => changes[field] !== undefined);
  if (copied.length === 0) return;
  const pending = await readRows<{ id: string }>(
    `SELECT id FROM task_instances WHERE template_id = ? AND +status = 'PENDING' AND +deleted_at IS NULL
     ORDER BY scheduled_date DESC`,
    [templateId],
  );
  const values = [...copied.map((field): SqlValue => changes[field] ?? null), new Date().toISOString()];
  for (let done = 0; done < pending.length; done += TASKS_AT_ONCE) {
    const ids = pending.slice(done, done + TASKS_AT_ONCE).map(({ id }) => id);
    const statement = {
      sql: `UPDATE task_instances SET ${copied.map((field) => `${field} = ?`).join(', ')}, updated_at = ?, is_synced = 0
        WHERE id IN (${placeholders(ids)}) AND +status = 'PENDING' AND +deleted_at IS NULL`,
      params: [...values, ...ids],
    };
    const answer = await writeLocally([statement], null, 'Failed to update pending tasks locally');
    if (!answer.success) throw new Error(answer.error.message);
  }
}

class TasksLocalService {
  createTemplate(input: TaskTemplateInput): Saved {
    const now = new Date().toISOString();
    const id = crypto.randomUUID();
    const row = {
      id,
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      title: input.title,
      description: input.description ?? null,
      priority: input.priority ?? 'MEDIUM',
      color: input.color ?? 'default',
      recurrenceType: input.recurrenceType ?? 'NONE',
      recurrenceDays: input.recurrenceDays ?? null,
      assignmentType: input.assignmentType,
      assignedUserId: input.assignedUserId ?? null,
      assignedRoleId: input.assignedRoleId ?? null,
      startDate: input.startDate,
      endDate: input.endDate ?? null,
      isActive: input.isActive ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    return writeLocally(
      [buildInsert(taskTemplates.name, row, TEMPLATE_OPTIONS)],
      { id },
      'Failed to create task template locally',
    );
  }

  async updateTemplate(templateId: string, changes: Partial<TaskTemplateInput>): Saved {
    if (Object.keys(changes).length === 0) return okResult({ id: templateId });
    const answer = await updateRow(
      taskTemplates,
      templateId,
      { ...changes },
      {
        data: { id: templateId },
        failure: 'Failed to update task template locally',
      },
    );
    if (answer.success)
      await updatePending(templateId, changes).catch((error: unknown) =>
        console.error(`[Tasks] Template ${templateId} changed, but not all its pending tasks:`, error),
      );
    return answer;
  }

  /** The tasks already made from it stay. */
  deleteTemplate(templateId: string): Saved {
    return writeLocally(
      [buildDelete(taskTemplates.name, templateId)],
      { id: templateId },
      'Failed to delete task template locally',
    );
  }

  updateInstanceStatus(
    instanceId: string,
    status: TaskInstance['status'],
    completedByUserId?: string,
    completionNotes?: string,
  ): Saved {
    const now = new Date().toISOString();
    const statement =
      status === 'COMPLETED'
        ? {
            sql: `UPDATE task_instances SET status = ?, completed_at = ?, completed_by_user_id = ?, completion_notes = ?,
                updated_at = ?, is_synced = 0 WHERE id = ? AND deleted_at IS NULL`,
            params: [status, now, completedByUserId ?? null, completionNotes ?? null, now, instanceId],
          }
        : {
            // Two computers may both have made the task: what looks like one must not stay done in the other.
            sql: `UPDATE task_instances SET status = ?, completed_at = NULL, completed_by_user_id = NULL,
                completion_notes = NULL, updated_at = ?, is_synced = 0
              WHERE +deleted_at IS NULL AND id IN (SELECT ? UNION ALL
                SELECT twin.id FROM task_instances own JOIN task_instances twin ON twin.template_id = own.template_id
                  AND twin.scheduled_date = own.scheduled_date AND twin.assigned_user_id = own.assigned_user_id
                WHERE own.id = ?)`,
            params: [status, now, instanceId, instanceId],
          };
    return writeLocally([statement], { id: instanceId }, 'Failed to update task status locally');
  }
}

export const tasksWritesLocal = new TasksLocalService();
