import type { AccessEvent } from '@main/bridge/types/door.types';

/** Whether reception gets the access alert for it. A clean entry only shows a toast. */
export const needsAttention = ({ hasAlerts, accessGranted, employeeInfo }: AccessEvent): boolean =>
  hasAlerts || !accessGranted || employeeInfo !== undefined;
