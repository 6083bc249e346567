/** Names what an employee hasn't been paid, before something changes it or takes it off the pay screens. */
import type { ReactNode } from 'react';
import type { Read } from '@/common/async/read';
import { formatMoney } from '@/common/money/money-display';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { CorrectionDays } from '@/features/staff/payroll/public/correction-days';
import { type PayChange, sumOfPeriods, type UnpaidWages } from '@/features/staff/payroll/public/unpaid-wages';
import { SalaryFigure, useSeesSalary } from './salary-figure';

/** Unpaid days are judged by the schedule and the salary of the moment, whatever held when they were worked. */
export const PAY_BEFORE_SAVING = 'Págalo antes de guardar, para que cuente como se trabajó.';
const UNLESS_WEEK_WAS_WRONG = 'Si el horario estaba mal capturado, guárdalo primero y paga después.';

const SALARY = 'hr.employees.detail.salary';

interface UnpaidWagesNoticeProps {
  read: Read<UnpaidWages>;
  /** What the same days come to afterwards is named too. */
  change?: PayChange;
  /** The employee leaves the drawer's list, and what it would still correct is lost. */
  endsCorrections?: boolean;
  /** Why it should be paid first. */
  children: ReactNode;
}

export function UnpaidWagesNotice({ read, change, endsCorrections = false, children }: UnpaidWagesNoticeProps) {
  const { data, error, refetch, isFetching } = read;
  const seesSalary = useSeesSalary(SALARY, data?.userId);
  if (error)
    return (
      <Alert kind="warning" action={<RetryButton isLoading={isFetching} onClick={() => void refetch()} />}>
        No se pudo leer si se le debe sueldo. Revísalo en Nómina antes de continuar.
      </Alert>
    );
  if (!data) return null;
  const { userId, periods } = data;
  if (!periods)
    return (
      <Alert kind="warning">
        No puedes ver sus pagos. Antes de continuar, confirma con quien lleva la nómina que no se le deba sueldo.
      </Alert>
    );
  const corrections = endsCorrections ? data.corrections : [];
  if (periods.length + corrections.length === 0) return null;
  const money = (amount: string) => (
    <SalaryFigure figure={SALARY} employeeUserId={userId}>
      {amount}
    </SalaryFigure>
  );
  const before = sumOfPeriods(periods);
  const after = change && seesSalary ? data.payAfter(change) : undefined;
  return (
    <Alert kind="warning" title={periods.length > 0 && <>Sueldo sin pagar {money(formatMoney(before))}</>}>
      {periods.length > 0 && (
        <p>
          Trabajó {periods.map(({ periodStart, periodEnd }) => formatPayPeriodRange(periodStart, periodEnd)).join(', ')}
          .
          {after !== undefined &&
            ` Con este cambio ${after === before ? 'sigue igual' : `serían ${formatMoney(after)}`}.`}
        </p>
      )}
      {corrections.length > 0 && (
        <p>
          Correcciones de días ya pagados: <CorrectionDays corrections={corrections} money={money} />. Después ya no se
          podrán pagar desde caja.
        </p>
      )}
      <p>
        {children}
        {change?.schedules && ` ${UNLESS_WEEK_WAS_WRONG}`}
      </p>
    </Alert>
  );
}
