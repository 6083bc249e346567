/*
 * Binds the employee list path and the detail path, with its :id parameter, to pages imported on
 * demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.EMPLOYEES.LIST]: lazyPage(() => import('./list/employee-list-page'), 'EmployeesListPage'),
  [ROUTES.EMPLOYEES.DETAIL(':id')]: lazyPage(() => import('./detail/employee-detail-page'), 'EmployeeDetailPage'),
} satisfies FeatureRoutes;
