/** The review of a whole product file, repeated after every change of a row or of the catalogue. */
import { compareSpanish } from '@/common/text/collation';
import { normalizarIdentidad } from '@/features/inventory/products/public/identity';
import type { DatosDeFila, EstadoDeFila, FilaDeProducto, ProductoInterpretado } from './product-rows';

type FilaImportable = FilaDeProducto & { interpretada: ProductoInterpretado };

export const seImporta = (fila: FilaDeProducto): fila is FilaImportable =>
  fila.interpretada !== null && (fila.estado === 'valida' || fila.estado === 'advertencia');

/** The next review judges the row anew. */
export function aplicarEdicion(fila: FilaDeProducto, datos: DatosDeFila): FilaDeProducto {
  return {
    ...fila,
    datos,
    skuGenerado: fila.skuGenerado && datos.sku.trim() === fila.datos.sku.trim(),
    numericas: fila.numericas.filter((clave) => datos[clave] === fila.datos[clave]),
  };
}

export interface EstadisticasDeRevision {
  total: number;
  validas: number;
  advertencias: number;
  errores: number;
  yaExisten: number;
  posiblesDuplicados: number;
  aImportar: number;
  categoriasNuevas: string[];
  proveedoresNuevos: string[];
  conImagen: number;
}

/** Each name once, in the first spelling of the file. */
function distinctNames(names: readonly string[]): string[] {
  const bySpelling = new Map(names.toReversed().map((name) => [normalizarIdentidad(name), name]));
  return [...bySpelling.values()].toSorted(compareSpanish);
}

export function estadisticasDeRevision(filas: readonly FilaDeProducto[]): EstadisticasDeRevision {
  const countOf = (estado: EstadoDeFila) => filas.filter((fila) => fila.estado === estado).length;
  const products = filas.filter(seImporta).map((fila) => fila.interpretada);
  return {
    total: filas.length,
    validas: countOf('valida'),
    advertencias: countOf('advertencia'),
    errores: countOf('error'),
    yaExisten: countOf('ya-existe'),
    posiblesDuplicados: countOf('posible-duplicado'),
    aImportar: products.length,
    categoriasNuevas: distinctNames(products.filter((one) => one.categoriaNueva).map((one) => one.categoria)),
    proveedoresNuevos: distinctNames(products.filter((one) => one.proveedorNuevo).map((one) => one.proveedor ?? '')),
    conImagen: products.filter((one) => one.imagen !== null).length,
  };
}
