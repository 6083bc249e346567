/*
 * Maps the sync errors route to a page imported only on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.SYNC_ERRORS]: lazyPage(() => import('./sync-errors-page'), 'SyncErrorsPage'),
} satisfies FeatureRoutes;
