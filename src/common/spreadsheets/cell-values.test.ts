/*
 * Checks the readers of spreadsheet cells against tables of inputs and their complete results,
 * including the Spanish messages. Each row goes through one reader, and `ok` or `refused` builds
 * the result it must give. The rows sit mostly at borders: rounding, the largest accepted value,
 * commas that may be thousands or decimals, and empty cells. Changing a message or a limit in the
 * readers therefore means changing rows here.
 */
import { expect, test } from 'vitest';
import { normalizarFechaDeCelda } from './cell-dates';
import {
  leerEntero,
  leerImporte,
  leerLinkDeImagen,
  leerSiNo,
  leerTasa,
  limpiarTexto,
  pareceNotacionCientifica,
} from './cell-values';

/**
 * Without a notice `aviso` is undefined here while the readers leave the key out; `toEqual` treats
 * the two alike, `toStrictEqual` would not.
 */
const ok = (valor: unknown, aviso?: string) => ({ ok: true, valor, aviso });
const refused = (error: string) => ({ ok: false, error });

// "1.005" is stored in binary as slightly less than 1.005, yet has to round up to 1.01.
// "9999999999.996" is refused only because rounding carries it over the limit. The 308 nines still
// fit in a number, but overflow once multiplied to round their cents.
test.each([
  ['$1,234.50', ok(1234.5)],
  ['1 000 MXN', ok(1000)],
  ['.5', ok(0.5)],
  ['-5', ok(-5)],
  ['19.999', ok(20, 'se redondeó a 20.00')],
  ['1.005', ok(1.01, 'se redondeó a 1.01')],
  ['9999999999.99', ok(9_999_999_999.99)],
  [' $ ', refused('vacío')],
  ['1.234,50', refused('usa punto para los decimales (19.90), no coma')],
  ['19,90', refused('usa punto para los decimales (19.90), no coma')],
  ['5.', refused('no es un importe')],
  ['1e3', refused('no es un importe')],
  ['9999999999.996', refused('es demasiado grande')],
  ['9'.repeat(308), refused('es demasiado grande')],
])('amount %s', (text, expected) => expect(leerImporte(text)).toEqual(expected));

// "-0" must give plain 0: `toEqual` tells 0 from -0. "12,5" is no group of thousands, so it is
// refused as a decimal and not read as 125.
test.each([
  ['1,500', ok(1500)],
  ['12.0', ok(12)],
  ['-0', ok(0)],
  ['', refused('vacío')],
  ['12.5', refused('debe ser un número entero')],
  ['12,5', refused('debe ser un número entero')],
  ['doce', refused('no es un número')],
  ['-3', refused('no puede ser negativo')],
  ['2147483648', refused('es demasiado grande')],
])('whole number %s', (text, expected) => expect(leerEntero(text)).toEqual(expected));

// The default counts for an empty cell alone: "0" stays a no even where empty means yes, and "N/A"
// is refused instead of falling back to it.
test.each([
  [' Sí ', false, ok(true)],
  ['x', false, ok(true)],
  ['0', true, ok(false)],
  ['', true, ok(true)],
  ['', false, ok(false)],
  ['N/A', true, refused('escribe Sí o No')],
])('yes or no %s, by default %s', (text, whenEmpty, expected) => expect(leerSiNo(text, whenEmpty)).toEqual(expected));

const own = (porcentaje: number, aviso?: string) => ok({ modo: 'propia', porcentaje }, aviso);

// The percent sign decides for values under 1: "0.07" is a fraction and gives 7, while "0.16%"
// stays 0.16. "1" is no fraction, so it means 1 %. "0.07" also proves that the floating-point
// noise of multiplying by 100 raises no notice.
test.each([
  ['16 %', own(16)],
  ['0.07', own(7)],
  ['0.16%', own(0.16)],
  ['1', own(1)],
  ['0', own(0)],
  ['1.6E-1', own(16)],
  ['16.666%', own(16.67, 'se redondeó a 16.67 %')],
  ['Tasa de la sucursal', ok({ modo: 'sucursal' })],
  ['HEREDAR', ok({ modo: 'sucursal' })],
  [' ', ok({ modo: 'sucursal' })],
  ['Exenta', refused('«exento» no se importa: si no cobra impuesto, escribe 0%')],
  ['%', refused('escribe un porcentaje (16%) o déjalo vacío')],
  ['IVA 16%', refused('escribe un porcentaje (16%) o déjalo vacío')],
  ['0x10', refused('escribe un porcentaje (16%) o déjalo vacío')],
  ['101', refused('la tasa va de 0% a 100%')],
  ['-5%', refused('la tasa va de 0% a 100%')],
])('tax rate %s', (text, expected) => expect(leerTasa(text)).toEqual(expected));

// "notdropbox.com" ends in the same letters but is another host, so its link keeps `dl=0`. The
// Dropbox link with `dl=1` passes without a notice. The last row is padded to 2049 characters, one
// over the limit.
test.each([
  [
    'https://drive.google.com/file/d/1AbC_def-234/view?usp=sharing',
    ok(
      'https://drive.google.com/uc?export=download&id=1AbC_def-234',
      'link de Google Drive: se usará su descarga directa (el archivo debe ser público)',
    ),
  ],
  [
    'https://www.dropbox.com/s/a/agua.png?k=7&dl=0',
    ok('https://www.dropbox.com/s/a/agua.png?k=7&raw=1', 'link de Dropbox: se usará su descarga directa'),
  ],
  ['https://dropbox.com/s/a.png?dl=1', ok('https://dropbox.com/s/a.png?dl=1')],
  ['https://notdropbox.com/a.png?dl=0', ok('https://notdropbox.com/a.png?dl=0')],
  [' HTTP://Fotos.Example/té verde.png', ok('http://fotos.example/t%C3%A9%20verde.png')],
  ['DATA:image/png;base64,AA', refused('es la imagen pegada, no su link: usa «Copiar dirección de imagen»')],
  ['ftp://fotos.example/a.png', refused('el link debe empezar con https://')],
  ['fotos.example/a.png', refused('no es un link (debe empezar con https://)')],
  ['https://fotos.example/'.padEnd(2049, 'a'), refused('el link es demasiado largo')],
])('image link %#', (text, expected) => expect(leerLinkDeImagen(text)).toEqual(expected));

test('codes in scientific notation are recognised, and blanks are collapsed', () => {
  // A sign or a decimal comma keeps a text from counting as scientific notation, so only the first
  // two remain.
  expect(['7.5E+12', '1e5', '-7.5e12', '7,5E+12', 'ABC'].filter(pareceNotacionCientifica)).toEqual(['7.5E+12', '1e5']);
  // Null becomes an empty text, but the number 0 must survive as "0".
  expect([' Agua\t\n  natural ', null, 0].map(limpiarTexto)).toEqual(['Agua natural', '', '0']);
});

// 1439 / 1440 is 23:59 and stays on its day, whereas a fraction within a ten-thousandth of a
// second of midnight moves to the next. The same serial lands 1462 days later in the 1904 system.
// Texts that don't match come back untouched, blanks included.
test.each<[value: unknown, day: string, is1904?: boolean]>([
  [45_672, '2025-01-15'],
  [45_672 + 1439 / 1440, '2025-01-15'],
  [45_672.999_999_999_9, '2025-01-16'],
  [45_672, '2029-01-16', true],
  [0, '1904-01-01', true],
  [0, '1900-01-00'],
  [59, '1900-02-28'],
  [60, '1900-02-29'],
  [61, '1900-03-01'],
  [2_958_465, '9999-12-31'],
  [2_958_466, '2958466'],
  [-1, '-1'],
  [' 2025-13-15 ', '2025-13-15'],
  ['2025-01-15T23:59:59.5', '2025-01-15'],
  ['2025-01-15  9:30 p. m.', '2025-01-15'],
  ['2025-01-15 24:00', '2025-01-15 24:00'],
  [' 15/01/2025', ' 15/01/2025'],
  [true, 'true'],
])('date cell %s is %s', (value, day, is1904) => expect(normalizarFechaDeCelda(value, is1904)).toBe(day));

// The trailing "x" makes the number pattern fail only after all the digits; a pattern that
// backtracked over them again and again would run into the test's time limit.
test('a cell of a million digits is read once', () => {
  expect(leerTasa(`${'9'.repeat(1_000_000)}x`)).toMatchObject({ ok: false });
});
