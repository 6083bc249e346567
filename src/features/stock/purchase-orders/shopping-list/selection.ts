/** Which products of the shopping list are ticked and how many of each, while the projection changes underneath. */
import { groupBy } from '@/common/group-by';
import { compararNombres } from '@/features/inventory/products/public/variant-names';
import { MAX_SUGGESTED_QTY, type RestockSuggestion } from '@/features/inventory/projections/public/restock';
import { isPickedByDefault, suggestedPieces, urgencyRank } from '../create/default-pick';
import type { RenglonDeLaLista } from './list-text';

export interface Entrada {
  checked: boolean;
  /** As typed. */
  qty: string;
}

export type SeleccionDeLaLista = ReadonlyMap<string, Entrada>;

export const cantidadSugerida = (item: RestockSuggestion): string => String(suggestedPieces(item));

export function cantidadDeLaLista(text: string): number | null {
  const digits = text.trim();
  const quantity = /^\d+$/.test(digits) ? Number(digits) : 0;
  return quantity >= 1 && quantity <= MAX_SUGGESTED_QTY ? quantity : null;
}

/** Products with enough stock have no entry until the user adds them. */
export const seleccionPorOmision = (items: readonly RestockSuggestion[]): SeleccionDeLaLista =>
  new Map(
    items
      .filter(({ level }) => level !== 'ok')
      .map((item) => [item.id, { checked: isPickedByDefault(item), qty: cantidadSugerida(item) }]),
  );

/** By product: the folio of the order that was just created for it. */
export type Pedidos = ReadonlyMap<string, string>;

/** The ordered products that the projection doesn't count as on the way yet. */
export function ordersStillMissing(ordered: Pedidos, items: readonly RestockSuggestion[]): Pedidos {
  const folios = new Map(items.map(({ id, onOrderFolios }) => [id, onOrderFolios]));
  return new Map([...ordered].filter(([id, folio]) => !folios.get(id)?.includes(folio)));
}

/** What the user set stays; everything else follows the projection; what was just ordered is not bought again. */
export function reconciliarSeleccion(
  selection: SeleccionDeLaLista,
  items: readonly RestockSuggestion[],
  touched: ReadonlySet<string>,
  ordered: Pedidos,
): SeleccionDeLaLista {
  const next = new Map(seleccionPorOmision(items));
  for (const { id } of items) {
    const entry = touched.has(id) && selection.get(id);
    if (entry) next.set(id, entry);
  }
  for (const id of ordersStillMissing(ordered, items).keys()) {
    const entry = next.get(id);
    if (entry) next.set(id, { ...entry, checked: false });
  }
  return next;
}

/** The ticked products that go into the text, and how many have a quantity that must be corrected first. */
export function renglonesDeLaLista(items: readonly RestockSuggestion[], selection: SeleccionDeLaLista) {
  const lines: RenglonDeLaLista[] = [];
  let invalid = 0;
  for (const item of items) {
    const entry = selection.get(item.id);
    if (!entry?.checked) continue;
    const quantity = cantidadDeLaLista(entry.qty);
    if (quantity === null) invalid++;
    else
      lines.push({
        productId: item.id,
        name: item.name,
        quantity,
        unit: item.unitAbbreviation,
        stock: item.stock,
        supplierId: item.supplier?.id ?? null,
        supplierName: item.supplier?.name ?? null,
        supplierPhone: item.supplier?.phone ?? null,
        categoryId: item.category?.id ?? null,
        categoryName: item.category?.name ?? null,
        unitCost: item.cost,
      });
  }
  return { lines, invalid };
}

export interface GrupoDeLaLista {
  key: string;
  supplier: { id: string; name: string; phone: string | null } | null;
  items: RestockSuggestion[];
}

const SIN_PROVEEDOR = 'sin-proveedor';

/** By supplier, those with the most urgent products first. */
export function gruposDeLaLista(items: readonly RestockSuggestion[], selection: SeleccionDeLaLista): GrupoDeLaLista[] {
  const supplierOf = ({ supplier }: RestockSuggestion): GrupoDeLaLista['supplier'] => {
    const name = supplier?.name.trim();
    return supplier && name ? { id: supplier.id, name, phone: supplier.phone?.trim() || null } : null;
  };
  const listed = items.filter(({ id, level }) => level !== 'ok' || selection.has(id));
  const groups = [...groupBy(listed, (item) => supplierOf(item)?.id ?? SIN_PROVEEDOR)].map(([key, group]) => ({
    key,
    supplier: supplierOf(group[0]),
    items: group.toSorted((a, b) => urgencyRank(a.level) - urgencyRank(b.level)),
  }));

  const mostUrgent = ({ items: [first] }: GrupoDeLaLista) => urgencyRank(first!.level);
  return groups.sort(
    (a, b) =>
      Number(a.supplier === null) - Number(b.supplier === null) ||
      mostUrgent(a) - mostUrgent(b) ||
      compararNombres(a.supplier?.name ?? '', b.supplier?.name ?? ''),
  );
}

/** Covered products don't count as left out: ticking the group doesn't tick them. */
export function estadoDelGrupo(items: readonly RestockSuggestion[], selection: SeleccionDeLaLista) {
  const isTicked = ({ id }: RestockSuggestion) => selection.get(id)?.checked === true;
  const marcados = items.filter(isTicked).length;
  const marcables = items.filter((item) => !item.coveredByOrders || isTicked(item)).length;
  const estado = marcados === 0 ? false : marcados === marcables ? true : ('indeterminate' as const);
  return { estado, marcados, marcables };
}
