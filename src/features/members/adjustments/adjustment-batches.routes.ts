/*
 * Ties the adjustments path to its page, which a dynamic import loads.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERS.ADJUSTMENTS]: lazyPage(() => import('./adjustment-batches-page'), 'MembershipAdjustmentBatchesPage'),
} satisfies FeatureRoutes;
