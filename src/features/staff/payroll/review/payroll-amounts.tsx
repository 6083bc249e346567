/** Amounts of the payroll tab, as the viewer may see them. */
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import { type Cents, fromCents, type Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';

export const PayrollAmount = ({ value }: { value: Pesos }) => (
  <span className="tabular-nums">
    <SensitiveValue figure="hr.employees.payroll.amounts">{formatMoney(value)}</SensitiveValue>
  </span>
);

/** With its sign, also when it is 0. */
export const SignedCentsAmount = ({ cents }: { cents: Cents }) => (
  <>
    {cents < 0 ? '−' : '+'}
    <PayrollAmount value={fromCents(Math.abs(cents))} />
  </>
);
