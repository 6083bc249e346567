/** The access tree as the editor and the guide lay it out. Dormant nodes are left out everywhere. */
import { isNavigationKind } from '@/common/access/access-index';
import { accessIndex } from '@/common/access/access-tree';
import type { AccessNodeDef, AccessNodeKind } from '@/common/access/define-node';
import { MONEY_PAIRS } from '@/common/access/legacy-permissions';
import { stripAccents } from '@/common/text/search';

export const accessDef = (key: string): AccessNodeDef | undefined => accessIndex.nodes.get(key)?.def;

export const kindOf = (key: string): AccessNodeKind | undefined => accessIndex.nodes.get(key)?.kind;

export const parentOf = (key: string): string | null => accessIndex.nodes.get(key)?.parent ?? null;

export const moduleKeyOf = (key: string): string => key.split('.', 1)[0]!;

const isPageKind = (kind: AccessNodeKind | undefined): boolean => kind === 'module' || kind === 'section';

const isDormantKey = (key: string): boolean => accessIndex.nodes.get(key)?.dormant ?? false;

const childrenOf = (key: string): string[] =>
  (accessIndex.nodes.get(key)?.children ?? []).filter((child) => !isDormantKey(child));

export const childScreens = (key: string): string[] =>
  childrenOf(key).filter((child) => isNavigationKind(kindOf(child)!));

/** The screens that open with their parent. */
export const defaultChildren = (key: string): string[] =>
  childScreens(key).filter((child) => !accessDef(child)!.explicit);

/** What a partial grant of this screen chooses among; null when it has no parts. */
export function subdivisionKind(key: string): 'tabs' | 'sections' | null {
  const children = defaultChildren(key);
  if (children.length === 0) return null;
  return children.some((child) => kindOf(child) === 'tab') ? 'tabs' : 'sections';
}

/** The nearest module or section at or above a node. */
export function owningPageKey(key: string): string {
  const parent = parentOf(key);
  return parent === null || isPageKind(kindOf(key)) ? key : owningPageKey(parent);
}

export interface PageEntry {
  key: string;
  /** 0 for the module itself. */
  depth: number;
  /** These three include what lies under the page's tabs. */
  tabs: string[];
  actions: string[];
  figures: string[];
  subPages: string[];
}

export const itemsOfPage = ({ tabs, actions, figures }: PageEntry): string[] => [...tabs, ...actions, ...figures];

function pagesFrom(key: string, depth: number): PageEntry[] {
  const page: PageEntry = { key, depth, tabs: [], actions: [], figures: [], subPages: [] };
  const lists = {
    tab: page.tabs,
    action: page.actions,
    figure: page.figures,
    section: page.subPages,
    module: page.subPages,
  };
  const collect = (parent: string) => {
    for (const child of childrenOf(parent)) {
      lists[kindOf(child)!].push(child);
      if (kindOf(child) === 'tab') collect(child);
    }
  };
  collect(key);
  return [page, ...page.subPages.flatMap((subPage) => pagesFrom(subPage, depth + 1))];
}

const PAGES_BY_MODULE = new Map<string, readonly PageEntry[]>(
  accessIndex.roots.map((root) => [root, pagesFrom(root, 0)]),
);

/** The module's own page, then each section followed by its own. */
export const modulePages = (moduleKey: string): readonly PageEntry[] => PAGES_BY_MODULE.get(moduleKey) ?? [];

const MODULE_GROUP_LABELS: Readonly<Record<string, string>> = { admin: 'Administración' };

export interface ModuleGroup {
  group: string | null;
  label: string | null;
  modules: string[];
}

/** Runs of consecutive modules with the same group. */
export function moduleGroups(): ModuleGroup[] {
  const runs: ModuleGroup[] = [];
  for (const root of accessIndex.roots) {
    const group = accessDef(root)!.group ?? null;
    const last = runs.at(-1);
    if (last?.group === group) last.modules.push(root);
    else runs.push({ group, label: group && (MODULE_GROUP_LABELS[group] ?? group), modules: [root] });
  }
  return runs;
}

export const normalizeSearchText = (text: string): string => stripAccents(text).toLowerCase().trim();

/** The keys whose label or help contains the query, by module. */
export function searchAccessTree(query: string): Map<string, Set<string>> {
  const wanted = normalizeSearchText(query);
  const found = new Map<string, Set<string>>();
  if (wanted === '') return found;
  for (const { key, def, dormant } of accessIndex.nodes.values()) {
    if (dormant || ![def.label, def.help ?? ''].some((text) => normalizeSearchText(text).includes(wanted))) continue;
    found.set(moduleKeyOf(key), (found.get(moduleKeyOf(key)) ?? new Set<string>()).add(key));
  }
  return found;
}

export type GrantedApartReason = 'dinero' | 'puede escribir' | 'aparte';

export const GRANTED_APART_TITLES: Readonly<Record<GrantedApartReason, string>> = {
  dinero: 'Dinero: se concede aparte',
  'puede escribir': 'Puede escribir: se concede aparte',
  aparte: 'Pide otro módulo: se concede aparte',
};

/** Why a screen doesn't open with its parent; null when it does. */
export function grantedApartReason(key: string): GrantedApartReason | null {
  const node = accessIndex.nodes.get(key);
  if (!node?.explicit) return null;
  const showsMoney = node.def.implies?.some((figure) => accessDef(figure)?.money);
  if (showsMoney || node.requires.some((pair) => MONEY_PAIRS.has(pair))) return 'dinero';
  return node.requires.some((pair) => !pair.endsWith(':read')) ? 'puede escribir' : 'aparte';
}
