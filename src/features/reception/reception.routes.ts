/*
 * Maps the reception path to a page whose module loads on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.RECEPTION]: lazyPage(() => import('./page/reception-page'), 'ReceptionPage'),
} satisfies FeatureRoutes;
