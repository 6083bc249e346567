/** Expenses and the gym's expense policy. */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(expenses, '/expenses', {
    extraBlacklist: ['status', 'created_by'],
    extraBlacklistOnUpdate: ['expense_type', 'session_id'],
    nullPassthroughKeysOnUpdate: ['received_by', 'payment_method', 'payment_reference', 'invoice_number', 'comments'],
  }),
  // Without a threshold, purchases need no approval.
  createRestDispatcher(expensePolicies, '/expense-policies', {
    nullPassthroughKeysOnUpdate: ['purchase_approval_threshold'],
  }),
];
