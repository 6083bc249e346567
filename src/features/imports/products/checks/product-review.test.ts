/*
 * Checks how a product sheet becomes rows that can be imported. `filasDelArchivo` turns the
 * sheet's cells into text rows with errors and notices about the file, and `revisarFilas` then
 * judges those rows together against `CATALOGUE`, giving them a state, problems and an interpreted
 * product. An edit goes through `aplicarEdicion` and needs another `revisarFilas`, since a change
 * in one row can alter the verdict on others. Messages are mostly compared by exact text and
 * order, so rewording or reordering a check shows up here. Indexes are remembered per catalogue
 * object, so a test that needs another catalogue builds a new object instead of changing the
 * shared one.
 */
import { describe, expect, test } from 'vitest';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { type ContextoDeCatalogo, indexarCatalogo } from './catalogue';
import { type DatosDeFila, filasDelArchivo, type FilaDeProducto } from './product-rows';
import { aplicarEdicion, estadisticasDeRevision, revisarFilas } from './review-pass';

/**
 * The entries are chosen to collide. Two categories share the key of «Bebidas» with the inactive
 * one first, so that finding `BEBIDAS` proves the active one wins; `Ropa` exists just as inactive.
 * `prod-0041` sets the number that generated SKUs continue from, and `GAL-COCO` is both a product
 * and a variant of `Galleta`. The fixed `hoy` keeps the expiry arithmetic independent of the
 * clock.
 */
const CATALOGUE: ContextoDeCatalogo = {
  categorias: [
    { id: 'c0', nombre: 'Bebidas', activa: false },
    { id: 'c1', nombre: 'BEBIDAS', activa: true },
    { id: 'c2', nombre: 'Ropa', activa: false },
  ],
  proveedores: [{ id: 's1', nombre: 'Distribuidora Ávila' }],
  unidades: [
    { id: 'u1', nombre: 'Litro', abreviatura: 'L' },
    { id: 'u2', nombre: 'Pieza', abreviatura: 'PZ' },
  ],
  productos: [
    { id: 'p1', nombre: 'Toalla chica', sku: 'TOA-1', codigo: '7501234567893' },
    { id: 'p2', nombre: 'Guantes', sku: 'prod-0041', codigo: null },
    { id: 'p3', nombre: 'Galleta Coco', sku: 'GAL-COCO', codigo: null },
  ],
  productosConVariantes: [{ id: 'g1', nombre: 'Galleta', variantes: [{ nombre: 'Coco', sku: 'GAL-COCO' }] }],
  tasaSucursal: 0.16,
  hoy: '2026-03-10',
  margenDeCaducidad: 3,
};

/** The sheet's rows from 3 on. */
const sheet = (...rows: Record<string, string | number>[]): FilaDeExcel[] =>
  rows.map((row, at) => ({ Nombre: '', Categoría: '', 'Precio de venta': '', ...row, __fila: at + 3 }));

/**
 * Takes the same two steps as an import: read the sheet, then judge the rows. The first of `rows`
 * is sheet row 3, the number that messages quote.
 */
const review = (...rows: Record<string, string | number>[]): FilaDeProducto[] => {
  const { filas, errores } = filasDelArchivo(sheet(...rows));
  // A file refused as a whole gives an empty list, so without this a test would fail later with a
  // less telling message.
  expect(errores).toEqual([]);
  return revisarFilas(filas, CATALOGUE);
};

/**
 * Draws no message by itself, so a test that overrides one cell sees what that cell causes. The
 * category is in lower case on purpose, and the tax is left out so that the branch's 0.16 applies.
 * Two unchanged copies in one review would clash in name and SKU.
 */
const VALID = { Nombre: 'Barra de avena', SKU: 'BAR-1', Categoría: 'bebidas', 'Precio de venta': 20 };

/**
 * A row that is absent gives undefined and not an empty list, so expecting `[]` can't pass by
 * accident.
 */
const messagesOf = (fila: FilaDeProducto | undefined) => fila?.problemas.map(({ mensaje }) => mensaje);

describe('reading the file', () => {
  test('finds columns by other names, skips the example and names what it ignored', () => {
    // Rows of one sheet share their headings, and columns without a heading arrive as `__EMPTY`.
    // Two of those are filled here, yet they bring a single notice.
    const common = { producto: '', Familia: '', PVP: '', sku: '', Marca: '', __EMPTY: '', __EMPTY_1: 'z' };
    const { filas, errores, avisos } = filasDelArchivo([
      { ...common, producto: 'Agua natural 1 L', sku: 'AGUA-1L', __fila: 3 },
      { ...common, producto: ' Agua  natural ', Familia: 'Bebidas', PVP: 20, __fila: 4 },
      { ...common, sku: '12', Marca: 'x', __EMPTY: 'y', __fila: 9, __numericas: ['sku', 'Marca'] },
      { ...common, Marca: 'only here', __fila: 10 },
    ]);
    expect(errores).toEqual([]);
    expect(avisos).toEqual([
      'Se ignoró la columna «Marca»: no es de la plantilla',
      'Se ignoró una columna sin encabezado',
      'Se ignoró la fila de ejemplo de la plantilla',
    ]);
    // The rows keep their sheet numbers 4 and 9 despite the gaps. Row 9 stays because its SKU is
    // filled, while row 10 goes since its text stands in ignored columns. `numericas` drops
    // `Marca` for the same reason, and the price 20 has become text.
    expect(filas.map(({ fila, numericas, datos }) => [fila, numericas, datos.nombre, datos.precio])).toEqual([
      [4, [], 'Agua natural', '20'],
      [9, ['sku'], '', ''],
    ]);
  });

  // Errors of the whole file leave no rows to judge. The first case is written without `sheet`,
  // which would add the very headings whose absence it tests. The example row doesn't count as a
  // product, so a file with nothing else is as empty as an untouched template; 5001 rows is one
  // above the maximum.
  test.each<[string, FilaDeExcel[], string[]]>([
    [
      'a column that is there twice and one that is missing',
      [{ Nombre: 'a', Producto: 'b', Precio: 1, __fila: 2 }],
      [
        'La columna «Nombre» aparece dos veces («Nombre» y «Producto»). Deja sólo una.',
        'Falta la columna «Categoría». Descarga la plantilla y copia tus datos en ella.',
      ],
    ],
    ['an empty template', [], ['El archivo no tiene productos: llena la hoja «Productos» desde la fila 3']],
    [
      'nothing but the example',
      sheet({ Nombre: 'Agua natural 1 L', SKU: 'AGUA-1L' }),
      ['El archivo no tiene productos: llena la hoja «Productos» desde la fila 3'],
    ],
    [
      'too many rows',
      sheet(...Array.from({ length: 5001 }, () => VALID)),
      ['El archivo tiene 5,001 productos; el máximo por archivo es 5,000. Divídelo en varios.'],
    ],
  ])('refuses %s', (_, rows, errores) => {
    expect(filasDelArchivo(rows)).toMatchObject({ filas: [], errores });
  });

  test('cells that another program marked as text are read without the marks', () => {
    // The apostrophe before 19.90 is a mark and goes, but those around `'Light'` belong to the
    // name and stay. `="0006"` keeps its zeros.
    const row = { Nombre: "'Light' 600 ml", SKU: '="0006"', Categoría: '="Bebidas"', 'Precio de venta': "'19.90" };
    // The second row holds nothing but marks, so it counts as empty and is dropped. `Marca` is
    // empty in the same way, which is why no notice about an ignored column is expected.
    const { filas, avisos } = filasDelArchivo(sheet({ ...row, Marca: '=""' }, { Nombre: '=""', SKU: "'" }));
    expect(filas.map(({ datos }) => [datos.nombre, datos.sku, datos.categoria, datos.precio])).toEqual([
      ["'Light' 600 ml", '0006', 'Bebidas', '19.90'],
    ]);
    expect(avisos).toEqual([]);
  });

  // `02/13/2027` can only have the month first, while `2027-03-02` could be read either way. The
  // 31 in the example row can't be a month, but the example is no evidence about the user's own
  // dates.
  test('expiry dates whose day and month may be swapped are announced, whatever the example says', () => {
    const { avisos } = filasDelArchivo(
      sheet(
        { Nombre: 'Agua natural 1 L', SKU: 'AGUA-1L', Caducidad: '2027-03-31' },
        { ...VALID, Caducidad: '2027-03-02' },
        { ...VALID, Caducidad: '02/13/2027' },
      ),
    );
    expect(avisos).toContainEqual(expect.stringMatching(/^El archivo trae fechas con el mes primero/));
  });

  // Gives the first variant the full set of cells and the later ones just name, variant and SKU,
  // so whatever else those hold was filled in on reading. It stops before `revisarFilas`, so no
  // SKU has been generated yet. There are names for three variants; a fourth code would get an
  // undefined one.
  const variants = (...skus: string[]) => {
    const rows = skus.map((SKU, at) => ({ Nombre: 'Jugo', Variante: ['Mango', 'Zero', 'Uva'][at]!, SKU }));
    return filasDelArchivo(sheet({ ...VALID, ...rows[0], IVA: '8%' }, ...rows.slice(1))).filas.map(
      (fila) => fila.datos,
    );
  };

  test('later variants take what they leave empty from the first', () => {
    expect(variants('0006', '')[1]).toMatchObject({ categoria: 'bebidas', precio: '20', iva: '8%', codigo: '' });
  });

  // A code is taken as the product's when later variants leave theirs empty or repeat it in any
  // case. It is then upper-cased and extended with the variant, for the first row too: `jug-1` and
  // `JUG-1` become `JUG-1-MANGO` and `JUG-1-ZERO`, while `OTRO` stays. With an empty first code
  // there is nothing to derive from.
  test.each([
    [
      ['0006', ''],
      ['0006-MANGO', '0006-ZERO'],
    ],
    [
      ['jug-1', 'JUG-1', 'OTRO'],
      ['JUG-1-MANGO', 'JUG-1-ZERO', 'OTRO'],
    ],
    // Every row has its own: nothing is derived, or a product that exists would be created again.
    [
      ['JUG-MANGO', 'JUG-ZERO'],
      ['JUG-MANGO', 'JUG-ZERO'],
    ],
    [
      ['', 'JUG-ZERO'],
      ['', 'JUG-ZERO'],
    ],
  ])('the codes %j of variants become %j', (typed, expected) => {
    expect(variants(...typed).map(({ sku }) => sku)).toEqual(expected);
  });
});

describe('one row', () => {
  test('a valid row is read with the catalogue’s spelling and its tax', () => {
    const [fila] = review({
      ...VALID,
      Costo: '$9.50',
      Proveedor: 'distribuidora avila',
      Unidad: 'litro',
      Stock: '1,500',
      Caducidad: '2026-12-31 00:00:00',
      Imagen: 'https://sitio.example/a.png',
    });
    expect(fila).toMatchObject({ estado: 'valida', problemas: [] });
    // The whole object is compared, so a new field with a value has to be added here. The price
    // includes tax: 20 / 1.16 = 17.24. An empty tax cell is stored as `INHERIT` with a null rate,
    // although the branch's 16 % is used for the figures. `litro` is found by the unit's name but
    // shown by its abbreviation.
    expect(fila!.interpretada).toEqual({
      nombre: 'Barra de avena',
      variante: null,
      varianteDeProductoExistente: false,
      sku: 'BAR-1',
      skuGenerado: false,
      codigo: null,
      categoria: 'BEBIDAS',
      categoriaNueva: false,
      proveedor: 'Distribuidora Ávila',
      proveedorNuevo: false,
      unidadId: 'u1',
      unidadEtiqueta: 'L',
      precio: 20,
      precioSinImpuesto: 17.24,
      costo: 9.5,
      impuesto: { taxMode: 'INHERIT', taxable: true, taxRate: null },
      etiquetaDeImpuesto: '16 % · sucursal',
      stock: 1500,
      stockMinimo: 0,
      caducidad: '2026-12-31',
      diasConsumo: null,
      descontable: true,
      descripcion: null,
      imagen: 'https://sitio.example/a.png',
    });
  });

  // Lengths are tried one above their limit, as are the 366 days. The full name is measured as
  // well: 96 letters, a space and `Mango` make 102, though both parts fit by themselves. 30
  // February is refused instead of rolling over into March.
  test.each<[Record<string, string | number>, string[]]>([
    [
      { Nombre: '', Categoría: '', 'Precio de venta': '', SKU: 'AB' },
      ['Falta el nombre', 'El SKU debe tener al menos 3 caracteres', 'Falta la categoría', 'Falta el precio de venta'],
    ],
    [
      { Nombre: 'A', Categoría: 'c'.repeat(51) },
      ['El nombre debe tener al menos 2 caracteres', 'La categoría pasa de 50 caracteres'],
    ],
    [
      { Nombre: 'n'.repeat(101), SKU: 's'.repeat(51), Proveedor: 'p'.repeat(101) },
      ['El nombre pasa de 100 caracteres', 'El SKU pasa de 50 caracteres', 'El proveedor pasa de 100 caracteres'],
    ],
    [{ Nombre: 'n'.repeat(96), Variante: 'Mango' }, ['El nombre con la variante pasa de 100 caracteres']],
    [
      { 'Precio de venta': '19,90', Costo: -1 },
      ['El precio usa punto para los decimales (19.90), no coma', 'El costo no puede ser negativo'],
    ],
    [{ 'Precio de venta': 0 }, ['El precio debe ser mayor a 0']],
    [
      { SKU: '7.5E+12', Código: '7.5E+12' },
      [
        'Excel guardó el SKU en notación científica y perdió dígitos: formatea la columna como Texto y vuelve a escribirlo',
        'Excel guardó el código en notación científica y perdió dígitos: formatea la columna como Texto y vuelve a escribirlo',
      ],
    ],
    [
      { Código: 'Mango 7501234567893' },
      [
        'La celda trae varios códigos o un sabor con su código: pon cada sabor en su propia fila, con su nombre en la columna «Variante»',
      ],
    ],
    [{ IVA: 'exento' }, ['IVA: «exento» no se importa: si no cobra impuesto, escribe 0%']],
    [{ Unidad: 'caja' }, ['No existe la unidad «caja». Usa una de la hoja «Unidades»']],
    [
      { Stock: '2.5', Mínimo: 'x', Caducidad: '31/12/2026' },
      [
        'Stock inicial: debe ser un número entero',
        'Stock mínimo: no es un número',
        'La caducidad va como AAAA-MM-DD (ej. 2027-03-31)',
      ],
    ],
    [{ Caducidad: '2026-12-31' }, ['La caducidad sólo aplica si hay stock inicial']],
    [{ Caducidad: '2026-02-30', Stock: 1 }, ['La caducidad va como AAAA-MM-DD (ej. 2027-03-31)']],
    [
      { 'Días para consumirlo': 366, Descuentos: 'quizá', Descripción: 'd'.repeat(5001), Imagen: 'foto.png' },
      [
        'Días para consumirlo: máximo 365',
        'Participa en descuentos: escribe Sí o No',
        'La descripción pasa de 5000 caracteres',
        'Imagen: no es un link (debe empezar con https://)',
      ],
    ],
    [
      { Variante: 'v'.repeat(61), 'Tipo de variante': 't'.repeat(41) },
      ['El tipo de variante pasa de 40 caracteres', 'La variante pasa de 60 caracteres'],
    ],
  ])('errors of %j', (cells, mensajes) => {
    const [fila] = review({ ...VALID, ...cells });
    expect(messagesOf(fila)).toEqual(mensajes);
    // A row with an error has no interpreted product, so there is nothing to import from it.
    expect(fila).toMatchObject({ estado: 'error', interpretada: null });
  });

  // These rows keep their interpreted product, unlike those with errors. With today at 10 March, a
  // lot that expires on the 11th has 1 day left, below the general margin of 3. One that expires
  // on the 20th has 10 days, which would pass that margin but not the 60 days of its own row.
  test.each<[Record<string, string | number>, string[], object]>([
    [{ Categoría: 'ropa' }, ['La categoría «Ropa» está desactivada'], { categoria: 'Ropa', categoriaNueva: false }],
    [
      { 'Precio de venta': '19.989', Costo: 30 },
      ['El precio se redondeó a 19.99', 'El costo es mayor que el precio de venta'],
      { precio: 19.99 },
    ],
    [
      { IVA: '10%' },
      ['Una tasa de 10 % no es común en México (0 %, 8 % o 16 %)'],
      { impuesto: { taxMode: 'CUSTOM', taxable: true, taxRate: 0.1 }, etiquetaDeImpuesto: '10 %' },
    ],
    [
      { Código: 'EAN 123' },
      ['El código trae texto además de los dígitos («EAN …»): escribe sólo el número que lee el escáner'],
      { codigo: 'EAN123' },
    ],
    [{ Caducidad: '2026-03-09', Stock: 1 }, ['Ese lote ya caducó'], { caducidad: '2026-03-09' }],
    [
      { Caducidad: '2026-03-11', Stock: 1 },
      ['El lote inicial caduca en 1 día, dentro del margen general de 3: ya llega fuera de plazo de venta'],
      {},
    ],
    [
      { Caducidad: '2026-03-20', Stock: 1, 'Días para consumirlo': 60 },
      ['El lote inicial caduca en 10 días y se consume en 60: ya llega fuera de plazo de venta'],
      { diasConsumo: 60 },
    ],
  ])('warnings of %j', (cells, mensajes, read) => {
    const [fila] = review({ ...VALID, ...cells });
    expect(messagesOf(fila)).toEqual(mensajes);
    expect(fila).toMatchObject({ estado: 'advertencia', interpretada: read });
  });

  test('0 %, 8 % and 16 % are stored as the product form stores them', () => {
    // Name and SKU differ per row, or the repeats would add messages. `0.16` is read as a
    // fraction, and a 0 % tax is stored as the number 0, not as null, which would mean inheriting.
    // At 8 % the price is 20 / 1.08 = 18.52.
    const filas = ['0%', '8%', '0.16'].map((IVA, at) => ({
      ...VALID,
      Nombre: `Producto ${at}`,
      SKU: `SKU-${at}`,
      IVA,
    }));
    expect(
      review(...filas).map(({ interpretada }) => [interpretada?.impuesto.taxRate, interpretada?.precioSinImpuesto]),
    ).toEqual([
      [0, 20],
      [0.08, 18.52],
      [0.16, 17.24],
    ]);
  });

  test('codes that were numbers may have lost zeros, until they are corrected', () => {
    const { filas } = filasDelArchivo([
      { ...sheet({ ...VALID, SKU: '1234', Código: '750123456789' })[0]!, __numericas: ['SKU', 'Código'] },
    ]);
    const [fila] = revisarFilas(filas, CATALOGUE);
    expect(messagesOf(fila)).toEqual([
      'Excel guardó el SKU como número: si empezaba con 0, se perdió (quedó 1234)',
      'Excel guardó el código como número: si empezaba con 0, se perdió (quedó 750123456789)',
    ]);
    // The doubt is kept per cell: correcting the code settles its warning, and the one about the
    // untouched SKU is the problem that remains.
    const edited = aplicarEdicion(fila!, { ...fila!.datos, codigo: '0750123456789' });
    expect(revisarFilas([edited], CATALOGUE)[0]!.problemas).toHaveLength(1);
  });

  // The last digit of an EAN-13 brings the weighted sum of the others (1, 3, 1, 3…) up to a
  // multiple of ten. 7501241000000 adds up to 7 + 15 + 0 + 3 + 2 + 12 + 1 = 40, so its final 0 is
  // right. 7501230000000 gives 36 and would need a 4, so its zeros may come from rounding.
  test.each([
    ['7501230000000', 'advertencia'],
    // Its check digit confirms the zeros.
    ['7501241000000', 'valida'],
    ['200000', 'valida'],
  ])('the code %s, which a spreadsheet may have rounded: %s', (codigo, estado) => {
    expect(review({ ...VALID, Código: codigo })[0]!.estado).toBe(estado);
  });
});

describe('the rows together and the catalogue', () => {
  // Changes one row and judges the whole list again. The edit passes a new `datos` object because
  // cells already read are remembered per object; changing the old one in place would bring back
  // the former reading.
  const edit = (filas: FilaDeProducto[], at: number, datos: Partial<DatosDeFila>) =>
    revisarFilas(
      filas.map((fila, index) => (index === at ? aplicarEdicion(fila, { ...fila.datos, ...datos }) : fila)),
      CATALOGUE,
    );
  const skusOf = (filas: FilaDeProducto[]) => filas.map(({ datos }) => datos.sku);

  test('a generated SKU stays with its row until somebody takes it', () => {
    const names = ['Uno', 'Dos', 'Tres'].map((Nombre) => ({ ...VALID, Nombre, SKU: '' }));
    // Numbering goes on from the highest in use in catalogue and file, whatever the case: 41 in
    // `prod-0041`, 50 in `prod-50`, hence 0051.
    const filas = review(...names, { ...VALID, Nombre: 'Cuatro', SKU: 'prod-50' });
    expect(skusOf(filas)).toEqual(['PROD-0051', 'PROD-0052', 'PROD-0053', 'prod-50']);

    // Removing a row doesn't renumber the others, so the codes a user has already seen stay put.
    const withoutFirst = revisarFilas(filas.slice(1), CATALOGUE);
    expect(skusOf(withoutFirst)).toEqual(['PROD-0052', 'PROD-0053', 'prod-50']);

    // A typed code beats a generated one. The second row gives up 0052 and moves to 0054, as 0053
    // is taken, and no row ends up in error.
    const taken = edit(filas, 3, { sku: 'PROD-0052' });
    expect(skusOf(taken)).toEqual(['PROD-0051', 'PROD-0054', 'PROD-0053', 'PROD-0052']);
    expect(taken.map(({ estado }) => estado)).not.toContain('error');

    const renamed = edit(filas, 0, { nombre: 'Otro' });
    expect(renamed[0]).toMatchObject({ skuGenerado: true, datos: { sku: 'PROD-0051' } });
    // The emptied cell gets the number after the highest, 0055, and not its former `prod-50`.
    const cleared = edit(taken, 3, { sku: '' });
    expect(cleared[3]).toMatchObject({ skuGenerado: true, datos: { sku: 'PROD-0055' } });
  });

  // `structuredClone` makes new objects, so nothing remembered per row or per `datos` applies to
  // the copy, and its result is what a judgement from scratch gives. The edited list has to equal
  // it after each change. A cached verdict that misses something it depends on fails here.
  test('after changes of other rows a row reads as if the whole file were judged for the first time', () => {
    const of = (Variante: string, SKU: string, more = {}) => ({ ...VALID, Nombre: 'Jugo', Variante, SKU, ...more });
    let filas = review(of('Uva', 'J-1'), of('Piña', 'J-2', { Categoría: 'Jugos' }), of('', 'J-3'), {
      ...VALID,
      SKU: '',
    });
    // The changes build on one another and move rows in and out of shared names, variants and
    // codes. The fourth makes two rows `piña`, later ones turn rows into variants of the existing
    // `Galleta`, and the last takes the SKU generated for the fourth row.
    const changes: [at: number, datos: Partial<DatosDeFila>][] = [
      [0, { nombre: 'JUGO' }],
      [0, { categoria: 'Jugos' }],
      [0, { precio: 'x' }],
      [0, { precio: '5', variante: 'piña' }],
      [2, { sku: 'J-2', nombre: VALID.Nombre }],
      [0, { nombre: 'Galleta' }],
      [1, { nombre: 'Galleta', sku: '', codigo: '7501234567893' }],
      [2, { sku: 'PROD-0042' }],
    ];
    for (const [at, datos] of changes) {
      filas = edit(filas, at, datos);
      expect(filas).toEqual(revisarFilas(structuredClone(filas), CATALOGUE));
    }
  });

  test('codes and names that repeat in the file', () => {
    // Names match without regard to case or accents and barcodes without their `EAN` label, but
    // SKUs are compared as written: `bar-1` is no repeat of `BAR-1`, so the third row has no
    // message.
    const filas = review(
      { ...VALID, Código: '4006381333931' },
      { ...VALID, Nombre: 'BARRA de Ávena', Código: 'EAN 4006381333931' },
      { ...VALID, SKU: 'bar-1', Nombre: 'Otra' },
    );
    const repeated = [
      'El SKU BAR-1 se repite en el archivo',
      'El código 4006381333931 se repite en el archivo',
      'Hay otra fila con el mismo nombre',
    ];
    expect(filas.map(messagesOf)).toEqual([repeated, repeated, []]);
  });

  // On a plain object, looking up `constructor` or `__proto__` finds inherited members. The
  // catalogue's indexes are maps, so such a category is simply new.
  test('words that every object has are ordinary names and codes', () => {
    const [fila] = review({
      ...VALID,
      Nombre: 'constructor',
      SKU: 'constructor',
      Categoría: '__proto__',
      Unidad: 'PZ',
    });
    expect(fila).toMatchObject({ estado: 'valida', interpretada: { categoriaNueva: true } });
  });

  test('a product that exists is skipped, even when the row has errors too', () => {
    // The first row is found by its SKU and the second by its barcode, once the space is taken
    // out. Being in the catalogue outranks the price of 0: the state is `ya-existe`, and the
    // message about it stands among the others.
    const filas = review({ ...VALID, SKU: 'TOA-1', 'Precio de venta': 0 }, { ...VALID, Código: '750 1234567893' });
    expect(filas.map(({ estado }) => estado)).toEqual(['ya-existe', 'ya-existe']);
    expect(messagesOf(filas[0])).toContain('Ya existe «Toalla chica» con el SKU TOA-1: esta fila se omitirá');
    expect(messagesOf(filas[1])).toContain(
      'Ya existe «Toalla chica» con el código 7501234567893: esta fila se omitirá',
    );
  });

  test('a row without a SKU that has the name of a product waits for the user', () => {
    const [fila] = review({ ...VALID, Nombre: 'guántes', SKU: '' });
    expect(fila!.estado).toBe('posible-duplicado');
    expect(messagesOf(fila)).toEqual(['Ya existe «Guantes» (SKU prod-0041). ¿Es otro producto? Inclúyela o quítala']);
    // The user's decision travels on the row as `incluirDuplicado`, and another judgement turns
    // the question into a warning.
    const [included] = revisarFilas([{ ...fila!, incluirDuplicado: true }], CATALOGUE);
    expect(included!.estado).toBe('advertencia');
    expect(messagesOf(included)).toEqual(['Se importará aunque ya existe «Guantes» (SKU prod-0041)']);
    // With a SKU of its own the row is told about the equal name, but isn't asked whether it is
    // another product.
    expect(messagesOf(review({ ...VALID, Nombre: 'guantes' })[0])).toEqual([
      'Ya hay un producto llamado «Guantes» (SKU prod-0041)',
    ]);
  });

  test('variants: repeated, missing, and of a product that exists', () => {
    const of = (Nombre: string, Variante: string, SKU: string) => ({ ...VALID, Nombre, Variante, SKU });
    const filas = review(
      of('Proteína X', 'Fresa', 'PX-1'),
      of('PROTEINA x', 'Vainilla', 'PX-2'),
      of('Proteína X', 'fresa', 'PX-3'),
      of('Proteína X', '', 'PX-4'),
      { ...of('galleta', 'Avena', 'GAL-AVENA'), Categoría: 'Repostería' },
      of('galleta', 'Coco', 'GAL-2'),
    );
    expect(messagesOf(filas[2])).toEqual(['«fresa» se repite en las filas de «Proteína X»']);
    // Rows of one product take the spelling of the first, so `PROTEINA x` is imported as `Proteína
    // X Vainilla`.
    expect(filas[1]).toMatchObject({ estado: 'valida', interpretada: { nombre: 'Proteína X Vainilla' } });
    expect(messagesOf(filas[3])).toEqual([
      'Otras filas de «Proteína X» tienen variante: ponle la suya a esta (Mango, 1.5 L…)',
    ]);
    // The product already exists, so its category stands: `Repostería` is reported as a cell that
    // has no effect and isn't counted as a new category.
    expect(filas[4]).toMatchObject({
      problemas: [{ campo: 'fila', codigo: 'comun-del-producto' }],
      interpretada: {
        varianteDeProductoExistente: true,
        categoriaNueva: false,
        variante: { producto: 'Galleta', nombre: 'Avena', tipo: null },
      },
    });
    // The full name of product and variant is compared too, and here it equals that of a product
    // in the catalogue.
    expect(messagesOf(filas[5])).toContain('Ya hay un producto llamado «Galleta Coco» (SKU GAL-COCO)');
  });

  test('variants of a new product share its category, unit and tax', () => {
    const of = (Variante: string, cells: object) => ({
      ...VALID,
      Nombre: 'Jugo',
      Variante,
      SKU: `J-${Variante}`,
      ...cells,
    });
    // Row 3 has an error, so row 4 leads and the others are measured against it. Values are
    // compared by meaning: an empty unit equals `pieza`, the default, and `sí` equals an empty
    // discount cell. An explicit 16 % still differs from an empty tax cell, although the branch
    // charges the same.
    const filas = review(
      of('Uva', { 'Precio de venta': 0, Categoría: 'Otra' }),
      of('Mango', { Unidad: 'pieza', IVA: '' }),
      of('Piña', { Unidad: '', IVA: '16%', Categoría: 'Bebidas ' }),
      of('Limón', { Categoría: 'Jugos', Descuentos: 'sí', 'Días para consumirlo': '3.0' }),
    );
    expect(filas.map(messagesOf)).toEqual([
      ['El precio debe ser mayor a 0'],
      [],
      [
        '«IVA» es un dato del producto: todas sus variantes llevan el valor de la fila 4 («vacío»), la primera que se importa',
      ],
      [
        '«Categoría» es un dato del producto: todas sus variantes llevan el valor de la fila 4 («bebidas»), la primera que se importa',
        '«Días para consumirlo» es un dato del producto: todas sus variantes llevan el valor de la fila 4 («vacío»), la primera que se importa',
      ],
    ]);
    expect(filas.map(({ estado }) => estado)).toEqual(['error', 'valida', 'advertencia', 'advertencia']);
  });

  test('the figures of the review', () => {
    // New categories and suppliers are gathered from the rows that will be imported, so `Lost`
    // from the faulty row is missing. `Suplementos` counts once, in the first spelling, and
    // `Ángel` sorts before `Zeta` despite the accent.
    const filas = review(
      { ...VALID, Categoría: 'suplementos', Proveedor: 'Zeta', Imagen: 'https://sitio.example/a.png' },
      { ...VALID, Nombre: 'Dos', SKU: 'DOS', Categoría: 'Suplementos', Proveedor: 'Ángel' },
      { ...VALID, Nombre: 'Tres', SKU: 'TRES', Categoría: 'Lost', 'Precio de venta': '' },
      { ...VALID, Nombre: 'Guantes', SKU: '' },
      { ...VALID, SKU: 'TOA-1', Nombre: 'Cinco' },
    );
    expect(estadisticasDeRevision(filas)).toEqual({
      total: 5,
      validas: 2,
      advertencias: 0,
      errores: 1,
      yaExisten: 1,
      posiblesDuplicados: 1,
      aImportar: 2,
      categoriasNuevas: ['suplementos'],
      proveedoresNuevos: ['Ángel', 'Zeta'],
      conImagen: 1,
    });
  });

  test('indexes: an abbreviation before another unit’s name, and the margin never below 0', () => {
    // `KG` is the name of one unit and the abbreviation of the other. Abbreviations are entered
    // first and the first entry of a key stays, so `b` is found. No unit here is `PZ`, which
    // leaves the default undefined, and the margin of -2 is raised to 0.
    const index = indexarCatalogo({
      ...CATALOGUE,
      unidades: [
        { id: 'a', nombre: 'KG', abreviatura: 'BULTO' },
        { id: 'b', nombre: 'Kilo', abreviatura: 'kg' },
      ],
      margenDeCaducidad: -2,
    });
    expect([index.unidades.get('KG')?.id, index.unidadPorOmision, index.margenDeCaducidad]).toEqual([
      'b',
      undefined,
      0,
    ]);
  });
});
