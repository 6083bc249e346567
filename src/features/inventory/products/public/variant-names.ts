/** Products that come in variants (flavours, sizes): their names, codes and order. */
import { normalizarIdentidad } from '@/common/text/identity';
import { stripAccents } from '@/common/text/search';
import { products } from '@main/powersync/tables/products.tables';
import type { Product } from '@main/powersync/tables/row-types';

/**
 * Counted in UTF-16 units after the spaces are cleaned, so padding typed around a name does not
 * use it up.
 */
export const LARGO_MAXIMO_DE_VARIANTE = 60;
/** A variant is stored under its full name. */
export const LARGO_MAXIMO_DEL_NOMBRE_COMPLETO = products.columns.name.maxLength;
const POSICION_MAXIMA_DE_VARIANTE = 9999;
/**
 * The cut falls on the end of the code, so a long base shortens the variant's part first.
 */
const LARGO_MAXIMO_DEL_SKU_DE_VARIANTE = 50;

export const limpiarEspacios = (text: string): string => text.replace(/\s+/g, ' ').trim();

/**
 * Cleaning after the join means that an empty variant gives just the base, without a trailing
 * space.
 */
export const nombreCompletoDeVariante = (base: string, variante: string): string =>
  limpiarEspacios(`${base} ${variante}`);

/** "COOKIES-CREAM" */
export const slugDeVariante = (name: string): string =>
  stripAccents(name)
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/**
 * " prot-001 " with "Cookies & Cream" gives "PROT-001-COOKIES-CREAM". A variant without a letter
 * or digit that the slug keeps gets VAR. Hyphens are trimmed after the cut, because the cut may
 * leave one at the end.
 */
export const skuDeVariante = (base: string, variante: string): string =>
  `${base.trim().toUpperCase()}-${slugDeVariante(variante) || 'VAR'}`
    .slice(0, LARGO_MAXIMO_DEL_SKU_DE_VARIANTE)
    .replace(/-+$/, '');

/** What all names begin with, word by word, and what each of them adds. */
export function separarBaseComun(names: readonly string[]): { base: string; restos: string[] } {
  const cleaned = names.map(limpiarEspacios);
  const [first, ...others] = cleaned.map((name) => name.split(' '));
  // With fewer than two names there is nothing to compare, so the whole name stays as the
  // remainder.
  if (!first || others.length === 0) return { base: '', restos: cleaned };
  // The length check comes first: a shorter name ends the shared part instead of handing undefined
  // to the normalizer.
  const isShared = (word: string, at: number) =>
    others.every((words) => at < words.length && normalizarIdentidad(words[at]) === normalizarIdentidad(word));
  // "Whey Fresa" and "Whey Mora" differ at word 1, which gives the base "Whey" and the remainders
  // "Fresa" and "Mora". The result is -1 when each word of the first name is shared; then that
  // whole name is the base and its own remainder is empty.
  const end = first.findIndex((word, at) => !isShared(word, at));
  const length = end < 0 ? first.length : end;
  return {
    base: first.slice(0, length).join(' '),
    restos: [first, ...others].map((words) => words.slice(length).join(' ')),
  };
}

export interface VariantNameFaults {
  /** Of the product's own name. */
  base: string | null;
  /**
   * `indice` is the place in the list passed in, so a message can be matched to its row.
   */
  variantes: { indice: number; mensaje: string }[];
}

function faultOfBase(base: string): string | null {
  if (base === '') return 'Falta el nombre del producto';
  return base.length < 2 ? 'El nombre debe tener al menos 2 caracteres' : null;
}

export function validarNombresDeVariantes(
  base: string,
  variantes: readonly string[],
  existentes: readonly string[] = [],
): VariantNameFaults {
  // Maps a normalized name to the end of its message. It starts with the stored names and grows as
  // the typed ones pass.
  const known = new Map(existentes.map((name) => [normalizarIdentidad(name), 'ya es una variante de este producto']));
  const faultOf = (name: string): string | null => {
    if (name === '') return 'Falta el nombre de la variante';
    if (name.length > LARGO_MAXIMO_DE_VARIANTE) return `La variante pasa de ${LARGO_MAXIMO_DE_VARIANTE} caracteres`;
    if (nombreCompletoDeVariante(base, name).length > LARGO_MAXIMO_DEL_NOMBRE_COMPLETO)
      return 'El nombre completo queda demasiado largo';
    const key = normalizarIdentidad(name);
    const clash = known.get(key);
    if (clash) return `«${name}» ${clash}`;
    // Only a name that passed is remembered, so of two equal names the later one carries the
    // fault.
    known.set(key, 'está repetida');
    return null;
  };
  return {
    base: faultOfBase(limpiarEspacios(base)),
    variantes: variantes.flatMap((variante, indice) => {
      const mensaje = faultOf(limpiarEspacios(variante));
      return mensaje === null ? [] : { indice, mensaje };
    }),
  };
}

/** As rows of any origin carry it: a spreadsheet brings texts. */
interface Positioned {
  variantPosition?: unknown;
}

/** Null for a variant without a place of its own. */
export function posicionDeVariante({ variantPosition: value }: Positioned): number | null {
  // Ruled out before the conversion, since Number turns null and blank text into 0, which is a
  // real place.
  if (value == null || (typeof value === 'string' && value.trim() === '')) return null;
  const position = Number(value);
  return Number.isInteger(position) && position >= 0 ? position : null;
}

/**
 * Truncates, then clamps: 3.7 gives 3, -2 gives 0 and 12000 gives 9999. NaN and both infinities
 * give 0.
 */
export const acotarPosicion = (position: number): number =>
  Number.isFinite(position) ? Math.min(Math.max(Math.trunc(position), 0), POSICION_MAXIMA_DE_VARIANTE) : 0;

/**
 * The -1 makes an empty list start at 0. Places 0, 1 and 4 give 5, as gaps are not filled; once
 * 9999 is taken, the answer stays 9999.
 */
export const siguientePosicion = (rows: readonly Positioned[]): number =>
  acotarPosicion(Math.max(-1, ...rows.map((row) => posicionDeVariante(row) ?? -1)) + 1);

/** Spanish order in which "Talla 2" comes before "Talla 10"; accents and capitals make no difference. */
export const compararNombres = new Intl.Collator('es', { sensitivity: 'base', numeric: true }).compare;

/** The order of a product's variants; those without a place come first. */
export function compararVariantes(
  a: Positioned & Pick<Product, 'name' | 'variantName'>,
  b: Positioned & Pick<Product, 'name' | 'variantName'>,
): number {
  // Real places start at 0, so -1 sorts a missing one ahead of them. Equal places fall through to
  // the names.
  const [first, second] = [posicionDeVariante(a) ?? -1, posicionDeVariante(b) ?? -1];
  return first - second || compararNombres(a.variantName ?? a.name, b.variantName ?? b.name);
}
