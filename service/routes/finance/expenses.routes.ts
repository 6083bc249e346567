/** Expenses and the gym's expense policy. */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import { byCaller, crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/expenses',
    table: expenses,
    fields:
      'branchId authorizedBy receivedBy concept amount category date comments paymentMethod invoiceNumber receiptUrl ' +
      'paidAt paymentReference dueDate paidBy approvedBy approvedAt pettyCashCategory transactionId',
    createOnlyFields: 'expenseType sessionId',
    serverFields: byCaller('created_by'),
  }),
  ...crudRoutes({
    path: '/expense-policies',
    table: expensePolicies,
    fields: 'receptionLookbackDays receptionLookaheadDays purchaseApprovalThreshold',
  }),
];
