/** The gym's roles as templates address them. */
import { compareSpanish } from '@/common/text/collation';
import { ROLE_KEY_PATTERN, roleKeySlug, roleLabel } from './role-keys';

export interface RoleOption {
  key: string;
  label: string;
  /** The gym's own role, not one that all gyms share. */
  isCustom: boolean;
}

/** From the slug of a role's name to its key: "limpieza" finds the role called "Limpieza", whatever its key. */
export type RoleAliases = ReadonlyMap<string, string>;

export interface RoleCatalog {
  /** The active roles. */
  options: RoleOption[];
  /** Also of the inactive ones. */
  labelByKey: ReadonlyMap<string, string>;
  aliases: RoleAliases;
}

export interface RoleRow {
  key: string | null;
  name: string | null;
  gymId: string | null;
  isActive: number | boolean | null;
}

export const byLabel = (first: { label: string }, second: { label: string }) =>
  compareSpanish(first.label, second.label);

export function buildRoleCatalog(rows: readonly RoleRow[]): RoleCatalog {
  const taken = new Map<string, RoleOption & { isActive: boolean }>();
  for (const row of rows) {
    const key = row.key?.trim().toLowerCase() ?? '';
    const isCustom = Boolean(row.gymId);
    if (!ROLE_KEY_PATTERN.test(key) || (taken.has(key) && !isCustom)) continue;
    taken.set(key, { key, label: row.name?.trim() || roleLabel(key), isCustom, isActive: Boolean(row.isActive) });
  }
  const roles = [...taken.values()];
  return {
    options: roles.flatMap(({ isActive, ...option }) => (isActive ? [option] : [])).toSorted(byLabel),
    labelByKey: new Map(roles.map(({ key, label }) => [key, label])),
    aliases: new Map(
      roles.map(({ key, label }) => [roleKeySlug(label), key] as const).filter(([slug]) => !taken.has(slug)),
    ),
  };
}

export const resolveRoleAlias = (key: string, aliases: RoleAliases): string => aliases.get(key) ?? key;

/** Each role once, under the key that the gym has for it. */
export const resolveRoleKeys = (keys: readonly string[], aliases: RoleAliases): string[] => [
  ...new Set(keys.map((key) => resolveRoleAlias(key, aliases))),
];

export const labelOfRole = (key: string, labelByKey: RoleCatalog['labelByKey']): string =>
  labelByKey.get(key) ?? roleLabel(key);

/** Adds the roles that templates address but the gym lacks, so that they can still be unmarked. */
export function withUsedRoles(options: readonly RoleOption[], keys: readonly string[]): RoleOption[] {
  const missing = [...new Set(keys)].filter((key) => !options.some((option) => option.key === key));
  return [...options, ...missing.map((key) => ({ key, label: roleLabel(key), isCustom: false }))];
}
