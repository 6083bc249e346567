/*
 * Ties the two locker routes to their pages, whose modules are fetched by dynamic import rather
 * than loaded with this map.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.LOCKERS.LIST]: lazyPage(() => import('./lockers-page'), 'LockersPage'),
  [ROUTES.SETTINGS.LOCKER_CONFIG]: lazyPage(() => import('./locker-config-page'), 'LockerConfigPage'),
} satisfies FeatureRoutes;
