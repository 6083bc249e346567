/*
 * Maps the integrations settings path to its admin page, which is loaded lazily.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.INTEGRATIONS]: lazyPage(() => import('./integrations-admin-page'), 'IntegrationsAdminPage'),
} satisfies FeatureRoutes;
