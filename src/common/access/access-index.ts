/** The access tree compiled for lookups: every question of a guard, a menu or a route is a map access. */
import type { AccessNodeDef, AccessNodeKind, NavigationKind } from './define-node';

interface AccessNode<K extends string = string> {
  def: AccessNodeDef<K>;
  key: K;
  kind: AccessNodeKind;
  parent: K | null;
  /** In the order of the tree. */
  children: readonly K[];
  requires: readonly string[];
  /** What the conversion of a role without a profile tests. */
  effectiveLegacy: readonly string[];
  explicit: boolean;
  /** No screen offers it, or it lies below such a node: never opened, allowed or shown. */
  dormant: boolean;
}

export interface AccessIndex<K extends string = string> {
  /** Takes any text: keys also come from stored profiles and from the server. */
  nodes: ReadonlyMap<string, AccessNode<K>>;
  /** Every key once, parents before their descendants. */
  order: readonly K[];
  roots: readonly K[];
  /** Screens by their route pattern, without trailing slashes. */
  routes: ReadonlyMap<string, K>;
}

/** A tree or a stored profile that breaks its rules; the message is for the user. */
export class AccessTreeError extends Error {
  override name = 'AccessTreeError';
}

export function isNavigationKind(kind: AccessNodeKind): kind is NavigationKind {
  return kind === 'module' || kind === 'section' || kind === 'tab';
}

export function parentKeyOf(key: string): string | null {
  const dot = key.lastIndexOf('.');
  return dot < 0 ? null : key.slice(0, dot);
}

export function buildAccessIndex<K extends string>(defs: readonly AccessNodeDef<K>[]): AccessIndex<K> {
  const byKey = new Map<string, AccessNodeDef<K>>();
  for (const def of defs) {
    if (byKey.has(def.key)) throw new AccessTreeError(`Clave duplicada: ${def.key}`);
    byKey.set(def.key, def);
  }

  const roots: K[] = [];
  const childrenOf = new Map<string, K[]>();
  for (const { key, kind } of defs) {
    const parentKey = parentKeyOf(key);
    if (parentKey === null) {
      if (kind !== 'module') throw new AccessTreeError(`${key}: una raíz tiene que ser un módulo, no un ${kind}`);
      roots.push(key);
      continue;
    }
    const parent = byKey.get(parentKey);
    if (!parent) throw new AccessTreeError(`${key}: su padre ${parentKey} no existe`);
    if (!isNavigationKind(parent.kind))
      throw new AccessTreeError(
        `${key}: cuelga de ${parentKey}, que es ${parent.kind}; sólo la navegación tiene hijos`,
      );
    if (kind === 'module') throw new AccessTreeError(`${key}: un módulo no puede tener padre (${parentKey})`);
    const siblings = childrenOf.get(parentKey);
    if (siblings) siblings.push(key);
    else childrenOf.set(parentKey, [key]);
  }

  const nodes = new Map<string, AccessNode<K>>();
  const order: K[] = [];
  const routes = new Map<string, K>();
  const visit = (key: K, parent: K | null, dormantAbove: boolean) => {
    const def = byKey.get(key)!;
    const dormant = dormantAbove || def.sinPantalla !== undefined;
    const children = childrenOf.get(key) ?? [];
    const navigates = isNavigationKind(def.kind);
    nodes.set(key, {
      def,
      key,
      kind: def.kind,
      parent,
      children,
      requires: def.requires,
      effectiveLegacy: [...new Set(def.legacy ?? def.requires)],
      explicit: navigates && def.explicit === true,
      dormant,
    });
    order.push(key);
    if (navigates && def.route !== undefined) {
      const route = withoutTrailingSlashes(def.route);
      if (!routes.has(route)) routes.set(route, key);
    }
    for (const child of children) visit(child, key, dormant);
  };
  for (const root of roots) visit(root, null, false);
  return { nodes, order, roots, routes };
}

const ROUTE_ALIASES: ReadonlyMap<string, string> = new Map([['/', '/dashboard']]);

/**
 * The screen that governs a path: the longest route that equals it or covers whole segments of it.
 * Callers ask with the route's pattern ("/members/:id"): a concrete address only matches the shorter "/members".
 */
export function findRouteNode<K extends string>(index: AccessIndex<K>, path: string): K | null {
  const bare = path.split(/[?#]/, 1)[0]!;
  let rest = withoutTrailingSlashes(ROUTE_ALIASES.get(bare) ?? bare);
  while (true) {
    const key = index.routes.get(rest);
    if (key !== undefined) return key;
    const slash = rest.lastIndexOf('/');
    if (slash <= 0) return null;
    rest = rest.slice(0, slash);
  }
}

function withoutTrailingSlashes(path: string): string {
  return path.replace(/\/+$/, '') || '/';
}
