/**
 * Tables that the server alone writes: a local change would be lost, so its transaction becomes a dead letter that
 * names the route to use.
 */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { replicaTables } from '@main/powersync/tables/replica-tables';
import type { UploadOp } from '../upload-contract';
import { dispatcherFor, refuse, type UploadDispatcher } from '../upload-dispatcher';

/**
 * One handler serves all three operations, so no kind of local change to the table gets through.
 */
function refusingDispatcher(name: string, messageOf: (op: UploadOp) => string): UploadDispatcher {
  const handler = refuse(messageOf);
  return dispatcherFor({ name }, { PUT: handler, PATCH: handler, DELETE: handler });
}

/**
 * Names table, operation and row: deleting row e of employee_salaries gives '(op DELETE sobre e)'.
 */
const unsupported = ({ table, op, id }: UploadOp) =>
  `[PowerSync] Escritura local no soportada en \`${table}\` (op ${op} sobre ${id})`;

/**
 * Adds the way to use instead, which therefore has to read well after 'Usa'.
 */
const restOnlyBarrier = (table: string, way: string) =>
  refusingDispatcher(table, (op) => `${unsupported(op)}. Usa ${way}.`);

/**
 * Tables with a message of their own. A table listed here gets no generated mirror message below.
 */
const barriers = [
  restOnlyBarrier('APPOINTMENTS', 'los endpoints REST de /appointments'),
  restOnlyBarrier('SPECIALISTS', 'los endpoints REST de /specialists'),
  restOnlyBarrier('SPECIALIST_SERVICES', 'los endpoints REST de /specialist-services'),
  restOnlyBarrier('cash_payable_employees', 'la proyección del servidor (se recalcula sola)'),
  restOnlyBarrier('cash_payroll_payout_reviews', 'PATCH /cash-register/payroll-payouts/:id/review'),
  restOnlyBarrier('employee_payment_disbursements', 'POST /employee-payments/:id/disbursements'),
  restOnlyBarrier('EMPLOYEES', 'los endpoints REST de /employees'),
  restOnlyBarrier('employee_schedules', 'POST /employee-schedules/bulk-upsert'),
  restOnlyBarrier('employee_positions', 'los endpoints REST de /employee-positions'),
  restOnlyBarrier('employee_salaries', 'PUT /employees/:id/salary'),
  restOnlyBarrier('MEMBERSHIP_HISTORY', 'los endpoints REST de /memberships/subscriptions'),
  restOnlyBarrier('membership_adjustments', 'los endpoints REST de /membership-adjustments'),
  restOnlyBarrier('maintenance_order_events', 'POST /maintenance-orders/:id/comments'),
  refusingDispatcher(
    'inventory_count_classes',
    (op) => `${unsupported(op)}: la clase ABC la calcula el servidor (E8-07 F8).`,
  ),
  // The server keeps a session's places and their count together.
  refusingDispatcher(
    'CLASS_ENROLLMENTS',
    () =>
      '[class-enrollments dispatcher] direct write blocked — use class-enrollments-actions.remote.service (capacity + counter live server-side).',
  ),
  refusingDispatcher(
    'CLASS_ATTENDANCE',
    () => '[class-attendance dispatcher] direct write blocked — use class-attendance-actions.remote.service.',
  ),
];

/**
 * Must be filled before the mirrors are gone through: a table in both lists would have two
 * dispatchers, and the map by table name would keep the later, general one.
 */
const withBarrier = new Set(barriers.map(({ table }) => table));

/** The amounts that the server keeps beside the rows they belong to. */
const serverMirrorBarriers = Object.values<TableDefinition>(replicaTables).flatMap(({ name, writtenBy, mirrorOf }) => {
  // An empty list adds nothing to flatMap. A server table that is no mirror and has no entry above
  // thus stays without a dispatcher, and changes to it are reported as lost.
  if (writtenBy !== 'server' || !mirrorOf || withBarrier.has(name)) return [];
  // The ending of the read permission tells costs from other amounts: inventory_count_line_costs
  // gets the first text, member_fee_amounts the second.
  const what = mirrorOf.permission.endsWith('_costs:read')
    ? `es un espejo de costo que mantiene el servidor desde \`${mirrorOf.table}\` (E8-07)`
    : `es un espejo que mantiene el servidor desde \`${mirrorOf.table}\` (E8-10)`;
  return [refusingDispatcher(name, (op) => `${unsupported(op)}: ${what}.`)];
});

/**
 * The registry takes this list as it is, so a table name may occur in it once.
 */
export default [...barriers, ...serverMirrorBarriers];
