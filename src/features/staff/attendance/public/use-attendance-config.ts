/** The gym's rules for lateness, absences and pay, live. */
import { useMemo } from 'react';
import type { Read } from '@/common/async/read';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import type { QueryKey } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { type AttendanceConfig, resolveAttendanceConfig } from '@/common/rules/payroll/attendance-config';
import { useGymContext } from '@/common/session/use-gym-context';

export const attendanceConfigQueryKeys = {
  all: ['attendance-config'],
  byGym: (gymId: string | null): QueryKey => ['attendance-config', gymId],
};

export interface AttendanceConfigRead extends Read<AttendanceConfig> {
  /** The defaults until the gym's own rules have been read, and where they can't be. */
  data: AttendanceConfig;
  hasStoredConfig: boolean;
}

export function useAttendanceConfig(): AttendanceConfigRead {
  const { gymId } = useGymContext();
  const read = useRecord(
    attendanceConfigQueryKeys.byGym(gymId),
    `SELECT * FROM attendance_config WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${expresionDeInstante('updated_at', 'DESC')} LIMIT 1`,
    [gymId],
    { enabled: gymId !== null },
  );
  return useMemo(
    () => ({ ...read, data: resolveAttendanceConfig(read.data), hasStoredConfig: Boolean(read.data) }),
    [read],
  );
}
