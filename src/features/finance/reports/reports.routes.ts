/*
 * Maps the report routes to pages imported on demand; home and dashboard share one lazy page, so
 * both paths open the same screen.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const dashboard = lazyPage(() => import('./dashboard/dashboard-page'), 'DashboardPage');

export default {
  [ROUTES.HOME]: dashboard,
  [ROUTES.DASHBOARD]: dashboard,
  [ROUTES.CASH_CUT]: lazyPage(() => import('./cash-cut/cash-cut-page'), 'CashCutPage'),
  [ROUTES.STATISTICS]: lazyPage(() => import('./statistics/statistics-page'), 'StatisticsPage'),
} satisfies FeatureRoutes;
