import type { Read } from '@/common/async/read';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { DataView } from '@/common/ui/feedback/data-view';
import type { EmployeeStats } from '@/features/staff/records/public/employees';
import { STAFF_COUNT } from './staff-count';

/** Active employees and former ones. */
export const PositionDistributionChart = ({ stats }: { stats: Read<EmployeeStats> }) => (
  <DataView
    read={stats}
    what="los puestos"
    isEmpty={({ total }) => total === 0}
    empty={{ title: 'Aún no hay empleados registrados.' }}
  >
    {({ positionDistribution }) => (
      <BarChart
        horizontal
        label="Distribución por Puesto"
        className="h-70"
        data={positionDistribution.toSorted((a, b) => b.count - a.count)}
        category={({ position }) => position || 'Sin puesto'}
        format={STAFF_COUNT}
        series={[{ name: 'Total', value: ({ count }) => count }]}
      />
    )}
  </DataView>
);
