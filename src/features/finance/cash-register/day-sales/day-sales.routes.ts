/*
 * Ties the day-sales route to its page through a deferred import, so this table doesn't load the
 * page's module by itself.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SALES.DAY_SALES]: lazyPage(() => import('./day-sales-page'), 'DaySalesPage'),
} satisfies FeatureRoutes;
