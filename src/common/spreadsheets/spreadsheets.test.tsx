/** In the browser, because reading and writing run in a worker. */
import { type BookType, CFB, read, utils, write } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { leerArchivoExcel } from './read-spreadsheet';
import { tableSheet, writeSpreadsheet } from './write-spreadsheet';

/**
 * Joins its parts in order without a type or name; called with none, it gives an empty file.
 */
const fileOf = (...parts: (string | Uint8Array)[]) => new Blob(parts as BlobPart[]);
const partsOf = async (file: Blob) => unzipSync(new Uint8Array(await file.arrayBuffer()));

/** As a spreadsheet program saves it. */
function workbook(rows: unknown[][], { bookType = 'xlsx' as BookType, date1904 = false } = {}): Blob {
  // A cell object among the rows, such as `{ t: 'n', v: 19.9, z: '$0.00' }`, goes in as it is, so
  // a test can set the type and number format.
  const book = utils.book_new(utils.aoa_to_sheet(rows), 'Hoja1');
  book.Workbook = { WBProps: { date1904 } };
  return fileOf(new Uint8Array(write(book, { type: 'array', bookType })));
}

/** The test's workbook with other XML in its sheet. */
async function withSheetXml(rows: unknown[][], change: (xml: string) => string): Promise<Blob> {
  // The other parts are zipped again unchanged. A `change` whose search text doesn't occur returns
  // the XML as it was, so its text must match what the library writes, character by character.
  const parts = await partsOf(workbook(rows));
  const sheet = 'xl/worksheets/sheet1.xml';
  return fileOf(zipSync({ ...parts, [sheet]: strToU8(change(strFromU8(parts[sheet]!))) }));
}

// The same serial stands for another day in each date system: 45,672 is 2025-01-15 counted from
// 1900, and 1,462 days later, 2029-01-16, counted from 1904. The fraction .99 must not push it
// into the next day.
test.each([
  { bookType: 'xlsx', date1904: false, alta: '2025-01-15' },
  { bookType: 'xlsx', date1904: true, alta: '2029-01-16' },
  { bookType: 'xls', date1904: true, alta: '2029-01-16' },
] as const)('days and codes survive in an .$bookType (1904: $date1904)', async ({ alta, ...format }) => {
  const file = workbook(
    [
      ['nombre', 'alta', 'teléfono', 'precio', 'activo'],
      ['Ñuño', { t: 'n', v: 45_672.99, z: 'dd/mm/yyyy' }, 4_481_234_567, { t: 'n', v: 19.9, z: '$0.00' }, false],
      ['Ana', '15/01/2025', '0448', { t: 'e', v: 0x2a }],
    ],
    format,
  );
  // The function also says yes to `alta`, but the date rule goes first, so that column becomes a
  // day and isn't listed in `__numericas`. "0448" was text already and isn't listed either;
  // `false` is no number and stays as it is.
  expect(
    await leerArchivoExcel(file, { columnasDeFecha: ['alta'], columnasDeTexto: (key) => key !== 'precio' }),
  ).toEqual([
    { nombre: 'Ñuño', alta, teléfono: '4481234567', precio: 19.9, activo: false, __fila: 2, __numericas: ['teléfono'] },
    { nombre: 'Ana', alta: '15/01/2025', teléfono: '0448', precio: '', activo: '', __fila: 3 },
  ]);
});

/**
 * `Uint16Array` uses the byte order of the machine, which is little-endian on common hardware, so
 * the mark comes out as FF FE.
 */
const utf16 = (text: string) => new Uint8Array(Uint16Array.from(`\uFEFF${text}`, (one) => one.charCodeAt(0)).buffer);
/**
 * The quoted comma must not split the name, 0123 must keep its zero, and =1+1 must stay text
 * instead of being taken for a formula.
 */
const CSV = 'nombre,código,alta,nota\r\n"Peña, José",0123,2025-01-15,=1+1\r\n';

// `at ^ 1` swaps each pair of neighbouring bytes, 0 with 1 and 2 with 3, which turns little-endian
// into big-endian. In the last case every character code is below 256 and serves as its own byte;
// "ñ" alone then isn't valid UTF-8, so the strict decoding fails and the parser reads single
// bytes.
test.each([
  ['UTF-8', fileOf(CSV)],
  ['UTF-8 with a mark', fileOf('\uFEFF', CSV)],
  ['UTF-16', fileOf(utf16(CSV))],
  ['big-endian UTF-16', fileOf(utf16(CSV).map((_byte, at, bytes) => bytes[at ^ 1]!))],
  ['UTF-8 with separate accents', fileOf(CSV.normalize('NFD'))],
  ['a single-byte code page', fileOf(Uint8Array.from(CSV, (one) => one.charCodeAt(0)))],
])('a csv in %s keeps accents and every cell as written', async (_encoding, file) => {
  expect(await leerArchivoExcel(file, { columnasDeFecha: ['alta'] })).toEqual([
    { nombre: 'Peña, José', código: '0123', alta: '2025-01-15', nota: '=1+1', __fila: 2 },
  ]);
});

// 0x93 can't begin a character in UTF-8, so the parser gets the raw bytes and returns control
// characters, which `repairedText` maps one by one: 0x80 becomes €.
test('a csv saved by Windows keeps its quotation marks, dashes and currency signs', async () => {
  const file = fileOf(Uint8Array.from('nombre\r\n\x93D\x92Angelo\x94 \x96 5\x80', (one) => one.charCodeAt(0)));
  expect(await leerArchivoExcel(file)).toEqual([{ nombre: '“D’Angelo” – 5€', __fila: 2 }]);
});

// In each case the data holds more of some other separator than the header does of its own. The
// first header has one semicolon and no comma, while its row has three commas. In the third,
// removing the quoted names leaves just the tab. The "sep=;" line serves as the header line for
// the count, yet the row's number stays 2.
test.each([
  ['nombre;nota\nAgua;1,5 L, 19,90', '1,5 L, 19,90'],
  ['nombre,nota\nAgua,S|M|L|XL; a; b; c', 'S|M|L|XL; a; b; c'],
  ['"nombre"\t"nota"\nAgua\ta,b,c,d', 'a,b,c,d'],
  ['sep=;\r\nnombre;nota\r\nAgua;a,b', 'a,b'],
])('the header line decides the separator of a csv: %j', async (csv, nota) => {
  expect(await leerArchivoExcel(fileOf(csv))).toEqual([{ nombre: 'Agua', nota, __fila: 2 }]);
});

// Trusting A1:A2 would lose the price column and the third row; trusting the other would mean
// walking the whole sheet.
test.each(['A1:A2', 'A1:XFD1048576'])('the cells decide the used area, not the declared %s', async (declared) => {
  const file = await withSheetXml([['nombre', 'precio'], ['Agua', 12], ['Té']], (xml) => {
    // Without this check, a change in how the library writes the dimension would make the
    // replacement do nothing, and the test would pass without testing anything.
    expect(xml).toContain('<dimension ref="A1:B3"');
    return xml.replace('<dimension ref="A1:B3"', `<dimension ref="${declared}"`);
  });
  expect(await leerArchivoExcel(file)).toEqual([
    { nombre: 'Agua', precio: 12, __fila: 2 },
    { nombre: 'Té', precio: '', __fila: 3 },
  ]);
});

// C3 lies outside the data in both directions, so even a link on one cell would show up as an
// extra row and column.
test.each(['B1:B1048576', 'A1:XFD1048576', 'C3'])('a link over %s adds no rows', async (cells) => {
  const link = `<hyperlinks><hyperlink ref="${cells}" location="Hoja1!A1"/></hyperlinks>`;
  const file = await withSheetXml([['nombre'], ['Agua']], (xml) => xml.replace('</worksheet>', `${link}</worksheet>`));
  expect(await leerArchivoExcel(file)).toEqual([{ nombre: 'Agua', __fila: 2 }]);
});

test('a formula gives the value that was stored with it, however many cells share it', async () => {
  const shared = Array.from({ length: 19_000 }, (_, at) => `<c r="A${at + 3}"><f t="shared" si="0"/><v>7</v></c>`);
  // The formula has 60,001 characters. Written out for each of the 19,000 cells that share it, it
  // would come to more than a billion. The 19,001 rows stay below the row limit, so that limit
  // doesn't end the test early.
  const formula = `<f t="shared" si="0" ref="A2:A19002">${'A1+'.repeat(20_000)}1</f>`;
  const cells = [`<c r="A2">${formula}<v>7</v></c><c r="B2"><f>1+1</f></c>`, ...shared];
  const file = await withSheetXml([['precio', 'nunca calculado']], (xml) =>
    xml.replace('</sheetData>', `${cells.map((cell) => `<row>${cell}</row>`).join('')}</sheetData>`),
  );
  const rows = await leerArchivoExcel(file);
  expect(rows).toHaveLength(19_001);
  expect(rows[0]).toEqual({ precio: 7, 'nunca calculado': '', __fila: 2 });
});

test('a file that can not be read to its end is given up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const rowspans = '<tr><td rowspan="30000">Agua</td></tr>'.repeat(15_000);
  const reading = leerArchivoExcel(fileOf(`<html><table>${rowspans}</table></html>`));
  // The time limit is set only after the file's bytes have arrived. Running the timers before that
  // would find none to fire, and the test would wait for the real work.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  vi.runAllTimers();
  await expect(reading).rejects.toThrow('tarda demasiado en leerse');
});

test('a stray value far to the right adds one column, not thousands', async () => {
  // Index 16,383 is the last column of a sheet. Between it and the first lie 16,382 empty columns,
  // more than the 100 allowed, so only the two filled ones are kept.
  const file = workbook([['nombre'], Object.assign(['Agua'], { 16_383: 'x' })]);
  expect(await leerArchivoExcel(file)).toEqual([{ nombre: 'Agua', __EMPTY: 'x', __fila: 2 }]);
});

test('a photo is refused, whatever its name', async () => {
  const canvas = new OffscreenCanvas(40, 40);
  canvas.getContext('2d');
  const photo = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'socios.xlsx');
  // The bytes match neither a zip nor a compound document, so they reach the csv branch, where a
  // zero byte near the start gives them away.
  await expect(leerArchivoExcel(photo)).rejects.toThrow('el archivo no es una hoja de cálculo');
});

// The zone is cut off, never applied: 23:30 at -06:00 is already the 16th in UTC, but the 15th was
// written. The cases also vary the quotes, the order of attributes, the form of the zone and the
// encoding of the sheet.
test.each([
  ['<c r="A2" t="d"><v>2025-01-15T00:00:00Z</v></c>', '2025-01-15T00:00:00', strToU8],
  ["<c t='d' r='A2'><v>2025-01-15T23:30:00.5 -06:00 </v></c>", '2025-01-15T23:30:00.5', strToU8],
  ['<c r="A2" t="d"><v>2025-01-15</v></c><c r="B2" t="d"/>', '2025-01-15', strToU8],
  ['<c r="A2" t="d"><v>2025-01-15T00:00:00+1400</v></c>', '2025-01-15T00:00:00', utf16],
])('a date-typed cell keeps the day that was written: %s', async (cell, text, encode) => {
  const parts = await partsOf(workbook([['alta'], [7]]));
  const sheet = 'xl/worksheets/sheet1.xml';
  const xml = strFromU8(parts[sheet]!).replace('<c r="A2"><v>7</v></c>', cell);
  const [row] = await leerArchivoExcel(fileOf(zipSync({ ...parts, [sheet]: encode(xml) })), {
    columnasDeFecha: ['alta'],
  });
  // Only the zone and the blanks before it are removed; a blank after it, as in the second case,
  // remains in the cell.
  expect(String(row!.alta).trim()).toBe(text);
});

test('date cells without an end are read once', async () => {
  // The tag expression stops at the next "<", so each of the 5,000 openings costs a few characters
  // rather than a search to the end of the sheet.
  const cells = `${'<c t="d" '.repeat(5000)}>`;
  const file = await withSheetXml([['alta'], [7]], (xml) => xml.replace('<c r="A2"><v>7</v></c>', cells));
  expect(await leerArchivoExcel(file)).toEqual([]);
});

test('hint rows and empty rows are dropped; the others keep their number in the sheet', async () => {
  const file = workbook([
    ['nombre', '', 2025, null, 'nombre'],
    ['(Requerido) Nombre del producto'],
    ['Toalla (Opcional)', 'a', 1, 'b', 'otra'],
    [],
    [null, 'only under an empty header'],
    ['(Opcional) Otra pista'],
    [' '],
    [null, null, 0],
  ]);
  const rows = await leerArchivoExcel(file);
  // Row 3 stays because its "(Opcional)" isn't at the start, row 7 because a blank isn't an empty
  // value, and row 8 because 0 is data. Row 5 goes: its only value stands under an empty heading.
  expect(rows.map(({ __fila }) => __fila)).toEqual([3, 7, 8]);
  expect(rows[0]).toEqual({
    nombre: 'Toalla (Opcional)',
    __EMPTY: 'a',
    2025: 1,
    __EMPTY_1: 'b',
    nombre_1: 'otra',
    __fila: 3,
  });
});

test('the sheet is chosen by name, whatever its case and blanks, else the first; an empty one has no rows', async () => {
  const file = await writeSpreadsheet([
    { name: 'Instrucciones', rows: [['paso'], ['Llena la hoja']] },
    { name: ' Productos ', rows: [['nombre'], ['Agua']] },
    { name: 'Vacía', rows: [] },
  ]);
  expect(await leerArchivoExcel(file, { hoja: 'productos' })).toEqual([{ nombre: 'Agua', __fila: 2 }]);
  expect(await leerArchivoExcel(file, { hoja: 'socios' })).toEqual([{ paso: 'Llena la hoja', __fila: 2 }]);
  expect(await leerArchivoExcel(file, { hoja: 'vacía' })).toEqual([]);
  // A file of no bytes is read as an empty csv, not refused.
  expect(await leerArchivoExcel(fileOf())).toEqual([]);
});

/** The outer form of a workbook saved with a password. */
function encryptedWorkbook(): Blob {
  const file = CFB.utils.cfb_new();
  for (const part of ['/EncryptionInfo', '/EncryptedPackage']) CFB.utils.cfb_add(file, part, [4, 0, 4, 0]);
  return fileOf(Uint8Array.from(CFB.write(file, { type: 'array' }) as ArrayLike<number>));
}

/** A small file whose directory says how much it unpacks into. */
function zipOfDeclaredSize(size: number): Blob {
  const zip = zipSync({ 'xl/workbook.xml': strToU8('<workbook/>') }, { level: 0 });
  // Finds the signature of the entry in the zip's central directory. The unpacked size is stored
  // 24 bytes after it, as four little-endian bytes.
  const entry = zip.findIndex((_byte, at) => [0x50, 0x4b, 1, 2].every((byte, next) => zip[at + next] === byte));
  new DataView(zip.buffer).setUint32(entry + 24, size, true);
  return fileOf(zip);
}

test('a file that can not be used fails as a whole, and says why', async () => {
  const file = workbook([['nombre'], ['Agua']]);
  const damaged = 'el archivo está dañado o no es una hoja de cálculo';
  // 1,700 × 32,000 is 54,400,000 characters, above the limit of 50,000,000, although there are few
  // rows and cells.
  const sameText = Array(1700).fill(['a'.repeat(32_000)]);
  // With its heading this makes 20,002 rows, one more than the 20,001 allowed.
  const manyRows = ['nombre', ...Array.from({ length: 20_001 }, (_, at) => `Socio ${at}`)].join('\n');
  // Half a zip has lost the directory at its end. The wide csv has few rows, but about 16,000
  // columns × 401 rows is over 6 million cells, above the limit of 5 million.
  const failures: [Blob, string][] = [
    [file.slice(0, file.size / 2), damaged],
    [workbook([['nombre'], ['Agua']], { bookType: 'xls' }).slice(0, 1536), damaged],
    [fileOf(zipSync({ 'hola.txt': strToU8('hola') })), damaged],
    [encryptedWorkbook(), 'el archivo tiene contraseña. Guárdalo sin ella y vuelve a subirlo'],
    [fileOf(manyRows), 'el archivo tiene más de 20,000 filas. Divídelo en varios'],
    [fileOf('a,'.repeat(16_000), '\n1'.repeat(400)), 'el archivo tiene demasiados datos'],
    [await writeSpreadsheet([{ name: 'Hoja1', rows: sameText }]), 'el archivo tiene demasiados datos'],
    [zipOfDeclaredSize(300_000_000), 'el archivo tiene demasiados datos'],
  ];
  for (const [unusable, reason] of failures)
    await expect(leerArchivoExcel(unusable)).rejects.toThrow(`Error al leer el archivo Excel: ${reason}`);

  // Both failures happen before the worker starts, outside the `try` that adds "Error al leer el
  // archivo Excel:", so the patterns are anchored to show that the prefix is absent.
  await expect(leerArchivoExcel(fileOf(new Uint8Array(11_000_000)))).rejects.toThrow(/^El archivo es demasiado grande/);
  vi.spyOn(file, 'arrayBuffer').mockRejectedValue(new DOMException('gone', 'NotFoundError'));
  await expect(leerArchivoExcel(file)).rejects.toThrow(/^Error al leer el archivo$/);
});

test('a written workbook has its types, widths, text cells, hidden sheet and drop-down', async () => {
  const products = [{ name: '=SUM(A1)', price: 19.9 }, { name: 'Té & café' }];
  const table = tableSheet(
    'Productos',
    [
      { header: 'Nombre', width: 32, value: ({ name }) => name },
      { header: 'Precio', width: 12, value: ({ price }) => price },
    ],
    products,
  );
  // `$&` would insert the matched text if the source were passed as a plain replacement string,
  // and the quotes, "&" and "<" break the XML unless they are escaped.
  const dropDown = { cells: 'B1', source: '"$& A,<B>"', errorTitle: 'Valor inválido', errorText: 'Elige "uno"' };
  const file = await writeSpreadsheet([
    table,
    { name: 'Códigos', rows: [[{ text: '0123' }], [{ text: '' }]], hidden: true, dropDowns: [dropDown] },
  ]);

  const { Sheets, Workbook } = read(await file.arrayBuffer(), { cellNF: true, cellStyles: true });
  expect(Sheets.Productos).toMatchObject({
    A2: { t: 's', v: '=SUM(A1)' },
    B2: { t: 'n', v: 19.9 },
    A3: { v: 'Té & café' },
  });
  expect(Sheets.Productos!['!cols']!.map(({ wch }) => wch)).toEqual([32, 12]);
  // The empty text cell must still exist with the text format "@", so that digits typed into it
  // later keep their zeros.
  expect(Sheets.Códigos).toMatchObject({ '!ref': 'A1:A2', A1: { v: '0123', z: '@' }, A2: { z: '@' } });
  expect(Workbook!.Sheets!.map(({ Hidden }) => Hidden)).toEqual([0, 1]);

  const xml = new DOMParser().parseFromString(
    strFromU8((await partsOf(file))['xl/worksheets/sheet2.xml']!),
    'text/xml',
  );
  // The selector checks the position too: the format fixes the order of a sheet's elements, with
  // the validations after the data.
  const rule = xml.querySelector('sheetData + dataValidations > dataValidation')!;
  expect([rule.getAttribute('sqref'), rule.textContent, rule.getAttribute('error')]).toEqual([
    'B1',
    dropDown.source,
    dropDown.errorText,
  ]);
});
