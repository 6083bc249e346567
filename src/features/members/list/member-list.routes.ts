/*
 * Ties the member list route to its page, loaded through a dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERS.LIST]: lazyPage(() => import('./member-list-page'), 'MemberListPage'),
} satisfies FeatureRoutes;
