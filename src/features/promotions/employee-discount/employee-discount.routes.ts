/*
 * Maps the employee discount route to its page, whose module is imported on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.EMPLOYEE_DISCOUNT]: lazyPage(() => import('./employee-discount-page'), 'EmployeeDiscountPage'),
} satisfies FeatureRoutes;
