/*
 * Maps three settings routes to their pages, each behind a dynamic import that keeps its code in a
 * separate chunk.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

/**
 * Each string must match the module's export name.
 */
export default {
  [ROUTES.SETTINGS.ACCESS]: lazyPage(() => import('./list/roles-page'), 'RolesPage'),
  [ROUTES.SETTINGS.ACCESS_ROLE]: lazyPage(() => import('./editor/role-editor-page'), 'RoleEditorPage'),
  [ROUTES.SETTINGS.PERMISSION_GUIDE]: lazyPage(() => import('./guide/permission-guide-page'), 'PermissionGuidePage'),
} satisfies FeatureRoutes;
