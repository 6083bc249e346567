/*
 * Ties the branches path to its page, whose module is imported on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.BRANCHES]: lazyPage(() => import('./branches-page'), 'BranchesPage'),
} satisfies FeatureRoutes;
