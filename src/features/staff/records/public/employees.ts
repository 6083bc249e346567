/** The staff, live from the replica. */
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { mapRead, type Read } from '@/common/async/read';
import type { TableQuery } from '@/common/data-table/table-query';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { okListResult } from '@main/bridge/envelope';
import {
  EMPLOYEE_SELECT_SQL,
  type EmployeeWithSchedules,
  mapEmployeeRow,
  summarizeEmployeeStats,
} from './employee-record';
import { type EmployeeListParams, selectEmployees } from './select-employees';
import { useEmployeeSchedules } from './use-employee-schedules';

export {
  type Employee,
  type EmployeeStats,
  type EmployeeWithSchedules,
  salaryOrNull,
  splitVisibleSalaries,
} from './employee-record';
export type { EmployeeListParams } from './select-employees';

const ALL_SQL = `${EMPLOYEE_SELECT_SQL} WHERE e.deleted_at IS NULL ORDER BY ${expresionDeInstante('e.created_at', 'DESC')}`;

/** One read serves every list, search and figure. */
const useEveryEmployee = (enabled = true) =>
  useRows(QUERY_KEYS.EMPLOYEES.LIST(), ALL_SQL, [], { transform: mapEmployeeRow, enabled });

export function useEmployeeList(params: EmployeeListParams, { enabled = true } = {}) {
  const all = useEveryEmployee(enabled);
  const criteria = JSON.stringify(params);
  const { data } = all;
  // By the data alone: what is computed from the list must not run again whenever the read changes its state.
  const selected = useMemo(
    () => data && selectEmployees(data, JSON.parse(criteria) as EmployeeListParams),
    [data, criteria],
  );
  return useMemo(() => ({ ...all, data: selected }), [all, selected]);
}

const ofSalary = 'monthlySalary';

/** The page's table. While salaries are hidden, neither the order nor a range of them tells who earns more. */
export function useEmployeeListTable(query: TableQuery) {
  const all = useEveryEmployee();
  const showsSalaries = useFigure('hr.employees.list.salary') === 'show';
  return useMemo(() => {
    const { [ofSalary]: _, ...otherFilters } = query.filters;
    const allowed = showsSalaries
      ? query
      : { ...query, filters: otherFilters, sorting: query.sorting.filter(({ id }) => id !== ofSalary) };
    return mapRead(all, (employees) => {
      const page = selectEmployees(employees, allowed);
      return okListResult(page.employees, page.total);
    });
  }, [all, query, showsSalaries]);
}

export function useEmployeeStats() {
  const all = useEveryEmployee();
  return useMemo(() => mapRead(all, summarizeEmployeeStats), [all]);
}

/** With this code the employee was read and their week wasn't. Saving a form without it would erase the stored one. */
export const SCHEDULES_LOAD_FAILED = 'SCHEDULES_LOAD_FAILED';

/** Null when the gym has no such employee. */
export function useEmployeeDetail(
  employeeId: string | null | undefined,
): Read<EmployeeWithSchedules | null> & { error: { message: string; code?: string } | null } {
  const id = employeeId ?? '';
  const employee = useRecord(
    QUERY_KEYS.EMPLOYEES.DETAIL(id),
    `${EMPLOYEE_SELECT_SQL} WHERE e.id = ? AND e.deleted_at IS NULL`,
    [id],
    { transform: mapEmployeeRow, enabled: id !== '' },
  );
  const week = useEmployeeSchedules(id);
  return useMemo(() => {
    if (!employee.data) return { ...employee, data: employee.data as null | undefined };
    return {
      data: week.data && { ...employee.data, schedules: week.data },
      error: week.error && { ...week.error, message: week.error.message, code: SCHEDULES_LOAD_FAILED },
      isLoading: week.isLoading,
      isFetching: employee.isFetching || week.isFetching,
      refetch: () => Promise.all([employee.refetch(), week.refetch()]),
    };
  }, [employee, week]);
}
