/** Creating, changing, activating and deactivating employees, all confirmed by the server. */
import { useQueryClient } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { nothingToSend } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import {
  type EmployeeChanges,
  type EmployeeOfUser,
  employeesService,
  type EmployeeWithNewUser,
  type ScheduleDay,
  toScheduleUpserts,
} from '@/features/staff/records/public/employee-services';
import { saveWeek, writeSchedulesCache } from '@/features/staff/records/public/use-employee-schedules';
import { type FailureEnvelope, okResult } from '@main/bridge/envelope';
import { trainerLinkStatusKey } from '../trainer-link/use-trainer-link';

/**
 * The employee id is left empty because only the number of entries that come back matters here.
 */
const hasWorkingDay = (week: readonly ScheduleDay[]) => toScheduleUpserts('', week).length > 0;

interface NewEmployee {
  employee: EmployeeOfUser | EmployeeWithNewUser;
  /** Without a working day no week is stored. */
  schedules: readonly ScheduleDay[];
}

/**
 * The employee comes first because the week needs the id from that answer. A week that fails
 * doesn't fail the action: the employee exists by then, so the answer is still a success and
 * carries a way to save the week alone.
 */
async function create({ employee, schedules }: NewEmployee, key: IdempotencyKey) {
  const created = await employeesService.create(employee, key);
  if (!created.success) return created;
  const week = { employeeId: created.data.id, schedules, branchId: employee.branchId };
  // Made once, outside saveFirstWeek, so that the first try and each retry send the same key. Made
  // inside, every retry would look like a new request.
  const weekKey = crypto.randomUUID();
  const saveFirstWeek = async () => (await saveWeek(week, weekKey)).success;
  // Without a working day nothing is sent and the week counts as saved.
  const isWeekSaved = !hasWorkingDay(schedules) || (await saveFirstWeek());
  // Null means nothing is left to do. Otherwise the caller gets a function that sends only the
  // week again and resolves to whether it was saved.
  return okResult({ retryWeek: isWeekSaved ? null : saveFirstWeek });
}

/** Call it in the dialog itself: repeated after a lost answer, it finds the employee that was created. */
export const useCreateEmployee = () =>
  useServerAction({
    send: create,
    key: 'kept',
    failure: 'No se pudo crear el empleado.',
    mayHaveHappened: 'el empleado sí se haya creado',
  });

interface EmployeeUpdate {
  id: string;
  changes: EmployeeChanges;
  /** Null removes it. */
  monthlySalary?: number | null;
  /** The whole new week. */
  schedules?: readonly ScheduleDay[];
  /**
   * Used only when the week is saved; the other two steps don't send it.
   */
  branchId: string | null;
}

/** Nothing that was saved before the failing step is undone. */
const partly = (what: string, answer: FailureEnvelope): FailureEnvelope => ({
  ...answer,
  error: { ...answer.error, message: `${what}. ${answer.error.message}` },
});

/**
 * Saves the fields, the salary and the week in that order, each only if given, and stops at the
 * first failure.
 */
export function useUpdateEmployee() {
  const cache = useQueryClient();
  async function update({ id, changes, monthlySalary, schedules, branchId }: EmployeeUpdate) {
    const hasChanges = Object.keys(changes).length > 0;
    // A salary of null is a change, since it removes the salary; only undefined means it was left
    // alone. An empty schedules array counts as a change too.
    if (!hasChanges && monthlySalary === undefined && !schedules) return nothingToSend(null);
    if (hasChanges) {
      const answer = await employeesService.update(id, changes);
      if (!answer.success) return answer;
    }
    // Compared with undefined rather than tested for truth, so that null and 0 are sent as well.
    if (monthlySalary !== undefined) {
      const answer = await employeesService.setSalary(id, monthlySalary);
      if (!answer.success)
        return hasChanges ? partly('Empleado actualizado, pero no se pudo guardar el sueldo', answer) : answer;
    }
    if (schedules) {
      const answer = await saveWeek({ employeeId: id, schedules, branchId });
      // Getting this far means the earlier steps that ran have succeeded. With only schedules
      // given, nothing was saved before and the failure is returned as it came.
      const isPart = hasChanges || monthlySalary !== undefined;
      if (!answer.success) return isPart ? partly('Empleado actualizado, pero fallaron los horarios', answer) : answer;
      // Puts the week from the server's answer in the cache, and only after a success.
      writeSchedulesCache(cache, id, answer.data);
    }
    return okResult(null);
  }
  return useServerAction({
    send: update,
    targetOf: ({ id }) => id,
    failure: 'No se pudo actualizar el empleado.',
    // A trainer who is one no more has no link to show.
    invalidate: (_, { id }) => refreshUnwatched(cache, trainerLinkStatusKey(id)),
  });
}

/**
 * For actions whose variable is already the employee's id.
 */
const self = (id: string) => id;

export const useActivateEmployee = () => useServerAction({ send: employeesService.activate, targetOf: self });
export const useDeactivateEmployee = () => useServerAction({ send: employeesService.deactivate, targetOf: self });
