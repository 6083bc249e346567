/** Finding templates by theme, role and text. */
import { matchesSearch } from '@/common/text/search';
import type { TemplateInput } from './announcement-template';
import {
  byLabel,
  labelOfRole,
  resolveRoleKeys,
  type RoleAliases,
  type RoleCatalog,
  type RoleOption,
} from './role-catalog';

/**
 * `ROLE_KEY_PATTERN` admits no asterisk, so this cannot collide with a valid role key.
 */
export const ANY_FILTER_VALUE = '*';

export interface TemplateFilters {
  category: string;
  roleKey: string;
  search: string;
}

export const NO_FILTERS: TemplateFilters = { category: ANY_FILTER_VALUE, roleKey: ANY_FILTER_VALUE, search: '' };

/**
 * A template without roles is for everyone and passes under each role. Aliases are resolved on the
 * template's side only, so `roleKey` has to be a role's real key, not its alias.
 */
const templateMatchesRole = (keys: readonly string[], roleKey: string, aliases: RoleAliases): boolean =>
  roleKey === ANY_FILTER_VALUE || keys.length === 0 || resolveRoleKeys(keys, aliases).includes(roleKey);

export function filterTemplates<Template extends TemplateInput>(
  templates: readonly Template[],
  { category, roleKey, search, aliases }: TemplateFilters & { aliases: RoleAliases },
): Template[] {
  // All three conditions must hold. A template whose category is null passes only while the
  // category is `ANY_FILTER_VALUE`.
  return templates.filter(
    (template) =>
      (category === ANY_FILTER_VALUE || category === template.category) &&
      templateMatchesRole(template.targetRoleKeys, roleKey, aliases) &&
      matchesSearch([template.title, template.body], search),
  );
}

export interface RoleFacet {
  key: string;
  label: string;
  /** What its filter lists: also the templates for everyone. */
  count: number;
}

/** One facet for each role that a template names. */
export function countTemplatesByRole(
  templates: readonly TemplateInput[],
  labelByKey: RoleCatalog['labelByKey'],
  aliases: RoleAliases,
): RoleFacet[] {
  const named = templates.flatMap(({ targetRoleKeys }) => targetRoleKeys);
  // Resolving the keys together gives `limpieza` and its role `rol_7` a single facet. The count
  // uses the filter's own predicate, so the number agrees with the list it announces: one template
  // for everyone and two for `member` make 3.
  return resolveRoleKeys(named, aliases)
    .map((key) => ({
      key,
      label: labelOfRole(key, labelByKey),
      count: templates.filter(({ targetRoleKeys }) => templateMatchesRole(targetRoleKeys, key, aliases)).length,
    }))
    .toSorted((first, second) => second.count - first.count || byLabel(first, second));
}

/**
 * Facets pass through unchanged, also those whose role the catalog lacks. An option with the same
 * key as a facet is dropped, so no role is offered twice.
 */
export function splitRoleOptions(facets: readonly RoleFacet[], options: readonly RoleOption[]) {
  return [facets, options.filter((option) => !facets.some(({ key }) => key === option.key))] as const;
}
