/** What the import of a catalogue sends and gets back, for the desk and the server. */
import type { DayString } from '../../days/calendar-days';
import type { Pesos } from '../../money/cents';

/** Of one request. */
export const FILAS_POR_LOTE = 50;

export interface FilaParaElServidor {
  /** The row's number in the sheet: with the import's id it tells a repetition from a new product. */
  rowNumber: number;
  /** With the variant. */
  name: string;
  sku: string;
  /** The gym typed no code, so another one will do. */
  skuGenerado: boolean;
  barcode: string | null;
  categoryName: string;
  supplierName: string | null;
  unitId: string | null;
  salePrice: Pesos;
  basePrice: Pesos;
  cost: Pesos | null;
  taxMode: 'INHERIT' | 'CUSTOM';
  taxRate: number | null;
  taxable: boolean;
  isDiscountable: boolean;
  currentStock: number;
  minimumStock: number;
  expirationDate: DayString | null;
  consumptionDays: number | null;
  description: string | null;
  /** The product that a variant belongs to. */
  variantGroupName?: string | undefined;
  variantName?: string | undefined;
  variantOptionName?: string | undefined;
}

/** Of a row whose name another import has brought since the review. */
export const textoDeDuplicadoReciente = (nombre: string): string =>
  `Posible duplicado: otra importación acaba de traer «${nombre}». Si es otro producto, sube el archivo de nuevo e inclúyelo`;

export interface FilaContestada {
  rowNumber: number;
  outcome: 'imported' | 'skipped' | 'failed';
  error?: string;
  productId?: string;
  /** The one that the product got. */
  sku?: string;
}

export interface LoteContestado {
  rows: FilaContestada[];
  categoriasCreadas: string[];
  proveedoresCreados: string[];
  productosConVariantesCreados?: string[];
  /** Rows whose cost was left out, because the user may not see costs. */
  costosIgnorados?: number;
}
