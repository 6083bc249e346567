/** An employee as screens know them: the record with the person, the branch and the salary, where the viewer may see it. */
import {
  columnaDeVisibilidad,
  joinMontosAjenos,
  montoVisible,
  sumaConMascara,
} from '@/common/money/amount-side-tables';
import { fromCents, divideCents, toCents } from '@/common/money/cents';
import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { joinUserSql, USER_COLUMNS_SQL } from '@/common/people/user-columns';
import type { EmployeeSchedule } from '@/common/rules/payroll/schedules';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { employees } from '@main/powersync/tables/staff.tables';

export interface EmployeeUser {
  id: string;
  /** The first name. */
  name: string;
  lastName: string | null;
  email: string | null;
  phone: string | null;
  birthDate: string | null;
  gender: string | null;
  address: string | null;
  profilePictureUrl: string | null;
}

export interface Employee extends RecordOf<typeof employees> {
  branchName: string | null;
  /** Null: none entered. Masked: the viewer may not see it. */
  monthlySalary: MaybeMasked | null;
  /** Absent until the person's row has arrived. */
  user?: EmployeeUser;
}

export interface EmployeeWithSchedules extends Employee {
  schedules: EmployeeSchedule[];
}

const SALARIES = { tabla: 'employee_salaries', fk: 'employee_id' };

export const EMPLOYEE_SELECT_SQL = `SELECT e.*, b.name AS branch_name, ${USER_COLUMNS_SQL}, s.monthly_salary,
    ${columnaDeVisibilidad('s', 'salary_visible')}
  FROM "EMPLOYEES" e
  LEFT JOIN "BRANCHES" b ON b.id = e.branch_id
  ${joinUserSql('e')}
  ${joinMontosAjenos(SALARIES, 's', 'e')}`;

function mapEmployeeUser(row: SqlRow): EmployeeUser | undefined {
  if (!row.user_id || !row.user_first_name) return undefined;
  const text = (column: string) => (row[`user_${column}`] as string | null) || null;
  return {
    id: String(row.user_id),
    name: String(row.user_first_name),
    lastName: text('last_name'),
    email: text('email'),
    phone: text('phone'),
    birthDate: text('birth_date'),
    gender: text('gender'),
    address: text('address'),
    profilePictureUrl: text('profile_picture_url'),
  };
}

export const mapEmployeeRow = (row: SqlRow): Employee => ({
  ...recordOf(employees, row),
  branchName: (row.branch_name as string | null) ?? null,
  monthlySalary: montoVisible(row, 'monthly_salary', 'salary_visible'),
  user: mapEmployeeUser(row),
});

/** Anything but a number counts as no salary. */
export const salaryOrNull = (salary: Employee['monthlySalary'] | undefined): number | null =>
  typeof salary === 'number' ? salary : null;

/** Whoever's salary is hidden stays out of every computation of pay, and is counted. */
export function splitVisibleSalaries<Row extends Pick<Employee, 'monthlySalary'>>(rows: readonly Row[]) {
  const visible = rows.filter(({ monthlySalary }) => !isMaskedAmount(monthlySalary));
  return { visible, hidden: rows.length - visible.length };
}

export interface EmployeeStats {
  total: number;
  active: number;
  inactive: number;
  /** Of the active ones, as is the average. */
  totalSalary: MaybeMasked;
  averageSalary: MaybeMasked;
  /** Active employees whose salary the viewer may not see. */
  hiddenSalaries: number;
  positionDistribution: { position: string; count: number }[];
}

export function summarizeEmployeeStats(all: readonly Employee[]): EmployeeStats {
  const active = all.filter(({ isActive }) => isActive);
  const totalSalary = sumaConMascara(active.map(({ monthlySalary }) => monthlySalary ?? 0));
  const byPosition = new Map<string, number>();
  for (const { position } of all) byPosition.set(position, (byPosition.get(position) ?? 0) + 1);
  return {
    total: all.length,
    active: active.length,
    inactive: all.length - active.length,
    totalSalary,
    averageSalary: isMaskedAmount(totalSalary)
      ? MASKED_AMOUNT
      : fromCents(divideCents(toCents(totalSalary), active.length)),
    hiddenSalaries: splitVisibleSalaries(active).hidden,
    positionDistribution: [...byPosition].map(([position, count]) => ({ position, count })),
  };
}
