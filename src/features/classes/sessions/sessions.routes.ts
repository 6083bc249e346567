/*
 * Maps the class routes to pages that load on demand; each string must match the name its module
 * exports.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.CLASSES.LIST]: lazyPage(() => import('./classes-page'), 'ClassesPage'),
  [ROUTES.CLASSES.SCHEDULE]: lazyPage(() => import('./classes-schedule-page'), 'ClassesSchedulePage'),
  [ROUTES.CLASSES.DETAIL(':id')]: lazyPage(() => import('./class-detail-page'), 'ClassDetailPage'),
} satisfies FeatureRoutes;
