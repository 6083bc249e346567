/*
 * Maps the instructor addresses to pages whose code is loaded on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

/**
 * Creating and editing share one lazy page; the id in the address tells them apart, and the
 * new-instructor route has none.
 */
const formPage = lazyPage(() => import('./instructor-form-page'), 'InstructorFormPage');

export default {
  [ROUTES.CLASSES.INSTRUCTORS.LIST]: lazyPage(() => import('./instructors-page'), 'InstructorsPage'),
  [ROUTES.CLASSES.INSTRUCTORS.NEW]: formPage,
  [ROUTES.CLASSES.INSTRUCTORS.EDIT(':id')]: formPage,
  [ROUTES.CLASSES.INSTRUCTORS.DETAIL(':id')]: lazyPage(
    () => import('./instructor-detail-page'),
    'InstructorDetailPage',
  ),
} satisfies FeatureRoutes;
