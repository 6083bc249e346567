/*
 * Maps the jukebox route to a page loaded by dynamic import.
 */
import { type FeatureRoutes, lazyPage } from '@/common/routing/feature-route';
import { ROUTES } from '@/common/routing/routes';

export default {
  [ROUTES.JUKEBOX]: lazyPage(() => import('./jukebox-page'), 'JukeboxPage'),
} satisfies FeatureRoutes;
