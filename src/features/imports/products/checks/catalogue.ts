/** What the rows of a product file are compared with: the gym's catalogue, found by name or code. */
import type { DayString } from '@/common/days/calendar-days';
import { normalizarIdentidad } from '@/common/text/identity';

/** As the replica holds it; deleted records are left out. */
export interface ContextoDeCatalogo {
  categorias: { id: string; nombre: string; activa: boolean }[];
  proveedores: { id: string; nombre: string }[];
  /** Active ones only, by abbreviation. */
  unidades: { id: string; nombre: string; abreviatura: string }[];
  productos: { id: string; nombre: string; sku: string; codigo: string | null }[];
  /** Products that come in variants, oldest first. */
  productosConVariantes: { id: string; nombre: string; variantes: VarianteDeCatalogo[] }[];
  /** The branch's VAT as a fraction. */
  tasaSucursal: number;
  hoy: DayString;
  /** How many days before its expiry a product stops being sold. */
  margenDeCaducidad: number;
}

interface VarianteDeCatalogo {
  nombre: string;
  sku: string;
}

type CategoriaDeCatalogo = ContextoDeCatalogo['categorias'][number];
type ProveedorDeCatalogo = ContextoDeCatalogo['proveedores'][number];
type UnidadDeCatalogo = ContextoDeCatalogo['unidades'][number];

interface ProductoConVariantes {
  id: string;
  nombre: string;
  variantes: ReadonlyMap<string, VarianteDeCatalogo>;
}

/** Names are keys in the form of `normalizarIdentidad`, codes as they are written. */
export interface IndicesDeCatalogo extends Pick<ContextoDeCatalogo, 'tasaSucursal' | 'hoy' | 'margenDeCaducidad'> {
  categorias: ReadonlyMap<string, CategoriaDeCatalogo>;
  proveedores: ReadonlyMap<string, ProveedorDeCatalogo>;
  /** By abbreviation and by name. */
  unidades: ReadonlyMap<string, UnidadDeCatalogo>;
  unidadPorOmision: UnidadDeCatalogo | undefined;
  /** The name of the product that has the code. */
  skus: ReadonlyMap<string, string>;
  codigos: ReadonlyMap<string, string>;
  nombres: ReadonlyMap<string, VarianteDeCatalogo>;
  productosConVariantes: ReadonlyMap<string, ProductoConVariantes>;
}

const UNIDAD_POR_OMISION = 'PZ';

/** Of several entries with one key the first counts, and an empty key finds nothing. */
function firstByKey<T>(entries: Iterable<readonly [string, T]>): Map<string, T> {
  const found = new Map<string, T>();
  for (const [key, value] of entries) if (key !== '' && !found.has(key)) found.set(key, value);
  return found;
}

const byName = <T extends { nombre: string }>(records: readonly T[]) =>
  firstByKey(records.map((record) => [normalizarIdentidad(record.nombre), record]));

const indexed = new WeakMap<ContextoDeCatalogo, IndicesDeCatalogo>();

/** The same indexes for the same context, so that a row judged with them needs no second look. */
export function indexarCatalogo(contexto: ContextoDeCatalogo): IndicesDeCatalogo {
  const indices = indexed.get(contexto) ?? indicesDe(contexto);
  indexed.set(contexto, indices);
  return indices;
}

function indicesDe(contexto: ContextoDeCatalogo): IndicesDeCatalogo {
  const { categorias, proveedores, unidades, productos, productosConVariantes } = contexto;
  const units = firstByKey([
    ...unidades.map((unit) => [normalizarIdentidad(unit.abreviatura), unit] as const),
    ...unidades.map((unit) => [normalizarIdentidad(unit.nombre), unit] as const),
  ]);
  return {
    categorias: byName([...categorias.filter(({ activa }) => activa), ...categorias.filter(({ activa }) => !activa)]),
    proveedores: byName(proveedores),
    unidades: units,
    unidadPorOmision: units.get(UNIDAD_POR_OMISION),
    skus: firstByKey(productos.map(({ sku, nombre }) => [sku.trim(), nombre])),
    codigos: firstByKey(productos.map(({ codigo, nombre }) => [codigo?.trim() ?? '', nombre])),
    nombres: byName(productos),
    productosConVariantes: byName(
      productosConVariantes.map(({ id, nombre, variantes }) => ({ id, nombre, variantes: byName(variantes) })),
    ),
    tasaSucursal: contexto.tasaSucursal,
    hoy: contexto.hoy,
    margenDeCaducidad: Math.max(contexto.margenDeCaducidad, 0),
  };
}
