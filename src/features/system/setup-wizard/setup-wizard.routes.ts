/*
 * Binds the wizard's settings route to a page whose module is imported lazily.
 */
import { lazyPage, type FeatureRoutes } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.SETUP_WIZARD]: lazyPage(() => import('./setup-wizard-rerun-page'), 'SetupWizardRerunPage'),
} satisfies FeatureRoutes;
