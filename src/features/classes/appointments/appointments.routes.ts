/*
 * Maps the four appointment paths to their pages, each behind a dynamic import and picked by its
 * export name; the detail and edit paths are patterns with `:id`.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const { LIST, NEW, DETAIL, EDIT } = ROUTES.APPOINTMENTS;

export default {
  [LIST]: lazyPage(() => import('./page/appointment-page'), 'AppointmentPage'),
  [NEW]: lazyPage(() => import('./booking/new-appointment-page'), 'NewAppointmentPage'),
  [DETAIL(':id')]: lazyPage(() => import('./detail/appointment-detail-page'), 'AppointmentDetailPage'),
  [EDIT(':id')]: lazyPage(() => import('./edit/edit-appointment-page'), 'EditAppointmentPage'),
} satisfies FeatureRoutes;
