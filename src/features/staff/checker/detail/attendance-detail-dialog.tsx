/** One employee's pay period, one day a row, with what each day is worth. */
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { DayString } from '@/common/days/calendar-days';
import { withoutSeconds } from '@/common/days/clock-times';
import { formatDayLocale } from '@/common/days/date-texts';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { formatDuration } from '@/common/rules/payroll/checker-times';
import type { AttendanceDayStatus } from '@/common/rules/payroll/day-status';
import { attendanceStatusLabel, formatHours, rateBasisText } from '@/common/rules/payroll/payment-texts';
import type { PayrollDayBreakdown } from '@/common/rules/payroll/period-pay';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { MissingClockOutBadge } from '../payroll/missing-clock-out-badge';
import { PayrollAmount } from '../payroll/payroll-amount';
import { PAYROLL_AMOUNTS } from '../payroll/payroll-amounts';
import type { PayrollPeriodDates } from '../payroll/payroll-filters';
import { type EmployeePeriodDetail, useEmployeePeriodDetail } from './use-employee-period-detail';

interface AttendanceDetailDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  employeeId: string;
  period: PayrollPeriodDates;
}

/**
 * Shows exactly one body: the alert after an error, skeleton rows while data is undefined, a
 * sentence when the employee is gone, or the detail. The error is asked first because the hook
 * leaves data undefined in that case too, and the skeleton would otherwise stay there forever.
 */
export function AttendanceDetailDialog({ open, onOpenChange, employeeId, period }: AttendanceDetailDialogProps) {
  // Undefined means not read or not computable, null means that the employee no longer exists. The
  // hook gives no data along with an error of its own, so the alert never stands beside figures.
  const { data, error } = useEmployeePeriodDetail(employeeId, period);
  // The rate below is plain text within the description, not wrapped in PayrollAmount, so whether
  // it may be seen has to be asked here.
  const showsAmounts = useFigure(PAYROLL_AMOUNTS) === 'show';
  // Left empty until the data has arrived, so the line shows just the period at first.
  const rate = data && showsAmounts ? ` · ${rateBasisText(data.employee.rateBasis)}` : '';
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent size="extraWide">
        <DialogHeader>
          <DialogTitle>Detalle de Asistencia - {data?.employee.name ?? 'Cargando...'}</DialogTitle>
          <DialogDescription>
            Periodo: {period.startDate} - {period.endDate}
            {rate}
          </DialogDescription>
        </DialogHeader>
        {error && (
          <Alert kind="danger" title="No se pudieron leer las asistencias de este empleado">
            {error.message} No se muestran horas ni montos porque cualquier cifra saldría de datos que no se pudieron
            leer. Cierra el detalle y usa Refrescar datos en el checador para reintentar.
          </Alert>
        )}
        {!error && data === undefined && <SkeletonRows rows={10} columns={11} />}
        {!error && data === null && <p className="text-secondary">Este empleado ya no está en la plantilla.</p>}
        {data && <PeriodDetail {...data} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Class names are written out in full because Tailwind finds them by scanning the source; one put
 * together from a color's name would get no styles.
 */
const TILE_TONES = { blue: 'text-accent-tone', red: 'text-danger', yellow: 'text-warning', green: 'text-success' };

interface DetailStatTileProps {
  label: string;
  value: ReactNode;
  color: keyof typeof TILE_TONES;
}

/**
 * The group carries the label, so that a screen reader announces the figure together with what it
 * stands for.
 */
const DetailStatTile = ({ label, value, color }: DetailStatTileProps) => (
  <div role="group" aria-label={label} className="rounded-control border border-line px-3 py-2">
    <p className="text-sm text-secondary">{label}</p>
    <p className={mergeClassNames('font-display text-lg font-semibold tabular-nums', TILE_TONES[color])}>{value}</p>
  </div>
);

/**
 * Adds nothing up: the rows come from `days` and the totals from `summary`, which the hook takes
 * from one and the same computation. A figure corrected here alone would no longer agree with the
 * payment.
 */
function PeriodDetail({ days, summary, employee }: EmployeePeriodDetail) {
  const { totalPaidHours, baseSalary, lateDeductions, holidayBonuses } = summary;
  // One element used twice, in the tile and in the last line of the totals, so both show the same
  // text.
  const total = <PayrollAmount>{formatMoney(summary.totalSalary)}</PayrollAmount>;
  // The lines below the base salary, in the order they are shown. The sign stands inside
  // PayrollAmount, so it is treated like the figure. The empty keys tell nothing apart, because
  // each element is rendered alone in its own cell; the name is the key of the line.
  const totals: [string, ReactNode][] = [
    ['Descuentos:', <PayrollAmount key="">-{formatMoney(lateDeductions)}</PayrollAmount>],
    ['Bonos Festivos:', <PayrollAmount key="">+{formatMoney(holidayBonuses)}</PayrollAmount>],
    ['Total a Pagar:', <b key="">{total}</b>],
  ];
  // The table's container takes the focus so that it can be scrolled with the keyboard. In the
  // totals, the wrappers with `contents` have no box of their own, so their terms and values land
  // in the two columns of the list's grid.
  return (
    <>
      <div className="grid grid-cols-4 gap-3">
        <DetailStatTile label="Total Horas" value={formatDuration(summary.totalWorkedHours)} color="blue" />
        <DetailStatTile label="Faltas" value={summary.totalAbsences} color="red" />
        <DetailStatTile label="Retardos" value={summary.totalLateArrivals} color="yellow" />
        <DetailStatTile label="Total a Pagar" value={total} color="green" />
      </div>
      <Table aria-label="Días del periodo" containerClassName="min-h-40 -outline-offset-2" containerTabIndex={0}>
        <TableHeader>
          <tr>
            {COLUMNS.map((title) => (
              <TableHead
                key={title}
                // In two lines where the window is narrow: the day's total must be in sight.
                className={mergeClassNames('whitespace-normal', AMOUNT_COLUMNS.includes(title) && 'text-right')}
              >
                {title}
              </TableHead>
            ))}
          </tr>
        </TableHeader>
        <TableBody>
          {days.map((day) => (
            <DayRow key={day.date} day={day} />
          ))}
        </TableBody>
      </Table>
      <dl className="ml-auto grid w-fit grid-cols-[auto_auto] gap-x-8 gap-y-1 text-right tabular-nums">
        <dt className="text-secondary">Sueldo Base:</dt>
        <dd>
          <PayrollAmount>
            {formatMoney(baseSalary)}
            <span className="block text-xs text-secondary">
              {formatHours(totalPaidHours)} × {formatMoney(employee.rateBasis.hourlyRate)}/hr
            </span>
          </PayrollAmount>
        </dd>
        {totals.map(([name, value]) => (
          <div key={name} className="contents">
            <dt className="text-secondary">{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}

/**
 * Right-aligned in the header. They close COLUMNS, so the last three cells of DayRow have to be
 * these, in this order, with the same alignment.
 */
const AMOUNT_COLUMNS = ['Descuento', 'Bono', 'Total Día'];
/**
 * Eight titles and the three amounts make eleven, the number of cells that DayRow writes and of
 * columns that the skeleton draws. Adding a column means changing all three places. The titles
 * serve as React keys too, so no two may be alike.
 */
const COLUMNS = [
  'Fecha',
  'Día',
  'Entrada Esperada',
  'Salida Esperada',
  'Entrada Real',
  'Salida Real',
  'Horas',
  'Estado',
  ...AMOUNT_COLUMNS,
];

/**
 * Typed as a full record, so a status added to AttendanceDayStatus doesn't compile until it has a
 * tone here. Days off and pending days share the same quiet one.
 */
const STATUS_TONES: Record<AttendanceDayStatus, StatusTone> = {
  present: 'ok',
  absent: 'danger',
  late: 'warning',
  day_off: 'off',
  holiday: 'accent',
  pending: 'off',
};

/**
 * The bonus it speaks of is the adjustment that the payment's breakdown offers to add.
 */
const OVERTIME_NOTE = 'Tiempo extra: no está en el total del día; se paga sólo si se agrega como bono';
const NO_EXIT_NOTE =
  'La entrada se registró pero la salida no: esta jornada cuenta 0 horas hasta que alguien la cierre.';

/** "09 mar". The platform puts a hyphen in between. */
const dayText = (day: DayString) => formatDayLocale(day, { day: '2-digit', month: 'short' }).replace('-', ' ');

/**
 * Null is the usual reason for the dash: no scheduled time, or no entry or exit registered. An
 * empty text gives a dash too.
 */
const shownTime = (time: string | null) => (time ? withoutSeconds(time) : '-');

/**
 * Expects a positive figure and gets the sign separately: a late deduction of 35 is passed as 35
 * with '-'. Zero or less becomes a bare dash, so days without a deduction or bonus stay easy to
 * skim. The totals below the table differ in this and show their zeros.
 */
const amount = (pesos: Pesos, sign: '' | '-' | '+', tone?: string) =>
  pesos > 0 ? (
    <PayrollAmount>
      <span className={tone}>
        {sign}
        {formatMoney(pesos)}
      </span>
    </PayrollAmount>
  ) : (
    '-'
  );

/**
 * Writes its cells in the order of COLUMNS. An arrival 12 minutes late adds "(+12min)" to the
 * entry, and an exit that the system set is marked "(auto)". Overtime appears just beside worked
 * hours, so a day with 0 hours shows a lone dash. The badge for a missing exit stands next to the
 * status and doesn't replace it.
 */
function DayRow({ day }: { day: PayrollDayBreakdown }) {
  const { status, lateMinutes, actualHours, overtimeHours } = day;
  return (
    <TableRow
      className={mergeClassNames(
        day.isHoliday && '[--row-tint:var(--accent-soft)]',
        status === 'day_off' && 'text-secondary',
      )}
    >
      <TableCell>{dayText(day.date)}</TableCell>
      <TableCell>
        {day.dayName} {day.isHoliday && <Badge color="blue">{day.holidayName}</Badge>}
      </TableCell>
      <TableCell>{shownTime(day.scheduledStartTime)}</TableCell>
      <TableCell>{shownTime(day.scheduledEndTime)}</TableCell>
      <TableCell className={lateMinutes > 0 ? 'text-warning' : undefined}>
        {shownTime(day.actualCheckIn)}
        {lateMinutes > 0 && ` (+${lateMinutes}min)`}
      </TableCell>
      <TableCell className={day.wasAutoClosed ? 'text-warning' : undefined}>
        {shownTime(day.actualCheckOut)}
        {day.wasAutoClosed && ' (auto)'}
      </TableCell>
      <TableCell>
        {actualHours > 0 ? formatDuration(actualHours) : '-'}
        {actualHours > 0 && overtimeHours > 0 && (
          <span title={OVERTIME_NOTE} className="ml-1 text-warning">
            +{formatDuration(overtimeHours)} extra
          </span>
        )}
      </TableCell>
      <TableCell>
        <span className="flex gap-1">
          <Status tone={STATUS_TONES[status]}>{attendanceStatusLabel(status)}</Status>
          {day.missingClockOut && <MissingClockOutBadge title={NO_EXIT_NOTE}>Sin salida</MissingClockOutBadge>}
        </span>
      </TableCell>
      <TableCell className="text-right">{amount(day.lateDeduction, '-', 'text-danger')}</TableCell>
      <TableCell className="text-right">{amount(day.holidayBonus, '+', 'text-success')}</TableCell>
      <TableCell className="text-right font-medium">{amount(day.dayTotalPay, '')}</TableCell>
    </TableRow>
  );
}
