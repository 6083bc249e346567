/*
 * Ties the list and detail paths of maintenance to their pages, each imported only when it is
 * needed.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.MAINTENANCE.LIST]: lazyPage(() => import('./page/maintenance-page'), 'MaintenancePage'),
  [ROUTES.MAINTENANCE.DETAIL(':id')]: lazyPage(
    () => import('./equipment/equipment-detail-page'),
    'EquipmentDetailPage',
  ),
} satisfies FeatureRoutes;
