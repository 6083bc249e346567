/** What the door reads of an employee before it writes. */
import { readTimeZoneFor } from '@/common/clock/read-gym-days';
import { readRows } from '@/common/replica/read-rows';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import { OPEN_OR_RECENT_SHIFTS, openShiftOf } from '@/common/rules/payroll/overlapping-shifts';

/**
 * The employee's newest shift without an exit; null when there is none. A failed read throws: taken for "none", it would
 * record a second entry.
 */
export async function openAttendanceOfEmployee(employeeId: string): Promise<AttendanceRecord | null> {
  const [rows, zone] = await Promise.all([
    readRows(OPEN_OR_RECENT_SHIFTS, [employeeId, new Date().toISOString()]),
    readTimeZoneFor({ employeeId }),
  ]);
  return openShiftOf(rows.map((row) => mapAttendanceRow(row, zone))) ?? null;
}
