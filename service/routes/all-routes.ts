/** Every `<area>/<name>.routes.ts` is found here; its default export is its list of routes. */
/// <reference types="vite/types/importMeta.d.ts" />
import { collectRoutes, type AnyRoute } from '../core/routes';

export const routes = collectRoutes(
  import.meta.glob<AnyRoute[]>('./*/*.routes.ts', { eager: true, import: 'default' }),
);
