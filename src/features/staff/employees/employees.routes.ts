import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.EMPLOYEES.LIST]: lazyPage(() => import('./list/employee-list-page'), 'EmployeesListPage'),
} satisfies FeatureRoutes;
