/** The columns of the product sheet: what the template writes, and by which headers they are found in any file. */
import { normalizarIdentidad } from '@/common/text/identity';
import type { ClaveDeColumna } from './column-keys';

/**
 * One entry serves both directions: `construirPlantilla` writes the sheet from it, and
 * `columnaPorEncabezado` finds it again from a header in the user's file.
 */
export interface ColumnaDeProducto {
  /**
   * Also accepted as a header, because `byHeader` registers it beside the visible one and the
   * aliases.
   */
  clave: ClaveDeColumna;
  /**
   * Written in the first row of the template. It must lead back to this same column, or a
   * filled-in template would lose it when read.
   */
  encabezado: string;
  /** Other headers that mean it, in any spelling that `claveDeEncabezado` makes equal. */
  alias: readonly string[];
  /** In characters. */
  ancho: number;
  /**
   * Absent means optional. The template turns it into "(Requerido)" or "(Opcional)" before the
   * hint.
   */
  requerida?: boolean;
  /** The template's hint. */
  descripcion: string;
  /**
   * A number is written as a numeric cell, such as 9.5 for the cost. In a column with `texto` it
   * is turned into a string first.
   */
  ejemplo: string | number;
  /** Codes, whose digits must stay text. */
  texto?: boolean;
  /**
   * Tells the file reader, by way of `columnasDeFecha`, that this column holds dates. The template
   * doesn't look at it: the example day is written as an ordinary string.
   */
  fecha?: boolean;
}

/**
 * The order here is the order of the columns in the template, from left to right. Files are read
 * by header, so moving an entry changes only what the template looks like. A new alias must not be
 * a word that another entry already uses, and a hint that says what an empty cell means has to
 * agree with the code that judges the rows.
 */
export const COLUMNAS_DE_PRODUCTO: readonly ColumnaDeProducto[] = [
  {
    clave: 'nombre',
    encabezado: 'Nombre',
    alias: ['producto', 'nombre del producto', 'articulo', 'descripcion corta'],
    ancho: 34,
    requerida: true,
    descripcion:
      'Nombre del producto como aparecerá en caja. Con variantes, el mismo nombre en cada fila (BEBIDA ISOTÓNICA 600 ML)',
    ejemplo: 'Agua natural 1 L',
  },
  {
    clave: 'variante',
    encabezado: 'Variante',
    alias: ['sabor', 'tamano', 'talla', 'color', 'presentacion', 'variedad'],
    ancho: 16,
    descripcion:
      'Sabor, tamaño o color (Mango, 1.5 L). Las filas con el mismo Nombre y su Variante son UN producto. Vacío = producto sin variantes',
    ejemplo: '',
  },
  {
    clave: 'tipoVariante',
    encabezado: 'Tipo de variante',
    alias: ['tipo de la variante', 'tipo variante'],
    ancho: 14,
    descripcion: 'Sabor, Tamaño, Color… Basta en la primera fila del producto. Vacío = «Variante»',
    ejemplo: '',
  },
  {
    clave: 'sku',
    encabezado: 'SKU',
    alias: ['clave', 'codigo interno', 'clave interna'],
    ancho: 16,
    descripcion: 'Clave interna (mín. 3 caracteres). Vacío: se genera PROD-0001, PROD-0002…',
    ejemplo: 'AGUA-1L',
    texto: true,
  },
  {
    clave: 'codigo',
    encabezado: 'Código de barras',
    alias: ['codigo', 'codigo barras', 'ean', 'upc', 'barcode'],
    ancho: 18,
    descripcion: 'El que lee el escáner. Puedes registrarlo después',
    ejemplo: '7501234567893',
    texto: true,
  },
  {
    clave: 'categoria',
    encabezado: 'Categoría',
    alias: ['categorias', 'familia', 'linea'],
    ancho: 18,
    requerida: true,
    descripcion: 'Si no existe, se crea (ver hoja Categorías)',
    ejemplo: 'Bebidas',
  },
  {
    clave: 'precio',
    encabezado: 'Precio de venta',
    alias: ['precio', 'precio venta', 'precio con iva', 'precio publico', 'pvp'],
    ancho: 16,
    requerida: true,
    descripcion: 'Precio final, CON impuesto incluido',
    ejemplo: 20,
  },
  {
    clave: 'costo',
    encabezado: 'Costo',
    alias: ['costo unitario', 'precio de compra', 'costo de compra'],
    ancho: 12,
    descripcion: 'Lo que te cuesta cada pieza',
    ejemplo: 9.5,
  },
  {
    clave: 'iva',
    encabezado: 'IVA',
    alias: ['impuesto', 'tasa', 'tasa de iva', 'iva %'],
    ancho: 12,
    descripcion: 'Vacío = la tasa de la sucursal (lo normal). 0%, 8% o 16% = esa tasa en todas las sucursales',
    ejemplo: '',
  },
  {
    clave: 'unidad',
    encabezado: 'Unidad',
    alias: ['unidad de medida', 'um', 'medida'],
    ancho: 10,
    descripcion: 'Abreviatura o nombre de la hoja Unidades. Vacío = PZ (pieza)',
    ejemplo: 'PZ',
  },
  {
    clave: 'proveedor',
    encabezado: 'Proveedor',
    alias: ['proveedores', 'marca proveedor'],
    ancho: 22,
    descripcion: 'Si no existe, se crea (ver hoja Proveedores)',
    ejemplo: 'Distribuidora del Centro',
  },
  {
    clave: 'stock',
    encabezado: 'Stock inicial',
    alias: ['stock', 'existencia', 'existencias', 'inventario', 'cantidad'],
    ancho: 13,
    descripcion: 'Piezas que tienes hoy (número entero). Vacío = 0',
    ejemplo: 24,
  },
  {
    clave: 'stockMinimo',
    encabezado: 'Stock mínimo',
    alias: ['minimo', 'stock minimo', 'punto de reorden', 'reorden'],
    ancho: 13,
    descripcion: 'Debajo de esto, el producto aparece en alertas. Vacío = 0',
    ejemplo: 6,
  },
  {
    clave: 'caducidad',
    encabezado: 'Caducidad',
    alias: ['fecha de caducidad', 'vencimiento', 'fecha de vencimiento', 'caduca'],
    ancho: 13,
    descripcion: 'AAAA-MM-DD. Sólo con stock inicial: registra el lote',
    ejemplo: '2027-03-31',
    fecha: true,
  },
  {
    clave: 'diasConsumo',
    encabezado: 'Días para consumirlo',
    alias: ['dias de consumo', 'dias para consumir', 'dias para consumo', 'vida minima al vender'],
    ancho: 14,
    descripcion: 'Días que tarda el cliente en terminarlo (60 tomas, 1 al día = 60). Vacío = margen general',
    ejemplo: '',
  },
  {
    clave: 'descuentos',
    encabezado: 'Participa en descuentos',
    alias: ['descuentos', 'descontable', 'aplica descuentos', 'permite descuentos'],
    ancho: 12,
    descripcion: 'Sí o No. Vacío = Sí',
    ejemplo: 'Sí',
  },
  {
    clave: 'descripcion',
    encabezado: 'Descripción',
    alias: ['descripcion larga', 'detalle', 'notas'],
    ancho: 30,
    descripcion: 'Texto libre',
    ejemplo: 'Botella de 1 litro',
  },
  {
    clave: 'imagen',
    encabezado: 'Imagen (link)',
    alias: ['imagen', 'foto', 'url imagen', 'link imagen', 'url de la imagen'],
    ancho: 40,
    descripcion: 'Link DIRECTO a la imagen: clic derecho sobre la foto → Copiar dirección de imagen',
    ejemplo: '',
  },
];

/** "Código de barras", "CODIGO DE BARRAS" and "codigo-de-barras" are one header. */
const claveDeEncabezado = (encabezado: string): string => normalizarIdentidad(encabezado).replace(/[^A-Z0-9]/g, '');

/**
 * Each column is entered under its header, its key and its aliases, all reduced to letters and
 * digits: "Código de barras" becomes CODIGODEBARRAS. Within one column, repeats do no harm: "IVA"
 * and "iva %" both become IVA and lead to the same entry. Between two columns the later one would
 * win without any error, since a Map keeps the last value given for a key.
 */
const byHeader = new Map(
  COLUMNAS_DE_PRODUCTO.flatMap((column) =>
    [column.encabezado, column.clave, ...column.alias].map((word) => [claveDeEncabezado(word), column] as const),
  ),
);

/**
 * The whole header has to match, not a part of it: "Precio de compra" is an alias of the cost,
 * although "precio" alone is the sale price. An unknown header, or one without letters or digits,
 * gives `undefined`. All spellings return the same object, and `esFilaDeEncabezados` relies on
 * that: its Set counts "Precio" and "PVP" as one column, so those two cells alone don't make a
 * header row, while "Precio" and "Costo" do.
 */
export const columnaPorEncabezado = (encabezado: string): ColumnaDeProducto | undefined =>
  byHeader.get(claveDeEncabezado(encabezado));

/** A list may have its title above the headers. Of one word alone, any title could be one. */
export const esFilaDeEncabezados = (cells: readonly string[]): boolean =>
  new Set(cells.flatMap((cell) => columnaPorEncabezado(cell) ?? [])).size > 1;
