/** An employee's week: read from the replica, replaced on the server. */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { withoutSeconds } from '@/common/days/clock-times';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { compareByDayOfWeek, normalizeSchedule, weekdayNumber } from '@/common/rules/payroll/schedules';
import { useServerAction } from '@/common/server/use-server-action';
import { okResult } from '@main/bridge/envelope';
import { employeeSchedulesService, type ScheduleDay, type StoredSlot, toScheduleUpserts } from './employee-services';

/** In no order. One slot for each working day, though an older record may have several on one day. */
export const useEmployeeSchedules = (employeeId: string) =>
  useRows(
    QUERY_KEYS.EMPLOYEE_SCHEDULES.BY_EMPLOYEE(employeeId),
    'SELECT * FROM employee_schedules WHERE employee_id = ? AND deleted_at IS NULL',
    [employeeId],
    { transform: normalizeSchedule, enabled: employeeId !== '' },
  );

export interface NewWeek {
  employeeId: string;
  schedules: readonly ScheduleDay[];
  /** For days that name none. */
  branchId?: string | null;
}

export const saveWeek = ({ employeeId, schedules, branchId }: NewWeek, key?: IdempotencyKey) =>
  employeeSchedulesService.bulkUpsert(employeeId, toScheduleUpserts(employeeId, schedules, branchId), key);

/** Shows the saved week at once; by sync it arrives a moment later. */
export function writeSchedulesCache(cache: QueryClient, employeeId: string, saved: readonly StoredSlot[] | null): void {
  if (!saved) return;
  const week = saved
    .map((slot) => ({
      ...slot,
      dayOfWeek: weekdayNumber(slot.dayOfWeek),
      startTime: withoutSeconds(slot.startTime),
      endTime: withoutSeconds(slot.endTime),
    }))
    .toSorted(compareByDayOfWeek);
  cache.setQueryData(QUERY_KEYS.EMPLOYEE_SCHEDULES.BY_EMPLOYEE(employeeId), okResult(week));
}

export function useBulkUpsertSchedules() {
  const cache = useQueryClient();
  return useServerAction({
    send: saveWeek,
    targetOf: ({ employeeId }) => employeeId,
    failure: 'No se pudo actualizar el horario. Por favor, intente nuevamente.',
    mayHaveHappened: 'el horario sí se haya guardado',
    onSuccess: (saved, { employeeId }) => writeSchedulesCache(cache, employeeId, saved),
  });
}
