/*
 * Checks the import of a sheet from its raw rows to the quantities of an order, without opening a
 * real file. The first tests give `leerRenglonesDelExcel` rows as objects keyed by header and look
 * at the lines, errors and notices that come out. The later ones build such lines directly, match
 * them against a small catalogue with `empatarRenglones`, and pass the result with the user's
 * choices to `sumarPorProducto`. Row numbers matter throughout, because choices and sums refer to
 * a line by its `fila`.
 */
import { expect, test } from 'vitest';
import { productOf } from '../../testing/catalogue-products';
import { empatarRenglones, OMITIR_FILA, sumarPorProducto } from './match-rows';
import { cantidadDelExcel, isCodeColumn, leerRenglonesDelExcel } from './order-sheet';

/**
 * The number is spread last, so no cell can replace it.
 */
const row = (fila: number, cells: Record<string, string | number>) => ({ ...cells, __fila: fila });

// Rows 2, 3 and 7 stay. Row 3 keeps a null quantity for 'doce', and row 7 is a product despite its
// name because it has a code. Row 5 is empty although it has a price.
test('columns are known by their synonyms, and whatever is not a product row is said', () => {
  expect(
    leerRenglonesDelExcel([
      row(2, {
        'Cant.': '1,200',
        Descripción: ' Agua   1 L ',
        'CÓDIGO  de barras': '7501031311309',
        Precio: 9,
        Cantidad: 4,
      }),
      row(3, { 'Cant.': 'doce', Descripción: 'Toalla', 'CÓDIGO  de barras': '', Precio: 5, Cantidad: 4 }),
      row(5, { 'Cant.': '', Descripción: '', 'CÓDIGO  de barras': '', Precio: 1, Cantidad: '' }),
      row(6, { 'Cant.': 1, Descripción: 'ENVÍO', 'CÓDIGO  de barras': '', Precio: 80, Cantidad: '' }),
      row(7, { 'Cant.': 1, Descripción: 'Total', 'CÓDIGO  de barras': 'T-1', Precio: 80, Cantidad: '' }),
      row(8, { 'Cant.': '', Descripción: 'Total:', 'CÓDIGO  de barras': '', Precio: 94, Cantidad: '' }),
    ]),
  ).toEqual({
    renglones: [
      { fila: 2, cantidad: 1200, producto: 'Agua 1 L', sku: null, codigo: '7501031311309' },
      { fila: 3, cantidad: null, producto: 'Toalla', sku: null, codigo: null },
      { fila: 7, cantidad: 1, producto: 'Total', sku: null, codigo: 'T-1' },
    ],
    errores: [],
    avisos: [
      'Se ignoran las columnas: Precio, Cantidad.',
      'Se saltó 1 fila vacía.',
      'El envío del Excel no se importa: si lo cobra, márcalo en «Agregar costo de envío».',
      'Se saltó la fila «Total»: el total lo calcula el pedido.',
    ],
  });
});

// In the last case the first quantity is 0 and so reads as null, yet that row counts: 301 lines
// exceed the limit of 300.
test.each([
  [
    'an empty sheet',
    [],
    ['El archivo no trae filas.', 'Falta la columna «Cantidad».', 'Falta la columna «Producto» (o «SKU», o «Código»).'],
  ],
  ['no quantity', [row(2, { Producto: 'Agua', Precio: 9 })], ['Falta la columna «Cantidad».']],
  [
    'too many rows, though some of them could not be used',
    Array.from({ length: 301 }, (_, at) => row(at + 2, { Producto: 'Agua', Cantidad: at })),
    ['El archivo trae 301 productos y un pedido admite 300: pártelo en dos.'],
  ],
])('%s refuses the file', (_, rows, errores) => {
  expect(leerRenglonesDelExcel(rows)).toEqual({ renglones: [], errores, avisos: [] });
});

test('the columns that hold codes are read as text', () => {
  expect(['Mi SKU', 'CÓDIGO DE BARRAS', 'codigo', 'Clave', 'Cantidad'].map(isCodeColumn)).toEqual([
    true,
    true,
    true,
    true,
    false,
  ]);
});

test('a quantity is a whole number above zero', () => {
  expect([12, '1,200', '12.0', 0, -2, 2.5, 'doce', '', undefined].map(cantidadDelExcel)).toEqual([
    12,
    1200,
    12,
    null,
    null,
    null,
    null,
    null,
    null,
  ]);
});

/**
 * The two towels share one normalized name, so a name alone can't settle between them. Some
 * products have no SKU or barcode, which the indexes must skip.
 */
const PRODUCTS = [
  productOf('agua', 'AGUA NATURAL 1L', { sku: 'AG-1', barcode: '7501031311309' }),
  productOf('chocolate', 'Proteína chocolate 2 kg', { sku: 'PC-2' }),
  productOf('vainilla', 'Proteína vainilla 1 kg'),
  productOf('toalla-a', 'Toalla'),
  productOf('toalla-b', 'TOALLA'),
  productOf('barra', 'Barra Ñandú', { sku: 'ÑA-1' }),
];

/**
 * Without changes the row has a quantity but names no product, which is a case of its own below.
 */
const sheetRow = (
  fila: number,
  cells: Partial<{ cantidad: number | null; producto: string; sku: string; codigo: string }>,
) => ({
  fila,
  cantidad: 1,
  producto: '',
  sku: null,
  codigo: null,
  ...cells,
});

// For «Proteína vainilla 2 kg» the one-letter word «2» is dropped, leaving three words. The
// vanilla product has 3 of 3 and the chocolate one 2 of 3, about 0.67; both reach 0.5 and the
// likelier comes first. «NA-1» doesn't find «ÑA-1», because codes are only trimmed and lowercased,
// never stripped of their accents.
test.each([
  [{ sku: ' ag-1 ' }, 'sku agua'],
  [{ sku: 'NA-1' }, 'sin-empate'],
  [{ sku: 'X', codigo: '7501031311309' }, 'codigo agua'],
  [{ producto: 'proteina VAINILLA  1 kg' }, 'nombre vainilla'],
  [{ producto: 'toalla' }, 'por-elegir toalla-a toalla-b'],
  // The code is another one's, so the name alone doesn't decide.
  [{ producto: 'Agua natural 1L', sku: 'OTRO' }, 'por-elegir agua'],
  [{ producto: 'Proteína vainilla 2 kg' }, 'por-elegir vainilla chocolate'],
  [{ producto: 'Guantes' }, 'sin-empate'],
  [{ producto: 'Toalla', cantidad: null }, 'invalido La cantidad tiene que ser un número entero mayor que cero.'],
  [{}, 'invalido La fila no dice qué producto es.'],
])('the row %j is matched as "%s"', (cells, expected) => {
  const match = empatarRenglones([sheetRow(2, cells)], PRODUCTS)[0]!;
  // Typed by state, so a new state fails to compile until it has a text here.
  const found: Record<typeof match.estado, string> = {
    empatado: match.estado === 'empatado' ? `${match.por} ${match.productoId}` : '',
    'por-elegir':
      match.estado === 'por-elegir' ? ['por-elegir', ...match.candidatos.map(({ id }) => id)].join(' ') : '',
    'sin-empate': 'sin-empate',
    invalido: match.estado === 'invalido' ? `invalido ${match.motivo}` : '',
  };
  expect(found[match.estado]).toBe(expected);
});

test('a cell of megabytes is not compared word by word with every product', () => {
  // The cell has 6 million characters. Cut to 500 it leaves 167 words to look up in each of the
  // 5000 products; uncut it would be 2 million words for each.
  const products = Array.from({ length: 5000 }, (_, at) => productOf(`p${at}`, `Producto ${at}`));
  const [match] = empatarRenglones([sheetRow(2, { producto: 'ab '.repeat(2_000_000) })], products);
  expect(match!.estado).toBe('sin-empate');
});

test('the rows of one product are summed, and those left out are counted', () => {
  const matches = empatarRenglones(
    [
      sheetRow(2, { cantidad: 5, sku: 'AG-1' }),
      sheetRow(3, { cantidad: null, sku: 'AG-1' }),
      sheetRow(4, { cantidad: 2, producto: 'toalla' }),
      sheetRow(6, { cantidad: 7, codigo: '7501031311309' }),
      sheetRow(7, { cantidad: 1, producto: 'Guantes' }),
    ],
    PRODUCTS,
  );
  // Choices are keyed by row number. Row 4 needs one because two products are called «Toalla».
  const { cantidades, omitidas } = sumarPorProducto(
    matches,
    new Map([
      [4, 'toalla-b'],
      [7, OMITIR_FILA],
    ]),
  );
  // Rows 2 and 6 reach the same product by SKU and by barcode, and 5 + 7 gives 12. Spreading the
  // map into an array also checks the order, which follows each product's first row.
  expect([...cantidades]).toEqual([
    ['agua', { cantidad: 12, filas: [2, 6] }],
    ['toalla-b', { cantidad: 2, filas: [4] }],
  ]);
  // Row 3 has no valid quantity and row 7 was left out by choice.
  expect(omitidas).toBe(2);
});
