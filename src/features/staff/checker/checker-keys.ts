/** Every read of the checker's page begins with the same key, so that one call refreshes them all. */
import type { QueryKey } from '@/common/query-keys';

export const attendanceCheckerQueryKeys = {
  all: ['attendance-checker'],
  today: (day: string): QueryKey => ['attendance-checker', 'today', day],
  attendance: (start: string, end: string): QueryKey => ['attendance-checker', 'attendance', start, end],
};
