/*
 * Ties the member detail path to a page imported on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERS.DETAIL(':id')]: lazyPage(() => import('./member-detail-page'), 'MemberDetailPage'),
} satisfies FeatureRoutes;
