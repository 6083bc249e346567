/** Each branch's settings of the stock projections: one row, created by the first save. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { branches } from '@main/powersync/tables/gym.tables';
import { inventoryProjectionConfig } from '@main/powersync/tables/inventory.tables';
import { fieldsOf, readBody, readFields } from '../../core/fields';
import { changeRow, createRow, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

/**
 * Taken out because the strict schema below has no consumptionDays, so a body that carries it is
 * refused.
 */
const { consumptionDays: _, ...BOUNDS } = PROJECTION_CONFIG_BOUNDS;

const days = ({ min, max }: { min: number; max: number }) => z.int().min(min).max(max);

/**
 * Each field is required, so a save always carries the whole set and never a part of it. The
 * warning must lie strictly above the critical threshold: 8 and 14 pass, 8 and 8 don't.
 */
const settings = z
  .strictObject({
    historicalDays: days(BOUNDS.historicalDays),
    safetyBufferDays: days(BOUNDS.safetyBufferDays),
    reorderCoverageDays: days(BOUNDS.reorderCoverageDays),
    criticalThreshold: days(BOUNDS.criticalThreshold),
    warningThreshold: days(BOUNDS.warningThreshold),
    deadStockThresholdDays: days(BOUNDS.deadStockThresholdDays),
    expiryMarginDays: days(BOUNDS.expiryMarginDays),
    expiryAlertDays: z.int().min(0),
  })
  .refine(({ criticalThreshold, warningThreshold }) => warningThreshold > criticalThreshold, {
    path: ['warningThreshold'],
    message: 'must be greater than criticalThreshold',
  });

/**
 * Built from the schema's own keys, so the fields a body may carry and the ones read into columns
 * stay one list.
 */
const columns = fieldsOf(inventoryProjectionConfig, Object.keys(settings.shape).join(' '));

export default [
  route('PUT /inventory-projection-config/:branchId', 'inventory:update', (call) => {
    const { id: branch_id } = requireOwn(call, branches, call.params.branchId!);
    const changes = readFields(readBody(call.body, settings), columns);
    // A deleted row doesn't count as stored, so the next save creates a new one with a fresh id.
    // Without this lookup a second save would add a second live row for the branch.
    const stored = call.store.get<{ id: string }>(
      'SELECT id FROM inventory_projection_config WHERE branch_id = ? AND deleted_at IS NULL',
      branch_id,
    );
    return stored
      ? changeRow(call, inventoryProjectionConfig, stored.id, changes)
      : createRow(call, inventoryProjectionConfig, { id: randomUUID(), branch_id, ...changes }).record;
  }),
];
