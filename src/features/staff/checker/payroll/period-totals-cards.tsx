/** The period in four figures. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import { fromCents, type Pesos, subtractCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { formatDuration } from '@/common/rules/payroll/checker-times';
import { missingClockOutText } from '@/common/rules/payroll/day-status';
import { payrollTableTotals } from '@/common/rules/payroll/period-pay';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { PAYROLL_AMOUNTS, type PeriodStatuses } from './payroll-amounts';
import { autoClosedLine } from './payroll-texts';
import type { EmployeePayrollSummary } from './use-period-payroll';

/**
 * Reduces the payroll rows to four tiles: headcount, hours, deductions against bonuses, and the
 * total. Counts and hours are added up here, while the money comes from payrollTableTotals, which
 * also takes the payments into account. Until the summaries arrive the sums run over an empty
 * list, and the tile values are withheld so that a zero is not mistaken for a result.
 */
interface PeriodTotalsCardsProps {
  /** Undefined until computed. */
  summaries: readonly EmployeePayrollSummary[] | undefined;
  paymentStatuses: PeriodStatuses;
}

const sumOf = (rows: readonly EmployeePayrollSummary[], valueOf: (row: EmployeePayrollSummary) => number) =>
  rows.reduce((sum, row) => sum + valueOf(row), 0);

export function PeriodTotalsCards({ summaries, paymentStatuses }: PeriodTotalsCardsProps) {
  // Spread into the two money tiles only, so headcount, hours and absences do not depend on the
  // right to see amounts.
  const money = { mode: useFigure(PAYROLL_AMOUNTS), figure: PAYROLL_AMOUNTS };
  const rows = summaries ?? [];
  const hours = formatDuration(sumOf(rows, (row) => row.totalWorkedHours));
  const autoClosed = sumOf(rows, (row) => row.autoClosedDays);
  const withoutExit = sumOf(rows, (row) => row.missingClockOutDays);
  const absences = sumOf(rows, (row) => row.totalAbsences);
  // Statuses that are still null become an empty map, so until they arrive the totals are those of
  // a period without any payment.
  const { totalBonuses, totalDeductions, totalSalary } = payrollTableTotals(rows, paymentStatuses ?? new Map());
  /** Nothing shows before the rows are there. */
  const known = <Value,>(value: Value) => (summaries ? value : undefined);
  return (
    <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
      <FigureTile label="Empleados" value={known(rows.length)} note={known(`${hours} totales`)} />
      <FigureTile
        label="Horas Trabajadas"
        value={known(hours)}
        note={known(`${absences} faltas, ${sumOf(rows, (row) => row.totalLateArrivals)} retardos`)}
      >
        {autoClosed > 0 && <p className="text-xs text-warning">{autoClosedLine(autoClosed)}</p>}
        {withoutExit > 0 && <p className="text-xs text-danger">{missingClockOutText(withoutExit, 'jornada')}</p>}
      </FigureTile>
      <FigureTile
        {...money}
        label="Descuentos / Bonos"
        value={known(
          <>
            <span className="text-danger">-{formatMoney(totalDeductions)}</span>{' '}
            <span className="text-success">+{formatMoney(totalBonuses)}</span>
          </>,
        )}
      >
        <p className="text-xs text-secondary">Neto: {formatMoney(differenceOf(totalBonuses, totalDeductions))}</p>
      </FigureTile>
      <FigureTile {...money} label="Total Nómina" value={known(formatMoney(totalSalary))} note="A pagar este periodo" />
    </div>
  );
}

/**
 * Subtracts in whole cents because pesos are fractions: 0.3 - 0.1 gives 0.19999999999999998 in
 * floating point, while 30 - 10 gives 20 cents and so 0.2. Deductions above the bonuses give a
 * negative net, such as 100 - 150 = -50.
 */
const differenceOf = (a: Pesos, b: Pesos): Pesos => fromCents(subtractCents(toCents(a), toCents(b)));
