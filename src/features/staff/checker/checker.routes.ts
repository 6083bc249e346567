/*
 * Maps the attendance checker's route to its page, which is loaded through a dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.ATTENDANCE_CHECKER]: lazyPage(() => import('./attendance-checker-page'), 'AttendanceCheckerPage'),
} satisfies FeatureRoutes;
