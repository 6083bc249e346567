/** How the rows of the variants sheet are read and checked. What they show as valid is what gets saved. */
import { type Pesos, roundMoney } from '@/common/money/cents';
import { normalizarIdentidad } from '@/common/text/identity';
import { products } from '@main/powersync/tables/products.tables';
import type { Requirement } from '../../public/product-requirements';
import { leerPrecioEscrito } from '../../public/product-tax';
import type { ProductCodes } from '../../public/variant-groups';
import {
  LARGO_MAXIMO_DE_VARIANTE,
  LARGO_MAXIMO_DEL_NOMBRE_COMPLETO,
  limpiarEspacios,
  nombreCompletoDeVariante,
  skuDeVariante,
} from '../../public/variant-names';
import type { FilaDeLaHoja, ValoresCompartidos } from './sheet-values';

const SHORTEST_SKU = 3;
/**
 * Both upper limits come from the table's columns, so the sheet can't accept a code longer than
 * its column allows.
 */
const LONGEST_SKU = products.columns.sku.maxLength;
const LONGEST_BARCODE = products.columns.barcode.maxLength;

/** The typed one, or the one that the base and the variant's name give. */
export function skuEfectivo({ sku, variantName }: Pick<FilaDeLaHoja, 'sku' | 'variantName'>, skuBase: string): string {
  const variant = limpiarEspacios(variantName);
  // A typed SKU wins over the derived one. Otherwise both the base and the name are needed: '0006'
  // with 'Piña  Colada' gives 0006-PINA-COLADA, and a blank base gives an empty text, which the
  // validation reports as missing.
  return sku.trim() || (skuBase.trim() && variant ? skuDeVariante(skuBase, variant) : '');
}

/** Scanners and people put blanks into codes. */
export const codigoSinEspacios = (barcode: string | null): string => (barcode ?? '').replace(/\s/g, '');

/** Nothing typed is 0; null for what is no whole number. */
export function leerEnteroDeFila(text: string): number | null {
  // Only null, for nothing typed, becomes 0. NaN passes through and fails the integer check below,
  // as 2.5 does.
  const value = leerPrecioEscrito(text) ?? 0;
  return Number.isInteger(value) && value >= 0 ? value : null;
}

/** In pesos and cents; null for nothing typed, NaN for what is no amount. */
const leerImporte = (text: string): Pesos | null => {
  const amount = leerPrecioEscrito(text);
  return amount === null || Number.isNaN(amount) ? amount : roundMoney(amount);
};

/**
 * Zero and NaN end up as null too, so callers can't tell an unusable price from a missing one;
 * priceError makes that distinction.
 */
export const precioDeFila = ({ price }: Pick<FilaDeLaHoja, 'price'>): Pesos | null => leerImporte(price) || null;
/**
 * Unlike the price, a cost of 0 is kept as an amount, and NaN comes through for the validation to
 * catch.
 */
export const costoDeFila = ({ cost }: Pick<FilaDeLaHoja, 'cost'>): Pesos | null => leerImporte(cost);

/** Who holds each code, outside the sheet. */
export interface DuenosDeCodigos {
  skus: ReadonlyMap<string, string>;
  codigos: ReadonlyMap<string, string>;
}

/**
 * The sheet's own products are left out, or each stored variant would clash with itself.
 */
export function duenosDeCodigos(products: readonly ProductCodes[], ownIds: ReadonlySet<string>): DuenosDeCodigos {
  const others = products.filter(({ id }) => !ownIds.has(id));
  // Products without a code are skipped, so an empty barcode finds no owner. If two products hold
  // the same code, the later one's name stays in the map.
  const holders = (codeOf: (product: ProductCodes) => string) =>
    new Map(others.flatMap((product) => (codeOf(product) ? [[codeOf(product), product.name]] : [])));
  return {
    skus: holders(({ sku }) => (sku ?? '').trim()),
    codigos: holders(({ barcode }) => codigoSinEspacios(barcode)),
  };
}

export type CampoDeFila = 'variantName' | 'sku' | 'barcode' | 'price' | 'cost' | 'stock' | 'minStock';
export type ErroresDeFila = Partial<Record<CampoDeFila, string>>;

export interface ValidacionDeLaHoja {
  /** The product's own name will do. */
  base: boolean;
  /** By row key; only rows with errors. */
  porFila: ReadonlyMap<string, ErroresDeFila>;
}

function repeatedOf(texts: readonly string[]): ReadonlySet<string> {
  const seen = new Set<string>();
  // Set.add returns the set, which is truthy, so a text is dropped the first time and kept from
  // the second on: 'A', 'B', 'A' gives only 'A'. Callers look texts up in the result, so the first
  // row with a repeated text is marked as well. Empty texts don't count as repeated.
  return new Set(texts.filter((text) => text !== '' && (seen.has(text) || !seen.add(text))));
}

function priceError(text: string): string | null {
  const price = leerImporte(text);
  if (price === null) return 'Falta el precio';
  // Has to come before the comparison, since NaN > 0 is false and would be reported as a price
  // that is too low. The amount is already rounded, so 0.004 has become 0 and fails below.
  if (Number.isNaN(price)) return 'Usa punto para los centavos (119.50)';
  return price > 0 ? null : 'Debe ser mayor a 0';
}

/**
 * Repeated texts are collected over the whole table first, then each row is checked against them
 * and against the outside owners. An edit in one row can therefore add or remove an error in
 * another, so all rows have to be passed together.
 */
export function validarHojaDeVariantes(
  name: string,
  rows: readonly FilaDeLaHoja[],
  skuBase: string,
  owners: DuenosDeCodigos,
): ValidacionDeLaHoja {
  const nameKey = (row: FilaDeLaHoja) => normalizarIdentidad(row.variantName);
  // Built from the effective SKU, so a derived code can also clash with one typed in another row.
  // Upper case applies to this comparison within the table; owners are looked up with the text as
  // it stands.
  const skuKey = (row: FilaDeLaHoja) => skuEfectivo(row, skuBase).toUpperCase();
  const repeatedNames = repeatedOf(rows.map(nameKey));
  const repeatedSkus = repeatedOf(rows.map(skuKey));
  const repeatedCodes = repeatedOf(rows.map(({ barcode }) => codigoSinEspacios(barcode)));
  const heldBy = (owner: string | undefined) => (owner === undefined ? null : `Ya es de «${owner}»`);

  function nameError(row: FilaDeLaHoja): string | null {
    const variant = limpiarEspacios(row.variantName);
    if (variant === '') return 'Falta el nombre';
    if (variant.length > LARGO_MAXIMO_DE_VARIANTE) return `Máximo ${LARGO_MAXIMO_DE_VARIANTE} caracteres`;
    // Depends on the product's name too, so renaming the product can make an untouched row
    // invalid.
    if (nombreCompletoDeVariante(name, variant).length > LARGO_MAXIMO_DEL_NOMBRE_COMPLETO)
      return 'El nombre completo queda demasiado largo';
    return repeatedNames.has(nameKey(row)) ? 'Está repetida' : null;
  }

  function skuError(row: FilaDeLaHoja): string | null {
    const sku = skuEfectivo(row, skuBase);
    // The checks go from missing to length to uniqueness, and the first that fails gives the
    // field's only message.
    if (sku === '') return 'Falta el SKU (o pon un SKU base)';
    if (sku.length < SHORTEST_SKU) return `Mínimo ${SHORTEST_SKU} caracteres`;
    if (sku.length > LONGEST_SKU) return `Máximo ${LONGEST_SKU} caracteres`;
    return repeatedSkus.has(skuKey(row)) ? 'Repetido en la tabla' : heldBy(owners.skus.get(sku));
  }

  function barcodeError(row: FilaDeLaHoja): string | null {
    const code = codigoSinEspacios(row.barcode);
    if (code.length > LONGEST_BARCODE) return `Máximo ${LONGEST_BARCODE} caracteres`;
    // A barcode is optional: the empty text is in neither the repeated codes nor the owners' map,
    // so it gets no error.
    return repeatedCodes.has(code) ? 'Repetido en la tabla' : heldBy(owners.codigos.get(code));
  }

  // No cost counts as 0 and passes. NaN >= 0 is false, so unreadable text fails together with
  // negative amounts.
  const cost = (row: FilaDeLaHoja) => (costoDeFila(row) ?? 0) >= 0;
  const errorsOf = (row: FilaDeLaHoja) => ({
    variantName: nameError(row),
    sku: skuError(row),
    barcode: barcodeError(row),
    price: priceError(row.price),
    cost: cost(row) ? null : 'No es un importe',
    // That of a stored variant isn't typed here, and is negative when more was sold than was known of.
    stock: row.productId === null && leerEnteroDeFila(row.stock) === null ? 'Número entero' : null,
    minStock: leerEnteroDeFila(row.minStock) === null ? 'Número entero' : null,
  });
  return {
    base: limpiarEspacios(name).length >= 2,
    porFila: new Map(
      rows.flatMap((row) => {
        // Dropping the null entries leaves a valid row with nothing, and so out of the map. An
        // empty map means that no row has an error.
        const errors = Object.entries(errorsOf(row)).filter(([, error]) => error !== null);
        return errors.length > 0 ? [[row.clave, Object.fromEntries(errors) as ErroresDeFila]] : [];
      }),
    ),
  };
}

/** A row that was only added has no errors to show yet, though it can't be saved. */
export const significaAlgo = (row: FilaDeLaHoja): boolean =>
  row.productId !== null ||
  [row.variantName, row.barcode, row.sku].some((text) => text.trim() !== '') ||
  [row.stock, row.minStock].some((text) => text.trim() !== '' && text !== '0');

/**
 * Worded with their articles to fit into the sentence of the save bar. The keys also define the
 * requirement type, so a new requirement needs its words here.
 */
const MISSING = {
  name: 'el nombre',
  category: 'la categoría',
  unit: 'la unidad',
  variantes: 'las variantes',
  precios: 'los precios',
  codigos: 'los SKU y códigos',
};
export type RequisitoDeLaHoja = keyof typeof MISSING;

/** `countText`: "3 sabores". Codes can't pass for unique while those of other products aren't known. */
export function requisitosDeLaHoja(
  { category, unit }: Pick<ValoresCompartidos, 'category' | 'unit'>,
  rows: readonly FilaDeLaHoja[],
  { base, porFila }: ValidacionDeLaHoja,
  countText: string,
  areOwnersKnown = true,
): Requirement<RequisitoDeLaHoja>[] {
  const errors = [...porFila.values()];
  // One bad field in one row is enough to leave a requirement open for the whole table.
  const areFree = (...fields: CampoDeFila[]) => !errors.some((row) => fields.some((field) => row[field]));
  const hasRows = rows.length > 0;
  // The order here is the order in which the sentence names what is missing. An empty table has no
  // errors, so variants and prices ask for rows explicitly.
  return [
    { field: 'name', label: 'Nombre', done: base },
    { field: 'category', label: 'Categoría', done: category.trim() !== '' },
    { field: 'unit', label: 'Unidad', done: unit.trim() !== '' },
    { field: 'variantes', label: countText, done: hasRows && areFree('variantName') },
    { field: 'precios', label: 'Precios', done: hasRows && areFree('price', 'cost', 'stock', 'minStock') },
    { field: 'codigos', label: 'Códigos únicos', done: areOwnersKnown && areFree('sku', 'barcode') },
  ];
}

/** "Revisa el nombre y los precios." */
export function textoDeLoQueFaltaEnLaHoja(requirements: readonly Requirement<RequisitoDeLaHoja>[]): string | null {
  const missing = requirements.filter(({ done }) => !done).map(({ field }) => MISSING[field]);
  // Taken off so that it can follow the 'y'. With name, category and unit missing, the first two
  // are joined by a comma: 'Revisa el nombre, la categoría y la unidad.'
  const last = missing.pop();
  if (!last) return null;
  return missing.length > 0 ? `Revisa ${missing.join(', ')} y ${last}.` : `Revisa ${last}.`;
}
