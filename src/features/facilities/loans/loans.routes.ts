/*
 * Ties the loans route to its page, loaded through a dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.LOANS]: lazyPage(() => import('./loans-page'), 'LoansPage'),
} satisfies FeatureRoutes;
