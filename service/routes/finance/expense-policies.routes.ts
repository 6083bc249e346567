/** The gym's expense policy. */
import { expensePolicies } from '@main/powersync/tables/cash.tables';
import { crudRoutes } from '../../core/crud-routes';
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

export default crudRoutes({
  path: '/expense-policies',
  table: expensePolicies,
  rights: {
    create: ['expenses:update', 'finance.expenses.threshold'],
    update: ['expenses:update', 'finance.expenses.threshold'],
    delete: 'finance.expenses.threshold',
  },
  fields: 'receptionLookbackDays receptionLookaheadDays purchaseApprovalThreshold',
  beforeCreate: checkThreshold,
  beforeUpdate: checkThreshold,
});
