/** The workbook that a gym fills in to import its products. */
import type { DayString } from '@/common/days/calendar-days';
import type { SheetToWrite } from '@/common/spreadsheets/workbook-types';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { compareSpanish } from '@/common/text/collation';
import type { ContextoDeCatalogo } from '../checks/catalogue';
import { COLUMNAS_DE_PRODUCTO, type ColumnaDeProducto } from './product-columns';
import { INSTRUCCIONES_DE_PRODUCTOS } from './product-instructions';

/**
 * A sheet that only shows which names exist. The import reads its rows from the data sheet.
 */
interface HojaDeReferencia {
  nombre: string;
  encabezados: readonly string[];
  filas: readonly (readonly string[])[];
  /**
   * One width for each header, in the same order. Without it every column gets 30.
   */
  anchos?: readonly number[];
}

export interface DescripcionDePlantilla {
  hojaDeDatos: string;
  columnas: readonly ColumnaDeProducto[];
  /** How many rows below the example keep codes as text. */
  filasPreparadas?: number;
  instrucciones: readonly string[];
  referencias: readonly HojaDeReferencia[];
}

/**
 * Used for writing the sheet and, in the import, for finding it in the chosen file, so both must
 * keep using this constant.
 */
export const HOJA_DE_PRODUCTOS = 'Productos';

/**
 * Asks only for the three lists it shows, so it can be called without prices, taxes or products.
 * Deactivated categories are listed too, marked as such.
 */
export function plantillaDeProductos({
  categorias,
  unidades,
  proveedores,
}: Pick<ContextoDeCatalogo, 'categorias' | 'unidades' | 'proveedores'>): DescripcionDePlantilla {
  // Rows are ordered by their first cell, which for units is the abbreviation and not the name.
  // `toSorted` returns a new array.
  const sorted = (rows: string[][]) => rows.toSorted(([one = ''], [other = '']) => compareSpanish(one, other));
  return {
    hojaDeDatos: HOJA_DE_PRODUCTOS,
    columnas: COLUMNAS_DE_PRODUCTO,
    instrucciones: INSTRUCCIONES_DE_PRODUCTOS,
    referencias: [
      {
        nombre: 'Categorías',
        encabezados: ['Categoría', 'Estado'],
        filas: sorted(categorias.map(({ nombre, activa }) => [nombre, activa ? 'Activa' : 'Desactivada'])),
        anchos: [32, 14],
      },
      {
        nombre: 'Unidades',
        encabezados: ['Abreviatura', 'Nombre'],
        filas: sorted(unidades.map(({ abreviatura, nombre }) => [abreviatura, nombre])),
        anchos: [14, 28],
      },
      {
        nombre: 'Proveedores',
        encabezados: ['Proveedor'],
        filas: sorted(proveedores.map(({ nombre }) => [nombre])),
        anchos: [36],
      },
    ],
  };
}

/**
 * The data sheet comes first, with headers, hints and example as its first three rows. With the
 * default of 500 prepared rows it ends at sheet row 503.
 */
export function construirPlantilla(template: DescripcionDePlantilla): SheetToWrite[] {
  const { hojaDeDatos, columnas, filasPreparadas = 500, instrucciones, referencias } = template;
  const hint = ({ requerida, descripcion }: ColumnaDeProducto) =>
    `${requerida ? '(Requerido)' : '(Opcional)'} ${descripcion}`;
  // Gives code columns a text cell even where nothing is typed yet. In an ordinary cell a
  // spreadsheet program would turn a typed 00123 into the number 123. Other columns get null. This
  // one array stands for all prepared rows, so it must not be changed for a single row.
  const prepared = columnas.map(({ texto }) => (texto ? { text: '' } : null));
  return [
    {
      name: hojaDeDatos,
      widths: columnas.map(({ ancho }) => ancho),
      rows: [
        columnas.map(({ encabezado }) => encabezado),
        columnas.map(hint),
        columnas.map(({ texto, ejemplo }) => (texto ? { text: String(ejemplo) } : ejemplo)),
        ...Array.from({ length: filasPreparadas }, () => prepared),
      ],
    },
    { name: 'Instrucciones', widths: [110], rows: instrucciones.map((line) => [line]) },
    ...referencias.map(({ nombre, encabezados, filas, anchos }) => ({
      name: nombre,
      widths: anchos ?? encabezados.map(() => 30),
      rows: [encabezados, ...filas],
    })),
  ];
}

/**
 * The day goes into the name: `plantilla_productos` on 2027-03-31 gives
 * `plantilla_productos_2027-03-31.xlsx`.
 */
export const descargarPlantilla = (template: DescripcionDePlantilla, baseName: string, day: DayString): Promise<void> =>
  saveSpreadsheet(`${baseName}_${day}.xlsx`, construirPlantilla(template));
