/** Expenses and the gym's expense policy. */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import { crudRoutes, setCallerAs } from '../../core/crud-routes';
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

export default [
  ...crudRoutes({
    path: '/expenses',
    table: expenses,
    rights: { create: 'expenses:create', update: 'expenses:update', delete: 'expenses:delete' },
    fields:
      'branchId authorizedBy receivedBy concept amount category date comments paymentMethod invoiceNumber receiptUrl ' +
      'paidAt paymentReference dueDate paidBy approvedBy approvedAt pettyCashCategory transactionId',
    createOnlyFields: 'expenseType sessionId',
    beforeCreate: setCallerAs('created_by'),
  }),
  ...crudRoutes({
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
  }),
];
