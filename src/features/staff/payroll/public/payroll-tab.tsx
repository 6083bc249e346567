/** The gym's payroll: its sums, what waits for the owner, and the payments of a period. */
import { Download, Plus, X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { TableQuery } from '@/common/data-table/table-query';
import { parseDay } from '@/common/days/calendar-days';
import { formatMoney } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { toast } from '@/common/ui/feedback/toast';
import { usePayrollExport } from '../export/use-payroll-export';
import { type PayrollPaymentsTableMeta, usePayrollPaymentColumns } from '../records/payment-rows';
import {
  type ChosenPayrollRange,
  chosenRangeOf,
  monthRangeOf,
  payrollExportButtonLabel,
  payrollExportPeriod,
  payrollPeriodFilters,
  payrollRangeOf,
  type PayrollRange,
} from '../records/payroll-range';
import { usePaymentSteps } from '../records/use-payment-steps';
import { RegisterPayrollPaymentDialog } from '../register/register-payroll-payment-dialog';
import { PayrollReviewPanel } from '../review/payroll-review-panel';
import { type EmployeePaymentFilters, useEmployeePayments, useEmployeePaymentStats } from './payroll-payments';

/**
 * This one access code goes to the columns, the payment steps, the table's meta, the page query
 * and the tiles, so one permission decides about money in the whole tab. A different code in one
 * of them would let rows and sums disagree about who sees amounts.
 */
const AMOUNTS = 'hr.employees.payroll.amounts';

/**
 * A hook in its own right, because it calls useFigure inside: the table has to call it during
 * render and not from a callback. Any mode other than 'show' counts as not showing amounts. It
 * stands outside the component so that the table gets the same function on every render.
 */
const usePaymentsPage = (query: TableQuery) =>
  useEmployeePayments(query, { showsAmounts: useFigure(AMOUNTS) === 'show' });

/**
 * The range is kept as day strings, while the date picker works with parsed days. Both the current
 * range and the one the picker falls back to on clearing pass through here.
 */
const asDates = ({ from, to }: PayrollRange) => ({ from: parseDay(from), to: parseDay(to) });

/**
 * The chosen period drives the whole tab: it becomes a range, the range becomes filters, and these
 * go to the tiles and to the table, while the export button takes the range itself. The review
 * panel gets no period, so it doesn't follow the picker.
 */
export function PayrollTabContent() {
  const today = useTodayDateString();
  // Starts as the word 'month' and not as two dates, so the range is worked out again from today
  // on each render. Null means no range and is set by the X button. Clearing inside the picker is
  // different: it offers the dates of monthRangeOf(today).
  const [chosen, setChosen] = useState<ChosenPayrollRange>('month');
  const [isRegistering, setRegistering] = useState(false);
  const range = payrollRangeOf(chosen, today);
  // Tiles and table share these filters, so the sums cover the same period as the rows. What is
  // searched or filtered inside the table itself doesn't reach the tiles.
  const filters = payrollPeriodFilters(range);
  // The three callbacks reach the rows through the table's meta, and what they open is drawn by
  // `dialogs`, which therefore has to stay in the tab's output.
  const { onApprove, onCancel, onDelete, dialogs } = usePaymentSteps(AMOUNTS);
  const columns = usePayrollPaymentColumns(AMOUNTS, { ofAll: true });
  // Memoized so that the table gets the same object until one of the callbacks changes. The access
  // codes are constants and need no place in the dependencies.
  const meta = useMemo<PayrollPaymentsTableMeta>(
    () => ({
      amounts: AMOUNTS,
      access: { approve: 'hr.employees.payroll.approve', delete: 'hr.employees.payroll.delete' },
      onApprove,
      onCancel,
      onDelete,
    }),
    [onApprove, onCancel, onDelete],
  );
  // Stays null without a range, and the picker then receives undefined for both of its initial
  // days.
  const dates = range && asDates(range);
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      <PayrollTotals filters={filters} />
      <PayrollReviewPanel />
      <header className="flex shrink-0 flex-wrap items-center gap-2 px-1">
        <div className="flex-1">
          <h2 className="text-base font-semibold">Gestión de Nómina</h2>
          <p className="text-sm text-secondary">Administra los pagos y salarios de los empleados.</p>
        </div>
        <PermissionGuard access="hr.employees.payroll.export">
          <ExportButton range={range} />
        </PermissionGuard>
        <PermissionGuard accion="pagarNomina" access="hr.employees.payroll.create">
          <Button variant="neutral" icon={<Plus aria-hidden />} onClick={() => setRegistering(true)}>
            Nuevo Pago
          </Button>
        </PermissionGuard>
      </header>
      <QueryDataTable
        queryHook={usePaymentsPage}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.nomina' }}
        firstStep={{
          access: 'hr.employees.payroll.create',
          accion: 'pagarNomina',
          text: 'No hay pagos en este periodo. Registra uno con «Nuevo Pago».',
        }}
        externalFilters={{ filters: { ...filters }, areGiven: true }}
        meta={meta}
        filterTabs={
          <span className="flex items-center gap-1">
            <DateRangePicker
              initialDateFrom={dates?.from}
              initialDateTo={dates?.to}
              clearRange={() => asDates(monthRangeOf(today))}
              onUpdate={(change) => setChosen(chosenRangeOf(change))}
            />
            {range && (
              <Button
                variant="neutral"
                text
                aria-label="Quitar el rango de periodo"
                title="Quitar el rango de periodo"
                icon={<X aria-hidden />}
                onClick={() => setChosen(null)}
              />
            )}
          </span>
        }
      />
      <RegisterPayrollPaymentDialog open={isRegistering} onOpenChange={setRegistering} />
      {dialogs}
    </div>
  );
}

/**
 * One query of sums feeds the three tiles. Until its data arrives each value is undefined, which
 * leaves it to the tile to show that there is no figure yet.
 */
function PayrollTotals({ filters }: { filters: EmployeePaymentFilters }) {
  const mode = useFigure(AMOUNTS);
  const { data, error, refetch } = useEmployeePaymentStats(filters);
  // Common to the three tiles, since they rest on the same query: an error shows in all of them,
  // and a retry from one fetches the sums for all.
  const tile = { mode, figure: AMOUNTS, error, onRetry: () => void refetch() };
  return (
    <div className="grid shrink-0 grid-cols-3 gap-3">
      <FigureTile
        {...tile}
        label="Total Pagado"
        tone="success"
        value={data && formatMoney(data.totalPaid)}
        note="Pagos completados"
      />
      <FigureTile
        {...tile}
        label="Total Pendiente"
        tone="warning"
        value={data && formatMoney(data.totalPending)}
        note="Pagos pendientes"
      />
      <FigureTile
        {...tile}
        label="Total Nómina"
        tone="accent"
        value={data && formatMoney(data.totalAmount)}
        note="Todos los pagos"
      />
    </div>
  );
}

/**
 * Exports the range shown in the tab, not the rows that the table has filtered or paged. The range
 * may be null, and payrollExportPeriod then has to settle the period with the help of today.
 */
function ExportButton({ range }: { range: PayrollRange | null }) {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const exportPayroll = usePayrollExport();
  // The pending state of this action drives both the loading look and the text of the button. The
  // success message takes its count and file name from the result of the export, not from the
  // table.
  const exporting = useAction(exportPayroll, {
    onSuccess: ({ fileName, rowCount }) =>
      toast.success(`Nómina exportada (${formatCount(rowCount)} registros)`, { description: fileName }),
    onError: (error) => toast.error(messageForUser(error, 'No se pudo exportar la nómina')),
  });
  return (
    <Button
      variant="neutral"
      outline
      isLoading={exporting.isPending}
      icon={<Download aria-hidden />}
      onClick={() => exporting.mutate({ ...payrollExportPeriod(range, today), zone })}
    >
      {exporting.isPending ? 'Exportando...' : payrollExportButtonLabel(range)}
    </Button>
  );
}
