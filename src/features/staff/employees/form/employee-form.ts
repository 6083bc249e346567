/** What the employee form holds, how it starts and what it sends. */
import { z } from 'zod';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import { centsToAmountText, parseAmountToCents } from '@/common/rules/payroll/wage-rules';
import { isLongEnough } from '@/common/rules/people/password-length';
import { EMAIL_SHAPE } from '@/common/text/email';
import { changedValues } from '@/common/ui/forms/changed-values';
import { takenEmailText } from '@/features/people/identity/public/identity-rules';
import type { IdentitySectionOptions } from '@/features/people/identity/public/use-user-identity-section';
import type { EmployeeChanges } from '@/features/staff/records/public/employee-services';
import { type Employee, salaryOrNull } from '@/features/staff/records/public/employees';
import { TOO_SHORT } from '../password/new-password-input';
import { type ScheduleWeekRow, weekRowsOf } from '../schedules/week-rows';

const text = z.string().trim();
const day = z.string().refine((value) => !hasShortYear(value), SHORT_YEAR_TEXT);

const WRONG_AMOUNT =
  'Escribe un importe válido: punto para los centavos (máximo dos) y, si quieres, coma para los miles.';

const schema = z
  .object({
    /** Of a new account, or of one that has no role as staff. */
    roleId: z.string(),
    positionId: z.string().min(1, 'Debes seleccionar un puesto para el empleado.'),
    department: z.string(),
    branchId: z.string(),
    startDate: day.min(1, 'Escribe la fecha de inicio'),
    endDate: day,
    /** As typed; nothing means no salary. */
    monthlySalary: text.refine((amount) => amount === '' || parseAmountToCents(amount) !== null, WRONG_AMOUNT),
    emergencyContactName: text,
    emergencyContactPhone: text,
    workEmail: text.refine((email) => email === '' || EMAIL_SHAPE.test(email), 'Correo inválido'),
    workPhone: text,
    isTrainer: z.boolean(),
    /** As typed, or the sign-in would refuse the same text. */
    password: z.string().refine((password) => password.trim() === '' || isLongEnough(password), TOO_SHORT),
    mustChangePassword: z.boolean(),
    week: z.custom<ScheduleWeekRow[]>(),
  })
  .refine(({ startDate, endDate }) => !endDate || endDate >= startDate, {
    path: ['endDate'],
    message: 'No puede ser anterior a la de inicio',
  });

export const employeeFormSchema = schema;
export type EmployeeFormState = z.infer<typeof schema>;

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];

const DEFAULT_WEEK_SCHEDULE = weekRowsOf([]).map((day) =>
  MONDAY_TO_FRIDAY.includes(day.dayOfWeek) ? { ...day, startTime: '09:00', endTime: '18:00', isActive: true } : day,
);

export const newEmployeeForm = (branchId: string | null): EmployeeFormState => ({
  roleId: '',
  positionId: '',
  department: '',
  branchId: branchId ?? '',
  startDate: '',
  endDate: '',
  monthlySalary: '',
  emergencyContactName: '',
  emergencyContactPhone: '',
  workEmail: '',
  workPhone: '',
  isTrainer: false,
  password: '',
  mustChangePassword: true,
  week: DEFAULT_WEEK_SCHEDULE,
});

const salaryCentsOf = ({ monthlySalary }: Pick<Employee, 'monthlySalary'>): Cents | null => {
  const salary = salaryOrNull(monthlySalary);
  return salary === null ? null : toCents(salary);
};

export function employeeFormOf(employee: Employee, week: readonly ScheduleWeekRow[]): EmployeeFormState {
  const salary = salaryCentsOf(employee);
  return {
    ...newEmployeeForm(employee.branchId),
    positionId: employee.positionId ?? '',
    department: employee.department ?? '',
    startDate: employee.startDate.slice(0, 10),
    endDate: employee.endDate?.slice(0, 10) ?? '',
    monthlySalary: salary === null ? '' : centsToAmountText(salary),
    emergencyContactName: employee.emergencyContactName ?? '',
    emergencyContactPhone: employee.emergencyContactPhone ?? '',
    workEmail: employee.workEmail ?? '',
    workPhone: employee.workPhone ?? '',
    isTrainer: employee.isTrainer,
    week: [...week],
  };
}

/** In pesos; null for none. */
export function parseSalaryInput(typed: string): number | null {
  const cents = parseAmountToCents(typed);
  return cents === null ? null : fromCents(cents);
}

/**
 * How an edited employee was at the opening, and each later attempt that failed. An attempt may have saved a part, so
 * what was put back since then is sent too.
 */
export type EarlierForms = readonly EmployeeFormState[];

/** Undefined where the salary stays. */
export function salaryChange(typed: string, earlier: readonly Pick<EmployeeFormState, 'monthlySalary'>[]) {
  const cents = parseAmountToCents(typed);
  const stays = earlier.every(({ monthlySalary }) => parseAmountToCents(monthlySalary) === cents);
  return stays ? undefined : parseSalaryInput(typed);
}

/** Of the employment. The salary and the week have requests of their own. */
export function employeeChanges(values: EmployeeFormState, earlier: EarlierForms): EmployeeChanges {
  const {
    roleId: _1,
    password: _2,
    mustChangePassword: _3,
    monthlySalary: _4,
    week: _5,
    ...changes
  } = Object.assign({}, ...earlier.map((form) => changedValues(values, form))) as Partial<EmployeeFormState>;
  if (!('emergencyContactName' in changes || 'emergencyContactPhone' in changes)) return changes;
  // Changed apart at two desks, they would make up a contact whom nobody entered.
  const { emergencyContactName, emergencyContactPhone } = values;
  return {
    ...changes,
    emergencyContactName: emergencyContactName || null,
    emergencyContactPhone: emergencyContactPhone || null,
  };
}

export const editedDays = ({ week }: Pick<EmployeeFormState, 'week'>, earlier: EarlierForms): ScheduleWeekRow[] =>
  week.filter((day, at) => earlier.some((form) => JSON.stringify(form.week[at]) !== JSON.stringify(day)));

/** What an e-mail that somebody has means for a new employee. */
export const classifyEmployeeEmailHit: NonNullable<IdentitySectionOptions['classifyEmailHit']> = (found) => {
  if (found.isEmployee)
    return {
      kind: 'blocked',
      message: 'Este usuario ya es empleado de este gimnasio. Usa otro correo o edítalo desde su ficha.',
    };
  if (found.user) return { kind: 'link' };
  return {
    kind: 'blocked',
    message: found.deleted
      ? takenEmailText(found)
      : 'Este correo ya está en uso en el sistema y no puede vincularse desde este gimnasio. Usa otro correo.',
  };
};
