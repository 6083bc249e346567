/** What the grouping dialog proposes for the products that were ticked, and whether that can be saved. */
import { sqlSpanishOrder } from '@/common/text/collation';
import { normalizarIdentidad } from '@/common/text/identity';
import type { SqlRow } from '@main/bridge/types/db.types';
import {
  compararNombres,
  limpiarEspacios,
  separarBaseComun,
  validarNombresDeVariantes,
  type VariantNameFaults,
} from '../../public/variant-names';

export interface GroupableProduct {
  id: string;
  name: string;
  sku: string;
  /** Null for one that is sold on its own. */
  group: { id: string; name: string; optionName: string | null } | null;
}

export const GROUPABLE_SQL = `
  SELECT p.id, p.name, p.sku, g.id AS group_id, g.name AS group_name, g.option_name
  FROM products p LEFT JOIN product_variant_groups g ON g.id = p.variant_group_id AND g.deleted_at IS NULL
  WHERE p.deleted_at IS NULL ORDER BY ${sqlSpanishOrder('p.name')}`;

export const groupableOf = (row: SqlRow): GroupableProduct => ({
  id: String(row.id),
  name: String(row.name ?? ''),
  sku: String(row.sku ?? ''),
  group:
    row.group_id === null
      ? null
      : {
          id: String(row.group_id),
          name: String(row.group_name ?? ''),
          optionName: row.option_name as string | null,
        },
});

/** "MONSTER Mango" of the product "MONSTER" is "Mango"; a name that begins otherwise stays whole. */
function quitarNombreDelGrupo(productName: string, groupName: string): string {
  const words = limpiarEspacios(productName).split(' ');
  const base = limpiarEspacios(groupName).split(' ').filter(Boolean);
  const isBase = base.every((word, at) => normalizarIdentidad(word) === normalizarIdentidad(words[at]));
  return words.slice(isBase ? base.length : 0).join(' ');
}

export interface ExistingGroup {
  id: string;
  name: string;
  optionName: string | null;
  /** The names of its variants. */
  variantes: string[];
}

export function existingGroupsOf(products: readonly GroupableProduct[]): ExistingGroup[] {
  const groups = new Map<string, ExistingGroup>();
  for (const { name, group } of products) {
    if (!group) continue;
    const known = groups.get(group.id) ?? { ...group, variantes: [] };
    known.variantes.push(quitarNombreDelGrupo(name, group.name));
    groups.set(group.id, known);
  }
  return [...groups.values()].sort((a, b) => compararNombres(a.name, b.name));
}

export interface GroupingChoice {
  /** In the order in which they were ticked. */
  selected: readonly GroupableProduct[];
  /** Null for a new product with variants. */
  target: ExistingGroup | null;
  /** Null until the user types one. */
  typedName: string | null;
  /** By product id. */
  typedVariants: ReadonlyMap<string, string>;
}

export interface GroupingProposal {
  name: string;
  /** As `selected`. */
  variants: string[];
  faults: VariantNameFaults;
  /** How many products have to be ticked. */
  minimum: 1 | 2;
  isReady: boolean;
}

export function proposalOf({ selected, target, typedName, typedVariants }: GroupingChoice): GroupingProposal {
  const common = separarBaseComun(selected.map(({ name }) => name));
  const name = target?.name ?? typedName ?? common.base;
  const givenName = target?.name ?? typedName;
  const variants = selected.map(
    (product, at) =>
      typedVariants.get(product.id) ??
      (givenName === null ? common.restos[at]! : quitarNombreDelGrupo(product.name, givenName)),
  );
  const faults = validarNombresDeVariantes(name, variants, target?.variantes);
  const minimum = target ? 1 : 2;
  return {
    name,
    variants,
    faults,
    minimum,
    isReady: selected.length >= minimum && faults.base === null && faults.variantes.length === 0,
  };
}
