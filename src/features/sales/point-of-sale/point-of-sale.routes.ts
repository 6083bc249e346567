/*
 * Ties the sales list's route to its page, loaded on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SALES.LIST]: lazyPage(() => import('./sales-page'), 'SalesPage'),
} satisfies FeatureRoutes;
