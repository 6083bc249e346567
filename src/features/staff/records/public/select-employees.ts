/** Searching, filtering, sorting and paging the staff: a gym has few enough to do it in memory. */
import { sortRows, wantedState } from '@/common/data-table/rows-in-memory';
import type { TableFilters, TableQuery } from '@/common/data-table/table-query';
import { personFullName } from '@/common/people/person-name';
import { matchesSearch } from '@/common/text/search';
import { type Employee, salaryOrNull } from './employee-record';

export interface EmployeeListParams extends Partial<TableQuery> {
  isActive?: boolean;
  /** All that match, in place of one page. */
  unpaginated?: boolean;
}

export interface EmployeePage {
  employees: Employee[];
  /** Of all pages. */
  total: number;
}

/**
 * The keys are the column ids that can be sorted by. A masked salary sorts as null, the same as a
 * missing one, so the order doesn't tell the two apart.
 */
const SORT_VALUES: Record<string, (employee: Employee) => unknown> = {
  'user.name': ({ user }) => user && personFullName(user),
  position: ({ position }) => position,
  monthlySalary: ({ monthlySalary }) => salaryOrNull(monthlySalary),
  branch: ({ branchName }) => branchName,
  isActive: ({ isActive }) => isActive,
};

/**
 * Takes a single value or a list and gives strings: 'a' becomes ['a'], ['a', ''] becomes ['a'],
 * and a missing filter becomes [], which callers read as no restriction.
 */
const chosen = (filters: TableFilters | undefined, name: string) =>
  [filters?.[name] ?? []].flat().map(String).filter(Boolean);

function isInSalaryRange({ monthlySalary }: Employee, range: unknown): boolean {
  // Blank bounds must become NaN first, since Number('') is 0 and an empty maximum would then shut
  // out every positive salary.
  const [minimum, maximum] = (Array.isArray(range) ? range : []).map((bound) =>
    String(bound ?? '').trim() === '' ? NaN : Number(bound),
  );
  // NaN fails both comparisons, so a missing or masked salary drops out as soon as one bound is a
  // number. With ['', '8000'], 7500 passes and a masked salary doesn't.
  const salary = salaryOrNull(monthlySalary) ?? NaN;
  // A bound that is no number limits nothing.
  return (Number.isNaN(minimum ?? NaN) || salary >= minimum!) && (Number.isNaN(maximum ?? NaN) || salary <= maximum!);
}

function matches(employee: Employee, { filters, globalFilter = '', isActive }: EmployeeListParams): boolean {
  const { position, department, user, branchId } = employee;
  const [positions, branches] = [chosen(filters, 'position'), chosen(filters, 'branch')];
  // An explicit isActive wins over the table's filter, even when it is false.
  const wanted = isActive ?? wantedState(filters);
  return (
    (wanted === undefined || employee.isActive === wanted) &&
    (positions.length === 0 || positions.includes(position)) &&
    (branches.length === 0 || branches.includes(branchId ?? '')) &&
    isInSalaryRange(employee, filters?.monthlySalary) &&
    matchesSearch([personFullName(user ?? {}), position, department, user?.email], globalFilter)
  );
}

/** `all` comes newest first, which is the order without any other. */
export function selectEmployees(all: readonly Employee[], params: EmployeeListParams): EmployeePage {
  const found = all.filter((employee) => matches(employee, params));
  // Sorts on unknown ids are removed first, which is what lets the lookup below assume an entry.
  const sorted = sortRows(
    found,
    params.sorting?.filter(({ id }) => id in SORT_VALUES),
    (employee, id) => SORT_VALUES[id]!(employee),
  );
  const { page = 1, pageSize = 50, unpaginated } = params;
  // Pages count from 1: page 3 of 50 starts at index 100. A page past the end is empty, while the
  // total still counts every match.
  const start = (page - 1) * pageSize;
  return { employees: unpaginated ? sorted : sorted.slice(start, start + pageSize), total: found.length };
}
