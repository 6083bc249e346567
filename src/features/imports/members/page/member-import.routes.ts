/*
 * Ties the member import route to its page, loaded on demand by export name.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.MEMBER_IMPORT]: lazyPage(() => import('./member-import-page'), 'MemberImportPage'),
} satisfies FeatureRoutes;
