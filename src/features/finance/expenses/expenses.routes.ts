/*
 * Maps the addresses of the expense list and of one expense to pages loaded through dynamic
 * imports.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.EXPENSES.LIST]: lazyPage(() => import('./overview/expenses-page'), 'ExpensesPage'),
  [ROUTES.EXPENSES.DETAIL(':id')]: lazyPage(() => import('./detail/expense-detail-page'), 'ExpenseDetailPage'),
} satisfies FeatureRoutes;
