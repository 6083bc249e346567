/** The criteria of the inventory's product list, and the flat record of texts and lists in which they travel. */
import type { TableFilters } from '@/common/data-table/table-query';
import { addDaysToDay, type DayString, dayStringInZone, esDiaValido, todayInZone } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { faltaCosto } from '@/features/inventory/records/public/product-costs';
import type { ExpiryDaysOf } from '../expiry-days';
import type { ProductListItem } from './product-list-item';

/**
 * Stands where a category id would, both in the filter and in `applyFilters`, which falls back to
 * it for a product whose category is null. The list's joins leave out deleted categories, so
 * products of a deleted one are found under it too.
 */
export const SIN_CATEGORIA = '__sin_categoria__';
export const SIN_PROVEEDOR = '__sin_proveedor__';
/** From then on a lot "caduca pronto". */
export const DIAS_CADUCA_PRONTO = 30;

/**
 * The one list of allowed values: the `Values` type is derived from it, `filtrosDeParametros`
 * drops texts that aren't in it, and `missingData` and `expiryStates` return their results in its
 * order.
 */
const VALUES = {
  estado: ['ACTIVO', 'INACTIVO'],
  tipo: ['PRODUCTO', 'SERVICIO'],
  existencias: ['AGOTADO', 'EN_MINIMO', 'SUFICIENTE'],
  faltan: ['COSTO', 'CODIGO', 'IMAGEN', 'MINIMO'],
  caducidad: ['CADUCADO', 'CADUCA_PRONTO', 'SIN_FECHA'],
} as const;

type Values = { [Field in keyof typeof VALUES]: (typeof VALUES)[Field][number][] };

/** Values of one criterion are alternatives; a product meets all criteria. */
export interface ProductFilters extends Partial<Values> {
  /** Ids, and `SIN_CATEGORIA`. */
  categorias?: string[];
  /** An id, or `SIN_PROVEEDOR`. */
  proveedor?: string;
  /** Days on which the product was created, both included. */
  altaDesde?: DayString;
  altaHasta?: DayString;
  /** Days on which some of the stock expires. */
  caducaDesde?: DayString;
  caducaHasta?: DayString;
}

/**
 * A criterion has to be in `LISTS` or `DAYS`, or be handled by name like `proveedor`; otherwise
 * `normalizarFiltros` drops it and it filters nothing.
 */
const LISTS = ['estado', 'tipo', 'existencias', 'categorias', 'faltan', 'caducidad'] as const;
const DAYS = ['altaDesde', 'altaHasta', 'caducaDesde', 'caducaHasta'] as const;

/** Without what filters nothing. */
export function normalizarFiltros(filters: ProductFilters): ProductFilters {
  // An empty list must go: `hasOne` would find no match in it and reject all products. The spread
  // copies the list, so the result doesn't share it with the caller.
  const lists = LISTS.flatMap((field) => (filters[field]?.length ? [[field, [...filters[field]]]] : []));
  const days = DAYS.flatMap((field) => (esDiaValido(filters[field]) ? [[field, filters[field]]] : []));
  const supplier = filters.proveedor ? [['proveedor', filters.proveedor]] : [];
  // Keys come out in a fixed order, whatever order the given object had.
  return Object.fromEntries([...lists, ...days, ...supplier]) as ProductFilters;
}

/** A range counts once. */
export function contarFiltrosActivos(filters: ProductFilters): number {
  // With two values in `estado` and both `altaDesde` and `altaHasta`, `others` holds one key and
  // the first range counts one, so the result is 2.
  const { altaDesde, altaHasta, caducaDesde, caducaHasta, ...others } = normalizarFiltros(filters);
  const ranges = [altaDesde ?? altaHasta, caducaDesde ?? caducaHasta];
  return Object.keys(others).length + ranges.filter(Boolean).length;
}

/** Whether the filters need to know what is left of each lot. */
export function filtranCaducidad(filters: ProductFilters): boolean {
  const { caducidad, caducaDesde, caducaHasta } = normalizarFiltros(filters);
  // `??` is enough here, because normalizing leaves either undefined or something that does
  // filter, not an empty list or text.
  return Boolean(caducidad ?? caducaDesde ?? caducaHasta);
}

/**
 * Put before each field name on writing and on reading. Records stored under another prefix would
 * be read as having no filters.
 */
const PREFIX = 'pf.';

export const filtrosAParametros = (filters: ProductFilters): TableFilters =>
  Object.fromEntries(Object.entries(normalizarFiltros(filters)).map(([field, value]) => [PREFIX + field, value]));

/** A stored or hand-edited record never fails: what it shouldn't hold is left out. */
export function filtrosDeParametros(record: TableFilters = {}): ProductFilters {
  const valueOf = (field: keyof ProductFilters) => record[PREFIX + field];
  const textsOf = (field: (typeof LISTS)[number]) => {
    // `flat` lets a single text and a list take the same path. An absent field becomes a list
    // holding undefined, which the filter then removes.
    const texts = [valueOf(field)].flat().filter((text) => typeof text === 'string' && text.trim() !== '');
    // Category ids have no fixed list to be checked against, so any text that isn't blank stays,
    // even the id of a category that is gone.
    const allowed: readonly unknown[] = field === 'categorias' ? texts : VALUES[field];
    return [...new Set(texts)].filter((text) => allowed.includes(text));
  };
  // An empty or blank supplier becomes undefined below. The casts to `DayString` check nothing: it
  // is `normalizarFiltros` that throws out what isn't a valid day.
  const supplier = valueOf('proveedor');
  return normalizarFiltros({
    ...(Object.fromEntries(LISTS.map((field) => [field, textsOf(field)])) as ProductFilters),
    altaDesde: valueOf('altaDesde') as DayString,
    altaHasta: valueOf('altaHasta') as DayString,
    caducaDesde: valueOf('caducaDesde') as DayString,
    caducaHasta: valueOf('caducaHasta') as DayString,
    proveedor: typeof supplier === 'string' && supplier.trim() ? supplier : undefined,
  });
}

const isBlank = (text: string | null) => !text?.trim();

/** Without stock and at its minimum at once is possible. */
function stockStates({ isService, currentStock: stock, minimumStock: minimum }: ProductListItem) {
  // A service has no stock state at all, so choosing any value of `existencias` leaves services
  // out.
  if (isService) return [];
  // A minimum of 0 means that there is none to reach. With a minimum of 5, a stock of 8 gives
  // SUFICIENTE, 3 gives EN_MINIMO, and 0 gives both EN_MINIMO and AGOTADO. With a minimum of 0, a
  // stock of 0 gives AGOTADO alone.
  const isAtMinimum = minimum > 0 && stock <= minimum;
  const states: Values['existencias'] = isAtMinimum ? ['EN_MINIMO'] : stock > 0 ? ['SUFICIENTE'] : [];
  return stock > 0 ? states : [...states, 'AGOTADO' as const];
}

function missingData(product: ProductListItem): Values['faltan'] {
  if (product.isService) return [];
  // The `Record` type demands a check for each value of `faltan`, so a new one in `VALUES` doesn't
  // compile until it is added here.
  const missing: Record<Values['faltan'][number], boolean> = {
    COSTO: faltaCosto(product.cost),
    CODIGO: isBlank(product.barcode),
    IMAGEN: isBlank(product.imageUrl),
    MINIMO: product.minimumStock <= 0,
  };
  return VALUES.faltan.filter((datum) => missing[datum]);
}

function wasCreatedWithin({ createdAt }: ProductListItem, filters: ProductFilters, zone: TimeZone): boolean {
  const instant = leerMarcaDeTiempo(createdAt);
  // A creation time that can't be read lies in no range, so the product is hidden as soon as
  // either end is set.
  if (instant === null) return false;
  // The day is the one in the given zone: 02:00 UTC on 1 March is still the last day of February
  // six hours further west.
  const day = dayStringInZone(instant, zone);
  // A missing end falls back to the product's own day, which makes that comparison true. Days are
  // texts with the year first, so comparing them as texts orders them by date.
  return day >= (filters.altaDesde ?? day) && day <= (filters.altaHasta ?? day);
}

function expiryStates(days: readonly DayString[], today: DayString): Values['caducidad'] {
  // If today is 2027-03-01, `soon` is 2027-03-31: a lot of that day still counts as CADUCA_PRONTO,
  // and one of 2027-04-01 gives no state. Lots with different days can make a product CADUCADO and
  // CADUCA_PRONTO at once.
  const soon = addDaysToDay(today, DIAS_CADUCA_PRONTO);
  const holds: Record<Values['caducidad'][number], boolean> = {
    CADUCADO: days.some((day) => day < today),
    CADUCA_PRONTO: days.some((day) => day >= today && day <= soon),
    SIN_FECHA: days.length === 0,
  };
  return VALUES.caducidad.filter((state) => holds[state]);
}

/** `expiryDaysOf` is needed for the filters that `filtranCaducidad` recognises. */
export function applyFilters(
  products: readonly ProductListItem[],
  given: ProductFilters,
  zone: TimeZone,
  expiryDaysOf: ExpiryDaysOf = () => [],
): ProductListItem[] {
  const filters = normalizarFiltros(given);
  const { estado, tipo, existencias, categorias, proveedor, faltan, altaDesde, altaHasta } = filters;
  // These defaults leave a missing end open: the empty text sorts before any day. As they are
  // never undefined, `hasExpiryRange` has to look at `filters` instead.
  const { caducidad, caducaDesde = '', caducaHasta = '9999-12-31' } = filters;
  const hasExpiryRange = Boolean(filters.caducaDesde ?? filters.caducaHasta);
  const today = todayInZone(zone);
  // No wanted values lets everything pass; wanted values against an empty `found` let nothing
  // pass.
  const hasOne = <T>(wanted: readonly T[] | undefined, found: readonly T[]) =>
    !wanted || found.some((value) => wanted.includes(value));
  // The state and the range needn't be met by the same lot: one may make the product CADUCADO
  // while another falls within the range.
  function expires(product: ProductListItem): boolean {
    if (product.isService) return false;
    const days = expiryDaysOf(product);
    return (
      hasOne(caducidad, expiryStates(days, today)) &&
      (!hasExpiryRange || days.some((day) => day >= caducaDesde && day <= caducaHasta))
    );
  }
  // Expiry comes last, so `expiryDaysOf` is called just for products that passed the other
  // criteria, and not at all without an expiry filter.
  return products.filter(
    (product) =>
      hasOne(estado, [product.isActive ? 'ACTIVO' : 'INACTIVO']) &&
      hasOne(tipo, [product.isService ? 'SERVICIO' : 'PRODUCTO']) &&
      hasOne(existencias, stockStates(product)) &&
      hasOne(categorias, [product.category?.id ?? SIN_CATEGORIA]) &&
      (!proveedor || proveedor === (product.supplier?.id ?? SIN_PROVEEDOR)) &&
      hasOne(faltan, missingData(product)) &&
      ((!altaDesde && !altaHasta) || wasCreatedWithin(product, filters, zone)) &&
      ((!caducidad && !hasExpiryRange) || expires(product)),
  );
}
