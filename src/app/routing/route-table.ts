/** Binds every route to its page, in the order in which they are tried. */
import type { FeatureRoutes, RoutePage } from '@/common/routing/feature-route';
import { ROUTE_ORDER } from '@/common/routing/route-order';

const routeFiles = import.meta.glob<FeatureRoutes>(
  ['/src/features/**/*.routes.{ts,tsx}', '/src/app/**/*.routes.{ts,tsx}'],
  { eager: true, import: 'default' },
);

export const OFFERED_PAGES: FeatureRoutes = Object.assign({}, ...Object.values(routeFiles));

export interface RouteEntry {
  path: string;
  Page: RoutePage;
  requiresDesktop: boolean;
}

export const ROUTE_TABLE: readonly RouteEntry[] = ROUTE_ORDER.map(({ path, requiresDesktop = false }) => ({
  path,
  Page: OFFERED_PAGES[path]!,
  requiresDesktop,
}));

const untilIdle = () => new Promise<unknown>((resolve) => requestIdleCallback(resolve, { timeout: 2000 }));

/** Fetches the pages' code one by one while the window has nothing else to do, so that opening one is immediate. */
export async function preloadPages(): Promise<void> {
  for (const page of new Set(ROUTE_TABLE.map(({ Page }) => Page))) {
    await untilIdle();
    // A page that can't be fetched says so when it is opened.
    await page.preload().catch(() => {});
  }
}
