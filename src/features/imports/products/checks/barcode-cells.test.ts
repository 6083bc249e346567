/*
 * Tells what a cell typed by hand is read as: a bare code, none at all, or a text left whole
 * because its label is doubtful. The tables pair cells with the results of leerCodigoDeBarras and
 * variosCodigosEnCelda, and the check digits are tested by themselves. The last table guards the
 * regular expressions against very long cells.
 */
import { expect, test } from 'vitest';
import { esGtinValido, esUpcEValido, leerCodigoDeBarras, variosCodigosEnCelda } from './barcode-cells';

test.each([
  ['7501234567893', '7501234567893'],
  ['750 1234 567893', '7501234567893'],
  ['EAN-13: 7501234567893', '7501234567893'],
  ['EAN13 7501234567893', '7501234567893'],
  ['Código: 7501234567893', '7501234567893'],
  ['código de barras 7501234567893', '7501234567893'],
  ['Co\u0301digo: 7501234567893', '7501234567893'],
  ['UPC-A 036000291452', '036000291452'],
  ['UPC-E 04252614', '04252614'],
  ["'7501234567893", '7501234567893'],
  ['="7501234567893"', '7501234567893'],
  ['="EAN-13: 7501234567893"', '7501234567893'],
  ['7501234567893.00', '7501234567893'],
  ['7501234567893,0', '7501234567893'],
  ['7,501,234,567,893', '7501234567893'],
  ['7,501,234,567,893.00', '7501234567893'],
  ['*7501234567893*', '7501234567893'],
  // The check digit of what would remain isn't valid, so the signs may belong to the code.
  ['*7501234567890*', '*7501234567890*'],
  ['1234.00', '1234.00'],
  // Two codes of four digits.
  ['9638,5074', '9638,5074'],
  // Neither its length nor its check digit are looked at.
  ['123456', '123456'],
  ...[
    'N/A',
    'n / a',
    'N.A.',
    'Sin código',
    '(SIN CODIGO)',
    '---',
    '—',
    '...',
    'EAN',
    'EAN-13',
    'Código de barras',
    'COD.',
    'EAN: pendiente',
    '',
    '=""',
    '="N/A"',
    "'",
  ].map((none) => [none, '']),
])('«%s» is the code «%s»', (cell, codigo) => {
  expect(leerCodigoDeBarras(cell!)).toEqual({ codigo, etiquetaDudosa: false });
});

// The number is too short, its check digit is wrong, or two codes follow the label.
test.each(['EAN 123', 'UPC-A 036000291453', 'EAN-13 7501234567893 4006381333931'])(
  '«%s» stays whole, because its label has no single valid code',
  (cell) => {
    // "Whole" means with its label. The blanks are taken out all the same.
    expect(leerCodigoDeBarras(cell)).toEqual({ codigo: cell.replaceAll(' ', ''), etiquetaDudosa: true });
  },
);

test('check digits', () => {
  // For 96385074 the digits before the last, from the right and times 3 and 1 in turn, add up to
  // 86. 4 is missing to 90, and 4 is the last digit.
  expect(['96385074', '036000291452', '4006381333931', '10614141000415'].map(esGtinValido)).not.toContain(false);
  // A wrong check digit twice, then eleven digits, a letter and nothing.
  expect(['96385075', '4006381333930', '40063813339', '400638133393a', ''].map(esGtinValido)).not.toContain(true);
  // One for each way to leave out the zeros: 042100005264, 012300000451, 012340000053 and 012345000058.
  expect(['04252614', '01234531', '01234543', '01234558'].map(esUpcEValido)).not.toContain(false);
  // The first digit must be 0 or 1, the check digit must fit, and there must be eight digits.
  expect(['24252614', '04252615', '0425261'].map(esUpcEValido)).not.toContain(true);
});

// The zeros after the point are eight digits in a row, but they are taken off first and so don't
// pass for a second code. Blanks inside one code don't split it either. A word of three letters or
// more before a code does count.
test.each([
  ['7501234567893 4006381333931', true],
  ['="7501234567893,4006381333931"', true],
  ['7501234567893.00000000', false],
  ['Mango 7501234567893', true],
  ['EAN Mango 7501234567893', true],
  ['750 1234 567 893', false],
  ['EAN-13 7501234567893', false],
  ['123456', false],
])('whether «%s» holds several codes: %s', (cell, several) => {
  expect(variosCodigosEnCelda(cell)).toBe(several);
});

// An expression that starts anew at every character of a long run would need time that grows with
// the square of its length, and the test would run out of time.
test.each([
  ['asterisks', `a${'*'.repeat(1_000_000)}a`],
  ['digits', `${'1'.repeat(1_000_000)}a`],
  ['letters', 'A'.repeat(1_000_000)],
  ['signs after a label', `EAN${'.'.repeat(1_000_000)}agua`],
  ['blanks after a label', `EAN${' '.repeat(1_000_000)}agua`],
])('a cell with a million %s is read once', (_, cell) => {
  // None of these cells says that there is no code, so something of the text must be left.
  expect(leerCodigoDeBarras(cell).codigo).not.toBe('');
  expect(variosCodigosEnCelda(cell)).toBe(false);
});
