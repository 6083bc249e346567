/** Nodes and older permissions in the user's words. */
import { PERMISSION_LEVELS, PERMISSION_MODULE_LABELS } from '@/common/access/legacy-permissions';
import { groupBy } from '@/common/group-by';
import { nodeLabel } from '@/common/rules/roles/node-labels';

const MODULE_LABELS = new Map<string, string>(Object.entries(PERMISSION_MODULE_LABELS));

const LEVEL_WORDS = new Map([
  ['read', 'ver'],
  ['create', 'crear'],
  ['update', 'editar'],
  ['delete', 'eliminar'],
  ['admin', 'administrar'],
]);

const moduleLabel = (module: string) => MODULE_LABELS.get(module) ?? module;
const levelWord = (level: string) => LEVEL_WORDS.get(level) ?? level;

/** "cash_cut:read" is "Corte de Caja: ver". */
export function pairLabel(pair: string): string {
  const [module, level] = pair.split(':') as [string, string?];
  // A pair without a colon has no level and is returned as it stands.
  return level === undefined ? pair : `${moduleLabel(module)}: ${levelWord(level)}`;
}

const rankOf = (level: string) => {
  const rank = (PERMISSION_LEVELS as readonly string[]).indexOf(level);
  // indexOf gives -1 for an unknown level, which would sort it first; the list's length puts it
  // after the known ones.
  return rank < 0 ? PERMISSION_LEVELS.length : rank;
};

/**
 * Levels are sorted while still raw, because the rank knows "read", not "ver". So "lockers:admin"
 * and "lockers:read" give "ver", "administrar". Repeated levels are kept, and those of equal rank
 * stay in input order, since the sort is stable.
 */
export function residueByModule(pairs: readonly string[]): { module: string; label: string; levels: string[] }[] {
  const parts = pairs.map((pair) => pair.split(':') as [string, string?]);
  return [...groupBy(parts, ([module]) => module)].map(([module, found]) => ({
    module,
    label: moduleLabel(module),
    levels: found
      .map(([, level = '']) => level)
      .sort((a, b) => rankOf(a) - rankOf(b))
      .map(levelWord),
  }));
}

/** «Socios», «Préstamos» */
export const quotedLabels = (keys: readonly string[]): string => keys.map((key) => `«${nodeLabel(key)}»`).join(', ');
