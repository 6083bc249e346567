import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const { LIST, NEW } = ROUTES.APPOINTMENTS;

export default {
  [LIST]: lazyPage(() => import('./page/appointment-page'), 'AppointmentPage'),
  [NEW]: lazyPage(() => import('./booking/new-appointment-page'), 'NewAppointmentPage'),
} satisfies FeatureRoutes;
