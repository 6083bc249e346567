/**
 * What a feature's `<name>.routes.ts` exports by default: its pages by route pattern. The frame collects these files by
 * itself and puts the patterns into its own order.
 */
import type { ComponentType, LazyExoticComponent } from 'react';

/** The route's parameters arrive as properties under their names. */
export type RoutePage = LazyExoticComponent<ComponentType<any>>;

export type FeatureRoutes = Readonly<Record<string, RoutePage>>;
