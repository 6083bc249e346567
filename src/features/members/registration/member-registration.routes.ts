/*
 * Maps the registration route to its page, which a dynamic import loads separately.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MEMBERS.NEW]: lazyPage(() => import('./member-registration-page'), 'MemberRegistrationPage'),
} satisfies FeatureRoutes;
