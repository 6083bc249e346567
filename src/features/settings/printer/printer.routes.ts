/*
 * Maps the ticket settings route to its page, whose module a dynamic import loads.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.SETTINGS.PRINTER_CONFIG]: lazyPage(() => import('./printer-config-page'), 'PrinterConfigPage'),
} satisfies FeatureRoutes;
