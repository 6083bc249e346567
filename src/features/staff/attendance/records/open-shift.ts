/** What the door reads of an employee before it writes. */
import { readTimeZoneFor } from '@/common/clock/read-gym-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { readRow } from '@/common/replica/read-rows';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';

/**
 * The employee's newest shift without an exit; null when there is none. A failed read throws: taken for "none", it would
 * record a second entry.
 */
export async function openAttendanceOfEmployee(employeeId: string): Promise<AttendanceRecord | null> {
  const row = await readRow(
    `SELECT * FROM employee_attendance WHERE employee_id = ? AND clock_out IS NULL AND +deleted_at IS NULL
     ORDER BY ${expresionDeInstante('clock_in', 'DESC')} LIMIT 1`,
    [employeeId],
  );
  return row && mapAttendanceRow(row, await readTimeZoneFor({ employeeId }));
}
