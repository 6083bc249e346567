/** The figure that guards every amount of the checker, and the payments beside them. */
import type { PeriodPaymentStatus } from '@/features/staff/payroll/public/payroll-payments';

export const PAYROLL_AMOUNTS = 'hr.checker.payroll.amounts';

/** By employee; null while they are not known. */
export type PeriodStatuses = ReadonlyMap<string, PeriodPaymentStatus> | null;
