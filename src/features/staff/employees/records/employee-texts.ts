/** How an employee is written out. */
import { formatMoney, formatWholePesos, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import type { Employee } from '@/features/staff/records/public/employee-record';

/**
 * An employee without a user is named from an empty object.
 */
export const employeeName = ({ user }: Pick<Employee, 'user'>): string => personFullName(user ?? {});

/** "$12,500", "$12,500.50"; `none` where no salary was entered. */
export function salaryText(salary: Employee['monthlySalary'], none: string): string {
  // A salary that is present but not a number shows as the mask; null or undefined gives `none`.
  if (typeof salary !== 'number') return salary ? MASKED_AMOUNT_TEXT : none;
  if (salary === 0) return none;
  // 12500 takes the whole-peso form, 12500.5 the one with cents.
  return Number.isInteger(salary) ? formatWholePesos(salary) : formatMoney(salary);
}
