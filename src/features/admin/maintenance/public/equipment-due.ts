/** The gym's machines, with when each needs its next service. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { IS_OPEN_ORDER } from '@/common/rules/orders/maintenance-orders';
import { useGymContext } from '@/common/session/use-gym-context';
import { sqlSpanishOrder } from '@/common/text/collation';
import {
  defaultMaintenanceThresholds,
  type DueInput,
  type DueThresholds,
  type EquipmentDueStatus,
  type MaintenanceDueSummary,
  maintenanceThresholdsFromBranch,
  rankDueStatuses,
  summarizeDueStatuses,
} from '../equipment/due-status';
import { maintenanceQueryKeys, useMaintenanceBranch } from '../maintenance-queries';

export { dueLabel, type DueState, type EquipmentDueStatus } from '../equipment/due-status';

/** The defaults until the branch's own are read, and when they can't be. */
export function useMaintenanceThresholds(enabled = true): DueThresholds {
  // The branch may be null, and the query is then disabled, which leaves `branch` undefined and
  // the defaults in force.
  const { branchId } = useGymContext();
  const { data: branch } = useRecord<{ critical: unknown; warning: unknown }>(
    maintenanceQueryKeys.THRESHOLDS(branchId),
    `SELECT maintenance_critical_days AS critical, maintenance_warning_days AS warning
     FROM "BRANCHES" WHERE id = ? AND deleted_at IS NULL LIMIT 1`,
    [branchId],
    { enabled: enabled && branchId !== null },
  );
  // Memoized so that the thresholds keep their identity between renders; `useMaintenanceUrgencies`
  // has them among its dependencies and would otherwise rank again each time.
  return useMemo(
    () => (branch ? maintenanceThresholdsFromBranch(branch.critical, branch.warning) : defaultMaintenanceThresholds()),
    [branch],
  );
}

export interface MaintenanceUrgencies {
  /** The most pressing first. */
  urgencies: EquipmentDueStatus[];
  /**
   * Computed from the ranked list itself, so the two always describe the same machines.
   */
  summary: MaintenanceDueSummary;
}

/**
 * The query returns a count where the ranking wants a yes or no; the hook below converts it.
 */
interface UrgencyRow extends Omit<DueInput, 'hasOpenOrder'> {
  openOrders: number;
}

/**
 * Orders are grouped by machine before the join, so each machine gives one row. With three
 * completed and two open orders, a direct join would repeat it; here it gets the latest completion
 * and a count of 2. The left joins keep machines without orders, with a null completion and 0
 * open. `branchClause` is appended to the `WHERE`, so it must be empty or begin with `AND`.
 */
const urgencySql = (branchClause: string) =>
  `SELECT e.id, e.name, e.maintenance_interval_days, e.baseline_maintenance_at, e.created_at,
     done.at AS last_completed_at, COALESCE(open.orders, 0) AS open_orders
   FROM equipment e
   LEFT JOIN (SELECT equipment_id, MAX(${expresionDeInstante('completed_at')}) AS at FROM maintenance_orders
     WHERE status = 'COMPLETED' AND deleted_at IS NULL GROUP BY equipment_id) done ON done.equipment_id = e.id
   LEFT JOIN (SELECT equipment_id, COUNT(*) AS orders FROM maintenance_orders o
     WHERE ${IS_OPEN_ORDER} AND deleted_at IS NULL GROUP BY equipment_id) open
     ON open.equipment_id = e.id
   WHERE e.deleted_at IS NULL AND e.is_active = 1 AND e.status <> 'RETIRED' ${branchClause}
   ORDER BY ${sqlSpanishOrder('e.name')}`;

/**
 * The branch's clause and `params` come from the same call and must be used together, since the
 * clause's placeholders are filled from them.
 */
export function useMaintenanceUrgencies({ enabled = true } = {}): Read<MaintenanceUrgencies> {
  const { branchId, params, equipmentClause } = useMaintenanceBranch('e.branch_id');
  const thresholds = useMaintenanceThresholds(enabled);
  const zone = useGymTimeZone();
  // Among the memo's dependencies, so a new day ranks the machines again even if no row has
  // changed.
  const today = useTodayDateString();
  const rows = useRows<UrgencyRow>(maintenanceQueryKeys.URGENCY(branchId), urgencySql(equipmentClause), params, {
    enabled,
  });
  return useMemo(
    () =>
      mapRead(rows, (machines) => {
        // An `openOrders` of 2 becomes `hasOpenOrder: true` and 0 becomes false; the count goes no
        // further.
        const inputs = machines.map(({ openOrders, ...machine }) => ({ ...machine, hasOpenOrder: openOrders > 0 }));
        const urgencies = rankDueStatuses(inputs, thresholds, today, zone);
        return { urgencies, summary: summarizeDueStatuses(urgencies) };
      }),
    [rows, thresholds, zone, today],
  );
}
