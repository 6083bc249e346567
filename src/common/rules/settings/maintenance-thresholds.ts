import { branches } from '@main/powersync/tables/gym.tables';

/** The days left until a machine's service at which it turns red and amber, for a branch that has set none. */
export const MAINTENANCE_THRESHOLDS = {
  STATUS_THRESHOLDS: {
    CRITICAL: branches.columns.maintenance_critical_days.default,
    WARNING: branches.columns.maintenance_warning_days.default,
  },
} as const;
