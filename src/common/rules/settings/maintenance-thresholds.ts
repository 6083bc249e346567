/** The days left until a machine's service at which it turns red and amber, for a branch that has set none. */
export const MAINTENANCE_THRESHOLDS = { STATUS_THRESHOLDS: { CRITICAL: 7, WARNING: 15 } } as const;
