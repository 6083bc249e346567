/*
 * Shows how the monthly salaries of the active employees spread over fixed ranges. The employee
 * list is read as one page, a pure function counts it into buckets, and the drawing part gets only
 * those counts. Salaries that can't be placed travel alongside as two numbers, so that the chart
 * can say what it leaves out.
 */
import { isMaskedAmount } from '@/common/money/money-display';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { DataView } from '@/common/ui/feedback/data-view';
import { type Employee, useEmployeeList } from '@/features/staff/records/public/employees';
import { STAFF_COUNT } from './staff-count';

/** Monthly pesos: the lower bound belongs to the range, the upper one to the next. */
const SALARY_BUCKETS = [
  { label: '< 5k', from: 0, below: 5000 },
  { label: '5k – 10k', from: 5000, below: 10_000 },
  { label: '10k – 15k', from: 10_000, below: 15_000 },
  { label: '15k – 20k', from: 15_000, below: 20_000 },
  { label: '20k – 30k', from: 20_000, below: 30_000 },
  { label: '> 30k', from: 30_000, below: Infinity },
];

/**
 * Only one page is read, so this is also the highest number of employees the chart can count.
 */
const MOST_EMPLOYEES = 500;

/** Salaries that are missing or hidden are in no range, and are counted apart. */
export function salaryDistribution(employees: readonly Pick<Employee, 'monthlySalary'>[]) {
  // The three groups are told apart by the value itself: a number, null or a masked amount. For
  // 5000, null and a masked one, the range "5k – 10k" counts 1, because 5000 fails "below 5000"
  // and passes "from 5000", while missing and hidden are 1 each.
  const salaries = employees.map(({ monthlySalary }) => monthlySalary);
  return {
    buckets: SALARY_BUCKETS.map(({ label, from, below }) => ({
      label,
      count: salaries.filter((salary) => typeof salary === 'number' && salary >= from && salary < below).length,
    })),
    missing: salaries.filter((salary) => salary === null).length,
    hidden: salaries.filter(isMaskedAmount).length,
  };
}

export function SalaryDistributionChart() {
  const active = useEmployeeList({ isActive: true, page: 1, pageSize: MOST_EMPLOYEES });
  return (
    <DataView read={active} what="los sueldos" empty={null}>
      {({ employees }) => <Distribution {...salaryDistribution(employees)} />}
    </DataView>
  );
}

function Distribution({ buckets, missing, hidden }: ReturnType<typeof salaryDistribution>) {
  // With no bar to draw, a text explains why. One hidden salary is enough to name the lack of
  // access, even if the others are missing; an empty staff gets the second text.
  if (buckets.every(({ count }) => count === 0))
    return (
      <p className="text-secondary">
        {hidden > 0 ? 'No tienes acceso a los sueldos de la plantilla.' : 'Aún no hay sueldos registrados.'}
      </p>
    );
  // Both notes can appear together, since an employee is counted in only one of the two groups.
  return (
    <div className="flex flex-col gap-2">
      <BarChart
        label="Distribución de Salarios"
        className="h-65"
        data={buckets}
        category={({ label }) => label}
        categoryTitle={({ label }) => `Rango ${label}`}
        format={STAFF_COUNT}
        series={[{ name: 'Total', value: ({ count }) => count }]}
      />
      {missing > 0 && (
        <p className="text-xs text-secondary">
          {missing} empleado(s) sin sueldo registrado — no aparecen en la gráfica.
        </p>
      )}
      {hidden > 0 && (
        <p className="text-xs text-warning">
          Incompleta: no puedes ver el sueldo de {hidden} empleado(s) — no aparecen en la gráfica.
        </p>
      )}
    </div>
  );
}
