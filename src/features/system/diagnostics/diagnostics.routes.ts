/*
 * Ties the diagnostics route to its page, whose code loads on demand.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.DIAGNOSTICS]: lazyPage(() => import('./diagnostics-page'), 'DiagnosticsPage'),
} satisfies FeatureRoutes;
