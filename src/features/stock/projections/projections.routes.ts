/*
 * Ties the projections route to its page, whose module is imported only on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.INVENTORY.PROJECTIONS]: lazyPage(() => import('./page/stock-projections-page'), 'StockProjectionsPage'),
} satisfies FeatureRoutes;
