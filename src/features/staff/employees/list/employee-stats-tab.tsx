/** How many work here, in which positions and what they cost. */
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { formatWholePesos, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { useEmployeeStats } from '@/features/staff/records/public/employees';
import { MonthlyAttendanceChart } from '../charts/monthly-attendance-chart';
import { PositionDistributionChart } from '../charts/position-distribution-chart';
import { SalaryDistributionChart } from '../charts/salary-distribution-chart';

/**
 * One key governs both salary tiles and the salary chart, so they are shown, masked or hidden
 * together.
 */
const SALARIES = 'hr.employees.stats.salaries';

/**
 * Gives undefined for zero, not an empty text, so that `notice ??` falls back to the usual note of
 * each tile. With 3 hidden salaries the notice names 3 employees instead.
 */
const hiddenSalariesNotice = (count: number): string | undefined =>
  count > 0 ? `No puedes ver el sueldo de ${count} empleado(s) activo(s)` : undefined;

/**
 * A masked amount passes through as it is, because there is no number in it to format.
 */
const pesos = (amount: MaybeMasked) => (isMaskedAmount(amount) ? amount : formatWholePesos(amount));

/**
 * One read feeds the three tiles and the position chart. The attendance and salary charts get no
 * data from here.
 */
export function EmployeeStatsTab() {
  const stats = useEmployeeStats();
  // With 'hide' the salary chart loses its whole card; any mode other than 'show' and 'hide' keeps
  // the card with a masked figure in it.
  const mode = useFigure(SALARIES);
  const { data, error, refetch } = stats;
  // Shared by the three tiles, since they depend on the same read: an error appears on each, and a
  // retry from one reads again for all. It is spread last, so a prop added here replaces one of
  // the same name on a tile.
  const tile = { large: true, error, onRetry: () => void refetch() };
  // Counts the salaries left out of the sums, which matters only to somebody who sees the sums.
  // Until the data arrives the count is 0 and the usual notes stand.
  const notice = mode === 'show' ? hiddenSalariesNotice(data?.hiddenSalaries ?? 0) : undefined;
  return (
    <div className="flex flex-col gap-3">
      <div className="grid gap-3 sm:grid-cols-3">
        <FigureTile
          label="Total de Empleados"
          value={data?.total}
          note={data && `${data.active} activos, ${data.inactive} inactivos`}
          {...tile}
        />
        <FigureTile
          label="Gasto Mensual en Nómina"
          figure={SALARIES}
          mode={mode}
          value={data && pesos(data.totalSalary)}
          note={notice ?? 'Solo empleados activos'}
          {...tile}
        />
        <FigureTile
          label="Salario Promedio"
          figure={SALARIES}
          mode={mode}
          value={data && pesos(data.averageSalary)}
          note={notice ?? 'Promedio de empleados activos'}
          {...tile}
        />
      </div>
      <div className="grid gap-3 lg:grid-cols-2">
        {mode !== 'hide' && (
          <ChartCard title="Distribución de Salarios">
            {mode === 'show' ? <SalaryDistributionChart /> : <MaskedFigure figure={SALARIES} />}
          </ChartCard>
        )}
        <ChartCard title="Asistencia Mensual">
          <MonthlyAttendanceChart />
        </ChartCard>
        <ChartCard title="Distribución por Puesto">
          <PositionDistributionChart stats={stats} />
        </ChartCard>
      </div>
    </div>
  );
}

const ChartCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
    </CardHeader>
    <CardContent>{children}</CardContent>
  </Card>
);
