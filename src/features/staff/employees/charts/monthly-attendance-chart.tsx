/*
 * Counts the shifts of each recent day by state and draws them as stacked bars. The counting
 * happens in SQL on the local replica, so one row per day reaches the chart. The start day is
 * derived from today's date and is part of the query key, so a new day leads to a new read.
 */
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { DataView } from '@/common/ui/feedback/data-view';

const ATTENDANCE_CHART_DAYS = 30;

interface AttendanceDay {
  workDate: string;
  present: number;
  late: number;
  absent: number;
  autoClosed: number;
}

/**
 * ELSE 0 makes a day without this status count 0. The status is spliced into the SQL text as it
 * is, so this takes only constants such as those below, not input.
 */
const countOf = (status: string) => `SUM(CASE WHEN status = '${status}' THEN 1 ELSE 0 END)`;

/**
 * Dates are compared as text. A work_date that carries a time sorts after its bare day, so the
 * first day is included either way, and substr brings both forms into one group. A day without
 * shifts yields no row, and so no bar.
 */
const DAYS_SQL = `SELECT substr(work_date, 1, 10) AS work_date, ${countOf('PRESENT')} AS present,
    ${countOf('LATE')} AS late, ${countOf('ABSENT')} AS absent, ${countOf('AUTO_CLOSED')} AS auto_closed
  FROM employee_attendance WHERE work_date >= ? AND +deleted_at IS NULL AND gym_id = ?
  GROUP BY substr(work_date, 1, 10) ORDER BY 1`;

/** What the time clock recorded in all branches. */
export function MonthlyAttendanceChart() {
  const { gymId } = useGymContext();
  // On 31 March this gives 1 March, which the query includes.
  const from = addDaysToDay(useTodayDateString(), -ATTENDANCE_CHART_DAYS);
  // Without a gym nothing is read; 'none' merely keeps the key complete.
  const days = useRows<AttendanceDay>(['employeeAttendanceChart', gymId ?? 'none', from], DAYS_SQL, [from, gymId], {
    enabled: gymId !== null,
  });
  return (
    <DataView
      read={days}
      what="las asistencias"
      empty={{ title: `Sin registros de asistencia en los últimos ${ATTENDANCE_CHART_DAYS} días.` }}
    >
      {(rows) => (
        <BarChart
          stacked
          label="Asistencia Mensual"
          className="h-70"
          data={rows}
          category={({ workDate }) => formatDayLocale(workDate, { day: 'numeric', month: 'short' })}
          series={[
            { name: 'Presente', value: ({ present }) => present, color: 'success' },
            { name: 'Tarde', value: ({ late }) => late, color: 'warning' },
            { name: 'Ausente', value: ({ absent }) => absent, color: 'danger' },
            { name: 'Cierre automático', value: ({ autoClosed }) => autoClosed, color: 'neutral' },
          ]}
        />
      )}
    </DataView>
  );
}
