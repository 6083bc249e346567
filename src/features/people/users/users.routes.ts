/*
 * Ties the addresses of the users' list and of one user's detail to pages loaded on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.USERS.LIST]: lazyPage(() => import('./list/users-list-page'), 'UsersListPage'),
  [ROUTES.USERS.DETAIL(':id')]: lazyPage(() => import('./detail/user-detail-page'), 'UserDetailPage'),
} satisfies FeatureRoutes;
