/*
 * Maps the renewal route with its ':id' to a page that is loaded lazily.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERS.RENEW(':id')]: lazyPage(() => import('./renew-membership-page'), 'RenewMembershipPage'),
} satisfies FeatureRoutes;
