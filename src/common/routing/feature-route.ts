/**
 * What a feature's `<name>.routes.ts` exports by default: its pages by route pattern. The frame collects these files by
 * itself and puts the patterns into its own order.
 */
import { createElement, lazy, useState, type ComponentType, type FunctionComponent } from 'react';

export interface RoutePage extends FunctionComponent<any> {
  /** Fetches the page's code ahead, so that opening it waits for nothing. */
  preload: () => Promise<unknown>;
}

export type FeatureRoutes = Readonly<Record<string, RoutePage>>;

/**
 * A page whose code comes by itself: `lazyPage(() => import('./member-list-page'), 'MemberListPage')`.
 * The route's parameters arrive as properties under their names.
 */
export function lazyPage<Module, Name extends keyof Module>(load: () => Promise<Module>, name: Name): RoutePage {
  let loaded: ComponentType | undefined;
  const fetchPage = async () => {
    loaded = (await load())[name] as ComponentType;
    return { default: loaded };
  };
  const WaitingPage = lazy(fetchPage);

  function Page(params: object) {
    // React holds back what has once suspended, so fetched pages skip that road. Chosen once: changing it under way
    // would throw the page's state away.
    const [Component] = useState(() => loaded ?? WaitingPage);
    return createElement(Component, params);
  }
  return Object.assign(Page, { preload: fetchPage });
}
