/*
 * Maps the memberships route to its admin page, whose module loads lazily.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERSHIPS]: lazyPage(() => import('./memberships-admin-page'), 'MembershipsAdminPage'),
} satisfies FeatureRoutes;
