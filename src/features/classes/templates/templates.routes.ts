/*
 * Maps the paths of recurring classes to pages that load on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

/**
 * Creating and editing share this one page, under both creation paths and the edit path.
 */
const formPage = lazyPage(() => import('./class-form-page'), 'NewClassPage');

export default {
  [ROUTES.CLASSES.NEW]: formPage,
  [ROUTES.CLASSES.TEMPLATES.NEW]: formPage,
  [ROUTES.CLASSES.TEMPLATES.EDIT(':id')]: formPage,
  [ROUTES.CLASSES.TEMPLATES.DETAIL(':id')]: lazyPage(() => import('./template-detail-page'), 'TemplateDetailPage'),
} satisfies FeatureRoutes;
