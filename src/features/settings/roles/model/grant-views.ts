/** What a set of grants gives, node by node. The evaluation behind every answer is cached for each grants object. */
import { accessIndex } from '@/common/access/access-tree';
import {
  figureModeIn,
  type AccessGrants,
  type EffectiveAccess,
  type FigureMode,
} from '@/common/access/effective-access';
import { evaluateAccess } from '@/common/access/session-access';
import { parentOf } from './tree-lookups';

/** "some": the screen itself is not granted, but something below it is. Granting every child still gives "some". */
export type Coverage = 'all' | 'some' | 'none';

export const effectiveOf = (grants: AccessGrants): EffectiveAccess => evaluateAccess(grants).effective;

export function grantCoverage(grants: AccessGrants, key: string): Coverage {
  const { open, visible } = effectiveOf(grants);
  if (open.has(key)) return 'all';
  return visible.has(key) ? 'some' : 'none';
}

export const includedByParent = (grants: AccessGrants, key: string): boolean =>
  effectiveOf(grants).open.has(key) && grants[key] !== 'on';

export const isActionGranted = (grants: AccessGrants, key: string): boolean => effectiveOf(grants).allowed.has(key);

export const figureModeUnder = (grants: AccessGrants, key: string): FigureMode =>
  figureModeIn(effectiveOf(grants), key);

/** The granted screens and actions that show a figure in full, whatever its own grant. */
export const impliedByOf = (grants: AccessGrants, key: string): readonly string[] =>
  effectiveOf(grants).impliedBy.get(key) ?? [];

export const parentVisible = (grants: AccessGrants, key: string): boolean =>
  effectiveOf(grants).visible.has(parentOf(key) ?? '');

export const visibleModuleCount = (grants: AccessGrants): number =>
  accessIndex.roots.filter((root) => effectiveOf(grants).visible.has(root)).length;
