/*
 * Maps the workstation settings route to its page, which is loaded by dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.WORKSTATION]: lazyPage(() => import('./workstation-config-page'), 'WorkstationConfigPage'),
} satisfies FeatureRoutes;
