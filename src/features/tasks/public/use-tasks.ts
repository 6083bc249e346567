/** The tasks of the signed-in user for screens, and the changes to tasks and their templates. */
import { useEffect, useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZoneState } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRows } from '@/common/replica/use-rows';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { compareSpanish } from '@/common/text/collation';
import { generateDailyTaskInstances } from '../records/task-generation';
import { type TaskTemplateInput, tasksWritesLocal } from '../records/tasks-local-service';
import { mapTaskInstanceRow, TASK_INSTANCE_SELECT, TASK_INSTANCES_KEY, type TaskInstance } from './task-records';

export type { TaskTemplateInput } from '../records/tasks-local-service';

const TASK_PRIORITY_RANK: Record<string, number> = { HIGH: 0, MEDIUM: 1, LOW: 2 };

const rankOf = ({ priority }: TaskInstance) => TASK_PRIORITY_RANK[priority] ?? 1;

const inOrder = (one: TaskInstance, other: TaskInstance) =>
  rankOf(one) - rankOf(other) || compareSpanish(one.title, other.title);

/** Two computers may each have made the same task: it shows once, done if either is. */
function mergeTwins(tasks: readonly TaskInstance[]): TaskInstance[] {
  const shown = new Map<string, TaskInstance>();
  for (const task of tasks) {
    const key = task.templateId ?? task.id;
    const twin = shown.get(key);
    if (!twin || (twin.status !== 'COMPLETED' && task.status === 'COMPLETED')) shown.set(key, task);
  }
  return [...shown.values()];
}

const TODAY_SQL = `${TASK_INSTANCE_SELECT}
  WHERE i.scheduled_date = ? AND i.assigned_user_id = ? AND +i.gym_id = ? AND +i.deleted_at IS NULL
  ORDER BY i.title, i.id`;

/** Done and pending. Makes those that are missing, also when the list stays open over midnight. */
export function useMyTasksToday(userId: string): Read<TaskInstance[]> {
  const { gymId } = useGymContext();
  const { lista: isZoneKnown } = useGymTimeZoneState();
  const today = useTodayDateString();
  // A day reckoned in the wrong zone would get tasks that nobody should do.
  const date = isZoneKnown ? today : '';
  const isReady = Boolean(userId && gymId && date);
  const isPreview = useAuthStore(({ preview }) => preview !== null);

  const rows = useRows([...TASK_INSTANCES_KEY, 'user', gymId, userId, date], TODAY_SQL, [date, userId, gymId], {
    transform: mapTaskInstanceRow,
    enabled: isReady,
  });

  // While the list can't be read, neither can what is missing; once it can, an empty one would look like a day off.
  const isUnreadable = rows.error !== null;
  useEffect(() => {
    if (!userId || !gymId || !date || isPreview || isUnreadable) return;
    generateDailyTaskInstances({ userId, gymId, date }).catch((error: unknown) =>
      console.error('[Tasks] Lazy generation failed:', error),
    );
  }, [userId, gymId, date, isPreview, isUnreadable]);

  return useMemo(
    () => ({
      ...mapRead(rows, (tasks) => mergeTwins(tasks).toSorted(inOrder)),
      isLoading: rows.isLoading || (gymId !== null && !isZoneKnown),
    }),
    [rows, gymId, isZoneKnown],
  );
}

interface StatusChange {
  instanceId: string;
  status: TaskInstance['status'];
  completedByUserId?: string;
  completionNotes?: string;
}

export const useUpdateTaskStatus = ({ onError }: { onError?: (error: Error) => void } = {}) =>
  useLocalWrite({
    onError,
    write: ({ instanceId, status, completedByUserId, completionNotes }: StatusChange) =>
      tasksWritesLocal.updateInstanceStatus(instanceId, status, completedByUserId, completionNotes),
    targetOf: ({ instanceId }) => instanceId,
  });

export const useCreateTaskTemplate = () =>
  useLocalWrite({
    write: (input: TaskTemplateInput) => tasksWritesLocal.createTemplate(input),
    failure: 'No se pudo crear la plantilla',
  });

export const useUpdateTaskTemplate = () =>
  useLocalWrite({
    write: ({ templateId, data }: { templateId: string; data: Partial<TaskTemplateInput> }) =>
      tasksWritesLocal.updateTemplate(templateId, data),
    failure: 'No se pudo actualizar la plantilla',
  });

export const useDeleteTaskTemplate = () =>
  useLocalWrite({
    write: (templateId: string) => tasksWritesLocal.deleteTemplate(templateId),
    failure: 'No se pudo eliminar la plantilla',
  });
