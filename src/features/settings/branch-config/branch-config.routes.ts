/*
 * Maps the branch settings route to its page, loaded on demand by export name.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.BRANCH_CONFIG]: lazyPage(() => import('./branch-config-page'), 'BranchConfigPage'),
} satisfies FeatureRoutes;
