/*
 * Pins the exact bytes that `encodeCp437` gives and the exact lines that `twoColumns` and
 * `wrapWords` lay out on 32 columns. The tables hold one rule per row, so a change in
 * substitution, indenting or wrapping shows up as the row that no longer matches.
 */
import { expect, test } from 'vitest';
import { encodeCp437, twoColumns, wrapWords } from './printer-text';

const hex = (text: string) => Buffer.from(encodeCp437(text)).toString('hex');

// The third row starts with A and a separate accent: they compose to Á, which the code page lacks,
// so the base letter 41 prints. An emoji is two code units but one character, hence a single 3f.
test.each([
  ['Año', '41a46f'],
  ['áéíóúüÑÉ¿¡°·', 'a082a1a2a381a590a8adf8fa'],
  ['A\u0301rbol ÍÓÚã', '4172626f6c20494f5561'],
  ['a\tb\rc\x07\n', '61206220633f0a'],
  ['\u2019\u201c\u2013\u2026×\u00a0™', '27222d2e782020'],
  ['€ 😀 Ж', '3f203f203f'],
  ['░≡■', 'b0f0fe'],
])('prints %j', (text, bytes) => expect(hex(text)).toBe(bytes));

// Two texts side by side need a blank between them: 26 + 6 columns leave none, so the amount moves
// to its own line, while 32 columns beside an empty text still fit. In the last row the indent of
// 2 leaves 30 columns for wrapping, and each wrapped line gets the indent back.
test.each([
  ['TOTAL', '$839.00', ['TOTAL                    $839.00']],
  ['  2 x $45.00', '$90.00', ['  2 x $45.00              $90.00']],
  ['', '$90.00', ['                          $90.00']],
  ['x'.repeat(32), '', ['x'.repeat(32)]],
  ['x'.repeat(26), '$90.00', ['x'.repeat(26), '                          $90.00']],
  ['Atendió:', 'María Fernanda Gutiérrez', ['Atendió:', '        María Fernanda Gutiérrez']],
  [
    '  Mantenimiento de equipo y aparatos',
    '-$1.00',
    ['  Mantenimiento de equipo y', '  aparatos', '                          -$1.00'],
  ],
])('%j stands left of %j', (left, right, lines) => {
  expect(twoColumns(left, right).split('\n')).toEqual(lines);
});

test('wraps at words, cuts a word longer than the line, and counts composed characters', () => {
  // The 40 letters are cut into 32 and 8, and the next word still joins the remainder because 8 +
  // 1 + 3 columns fit.
  expect(wrapWords(`${'x'.repeat(40)} fin`)).toEqual(['x'.repeat(32), 'xxxxxxxx fin']);
  // 64 code units compose to 32 characters, which just fill one line.
  expect(wrapWords('n\u0303'.repeat(32))).toHaveLength(1);
  expect(wrapWords(' \n\u00a0')).toEqual([]);
});
