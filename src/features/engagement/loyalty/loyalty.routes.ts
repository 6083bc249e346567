/*
 * Maps the loyalty and rewards routes to pages whose modules load through dynamic imports when
 * needed.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.LOYALTY]: lazyPage(() => import('./loyalty-config-page'), 'LoyaltyConfigPage'),
  [ROUTES.REWARDS]: lazyPage(() => import('./rewards-page'), 'RewardsPage'),
} satisfies FeatureRoutes;
