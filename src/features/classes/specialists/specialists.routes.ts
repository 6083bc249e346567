/*
 * Sends both specialist form routes, new and edit, to one page whose module is imported lazily.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

const { NEW, EDIT } = ROUTES.CLASSES.SPECIALISTS;
const page = lazyPage(() => import('./form/new-specialist-page'), 'NewSpecialistPage');

export default { [NEW]: page, [EDIT(':id')]: page } satisfies FeatureRoutes;
