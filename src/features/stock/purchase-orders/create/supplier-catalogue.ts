/** The products that one supplier sells, each with what the restock projection says about it. */
import { compareSpanish } from '@/common/text/collation';
import { countOf } from '@/common/text/counts';
import { describeOnOrder, describeRestockReason } from '@/features/inventory/projections/public/projection-texts';
import {
  RESTOCK_LEVELS,
  type RestockLevel,
  type RestockSuggestion,
} from '@/features/inventory/projections/public/restock';
import type { ProductoDelCatalogo } from '../records/order-rows';
import { isPickedByDefault, suggestedPieces, urgencyRank } from './default-pick';
import {
  type ChosenSupplier,
  fusionarRenglones,
  coincideConBusqueda,
  normalizarTexto,
  type RenglonDelPedidoNuevo,
  renglonDeProducto,
  wholePieces,
} from './order-lines';

/**
 * Turns one supplier's products and the restock projection into catalogue rows, and rows into
 * lines of a new order. sugerenciasDelProveedor and enCaminoPorProducto first index the projection
 * by product id; filasDelCatalogo then joins both maps to the products, and the filters and the
 * search narrow the rows. alternarEnElPedido and marcarLoUrgente add rows to the order through
 * fusionarRenglones and return the lines instead of changing those they get. avisoDeYaPedidos
 * compares the lines with a later state of the projection.
 */
export interface SugerenciaDelCatalogo {
  /** At least 1. */
  sugerida: number;
  nivel: RestockLevel;
  /** "Marcar lo urgente" takes it. */
  marcaSola: boolean;
  motivo: string;
  noSeVende: boolean;
}

/**
 * Kept apart from the suggestion, because a product whose open orders cover the need has this and
 * no suggestion.
 */
export interface EnCamino {
  texto: string;
  /** What is on the way is enough. */
  cubre: boolean;
}

export interface FilaDelCatalogoDelProveedor {
  producto: ProductoDelCatalogo;
  /**
   * Null when the projection has nothing to propose: the product isn't in it, its level is 'ok',
   * or open orders cover the need.
   */
  sugerida: number | null;
  nivel: RestockLevel | null;
  marcaSola: boolean;
  motivo: string | null;
  noSeVende: boolean;
  enCamino: EnCamino | null;
  existencia: number;
  minimo: number;
  agotado: boolean;
  /**
   * Stays false for a product without a minimum. With a minimum of 5, a stock of 5 counts; with a
   * minimum of 0 and a stock of 0 the row is agotado but not enMinimo.
   */
  enMinimo: boolean;
}

export const FILTROS_DEL_CATALOGO = [
  { clave: 'todos', etiqueta: 'Todos', pasa: () => true },
  { clave: 'sugeridos', etiqueta: 'Sugeridos', pasa: ({ sugerida }) => sugerida !== null },
  { clave: 'en-minimo', etiqueta: 'En su mínimo o menos', pasa: ({ enMinimo }) => enMinimo },
  { clave: 'agotados', etiqueta: 'Agotados', pasa: ({ agotado }) => agotado },
] as const satisfies readonly {
  clave: string;
  etiqueta: string;
  pasa: (row: FilaDelCatalogoDelProveedor) => boolean;
}[];

/**
 * Follows from the list above, whose "as const" keeps each clave literal, so a new filter extends
 * this type by itself.
 */
export type FiltroDelCatalogo = (typeof FILTROS_DEL_CATALOGO)[number]['clave'];

/** By product. What is covered by open orders needs no other one. */
export const sugerenciasDelProveedor = (items: readonly RestockSuggestion[]): Map<string, SugerenciaDelCatalogo> =>
  new Map(
    items
      .filter(({ level, coveredByOrders }) => level !== 'ok' && !coveredByOrders)
      .map((item) => [
        item.id,
        {
          sugerida: suggestedPieces(item),
          nivel: item.level,
          marcaSola: isPickedByDefault(item),
          motivo: describeRestockReason(item),
          noSeVende: item.notSellingRecently,
        },
      ]),
  );

/**
 * Unlike the suggestions, this leaves out neither the level 'ok' nor covered products. An item
 * without a text gets no entry, and its row ends up with enCamino null.
 */
export function enCaminoPorProducto(items: readonly RestockSuggestion[]): Map<string, EnCamino> {
  const onTheWay = new Map<string, EnCamino>();
  for (const item of items) {
    const texto = describeOnOrder(item, true);
    if (texto) onTheWay.set(item.id, { texto, cubre: item.coveredByOrders });
  }
  return onTheWay;
}

/**
 * Somebody else may order the same while this order is being built, which would bring everything twice. Null while what
 * the projection proposed is still needed.
 */
export function avisoDeYaPedidos(
  lines: readonly RenglonDelPedidoNuevo[],
  items: readonly RestockSuggestion[],
): string | null {
  // Only lines that came from a suggestion count. A product the user added without one raises no
  // warning, even if it is on its way.
  const proposed = new Set(lines.filter(({ origen }) => origen === 'sugerencia').map(({ productId }) => productId));
  const covered = items.filter(({ id, coveredByOrders }) => coveredByOrders && proposed.has(id));
  if (covered.length === 0) return null;
  // One open order can cover several products, so repeated folios are dropped: products on folios
  // 12 and 12, 15 give "12, 15".
  const folios = [...new Set(covered.flatMap(({ onOrderFolios }) => onOrderFolios))].join(', ');
  const products = countOf(covered.length, 'producto de este pedido ya viene', 'productos de este pedido ya vienen');
  return `${products} en camino (${folios}): revisa si hace falta pedir más.`;
}

/**
 * Spread into rows without a suggestion, so it needs the same keys as SugerenciaDelCatalogo.
 */
const NO_SUGGESTION = { sugerida: null, nivel: null, marcaSola: false, motivo: null, noSeVende: false };

/**
 * A row without a level takes the number of levels as its rank, which puts it last as long as
 * urgencyRank stays below that number.
 */
const rankOf = ({ nivel }: FilaDelCatalogoDelProveedor) =>
  nivel === null ? RESTOCK_LEVELS.length : urgencyRank(nivel);

/** The most urgent first. */
export function filasDelCatalogo(
  products: readonly ProductoDelCatalogo[],
  supplierId: string,
  suggestions: ReadonlyMap<string, SugerenciaDelCatalogo>,
  onTheWay: ReadonlyMap<string, EnCamino>,
): FilaDelCatalogoDelProveedor[] {
  return products
    .filter((product) => product.supplierId === supplierId)
    .map((producto) => {
      // Stock and minimum are both brought to whole pieces before they are compared, so the flags
      // agree with the numbers in the row.
      const existencia = wholePieces(producto.currentStock);
      const minimo = wholePieces(producto.minimumStock);
      return {
        producto,
        ...(suggestions.get(producto.id) ?? NO_SUGGESTION),
        enCamino: onTheWay.get(producto.id) ?? null,
        existencia,
        minimo,
        agotado: existencia === 0,
        enMinimo: minimo > 0 && existencia <= minimo,
      };
    })
    .toSorted((a, b) => rankOf(a) - rankOf(b) || compareSpanish(a.producto.name, b.producto.name));
}

/** An empty query finds every row. */
export function buscarEnElCatalogo(rows: readonly FilaDelCatalogoDelProveedor[], query: string) {
  // Hands back the same array, not a copy.
  if (normalizarTexto(query) === '') return rows;
  return rows.filter(({ producto }) => coincideConBusqueda(producto, query));
}

const renglonSugerido = (
  { producto }: Pick<FilaDelCatalogoDelProveedor, 'producto'>,
  quantity: number,
): RenglonDelPedidoNuevo => ({
  ...renglonDeProducto(producto, null, quantity, 'sugerencia'),
  sugerida: quantity,
  nota: null,
});

/** Adds the product to the order, or takes it out whatever its quantity. */
export function alternarEnElPedido(
  lines: readonly RenglonDelPedidoNuevo[],
  row: FilaDelCatalogoDelProveedor,
  supplier: ChosenSupplier,
): RenglonDelPedidoNuevo[] {
  const { producto, sugerida } = row;
  // The product id decides, not where the line came from, so a suggested line and an added one are
  // both taken out.
  if (lines.some(({ productId }) => productId === producto.id))
    return lines.filter(({ productId }) => productId !== producto.id);
  // A row that suggests 6 pieces gives a 'sugerencia' line of 6. One without a suggestion starts
  // at 1 piece as 'agregado', which avisoDeYaPedidos passes over.
  const line =
    sugerida === null ? renglonDeProducto(producto, supplier, 1, 'agregado') : renglonSugerido(row, sugerida);
  return fusionarRenglones(lines, [line]);
}

/**
 * Products already in the order are left out, so a quantity the user has changed is not touched.
 * The null check on sugerida is what allows marcarLoUrgente to assert that it is set.
 */
export function filasUrgentesSinMarcar(
  lines: readonly RenglonDelPedidoNuevo[],
  rows: readonly FilaDelCatalogoDelProveedor[],
): FilaDelCatalogoDelProveedor[] {
  const ordered = new Set(lines.map(({ productId }) => productId));
  return rows.filter(
    ({ producto, marcaSola, sugerida }) => marcaSola && sugerida !== null && !ordered.has(producto.id),
  );
}

export const marcarLoUrgente = (
  lines: readonly RenglonDelPedidoNuevo[],
  rows: readonly FilaDelCatalogoDelProveedor[],
): RenglonDelPedidoNuevo[] =>
  fusionarRenglones(
    lines,
    filasUrgentesSinMarcar(lines, rows).map((row) => renglonSugerido(row, row.sugerida!)),
  );
