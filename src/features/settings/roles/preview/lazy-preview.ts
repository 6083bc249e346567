/** The preview's strip and panel, fetched apart from the start script. */
import { lazyPage } from '@/common/routing/feature-route';

export const LazyVerComoStrip = lazyPage(() => import('./ver-como-strip'), 'VerComoStrip');
export const LazyEditHerePanel = lazyPage(() => import('./edit-here-panel'), 'EditHerePanel');

/** So that a preview never shows a screen without its strip. One that can't be fetched fails when it is shown. */
export const preloadPreview = (): void =>
  void Promise.allSettled([LazyVerComoStrip.preload(), LazyEditHerePanel.preload()]);
