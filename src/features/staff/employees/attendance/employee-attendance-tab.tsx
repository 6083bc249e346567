/** All entries and exits of an employee, as a list and as a calendar. */
import { CalendarDays, List } from 'lucide-react';
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { withoutSeconds } from '@/common/days/clock-times';
import { formatDay, formatDayLocale } from '@/common/days/date-texts';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import { countedShifts } from '@/common/rules/payroll/overlapping-shifts';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { CellText } from '@/common/ui/lists/table';
import { type VirtualColumn, VirtualTable } from '@/common/ui/lists/virtual-table';
import type { Employee } from '@/features/staff/records/public/employees';
import { employeeName } from '../records/employee-texts';
import { AttendanceStatus } from './attendance-status';
import { EmployeeAttendanceCalendar } from './employee-attendance-calendar';

/**
 * The unary plus keeps SQLite from using an index on deleted_at for this term, which leaves the
 * choice to employee_id. The query has no ORDER BY: the order of the list comes from the steps
 * after it.
 */
const ALL_SQL = 'SELECT * FROM employee_attendance WHERE employee_id = ? AND +deleted_at IS NULL';

/** The newest first. */
function useEmployeeAttendance(employeeId: string): Read<AttendanceRecord[]> {
  // The zone is part of the query key because the transform maps each row with it. Without it,
  // rows mapped for one zone could be served for another.
  const zone = useGymTimeZone();
  const read = useRows([...QUERY_KEYS.EMPLOYEE_ATTENDANCE.BY_EMPLOYEE(employeeId), zone], ALL_SQL, [employeeId], {
    transform: (row) => mapAttendanceRow(row, zone),
  });
  // The reversal works in place on the array that countedShifts returns, so that function must
  // hand out a new array and not the rows of the read. The memo keeps the same result until the
  // read changes, which also spares the calendar its own recalculation.
  return useMemo(() => mapRead(read, (shifts) => countedShifts(shifts).reverse()), [read]);
}

/**
 * One read feeds both tabs, so the list and the calendar show the same counted shifts. The list
 * relies on their order, the calendar doesn't: it looks for the earliest clock-in of each day
 * itself.
 */
export function EmployeeAttendanceTab({ employee }: { employee: Employee }) {
  const attendance = useEmployeeAttendance(employee.id);
  return (
    <Card>
      <CardHeader>
        <CardTitle>Registro de Asistencia</CardTitle>
        <CardDescription>Registro de entradas y salidas de {employeeName(employee)}.</CardDescription>
      </CardHeader>
      <DataView
        read={attendance}
        what="las asistencias"
        className="p-4"
        empty={{
          title: 'No hay registros de asistencia',
          description: 'Los registros de asistencia aparecerán aquí una vez que se registren entradas y salidas.',
        }}
      >
        {(shifts) => (
          <DynamicTabs
            className="px-4 pt-2"
            contentClassName="py-3"
            tabs={[
              { key: 'lista', label: 'Lista', icon: List, content: <AttendanceList shifts={shifts} /> },
              {
                key: 'calendario',
                label: 'Calendario',
                icon: CalendarDays,
                content: <EmployeeAttendanceCalendar attendance={shifts} />,
              },
            ]}
          />
        )}
      </DataView>
    </Card>
  );
}

/**
 * An empty string gives the dash too, not only null.
 */
const timeText = (time: string | null) => (time ? withoutSeconds(time) : '—');

/**
 * Declared outside the component, so that the table gets the same array on every render.
 */
const COLUMNS: readonly VirtualColumn<AttendanceRecord>[] = [
  {
    id: 'day',
    header: 'Día',
    width: '12rem',
    className: 'font-medium first-letter:uppercase',
    // The class of the column raises the first letter, for locales that write weekdays in lower
    // case.
    cell: ({ date }) => `${formatDayLocale(date, { weekday: 'long' })}, ${formatDay(date)}`,
  },
  { id: 'status', header: 'Estado', width: '8.5rem', cell: ({ status }) => <AttendanceStatus status={status} /> },
  { id: 'in', header: 'Entrada', width: '5.5rem', cell: ({ checkIn }) => timeText(checkIn) },
  { id: 'out', header: 'Salida', width: '5.5rem', cell: ({ checkOut }) => timeText(checkOut) },
  { id: 'hours', header: 'Horas', width: '4.5rem', cell: ({ workHours }) => workHours ?? '—' },
  {
    id: 'notes',
    header: 'Notas',
    width: 'minmax(6.5rem, 1fr)',
    className: 'text-secondary',
    // Notes are free text of any length, so this column takes the remaining width and the others
    // stay fixed.
    cell: ({ notes }) => (notes ? <CellText>{notes}</CellText> : '—'),
  },
];

/**
 * Rows are identified by the id of the shift and not by the day, since a day can hold several
 * shifts.
 */
const idOf = ({ id }: AttendanceRecord) => id;

/**
 * The fixed height bounds the scroll area. A virtual table needs such a bound to know which rows
 * are in view.
 */
const AttendanceList = ({ shifts }: { shifts: readonly AttendanceRecord[] }) => (
  <div className="flex h-100 flex-col">
    <VirtualTable label="Registro de Asistencia" columns={COLUMNS} rows={shifts} rowId={idOf} />
  </div>
);
