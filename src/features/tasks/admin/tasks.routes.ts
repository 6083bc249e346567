/*
 * Maps the tasks route to its page, whose module loads on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.TASKS]: lazyPage(() => import('./tasks-admin-page'), 'TasksAdminPage'),
} satisfies FeatureRoutes;
