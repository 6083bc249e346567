/** The settings that the dialog edits, and what one means for another. */
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { defaultProjectionConfig, type ProjectionConfig } from './public/projection-config';

export type ConfigDraft = Omit<ProjectionConfig, 'id' | 'branchId' | 'expiryAlertDays'>;

/** A product is due soon at least a day before it is urgent. */
export const warningFloor = (criticalThreshold: number): number =>
  Math.max(PROJECTION_CONFIG_BOUNDS.warningThreshold.min, criticalThreshold + 1);

export const withWarningFloor = (draft: ConfigDraft): ConfigDraft => ({
  ...draft,
  warningThreshold: Math.max(draft.warningThreshold, warningFloor(draft.criticalThreshold)),
});

/** The seven values and no others: they are sent as they stand. */
export const draftOf = (config: ProjectionConfig): ConfigDraft => ({
  criticalThreshold: config.criticalThreshold,
  warningThreshold: config.warningThreshold,
  deadStockThresholdDays: config.deadStockThresholdDays,
  expiryMarginDays: config.expiryMarginDays,
  historicalDays: config.historicalDays,
  safetyBufferDays: config.safetyBufferDays,
  reorderCoverageDays: config.reorderCoverageDays,
});

export const DEFAULT_DRAFT = draftOf(defaultProjectionConfig(''));
