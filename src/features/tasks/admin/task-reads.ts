/** What the administration of tasks reads: all templates, and what was done in a period. */
import { mapRead, type Read } from '@/common/async/read';
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import {
  mapTaskInstanceRow,
  mapTaskTemplateRow,
  TASK_INSTANCE_SELECT,
  TASK_INSTANCES_KEY,
  TASK_TEMPLATE_SELECT,
  TASK_TEMPLATES_KEY,
  type TaskInstance,
  type TaskTemplate,
} from '../public/task-records';

/**
 * Begins with the key of all task instances, so whatever refreshes that prefix reaches the history
 * too.
 */
export const TASK_HISTORY_KEY = [...TASK_INSTANCES_KEY, 'task-history'] as const;

/** Also the inactive ones, newest first. */
export function useTaskTemplates(): Read<TaskTemplate[]> {
  // Without a gym the query is disabled; the id is also part of the key, so the templates of two
  // gyms are never cached as one.
  const { gymId } = useGymContext();
  return useRows(
    [...TASK_TEMPLATES_KEY, gymId, null],
    `${TASK_TEMPLATE_SELECT} WHERE t.gym_id = ? AND +t.deleted_at IS NULL
      ORDER BY ${expresionDeInstante('t.created_at')} DESC, t.id`,
    [gymId],
    { transform: mapTaskTemplateRow, enabled: gymId !== null },
  );
}

/** In the order of the menu, with how many days back each period begins and ends. */
export const HISTORY_PERIODS = {
  today: { label: 'Hoy', from: 0, to: 0 },
  yesterday: { label: 'Ayer', from: 1, to: 1 },
  week: { label: 'Última semana', from: 7, to: 0 },
  month: { label: 'Último mes', from: 30, to: 0 },
};
export type HistoryPeriod = keyof typeof HISTORY_PERIODS;

/**
 * Both ends belong to the range. With today at 2026-12-26, 'week' gives 2026-12-19 to 2026-12-26,
 * and 'yesterday' gives 2026-12-25 twice.
 */
export function historyRange(period: HistoryPeriod, today: DayString): { startDate: DayString; endDate: DayString } {
  const { from, to } = HISTORY_PERIODS[period];
  return { startDate: addDaysToDay(today, -from), endDate: addDaysToDay(today, -to) };
}

interface HistoryFilters {
  startDate: DayString;
  endDate: DayString;
  /** Of the person who had to do it. */
  userId?: string | undefined;
}

interface TaskHistory {
  instances: TaskInstance[];
  stats: { total: number; completed: number };
}

/**
 * The plus before a column keeps SQLite from using an index for that condition, which leaves the
 * choice to the scheduled date and the status. The condition on the person and its parameter are
 * added together, and last, because the question marks are filled in by position. The title and id
 * settle the order within a day.
 */
export function useTaskHistory({ startDate, endDate, userId }: HistoryFilters): Read<TaskHistory> {
  const { gymId } = useGymContext();
  const read = useRows(
    [...TASK_HISTORY_KEY, gymId, startDate, endDate, userId ?? null],
    `${TASK_INSTANCE_SELECT}
      WHERE i.scheduled_date BETWEEN ? AND ? AND i.status = 'COMPLETED' AND +i.gym_id = ? AND +i.deleted_at IS NULL
        ${userId ? 'AND +i.assigned_user_id = ?' : ''}
      ORDER BY i.scheduled_date DESC, i.title, i.id`,
    [startDate, endDate, gymId, ...(userId ? [userId] : [])],
    { transform: mapTaskInstanceRow, enabled: gymId !== null && startDate !== '' && endDate !== '' },
  );
  // The query reads completed tasks only, so both figures are the length of the same list.
  return mapRead(read, (instances) => ({
    instances,
    stats: { total: instances.length, completed: instances.length },
  }));
}
