/** The payroll of a period: the choice of the period, its totals, and a row for each employee. */
import { useQueryClient } from '@tanstack/react-query';
import type { Read } from '@/common/async/read';
import { QUERY_KEYS, readScreenAgain } from '@/common/query-keys';
import type { PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { useEmployeePaymentStatuses } from '@/features/staff/payroll/public/payroll-payments';
import { attendanceCheckerQueryKeys } from '../checker-keys';
import { AttendanceDetailDialog } from '../detail/attendance-detail-dialog';
import { RegisterPaymentFromAttendanceDialog } from '../payment/register-payment-from-attendance-dialog';
import { type PayrollFilters, type PayrollPeriodDates, periodOf } from './payroll-filters';
import { PayrollPeriodFilters } from './payroll-period-filters';
import { PeriodPayrollTable } from './period-payroll-table';
import { PeriodTotalsCards } from './period-totals-cards';
import type { PeriodPayroll } from './use-period-payroll';

interface PayrollTabProps {
  payroll: Read<PeriodPayroll>;
  filters: PayrollFilters;
  onFiltersChange: (changes: Partial<PayrollFilters>) => void;
}

export function PayrollTab({ payroll, filters, onFiltersChange }: PayrollTabProps) {
  // Two empty dates while the chosen ones are incomplete or wrong. The statuses and the dialogs
  // get this period and not the raw filters, so a half-typed date does not reach them.
  const period = periodOf(filters);
  const { startDate, endDate } = period;
  const cache = useQueryClient();
  const { data, error } = payroll;
  // Asks about the employees that the payroll lists; until it is loaded there are none to ask
  // about.
  const statuses = useEmployeePaymentStatuses(
    data?.summaries.map(({ employeeId }) => employeeId) ?? [],
    startDate,
    endDate,
  );
  const detail = useDialogFor<string>();
  // Days are null when the payment is for the tab's own period, which is then taken at render.
  // Days that come with the request win over it.
  const payment = useDialogFor<{ employeeId: string; days: PayrollPeriodDates | null }>();
  const registerPayment = useStableCallback((employeeId: string, days?: PayrollPeriod) =>
    payment.show({ employeeId, days: days ? { startDate: days.periodStart, endDate: days.periodEnd } : null }),
  );
  // Reads again the employees, the checker's own data and the payment statuses of this period. The
  // filter bar and the retry button share it, so a retry covers the payroll and the statuses
  // alike.
  const refresh = () =>
    void readScreenAgain(
      cache,
      QUERY_KEYS.EMPLOYEES.LIST(),
      attendanceCheckerQueryKeys.all,
      QUERY_KEYS.EMPLOYEE_PAYMENTS.STATUSES_FOR_PERIOD(startDate, endDate),
    );
  // The payroll's error comes first. When just the statuses fail, the table stays and the alert
  // adds a warning about its status column.
  const failure = error ?? statuses.error;
  // Null says that the statuses are not known, which is different from a map without an entry for
  // an employee.
  const paymentStatuses = statuses.data ?? null;
  // After a failed payroll read neither totals nor table are shown; without data or error the rows
  // are skeletons. Boolean() matters because React would print a bare 0. The detail dialog is
  // mounted while it has an employee, but the payment dialog stays mounted with a null one, since
  // it has to remember the keys of requests whose answer was lost.
  return (
    <>
      <PayrollPeriodFilters filters={filters} onFiltersChange={onFiltersChange} onRefresh={refresh} />
      {Boolean(data?.hiddenSalaryEmployees) && (
        <Alert kind="warning">
          Nómina incompleta: no puedes ver el sueldo de {data!.hiddenSalaryEmployees} empleado(s) (son de otra sucursal
          o te falta el permiso de Nómina). No aparecen en la tabla ni en los totales del periodo.
        </Alert>
      )}
      {!error && <PeriodTotalsCards summaries={data?.summaries} paymentStatuses={paymentStatuses} />}
      {failure && (
        <Alert kind="danger" action={<RetryButton onClick={refresh} />}>
          Error al cargar los datos: {failure.message}
          {statuses.error && (
            <p>
              No se pudo leer el estado de pagos: la columna &quot;Estado Pago&quot; no es confiable en esta pantalla.
            </p>
          )}
        </Alert>
      )}
      {!error && (
        <Card className="min-h-64 shrink-0 overflow-hidden">
          {!data && <SkeletonRows rows={5} columns={11} />}
          {data?.summaries.length === 0 && (
            <EmptyNotice
              title="No hay empleados para mostrar"
              description="Ajusta los filtros o verifica que haya empleados activos"
            />
          )}
          {data && data.summaries.length > 0 && (
            <PeriodPayrollTable
              data={data.summaries}
              paymentStatuses={paymentStatuses}
              onViewDetail={detail.show}
              onRegisterPayment={registerPayment}
            />
          )}
        </Card>
      )}
      {detail.subject && <AttendanceDetailDialog {...detail.dialog} employeeId={detail.subject} period={period} />}
      <RegisterPaymentFromAttendanceDialog
        {...payment.dialog}
        employeeId={payment.subject?.employeeId ?? null}
        period={payment.subject?.days ?? period}
      />
    </>
  );
}
