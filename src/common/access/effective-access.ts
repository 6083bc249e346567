/** What a set of grants opens, allows and shows over an access tree. */
import { isNavigationKind, type AccessIndex } from './access-index';

export type Grant = 'on' | 'mask';

/**
 * Node key → grant; an absent key is not granted. "mask" has a meaning on figures only.
 * Evaluations are cached by the object's identity: never change one in place, make a new one.
 */
export type AccessGrants = Readonly<Record<string, Grant>>;

/** "mask": the amount keeps its place and shows as asterisks. */
export type FigureMode = 'hide' | 'mask' | 'show';

export const FIGURE_MODE_RANK: Readonly<Record<FigureMode, number>> = { hide: 0, mask: 1, show: 2 };

export interface EffectiveAccess {
  /** Screens that the grants open. */
  open: ReadonlySet<string>;
  /** Screens that are open or lie on the way to a granted one: visible is not open. */
  visible: ReadonlySet<string>;
  allowed: ReadonlySet<string>;
  figures: ReadonlyMap<string, FigureMode>;
  /** For each figure shown on their account, the open screens and allowed actions. */
  impliedBy: ReadonlyMap<string, readonly string[]>;
}

export function computeEffectiveAccess(index: AccessIndex, grants: AccessGrants): EffectiveAccess {
  const nodes = index.order.map((key) => index.nodes.get(key)!);

  const open = new Set<string>();
  for (const { key, kind, parent, explicit, dormant } of nodes) {
    if (!isNavigationKind(kind) || dormant) continue;
    if (grants[key] === 'on' || (!explicit && parent !== null && open.has(parent))) open.add(key);
  }

  const visible = new Set(open);
  const leadsToGranted = new Set<string>();
  for (const { key, kind, parent, dormant } of nodes.toReversed()) {
    if (!isNavigationKind(kind)) continue;
    if (leadsToGranted.has(key)) visible.add(key);
    if (parent !== null && !dormant && (grants[key] === 'on' || leadsToGranted.has(key))) leadsToGranted.add(parent);
  }

  const allowed = new Set<string>();
  const impliedBy = new Map<string, string[]>();
  for (const { key, kind, parent, dormant, def } of nodes) {
    if (kind === 'action' && !dormant && grants[key] === 'on' && visible.has(parent!)) allowed.add(key);
    if (!open.has(key) && !allowed.has(key)) continue;
    for (const figure of def.implies ?? []) {
      const sources = impliedBy.get(figure);
      if (sources) sources.push(key);
      else impliedBy.set(figure, [key]);
    }
  }

  const figures = new Map<string, FigureMode>();
  for (const { key, kind, parent, dormant } of nodes) {
    if (kind !== 'figure') continue;
    const reachable = !dormant && visible.has(parent!);
    if (reachable && (impliedBy.has(key) || grants[key] === 'on')) figures.set(key, 'show');
    else figures.set(key, reachable && grants[key] === 'mask' ? 'mask' : 'hide');
  }
  return { open, visible, allowed, figures, impliedBy };
}

/**
 * The older permissions that an access carries: what its holder needs on the server for everything that they open,
 * do or see in full. Screens that are only visible and masked figures carry nothing.
 */
export function compiledLegacyPairs(index: AccessIndex, access: EffectiveAccess): Set<string> {
  const pairs = new Set<string>();
  for (const key of index.order)
    if (access.open.has(key) || access.allowed.has(key) || access.figures.get(key) === 'show')
      for (const pair of index.nodes.get(key)!.requires) pairs.add(pair);
  return pairs;
}

/** Whether the access reaches a node: a screen that is visible, an action that is allowed, a figure that isn't hidden. */
export function effectiveAllows(index: AccessIndex, access: EffectiveAccess, key: string): boolean {
  const node = index.nodes.get(key);
  if (!node) return false;
  if (node.kind === 'action') return access.allowed.has(key);
  if (node.kind === 'figure') return figureModeIn(access, key) !== 'hide';
  return access.visible.has(key);
}

export function figureModeIn(access: EffectiveAccess, key: string): FigureMode {
  return access.figures.get(key) ?? 'hide';
}
