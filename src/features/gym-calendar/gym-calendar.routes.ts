/*
 * Ties the calendar's route to its page, which a dynamic import brings in.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.CALENDAR]: lazyPage(() => import('./calendar-page'), 'CalendarPage'),
} satisfies FeatureRoutes;
