/** One employee's pay in a period. The table, the day by day view and the payment that is registered from it must agree. */
import {
  computePeriodDays,
  hourlyRateBasis,
  type PayrollDayBreakdown,
  type PayrollPeriodSummary,
  type PeriodPayInput,
  type RateBasis,
  summarizePeriod,
} from '@/common/rules/payroll/period-pay';
import { type Employee, salaryOrNull } from '@/features/staff/records/public/employees';

export interface EmployeePay {
  rateBasis: RateBasis;
  days: PayrollDayBreakdown[];
  summary: PayrollPeriodSummary;
}

export function employeePayOf(
  { monthlySalary, startDate, endDate }: Pick<Employee, 'monthlySalary' | 'startDate' | 'endDate'>,
  period: Omit<PeriodPayInput, 'hourlyRate' | 'startDate' | 'endDate'>,
): EmployeePay {
  const rateBasis = hourlyRateBasis(salaryOrNull(monthlySalary), period.schedules);
  const { hourlyRate } = rateBasis;
  const days = computePeriodDays({ ...period, hourlyRate, startDate, endDate });
  return { rateBasis, days, summary: summarizePeriod(days, hourlyRate) };
}
