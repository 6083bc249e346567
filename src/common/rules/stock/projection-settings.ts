/** The numbers that the stock projections work with. A branch may choose its own for some, within these limits. */

/** Days, unless the name says otherwise. */
export const PROJECTION_DEFAULTS = {
  HISTORICAL_DAYS: 90,
  SAFETY_BUFFER_DAYS: 3,
  /** The daily rate is never an average over fewer days. */
  MIN_OBSERVATION_DAYS: 7,
  REORDER_COVERAGE_DAYS: 30,
  LOW_CONFIDENCE_COVERAGE_DAYS: 14,
  STATUS_THRESHOLDS: { CRITICAL: 10, WARNING: 15 },
  /** Days with sales from which on the rate is trusted. */
  CONFIDENCE_THRESHOLDS: { MEDIUM: 7, HIGH: 14 },
  DEAD_STOCK_THRESHOLD_DAYS: 60,
  TREND_COMPARISON_WEEKS: 2,
  /** A fraction, despite its name. */
  TREND_THRESHOLD_PERCENT: 0.1,
  TREND_MIN_AVAILABLE_DAYS: 7,
  MAX_DAYS_REMAINING: 365,
  /** Stored and sent back; no projection uses it any more. */
  EXPIRY_ALERT_DAYS: 30,
  EXPIRY_MARGIN_DAYS: 3,
  SHELF_LIFE_SAMPLE_LOTS: 5,
};

export type ProjectionEngineConfig = typeof PROJECTION_DEFAULTS;

/** Both ends included. `consumptionDays` belongs to a product. */
export const PROJECTION_CONFIG_BOUNDS = {
  historicalDays: { min: 30, max: 180 },
  safetyBufferDays: { min: 1, max: 10 },
  reorderCoverageDays: { min: 15, max: 90 },
  criticalThreshold: { min: 3, max: 15 },
  warningThreshold: { min: 10, max: 30 },
  deadStockThresholdDays: { min: 30, max: 180 },
  expiryMarginDays: { min: 0, max: 30 },
  consumptionDays: { min: 0, max: 365 },
};
