/** The rows of a product file under review. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import type { ProductTaxFields } from '@/features/inventory/products/public/product-tax';
import type { ClaveDeColumna } from '../template/column-keys';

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
  impuesto: ProductTaxFields;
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
  productId?: string;
  /** The SKU that the server gave the product. */
  skuFinal?: string;
  imagen?: EstadoDeImagen;
  detalleImagen?: string;
}
