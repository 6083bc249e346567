/** The gym's expense policy. */
import { expensePolicies } from '@main/powersync/tables/cash.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { requireRight } from '../../core/rights';
import type { Call } from '../../core/routes';
import type { Row } from '../../core/rows';

/** The threshold decides which purchases need approval, so changing it takes a right of its own. */
function checkThreshold(call: Call, changes: Row, current: Row = {}): Row {
  const threshold = changes.purchase_approval_threshold;
  if (threshold !== undefined && threshold !== (current.purchase_approval_threshold ?? null))
    requireRight(call, 'finance.expenses.threshold');
  return changes;
}

/** Two computers may each save a first policy while offline. Desks read only one, so a second would be lost unnoticed. */
function checkFirstPolicy(call: Call, row: Row): Row {
  const other = 'SELECT 1 FROM expense_policies WHERE gym_id = ? AND id <> ? AND deleted_at IS NULL';
  if (call.store.get(other, call.session.gymId, String(row.id)))
    throw new Refusal(409, 'El gimnasio ya tiene una configuración de gastos: revísala y vuelve a cambiarla.');
  return checkThreshold(call, row);
}

export default crudRoutes({
  path: '/expense-policies',
  table: expensePolicies,
  rights: {
    create: ['expenses:update', 'finance.expenses.threshold'],
    update: ['expenses:update', 'finance.expenses.threshold'],
    delete: 'finance.expenses.threshold',
  },
  beforeCreate: checkFirstPolicy,
  beforeUpdate: checkThreshold,
});
