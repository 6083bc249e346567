/*
 * Ties the settings route of the sign-in log to its page, which a dynamic import loads.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.ACCESS_LOG]: lazyPage(() => import('./access-log-page'), 'AccessLogPage'),
} satisfies FeatureRoutes;
