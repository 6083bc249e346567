/*
 * Maps the settings route to a lazily imported page; the string must match its exported name.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.ANNOUNCEMENT_TEMPLATES]: lazyPage(
    () => import('./announcement-templates-page'),
    'AnnouncementTemplatesPage',
  ),
} satisfies FeatureRoutes;
