/*
 * Ties the import route to its page, whose code loads on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.INVENTORY.IMPORT]: lazyPage(() => import('./product-import-page'), 'ProductImportPage'),
} satisfies FeatureRoutes;
