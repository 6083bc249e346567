/** Expenses and the gym's expense policy. */
import { expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(expenses, '/expenses'),
  createRestDispatcher(expensePolicies, '/expense-policies'),
];
