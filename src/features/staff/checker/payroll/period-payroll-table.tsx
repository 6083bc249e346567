/** The period's payroll, one employee a row: hours, lateness, money, and whether it is paid. */
import { Banknote, Clock, Eye, Lock, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { formatMoney } from '@/common/money/money-display';
import { formatDuration } from '@/common/rules/payroll/checker-times';
import { missingClockOutText } from '@/common/rules/payroll/day-status';
import { formatHours, formatRate, paymentRateExplanation, rateBasisText } from '@/common/rules/payroll/payment-texts';
import { DEFAULT_MONTHLY_WORK_HOURS, payrollRowTotals, type PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { Badge } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { PeriodPaymentStatus } from '@/features/staff/payroll/public/payroll-payments';
import { useFirstRows } from '../use-first-rows';
import { MissingClockOutBadge } from './missing-clock-out-badge';
import { PayrollAmount } from './payroll-amount';
import { PAYROLL_AMOUNTS, type PeriodStatuses } from './payroll-amounts';
import { autoClosedNotice } from './payroll-texts';
import { periodPaymentState } from './period-payment-state';
import type { EmployeePayrollSummary } from './use-period-payroll';

/**
 * Draws the payroll of a period as a table with one row per employee, and footnotes under it that
 * count over the full data. The table works out once whether the viewer may pay and whether
 * amounts may show, and hands both to the memoized rows. A row takes its money from
 * payrollRowTotals and its status, missing days and payable days from periodPaymentState, so the
 * status column and the menu rest on the same result. Choices in the menu leave through the two
 * handlers; nothing here stores a payment or keeps state.
 */
interface RowHandlers {
  onViewDetail: (employeeId: string) => void;
  /** For the whole period, or for days of it that its payments left out. */
  onRegisterPayment: (employeeId: string, days?: PayrollPeriod) => void;
}

interface PeriodPayrollTableProps extends RowHandlers {
  data: readonly EmployeePayrollSummary[];
  /**
   * Null as long as the payments are not known. An employee absent from the map has no payment,
   * which is a different case: the row then shows its status instead of a dash.
   */
  paymentStatuses: PeriodStatuses;
}

/**
 * The order must match the cells of PayrollRow, and a column hidden below xl needs the same class
 * on its cell there, or headings and values would shift against each other. Titles serve as React
 * keys, so they must differ. The actions column is added apart, because it is pinned.
 */
const COLUMNS: readonly (readonly [title: string, className?: string])[] = [
  ['Empleado', 'w-[26%]'],
  ['Puesto', 'w-[10%] max-xl:hidden'],
  ['Horas'],
  ['Faltas', 'text-right max-xl:hidden'],
  ['Retardos', 'text-right max-xl:hidden'],
  ['$/hr', 'text-right max-xl:hidden'],
  ['Descuentos', 'text-right max-xl:hidden'],
  ['Bonos', 'text-right'],
  ['Total', 'text-right'],
  ['Estado Pago'],
];

export function PeriodPayrollTable({ data, paymentStatuses, ...handlers }: PeriodPayrollTableProps) {
  // Without this right the menu of a row is given the detail entry and no payment entry.
  const { hasAccess: mayPay } = usePermissionGuard({
    access: 'hr.checker.payroll.pay',
    accion: 'pagarNomina',
    module: 'payroll',
    permissionLevel: 'create',
  });
  // Tooltips are plain strings, which PayrollAmount cannot wrap. This flag keeps the amounts out
  // of them unless the figure is fully shown.
  const showsAmounts = useFigure(PAYROLL_AMOUNTS) === 'show';
  // Footnotes receives data and not these rows, so its counts do not depend on how many rows are
  // drawn.
  const rows = useFirstRows(data);
  return (
    <>
      <Table aria-label="Nómina del periodo">
        <TableHeader>
          <tr>
            {COLUMNS.map(([title, className]) => (
              <TableHead key={title} className={className}>
                {title}
              </TableHead>
            ))}
            <TableHead pinned>Acciones</TableHead>
          </tr>
        </TableHeader>
        <TableBody>
          {rows.map((row) => (
            <PayrollRow
              key={row.employeeId}
              row={row}
              payment={paymentStatuses?.get(row.employeeId)}
              isPaymentKnown={paymentStatuses !== null}
              mayPay={mayPay}
              showsAmounts={showsAmounts}
              {...handlers}
            />
          ))}
        </TableBody>
      </Table>
      <Footnotes rows={data} />
    </>
  );
}

interface PayrollRowProps extends RowHandlers {
  row: EmployeePayrollSummary;
  payment: PeriodPaymentStatus | undefined;
  /**
   * Tells apart the two reasons for an undefined payment: the statuses are not there yet, or this
   * employee has none.
   */
  isPaymentKnown: boolean;
  mayPay: boolean;
  showsAmounts: boolean;
}

/**
 * The memo only saves work while the props keep their identity. Handlers created anew on each
 * render of the parent would make every row render again.
 */
const PayrollRow = memo(function PayrollRow(props: PayrollRowProps) {
  const { row, payment, isPaymentKnown, mayPay, showsAmounts, onViewDetail, onRegisterPayment } = props;
  const { employeeId, employeeName, position, totalAbsences, totalLateArrivals } = row;
  const { bonuses, deductions, total, paidAmount } = payrollRowTotals(row, payment);
  // The two lists differ when a payment is pending. Say the payment is partial, days 1 to 10 of 15
  // are paid, 11 and 12 are pending, and all were worked: left covers 11 to 15, shown as still
  // missing, while payable covers 13 to 15, so the pending days are not offered a second time.
  const { status, left, payable } = periodPaymentState(row, payment);
  const { label, tone, entry } = PAYMENT_STATES[status];
  // With status none, payable is empty and one enabled entry registers the whole period. With any
  // other status and nothing payable, the same entry stays in the menu disabled, and its label
  // tells the reason.
  const isOpen = status === 'none';
  return (
    <TableRow>
      <TableCell className="font-medium" minWidth="8rem" title={employeeName}>
        {employeeName}
      </TableCell>
      <TableCell minWidth="4.5rem" title={position} className="max-xl:hidden">
        {position}
      </TableCell>
      <TableCell title={hoursTooltip(row, payment, showsAmounts)}>
        <HoursCell row={row} />
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        {totalAbsences > 0 ? <Badge color="red">{totalAbsences}</Badge> : <Nothing>0</Nothing>}
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        {totalLateArrivals > 0 ? <Badge color="yellow">{totalLateArrivals}</Badge> : <Nothing>0</Nothing>}
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        <RateCell row={row} payment={payment} showsAmounts={showsAmounts} />
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        <PayrollAmount>
          {deductions > 0 ? <span className="text-danger">-{formatMoney(deductions)}</span> : <Nothing>$0</Nothing>}
        </PayrollAmount>
      </TableCell>
      <TableCell className="text-right">
        <PayrollAmount>
          {bonuses > 0 ? <span className="text-success">+{formatMoney(bonuses)}</span> : <Nothing>$0</Nothing>}
        </PayrollAmount>
      </TableCell>
      <TableCell className="text-right font-medium">
        <PayrollAmount>{formatMoney(total)}</PayrollAmount>
        {paidAmount !== null && <PaidLine>{formatMoney(paidAmount)}</PaidLine>}
      </TableCell>
      <TableCell>
        {isPaymentKnown ? <Status tone={tone}>{label}</Status> : '—'}
        {left.length > 0 && (
          <span className="block text-xs leading-tight text-warning">Falta {left.map(daysOf).join(', ')}</span>
        )}
      </TableCell>
      <TableCell pinned>
        <RowActionsMenu
          label={`Acciones de ${employeeName}`}
          groups={[
            [
              { action: 'detail', label: 'Ver Detalle', Icon: Eye },
              mayPay && payable.length === 0 && { action: 'pay', label: entry, Icon: Banknote, isDisabled: !isOpen },
              ...payable.map(
                (days) =>
                  mayPay && { action: days.periodStart, label: `Registrar Pago: ${daysOf(days)}`, Icon: Banknote },
              ),
            ],
          ]}
          onAction={(action) => {
            // An action is 'detail', 'pay' or the first day of a payable period. The id 'pay'
            // equals no periodStart, so find gives undefined, which the handler takes as the whole
            // period. The periods of one row must therefore start on different days.
            if (action === 'detail') onViewDetail(employeeId);
            else
              onRegisterPayment(
                employeeId,
                payable.find(({ periodStart }) => periodStart === action),
              );
          }}
        />
      </TableCell>
    </TableRow>
  );
});

/**
 * Used for both the missing days and the menu entries, so that the same period reads alike in the
 * two places.
 */
const daysOf = ({ periodStart, periodEnd }: PayrollPeriod) => formatPayPeriodRange(periodStart, periodEnd);

const Nothing = ({ children }: { children: string }) => <span className="text-secondary">{children}</span>;

/**
 * The entry text is the menu label used when no separate days are payable. The Record type forces
 * a new payment status to get its texts here before the code compiles.
 */
const PAYMENT_STATES: Record<PeriodPaymentStatus['status'], { label: string; tone: StatusTone; entry: string }> = {
  none: { label: 'Sin pago', tone: 'off', entry: 'Registrar Pago' },
  pending: { label: 'Pendiente', tone: 'warning', entry: 'Pago pendiente' },
  partial: { label: 'Pagado en parte', tone: 'warning', entry: 'Pagado en parte' },
  paid: { label: 'Pagado', tone: 'ok', entry: 'Ya pagado' },
};

/**
 * A component of its own, because it calls a hook and the row renders it only when there is a paid
 * amount.
 */
function PaidLine({ children }: { children: string }) {
  // In hide mode the label has to go as well, since wrapping the number alone would leave
  // "Pagado:" with nothing to say. Other modes are left to PayrollAmount.
  const isHidden = useFigure(PAYROLL_AMOUNTS) === 'hide';
  return (
    !isHidden && (
      <span className="block text-xs leading-tight font-normal text-secondary">
        Pagado: <PayrollAmount>{children}</PayrollAmount>
      </span>
    )
  );
}

/**
 * Shows worked hours, while the tooltip of the cell multiplies paid hours by the rate, so the two
 * numbers may differ.
 */
const HoursCell = ({
  row: { totalWorkedHours, autoClosedDays, missingClockOutDays },
}: {
  row: EmployeePayrollSummary;
}) => (
  <span className="flex items-center gap-1.5">
    {formatDuration(totalWorkedHours)}
    {autoClosedDays > 0 && (
      <Badge color="orange" title={autoClosedNotice(autoClosedDays)}>
        <Clock aria-hidden />
        {autoClosedDays} auto
      </Badge>
    )}
    {missingClockOutDays > 0 && (
      <MissingClockOutBadge title={missingClockOutText(missingClockOutDays, 'día')}>
        {`${missingClockOutDays} sin salida`}
      </MissingClockOutBadge>
    )}
  </span>
);

/**
 * Builds one line per fact. Lines about money need showsAmounts; the notices about automatic
 * closings and missing exits appear without it.
 */
function hoursTooltip(row: EmployeePayrollSummary, payment: PeriodPaymentStatus | undefined, showsAmounts: boolean) {
  const { totalPaidHours, hourlyRate, baseSalary, overtimePay, totalOvertimeHours } = row;
  // Stays falsy without a payment or without a frozen rate, and then the line about the paid rate
  // drops out below.
  const rateOfPayment = payment?.frozenHourlyRate && {
    hourlyRate: payment.frozenHourlyRate,
    workedHours: payment.frozenWorkedHours,
    monthlyWorkHours: payment.frozenMonthlyWorkHours,
  };
  // Overtime gets its own line because it is not part of the product above it: 80 hours at 50 give
  // 4000, whatever the overtime adds.
  const amounts = showsAmounts && [
    `Cálculo actual: ${formatHours(totalPaidHours)} × ${formatMoney(hourlyRate)}/hr = ${formatMoney(baseSalary)}`,
    overtimePay > 0 &&
      `Tiempo extra (no incluido): ${formatDuration(totalOvertimeHours)} · ${formatMoney(overtimePay)}`,
    rateOfPayment && `Pagado: ${paymentRateExplanation(rateOfPayment)}`,
  ];
  // Conditions that failed leave false, null or undefined in the list; the filter drops them
  // before the join, so no blank line or "false" appears. A row with nothing to tell gives an
  // empty string.
  return [
    ...(amounts || []),
    row.autoClosedDays > 0 && autoClosedNotice(row.autoClosedDays),
    row.missingClockOutDays > 0 && missingClockOutText(row.missingClockOutDays, 'día'),
  ]
    .filter(Boolean)
    .join('\n');
}

/** A smaller difference comes from rounding. */
const RATE_CHANGED = 0.005;

/** A payment keeps the rate it was computed with, whatever the salary and the schedule are now. */
function RateCell({ row, payment, showsAmounts }: Pick<PayrollRowProps, 'row' | 'payment' | 'showsAmounts'>) {
  const { hourlyRate, rateBasis } = row;
  // A pending payment still shows the current rate; only a paid or partly paid one brings its
  // frozen rate. The test reads the status of the payment itself, not the one periodPaymentState
  // derives, so a payment that left days out keeps its rate here.
  const frozen = payment?.status === 'paid' || payment?.status === 'partial' ? payment.frozenHourlyRate : null;
  if (frozen === null) {
    return (
      <span title={showsAmounts ? rateBasisText(rateBasis) : undefined}>
        <PayrollAmount>{formatMoney(hourlyRate)}</PayrollAmount>
        {rateBasis.source === 'default' && <span className="text-warning"> *</span>}
      </span>
    );
  }
  // False when the rates agree. A current rate of 52.504 against a frozen 52.50 differs by 0.004
  // and adds nothing; 52.51 differs by 0.01 and adds the note.
  const changed =
    Math.abs(hourlyRate - frozen) > RATE_CHANGED &&
    ` · Tarifa actual: ${formatRate(hourlyRate)}/hr (cambio el sueldo o el horario desde entonces)`;
  // The fallback to an empty string keeps the word "false" out of the title when the rate has not
  // changed.
  return (
    <span
      title={showsAmounts ? `Tarifa del pago: ${formatRate(frozen)}/hr${changed || ''}` : undefined}
      className="inline-flex items-center gap-1 text-xs"
    >
      <PayrollAmount>{formatRate(frozen)}</PayrollAmount>
      <Lock aria-label="Tarifa del pago" className="size-3 text-secondary" />
    </span>
  );
}

const REVIEW_FIRST = 'Revisa el detalle del empleado antes de registrar el pago.';

/**
 * When no condition holds, the div has no children and the empty:hidden class removes it together
 * with its border and padding. A wrapper that is always rendered inside would defeat that.
 */
function Footnotes({ rows }: { rows: readonly EmployeePayrollSummary[] }) {
  // Adds days, not employees: one row with 2 and another with 1 give 3.
  const withoutExit = rows.reduce((sum, row) => sum + row.missingClockOutDays, 0);
  const autoClosed = rows.reduce((sum, row) => sum + row.autoClosedDays, 0);
  return (
    <div className="flex flex-col gap-1.5 border-t border-line px-4 py-3 text-xs text-secondary empty:hidden">
      {rows.some(({ rateBasis }) => rateBasis.source === 'default') && (
        <p>
          <span className="text-warning">*</span> Tarifa estimada sobre {DEFAULT_MONTHLY_WORK_HOURS} h/mes: el empleado
          no tiene horario registrado. Con horario se calcula como sueldo mensual ÷ (horas semanales × 4.33).
        </p>
      )}
      {withoutExit > 0 && (
        <p className="flex items-center gap-1.5">
          <TriangleAlert aria-hidden className="size-3.5 shrink-0 text-danger" />
          {missingClockOutText(withoutExit, 'jornada')} {REVIEW_FIRST}
        </p>
      )}
      {autoClosed > 0 && (
        <p className="flex items-center gap-1.5">
          <Clock aria-hidden className="size-3.5 shrink-0 text-warning" />
          {autoClosedNotice(autoClosed)} {REVIEW_FIRST}
        </p>
      )}
    </div>
  );
}
