/** The part of the access tree that a search of the guide finds. */
import { accessIndex } from '@/common/access/access-tree';
import { pairLabel } from '../model/labels';
import { accessDef, itemsOfPage, moduleGroups, modulePages, normalizeSearchText } from '../model/tree-lookups';

export interface GuidePage {
  key: string;
  depth: number;
  /** The keys of its tabs, then its actions, then its figures. */
  items: string[];
}

export interface GuideModule {
  key: string;
  pages: GuidePage[];
  /** Its pages and their items. */
  count: number;
}

export interface GuideGroup {
  label: string | null;
  modules: GuideModule[];
}

export const GUIDE_TOTAL = [...accessIndex.nodes.values()].filter(({ dormant }) => !dormant).length;

const LEGACY_PAIR_PATTERN = /^[a-z_]+:(read|create|update|delete|admin)$/;

function guideSearchText(key: string): string {
  const { label, help, route, requires } = accessDef(key)!;
  return normalizeSearchText(
    [label, help, route, key, ...requires, ...requires.map(pairLabel)].filter(Boolean).join(' '),
  );
}

function matcherOf(query: string): (key: string) => boolean {
  const wanted = normalizeSearchText(query);
  if (wanted === '') return () => true;
  // Help texts also mention pairs that their node doesn't require.
  if (LEGACY_PAIR_PATTERN.test(wanted)) return (key) => accessIndex.nodes.get(key)!.requires.includes(wanted);
  return (key) => guideSearchText(key).includes(wanted);
}

/** A page that matches keeps all its items; any other only those that match. */
export function buildPermissionGuide(query: string): GuideGroup[] {
  const matches = matcherOf(query);
  const moduleOf = (key: string): GuideModule => {
    const pages = modulePages(key).flatMap((page) => {
      const isMatch = matches(page.key);
      const items = itemsOfPage(page).filter((item) => isMatch || matches(item));
      return isMatch || items.length > 0 ? { key: page.key, depth: page.depth, items } : [];
    });
    return { key, pages, count: pages.reduce((sum, { items }) => sum + 1 + items.length, 0) };
  };
  return moduleGroups()
    .map(({ label, modules }) => ({ label, modules: modules.map(moduleOf).filter(({ count }) => count > 0) }))
    .filter(({ modules }) => modules.length > 0);
}
