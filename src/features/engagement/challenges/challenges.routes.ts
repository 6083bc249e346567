/*
 * Maps the list and detail paths to pages imported on demand, each picked from its module by
 * export name.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.CHALLENGES.LIST]: lazyPage(() => import('./list/challenges-page'), 'ChallengesPage'),
  [ROUTES.CHALLENGES.DETAIL(':id')]: lazyPage(() => import('./detail/challenge-detail-page'), 'ChallengeDetailPage'),
} satisfies FeatureRoutes;
