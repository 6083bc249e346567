/*
 * Ties the devices route to its page, whose module is imported on demand.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.ACCESS_CONTROL_DEVICES]: lazyPage(() => import('./devices-page'), 'DevicesPage'),
} satisfies FeatureRoutes;
