/** Whether a row of the payroll is paid, and which of its days still are to be. */
import type { PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { unpaidPeriods } from '@/common/rules/payroll/unpaid-days';
import type { PeriodPaymentStatus } from '@/features/staff/payroll/public/payroll-payments';
import type { EmployeePayrollSummary } from './use-period-payroll';

export interface PeriodPaymentState {
  status: PeriodPaymentStatus['status'];
  /** What the status leaves out. */
  left: readonly PayrollPeriod[];
  /** Without any payment: each can be paid as a period of its own. */
  payable: readonly PayrollPeriod[];
}

/** A payment that covers some of the days says nothing about the others. */
export function periodPaymentState(
  { days, hourlyRate }: Pick<EmployeePayrollSummary, 'days' | 'hourlyRate'>,
  payment: Pick<PeriodPaymentStatus, 'status' | 'payments'> | undefined,
): PeriodPaymentState {
  const { status, payments } = payment ?? { status: 'none', payments: [] };
  if (status === 'none') return { status, left: [], payable: [] };
  const unpaidBy = (...counted: PeriodPaymentStatus['status'][]) =>
    unpaidPeriods(
      days,
      payments.filter((one) => counted.includes(one.status)),
      hourlyRate,
    );
  const payable = unpaidBy('paid', 'partial', 'pending');
  if (status === 'pending') return { status, left: payable, payable };
  const isWhole = unpaidBy('paid').length === 0;
  return { status: isWhole ? status : 'partial', left: unpaidBy('paid', 'partial'), payable };
}
