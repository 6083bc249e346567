/** The rows of a product file under review, and how they are taken from the sheet. */
import type { DayString } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { Pesos } from '@/common/money/cents';
import { limpiarTexto } from '@/common/spreadsheets/cell-values';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { rowsWithoutTextMarks } from '@/common/spreadsheets/text-marks';
import type { CellValue } from '@/common/spreadsheets/workbook-types';
import { formatCount } from '@/common/text/counts';
import { normalizarIdentidad } from '@/common/text/identity';
import {
  avisosDeColumnas,
  encabezadosDe,
  textoDeColumnasFaltantes,
} from '@/features/imports/batches/public/import-columns';
import { avisosDeFechasCambiadas } from '@/features/imports/batches/public/swapped-dates';
import type { ChosenProductTax } from '@/features/inventory/products/public/product-tax';
import { skuDeVariante } from '@/features/inventory/products/public/variant-names';
import type { ClaveDeColumna } from '../template/column-keys';
import { COLUMNAS_DE_PRODUCTO, columnaPorEncabezado } from '../template/product-columns';

/** The cells of a row as text; empty where the file has no such column. */
export type DatosDeFila = Record<ClaveDeColumna, string>;

export type EstadoDeFila = 'valida' | 'advertencia' | 'error' | 'posible-duplicado' | 'ya-existe';

export interface ProblemaDeFila {
  /** "fila" for the row as a whole. */
  campo: ClaveDeColumna | 'fila';
  codigo: string;
  mensaje: string;
  /** An error keeps the row out of the import. */
  nivel: 'error' | 'advertencia';
}

/** A row as the import sends it. */
export interface ProductoInterpretado {
  /** With the variant. */
  nombre: string;
  variante: { producto: string; nombre: string; tipo: string | null } | null;
  varianteDeProductoExistente: boolean;
  sku: string;
  skuGenerado: boolean;
  codigo: string | null;
  categoria: string;
  categoriaNueva: boolean;
  proveedor: string | null;
  proveedorNuevo: boolean;
  unidadId: string | null;
  unidadEtiqueta: string | null;
  precio: Pesos;
  precioSinImpuesto: Pesos;
  costo: Pesos | null;
  impuesto: ChosenProductTax;
  etiquetaDeImpuesto: string;
  stock: number;
  stockMinimo: number;
  caducidad: DayString | null;
  diasConsumo: number | null;
  descontable: boolean;
  descripcion: string | null;
  imagen: string | null;
}

export type ResultadoDeFilaDeProducto = 'importada' | 'omitida' | 'descartada' | 'fallida' | 'sin-confirmar';

export type EstadoDeImagen = 'pendiente' | 'subiendo' | 'subida' | 'fallida' | 'sin-descargar' | 'sin-permiso';

export interface FilaDeProducto {
  id: string;
  /** The row's number in the sheet, from 1. */
  fila: number;
  datos: DatosDeFila;
  /** The SKU comes from the review, not from the file or the user. */
  skuGenerado: boolean;
  /** The code columns whose cells held numbers, which may have lost leading zeros. */
  numericas: ClaveDeColumna[];
  /** The user wants it although a product has its name. */
  incluirDuplicado: boolean;
  estado: EstadoDeFila;
  problemas: ProblemaDeFila[];
  /** Null while the row has an error. */
  interpretada: ProductoInterpretado | null;

  /** Once the row was sent, or left out of an import. */
  resultado?: ResultadoDeFilaDeProducto;
  detalle?: string;
  /** An attempt stayed without an answer, and none since has told whether it arrived. */
  quizaImportada?: boolean;
  productId?: string;
  /** The SKU that the server gave the product. */
  skuFinal?: string;
  imagen?: EstadoDeImagen;
  detalleImagen?: string;
}

const MAXIMO_DE_FILAS = 5000;

export interface LecturaDelArchivo {
  /** None when there are errors. */
  filas: FilaDeProducto[];
  errores: string[];
  avisos: string[];
}

const cellOf = (row: FilaDeExcel, header: string | undefined) =>
  header === undefined ? '' : (row[header] as CellValue | undefined);

function columnsOf(rows: readonly FilaDeExcel[]) {
  const headers = new Map<ClaveDeColumna, string>();
  const errores: string[] = [];
  for (const header of encabezadosDe(rows)) {
    const column = columnaPorEncabezado(header);
    const earlier = column && headers.get(column.clave);
    if (earlier !== undefined)
      errores.push(`La columna «${column!.encabezado}» aparece dos veces («${earlier}» y «${header}»). Deja sólo una.`);
    else if (column) headers.set(column.clave, header);
  }
  for (const { clave, encabezado, requerida } of COLUMNAS_DE_PRODUCTO)
    if (requerida && !headers.has(clave)) errores.push(textoDeColumnasFaltantes([encabezado]));
  return { headers, errores, avisos: avisosDeColumnas(rows, (header) => columnaPorEncabezado(header) !== undefined) };
}

const COLUMNAS_DE_FECHA = COLUMNAS_DE_PRODUCTO.flatMap(({ clave, fecha }) => (fecha ? clave : []));

/** The template's example, left as it is. */
const esFilaDeEjemplo = ({ nombre, sku }: DatosDeFila) => nombre === 'Agua natural 1 L' && sku === 'AGUA-1L';

export function filasDelArchivo(
  written: readonly FilaDeExcel[],
  newId: () => string = () => crypto.randomUUID(),
): LecturaDelArchivo {
  const rows = rowsWithoutTextMarks(written);
  const sinProductos = 'El archivo no tiene productos: llena la hoja «Productos» desde la fila 3';
  // The headers arrive with the rows, so a sheet without rows seems to lack its columns.
  if (rows.length === 0) return { filas: [], errores: [sinProductos], avisos: [] };

  const { headers, errores, avisos } = columnsOf(rows);
  const keyOfHeader = new Map([...headers].map(([key, header]) => [header, key]));
  const textOf = (row: FilaDeExcel, key: ClaveDeColumna) => {
    const value = cellOf(row, headers.get(key));
    return key === 'descripcion' ? String(value ?? '').trim() : limpiarTexto(value);
  };
  const filled = rows
    .map((row, at) => ({
      row,
      fila: row.__fila ?? at + 2,
      datos: Object.fromEntries(COLUMNAS_DE_PRODUCTO.map(({ clave }) => [clave, textOf(row, clave)])) as DatosDeFila,
    }))
    .filter(({ datos }) => Object.values(datos).some((text) => text !== ''));
  const real = filled.filter(({ datos }) => !esFilaDeEjemplo(datos));
  if (real.length < filled.length) avisos.push('Se ignoró la fila de ejemplo de la plantilla');
  avisos.push(
    ...avisosDeFechasCambiadas(
      real.map(({ datos }) => datos),
      COLUMNAS_DE_FECHA,
    ),
  );
  if (errores.length === 0 && real.length === 0) errores.push(sinProductos);
  if (real.length > MAXIMO_DE_FILAS)
    errores.push(
      `El archivo tiene ${formatCount(real.length)} productos; el máximo por archivo es ${formatCount(MAXIMO_DE_FILAS)}. Divídelo en varios.`,
    );
  if (errores.length > 0) return { filas: [], errores, avisos };

  const filas = real.map(({ row, fila, datos }): FilaDeProducto => ({
    id: newId(),
    fila,
    datos,
    skuGenerado: false,
    numericas: (row.__numericas ?? []).flatMap((header) => keyOfHeader.get(header) ?? []),
    incluirDuplicado: false,
    estado: 'valida',
    problemas: [],
    interpretada: null,
  }));
  return { filas: heredarDatosDeVariantes(filas), errores, avisos };
}

const CAMPOS_HEREDABLES: readonly ClaveDeColumna[] = [
  'tipoVariante',
  'categoria',
  'precio',
  'costo',
  'iva',
  'unidad',
  'proveedor',
  'stockMinimo',
  'diasConsumo',
  'descuentos',
  'descripcion',
];

const isBlank = (text: string) => text.trim() === '';

/**
 * The later variants of a product take what they leave empty from its first row, and a code written for the whole
 * product becomes one for each variant.
 */
function heredarDatosDeVariantes(filas: readonly FilaDeProducto[]): FilaDeProducto[] {
  const products = groupBy(
    filas.filter(({ datos }) => !isBlank(datos.variante) && normalizarIdentidad(datos.nombre) !== ''),
    ({ datos }) => normalizarIdentidad(datos.nombre),
  );
  const changed = new Map<string, FilaDeProducto>();
  for (const [first, ...others] of products.values()) {
    const baseSku = first.datos.sku.trim();
    const needsOwn = ({ datos }: FilaDeProducto) =>
      isBlank(datos.sku) || datos.sku.trim().toUpperCase() === baseSku.toUpperCase();
    // Where every later row has a code of its own, so does the first.
    const derivesSkus = baseSku !== '' && others.some(needsOwn);
    for (const fila of [first, ...others]) {
      const inherited = CAMPOS_HEREDABLES.filter((key) => isBlank(fila.datos[key]) && !isBlank(first.datos[key])).map(
        (key) => [key, first.datos[key]],
      );
      const sku = derivesSkus && needsOwn(fila) ? skuDeVariante(baseSku, fila.datos.variante) : undefined;
      if (inherited.length === 0 && sku === undefined) continue;
      changed.set(fila.id, {
        ...fila,
        datos: { ...fila.datos, ...Object.fromEntries(inherited), ...(sku !== undefined && { sku }) },
        numericas: sku === undefined ? fila.numericas : fila.numericas.filter((key) => key !== 'sku'),
      });
    }
  }
  return filas.map((fila) => changed.get(fila.id) ?? fila);
}
