/** The questions that guards, menus, routes and amounts ask of the signed-in session. */
import { findRouteNode, isNavigationKind } from './access-index';
import { isGrant } from './access-profile';
import { accessIndex, type AccessKey, type FigureKey } from './access-tree';
import {
  compiledLegacyPairs,
  computeEffectiveAccess,
  effectiveAllows,
  FIGURE_MODE_RANK,
  figureModeIn,
  type AccessGrants,
  type EffectiveAccess,
  type FigureMode,
} from './effective-access';

/** The role shown in "Ver como". */
export interface RolePreview {
  roleId: string | null;
  name: string;
  grants: AccessGrants;
}

/** The part of the session store that decides access. */
export interface AccessState {
  isAuthenticated: boolean;
  isSuperAdmin: boolean;
  accessGrants: AccessGrants | null;
  /** Pairs of the user's roles that have no access profile. */
  legacyPermissions: readonly string[] | null;
  preview: RolePreview | null;
}

export interface AccessEvaluation {
  grants: AccessGrants;
  effective: EffectiveAccess;
  /** The older permissions that the grants carry. */
  compiled: ReadonlySet<string>;
}

/** "all": a super administrator outside a preview. null: no access at all. */
export type AccessView = 'all' | AccessEvaluation | null;

const NO_GRANTS: AccessGrants = Object.freeze({});

const evaluations = new WeakMap<AccessGrants, AccessEvaluation>();

export function evaluateAccess(grants: AccessGrants): AccessEvaluation {
  let evaluation = evaluations.get(grants);
  if (!evaluation) {
    const effective = computeEffectiveAccess(accessIndex, grants);
    evaluation = { grants, effective, compiled: compiledLegacyPairs(accessIndex, effective) };
    evaluations.set(grants, evaluation);
  }
  return evaluation;
}

/** What a previewed role sees, cut down to what the viewer has: a preview never shows more than its viewer may see. */
function intersectForPreview(previewed: AccessEvaluation, viewer: AccessEvaluation): AccessEvaluation {
  const [role, own] = [previewed.effective, viewer.effective];
  const figures = new Map<string, FigureMode>();
  for (const [key, mode] of role.figures) {
    const ownMode = figureModeIn(own, key);
    figures.set(key, FIGURE_MODE_RANK[ownMode] < FIGURE_MODE_RANK[mode] ? ownMode : mode);
  }
  const effective: EffectiveAccess = {
    open: intersection(role.open, own.open),
    visible: intersection(role.visible, own.visible),
    allowed: intersection(role.allowed, own.allowed),
    figures,
    impliedBy: new Map([...role.impliedBy].filter(([key]) => figures.get(key) === 'show')),
  };
  return { grants: previewed.grants, effective, compiled: compiledLegacyPairs(accessIndex, effective) };
}

export function makeRolePreview(
  roleId: string | null | undefined,
  name: string | null | undefined,
  grants: Readonly<Record<string, unknown>>,
): RolePreview {
  return {
    roleId: roleId ?? null,
    name: (name ?? '').trim(),
    grants: Object.fromEntries(Object.entries(grants).filter(([, grant]) => isGrant(grant))) as AccessGrants,
  };
}

const previewViews = new WeakMap<AccessGrants, WeakMap<AccessGrants, AccessEvaluation>>();

function previewView(previewed: AccessGrants, viewer: AccessGrants): AccessEvaluation {
  let byViewer = previewViews.get(previewed);
  if (!byViewer) previewViews.set(previewed, (byViewer = new WeakMap()));
  let view = byViewer.get(viewer);
  if (!view) byViewer.set(viewer, (view = intersectForPreview(evaluateAccess(previewed), evaluateAccess(viewer))));
  return view;
}

export function accessViewOf(state: AccessState): AccessView {
  if (!state.isAuthenticated) return null;
  if (state.preview)
    return state.isSuperAdmin
      ? evaluateAccess(state.preview.grants)
      : previewView(state.preview.grants, state.accessGrants ?? NO_GRANTS);
  if (state.isSuperAdmin) return 'all';
  return state.accessGrants && evaluateAccess(state.accessGrants);
}

/** What the viewer has while the screens show another role. */
export function ownAccessState({
  isAuthenticated,
  isSuperAdmin,
  accessGrants,
  legacyPermissions,
}: AccessState): AccessState {
  return { isAuthenticated, isSuperAdmin, accessGrants, legacyPermissions, preview: null };
}

/** Whether grants make a screen visible, allow an action, or show a figure in full or masked. */
export function grantsReachNode(grants: AccessGrants, key: string): boolean {
  return effectiveAllows(accessIndex, evaluateAccess(grants).effective, key);
}

export function isUnrestrictedSuperAdmin(state: AccessState): boolean {
  return accessViewOf(state) === 'all';
}

/** Whether the session reaches the node. For a screen that is seeing it, not opening it: ask `canOpenRoute` for that. */
export function canAccessNode(state: AccessState, key: AccessKey): boolean {
  const view = accessViewOf(state);
  return view === 'all' || (view !== null && effectiveAllows(accessIndex, view.effective, key));
}

export function figureModeFor(state: AccessState, key: FigureKey): FigureMode {
  const view = accessViewOf(state);
  if (view === 'all') return 'show';
  return view ? figureModeIn(view.effective, key) : 'hide';
}

/** Any of the keys, or any of the pairs held through a role without a profile; in a preview the keys alone count. */
export function canByKeysOrLegacy(state: AccessState, keys: readonly AccessKey[], pairs: readonly string[]): boolean {
  if (!state.isAuthenticated) return false;
  if (isUnrestrictedSuperAdmin(state) || keys.some((key) => canAccessNode(state, key))) return true;
  return !state.preview && pairs.some((pair) => state.legacyPermissions?.includes(pair));
}

/** The node that governs a route. Ask with the route's pattern ("/members/:id"), not with a member's address. */
export function routeNodeKey(path: string): AccessKey | null {
  return findRouteNode(accessIndex, path);
}

/**
 * Whether a screen opens. One that is only visible opens for its tabs' sake, when what the user holds elsewhere carries
 * the screen's own pairs; a granted page further below doesn't open it.
 */
function canOpenNode({ effective, compiled }: AccessEvaluation, key: string): boolean {
  const node = accessIndex.nodes.get(key);
  if (!node || !isNavigationKind(node.kind) || !effective.visible.has(key)) return false;
  if (node.requires.length === 0 || effective.open.has(key)) return true;
  return (
    node.children.some((child) => accessIndex.nodes.get(child)!.kind === 'tab' && effective.visible.has(child)) &&
    node.requires.every((pair) => compiled.has(pair))
  );
}

/** A path that no node governs opens for everyone. */
export function canOpenRoute(state: AccessState, path: string): boolean {
  const key = routeNodeKey(path);
  if (key === null) return true;
  const view = accessViewOf(state);
  return view === 'all' || (view !== null && canOpenNode(view, key));
}

/** Where a link to `path` may lead: there, to the first screen below it that opens, or nowhere. */
export function firstAllowedPath(state: AccessState, path: string): string | null {
  const view = accessViewOf(state);
  if (view === 'all') return path;
  const key = view && routeNodeKey(path);
  if (!view || !key) return null;
  if (canOpenNode(view, key)) return path;
  return view.effective.visible.has(key) ? firstOpenRouteBelow(view, key) : null;
}

function firstOpenRouteBelow(view: AccessEvaluation, key: AccessKey): string | null {
  for (const child of accessIndex.nodes.get(key)!.children) {
    const { kind, def } = accessIndex.nodes.get(child)!;
    if (!isNavigationKind(kind)) continue;
    if (def.route && !def.route.includes(':') && canOpenNode(view, child)) return def.route;
    const below = firstOpenRouteBelow(view, child);
    if (below) return below;
  }
  return null;
}

function intersection(first: ReadonlySet<string>, second: ReadonlySet<string>): Set<string> {
  return new Set([...first].filter((key) => second.has(key)));
}
