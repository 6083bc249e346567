/*
 * Maps the coupons route to its page, imported on demand through lazyPage.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.DISCOUNTS]: lazyPage(() => import('./discounts-page'), 'DiscountsPage'),
} satisfies FeatureRoutes;
