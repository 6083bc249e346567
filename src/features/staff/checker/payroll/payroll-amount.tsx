import type { ReactNode } from 'react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { PAYROLL_AMOUNTS } from './payroll-amounts';

/** An amount of the checker, for whoever may see it. */
export const PayrollAmount = ({ children }: { children: ReactNode }) => (
  <SensitiveValue figure={PAYROLL_AMOUNTS}>{children}</SensitiveValue>
);
