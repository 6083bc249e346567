/*
 * Ties the arrivals address to its page, which loads through a dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.AFLUENCIA]: lazyPage(() => import('./arrivals-page'), 'AfluenciaPage'),
} satisfies FeatureRoutes;
