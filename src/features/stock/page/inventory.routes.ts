/*
 * Maps the inventory's address to its page, whose code is imported on demand.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.INVENTORY.LIST]: lazyPage(() => import('./inventory-page'), 'InventoryPage'),
} satisfies FeatureRoutes;
