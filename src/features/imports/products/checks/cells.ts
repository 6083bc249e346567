/** What a row's cells say by themselves, whatever the catalogue and the other rows hold. */
import { pause } from '@/common/async/pause';
import {
  leerEntero,
  leerImporte,
  leerLinkDeImagen,
  leerSiNo,
  leerTasa,
  type ResultadoDeValor,
} from '@/common/spreadsheets/cell-values';
import { normalizarIdentidad } from '@/common/text/identity';
import { limpiarEspacios } from '@/features/inventory/products/public/variant-names';
import { leerCodigoDeBarras, variosCodigosEnCelda } from './barcode-cells';
import type { DatosDeFila } from './product-rows';

const orWhenEmpty = <T, Empty>(
  text: string,
  whenEmpty: Empty,
  read: (text: string) => ResultadoDeValor<T>,
): ResultadoDeValor<T | Empty> => (text.trim() === '' ? { ok: true, valor: whenEmpty } : read(text));

function leer(datos: DatosDeFila) {
  const nombre = datos.nombre.trim();
  const variante = limpiarEspacios(datos.variante);
  const claveDeNombre = normalizarIdentidad(nombre);
  const claveDeVariante = normalizarIdentidad(variante);
  return {
    nombre,
    variante,
    claveDeNombre,
    claveDeVariante,
    /** Name and variant kept apart, unlike in the full name. */
    claveDePar: `${claveDeNombre}\n${claveDeVariante}`,
    claveCompleta: nombre && variante ? `${claveDeNombre} ${claveDeVariante}` : claveDeNombre,
    sku: datos.sku.trim(),
    claveDeSku: normalizarIdentidad(datos.sku),
    claveDeCodigo: normalizarIdentidad(datos.codigo),
    ...leerCodigoDeBarras(datos.codigo),
    variosCodigos: variosCodigosEnCelda(datos.codigo),
    claveDeCategoria: normalizarIdentidad(datos.categoria),
    claveDeProveedor: normalizarIdentidad(datos.proveedor),
    claveDeUnidad: normalizarIdentidad(datos.unidad),
    precio: leerImporte(datos.precio),
    costo: orWhenEmpty(datos.costo, null, leerImporte),
    iva: leerTasa(datos.iva),
    stock: orWhenEmpty(datos.stock, 0, leerEntero),
    stockMinimo: orWhenEmpty(datos.stockMinimo, 0, leerEntero),
    diasConsumo: orWhenEmpty(datos.diasConsumo, null, leerEntero),
    descontable: leerSiNo(datos.descuentos, true),
    imagen: orWhenEmpty(datos.imagen, null, leerLinkDeImagen),
  };
}

export type CeldasLeidas = ReturnType<typeof leer>;

/** The whole file is judged again after every key press, and then nearly all rows are the same as before. */
const read = new WeakMap<DatosDeFila, CeldasLeidas>();

export function leerCeldas(datos: DatosDeFila): CeldasLeidas {
  let cells = read.get(datos);
  if (!cells) {
    cells = leer(datos);
    read.set(datos, cells);
  }
  return cells;
}

/** The other cells need no second reading. */
export function conSkuGenerado(datos: DatosDeFila, sku: string): DatosDeFila {
  const next = { ...datos, sku };
  read.set(next, { ...leerCeldas(datos), sku, claveDeSku: sku });
  return next;
}

/** Rows read between two frames. */
const ROWS_AT_ONCE = 500;

/** Reading is most of a file's first review. Done before it, in slices, it lets the window go on drawing. */
export async function leerCeldasPorPartes(filas: readonly { datos: DatosDeFila }[]): Promise<void> {
  for (let from = 0; from < filas.length; from += ROWS_AT_ONCE) {
    if (from > 0) await pause(0);
    filas.slice(from, from + ROWS_AT_ONCE).forEach(({ datos }) => leerCeldas(datos));
  }
}
