/** Each branch's settings of the stock projections. A branch that has saved none works with the defaults. */
import { useMemo } from 'react';
import type { Read } from '@/common/async/read';
import type { QueryKey } from '@/common/query-keys';
import { type ReadOptions, useRecord } from '@/common/replica/use-rows';
import { PROJECTION_DEFAULTS, type ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { ProjectionConfig as StoredConfig } from '@main/powersync/tables/row-types';
import { projectionConfigService } from '../projection-config-service';

export { PROJECTION_DEFAULTS, type ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';

/**
 * The settings whose types are taken unchanged from the stored row; the expiry margin is declared
 * apart.
 */
type Settings =
  | 'historicalDays'
  | 'safetyBufferDays'
  | 'reorderCoverageDays'
  | 'criticalThreshold'
  | 'warningThreshold'
  | 'deadStockThresholdDays'
  | 'expiryAlertDays';

export interface ProjectionConfig extends Pick<StoredConfig, Settings> {
  /** Null while the branch has no settings of its own. */
  id: string | null;
  branchId: string;
  /**
   * A plain number here, since useProjectionConfig puts the default in place of a margin that the
   * row lacks.
   */
  expiryMarginDays: number;
}

/**
 * The null id is what tells these values from stored ones; the dialog relies on it to recognise a
 * first save.
 */
export const defaultProjectionConfig = (branchId: string): ProjectionConfig => ({
  id: null,
  branchId,
  historicalDays: PROJECTION_DEFAULTS.HISTORICAL_DAYS,
  safetyBufferDays: PROJECTION_DEFAULTS.SAFETY_BUFFER_DAYS,
  reorderCoverageDays: PROJECTION_DEFAULTS.REORDER_COVERAGE_DAYS,
  criticalThreshold: PROJECTION_DEFAULTS.STATUS_THRESHOLDS.CRITICAL,
  warningThreshold: PROJECTION_DEFAULTS.STATUS_THRESHOLDS.WARNING,
  deadStockThresholdDays: PROJECTION_DEFAULTS.DEAD_STOCK_THRESHOLD_DAYS,
  expiryAlertDays: PROJECTION_DEFAULTS.EXPIRY_ALERT_DAYS,
  expiryMarginDays: PROJECTION_DEFAULTS.EXPIRY_MARGIN_DAYS,
});

/** A product is always due soon before it is urgent, whatever is stored. */
export function mergeProjectionConfig(config?: ProjectionConfig | null): ProjectionEngineConfig {
  const { criticalThreshold, expiryMarginDays, ...own } = config ?? defaultProjectionConfig('');
  // Engine settings not listed here keep their defaults. With an urgent limit of 15, a stored
  // warning of 15 becomes 16, while 20 stays. A margin of -2 becomes 0, and one that is not a
  // finite number gives way to the default.
  return {
    ...PROJECTION_DEFAULTS,
    HISTORICAL_DAYS: own.historicalDays,
    SAFETY_BUFFER_DAYS: own.safetyBufferDays,
    REORDER_COVERAGE_DAYS: own.reorderCoverageDays,
    STATUS_THRESHOLDS: {
      CRITICAL: criticalThreshold,
      WARNING: Math.max(own.warningThreshold, criticalThreshold + 1),
    },
    DEAD_STOCK_THRESHOLD_DAYS: own.deadStockThresholdDays,
    EXPIRY_MARGIN_DAYS: Number.isFinite(expiryMarginDays)
      ? Math.max(0, expiryMarginDays)
      : PROJECTION_DEFAULTS.EXPIRY_MARGIN_DAYS,
  };
}

/**
 * The branch is part of the key, so that one branch's settings are never served for another.
 */
const configKey = (branchId: string | null): QueryKey => ['inventory', 'projection-config', branchId];

/**
 * A deleted row doesn't count, so its branch goes back to the defaults. The branch itself is not
 * selected; it is filled in from the argument.
 */
const CONFIG_SQL = `SELECT id, historical_days, safety_buffer_days, reorder_coverage_days, critical_threshold,
    warning_threshold, dead_stock_threshold_days, expiry_alert_days, expiry_margin_days
  FROM inventory_projection_config WHERE branch_id = ? AND deleted_at IS NULL LIMIT 1`;

/** `data` is never missing: the defaults stand in while nothing is read and after a failure. */
export function useProjectionConfig(
  branchId: string | null,
  { enabled = true }: Pick<ReadOptions, 'enabled'> = {},
): Read<ProjectionConfig> & { data: ProjectionConfig } {
  // Without a branch the query stays disabled, even if the caller enables it.
  const read = useRecord<Omit<StoredConfig, 'branchId'>>(configKey(branchId), CONFIG_SQL, [branchId ?? ''], {
    enabled: enabled && Boolean(branchId),
  });
  return useMemo(() => {
    const defaults = defaultProjectionConfig(branchId ?? '');
    const stored = read.data;
    const expiryMarginDays = stored?.expiryMarginDays ?? defaults.expiryMarginDays;
    // Stored values override the defaults, but the margin is written last: a null in the row would
    // otherwise replace the default.
    return { ...read, data: stored ? { ...defaults, ...stored, expiryMarginDays } : defaults };
  }, [read, branchId]);
}

/** The stored row follows with the sync. */
export const useSaveProjectionConfig = () =>
  useServerAction({
    // The id is taken out because the service saves by branch, and only the settings are sent.
    // Without a branch no request is made, and the caller gets a failure result.
    send: async ({ branchId, id: _, ...settings }: ProjectionConfig, key) =>
      branchId ? projectionConfigService.upsert(branchId, settings, key) : notSentResult('Branch ID is required'),
    failure: 'No se pudo guardar la configuración.',
    mayHaveHappened: 'la configuración sí se haya guardado',
  });
