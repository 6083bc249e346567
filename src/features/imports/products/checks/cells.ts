/** What a row's cells say by themselves, whatever the catalogue and the other rows hold. */
import {
  leerEntero,
  leerImporte,
  leerLinkDeImagen,
  leerSiNo,
  leerTasa,
  type ResultadoDeValor,
} from '@/common/spreadsheets/cell-values';
import { normalizarIdentidad } from '@/features/inventory/products/public/identity';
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
  const claveDeCategoria = normalizarIdentidad(datos.categoria);
  return {
    nombre,
    variante,
    claveDeNombre,
    claveDeVariante,
    /** Name and variant kept apart, unlike in the full name. */
    claveDePar: `${claveDeNombre}\n${claveDeVariante}`,
    claveCompleta: nombre && variante ? `${claveDeNombre} ${claveDeVariante}` : claveDeNombre,
    sku: datos.sku.trim(),
    ...leerCodigoDeBarras(datos.codigo),
    variosCodigos: variosCodigosEnCelda(datos.codigo),
    claveDeCategoria,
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
    /** One line for each cell that a search looks at. */
    busqueda: [
      claveDeNombre,
      claveDeVariante,
      claveDeCategoria,
      normalizarIdentidad(datos.sku),
      normalizarIdentidad(datos.codigo),
    ].join('\n'),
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
