/*
 * Ties the hub addresses and the kit's page to modules that load on demand. The hubs share one
 * import, while the kit's page has its own, so opening a hub doesn't request it.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const load = () => import('./section-pages');

export default {
  [ROUTES.ADMIN.REPORTS]: lazyPage(load, 'ReportsIndexPage'),
  [ROUTES.ADMIN.FINANCE]: lazyPage(load, 'FinanceIndexPage'),
  [ROUTES.ADMIN.PROMOTIONS]: lazyPage(load, 'PromotionsIndexPage'),
  [ROUTES.ADMIN.RESOURCES]: lazyPage(load, 'ResourcesIndexPage'),
  [ROUTES.ADMIN.HR]: lazyPage(load, 'HumanResourcesIndexPage'),
  [ROUTES.ADMIN.SETTINGS]: lazyPage(load, 'SettingsIndexPage'),
  [ROUTES.COMPONENTS]: lazyPage(() => import('./components-page'), 'Components'),
} satisfies FeatureRoutes;
