/** Finds the product that each row of a sheet means. Only a code, or a name that one product alone has, is certain. */
import { groupBy } from '@/common/group-by';
import { compareSpanish } from '@/common/text/collation';
import type { ProductoDelCatalogo } from '../../records/order-rows';
import { normalizarTexto } from '../order-lines';
import type { RenglonDelExcel } from './order-sheet';

export type EmpateDeRenglon = { renglon: RenglonDelExcel } & (
  | { estado: 'empatado'; productoId: string; por: 'sku' | 'codigo' | 'nombre' }
  | { estado: 'por-elegir'; candidatos: ProductoDelCatalogo[] }
  | { estado: 'sin-empate' }
  | { estado: 'invalido'; motivo: string }
);

const MAX_CANDIDATOS = 5;
const LEAST_LIKENESS = 0.5;
/** No product's name is so long. A cell may hold megabytes, and each word is looked up in every product. */
const COMPARED_LENGTH = 500;

const wordsOf = (text: string): string[] =>
  normalizarTexto(text)
    .split(' ')
    .filter((word) => word.length > 1);

function shareOf(words: readonly string[], others: ReadonlySet<string>): number {
  return words.length === 0 ? 0 : words.filter((word) => others.has(word)).length / words.length;
}

/** The share of the first name's words that the second one has too. */
export const parecidoDeNombre = (name: string, productName: string): number =>
  shareOf(wordsOf(name), new Set(wordsOf(productName)));

const keyOf = (code: string) => code.trim().toLowerCase();

const indexBy = (products: readonly ProductoDelCatalogo[], codeOf: (product: ProductoDelCatalogo) => string | null) =>
  new Map(
    products.filter((product) => keyOf(codeOf(product) ?? '')).map((product) => [keyOf(codeOf(product)!), product.id]),
  );

export function empatarRenglones(
  rows: readonly RenglonDelExcel[],
  products: readonly ProductoDelCatalogo[],
  maxCandidates = MAX_CANDIDATOS,
): EmpateDeRenglon[] {
  const bySku = indexBy(products, ({ sku }) => sku);
  const byCode = indexBy(products, ({ barcode }) => barcode);
  const byName = groupBy(products, ({ name }) => normalizarTexto(name));
  const named = products.map((product) => ({
    product,
    words: new Set(wordsOf(product.name)),
  }));

  function similarTo(name: string): ProductoDelCatalogo[] {
    const words = wordsOf(name.slice(0, COMPARED_LENGTH));
    return named
      .map(({ product, words: others }) => ({ product, likeness: shareOf(words, others) }))
      .filter(({ likeness }) => likeness >= LEAST_LIKENESS)
      .toSorted((a, b) => b.likeness - a.likeness || compareSpanish(a.product.name, b.product.name))
      .slice(0, maxCandidates)
      .map(({ product }) => product);
  }

  return rows.map((renglon): EmpateDeRenglon => {
    const { cantidad, producto, sku, codigo } = renglon;
    if (cantidad === null)
      return { renglon, estado: 'invalido', motivo: 'La cantidad tiene que ser un número entero mayor que cero.' };
    if (!producto && !sku && !codigo)
      return { renglon, estado: 'invalido', motivo: 'La fila no dice qué producto es.' };

    const ofSku = sku && bySku.get(keyOf(sku));
    if (ofSku) return { renglon, estado: 'empatado', productoId: ofSku, por: 'sku' };
    const ofCode = codigo && byCode.get(keyOf(codigo));
    if (ofCode) return { renglon, estado: 'empatado', productoId: ofCode, por: 'codigo' };

    // A code that nobody has means another product than the one of the same name.
    const sameName = sku || codigo ? [] : (byName.get(normalizarTexto(producto)) ?? []);
    if (sameName.length === 1) return { renglon, estado: 'empatado', productoId: sameName[0]!.id, por: 'nombre' };
    const candidatos = sameName.length > 0 ? sameName.slice(0, maxCandidates) : similarTo(producto);
    return candidatos.length > 0 ? { renglon, estado: 'por-elegir', candidatos } : { renglon, estado: 'sin-empate' };
  });
}

/** What the user chose for a row that was not certain: a product's id, or to leave the row out. */
export const OMITIR_FILA = 'omitir';
export type Resoluciones = ReadonlyMap<number, string>;

export interface CantidadDelExcel {
  cantidad: number;
  filas: number[];
}

export const isOpen = ({ estado }: EmpateDeRenglon): boolean => estado === 'por-elegir' || estado === 'sin-empate';

/** The quantities by product, in the order of their first rows, and how many rows don't enter. */
export function sumarPorProducto(matches: readonly EmpateDeRenglon[], chosen: Resoluciones) {
  const cantidades = new Map<string, CantidadDelExcel>();
  let omitidas = 0;
  for (const match of matches) {
    const { fila, cantidad } = match.renglon;
    const productId = match.estado === 'empatado' ? match.productoId : chosen.get(fila);
    if (match.estado === 'invalido' || productId === OMITIR_FILA) omitidas++;
    else if (productId !== undefined && cantidad !== null) {
      const sum = cantidades.get(productId) ?? { cantidad: 0, filas: [] };
      cantidades.set(productId, { cantidad: sum.cantidad + cantidad, filas: [...sum.filas, fila] });
    }
  }
  return { cantidades, omitidas };
}
