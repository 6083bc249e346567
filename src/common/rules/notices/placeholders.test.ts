/*
 * Checks how placeholders are recognised, filled and named, whatever capitals or accents they are
 * typed with.
 */
import { expect, test } from 'vitest';
import {
  describeUnresolved,
  fillPlaceholders,
  findPlaceholders,
  hasPlaceholder,
  memberNameValues,
} from './placeholders';

/**
 * `articulo` holds braces and `$&` to show that a value goes in literally and isn't expanded
 * again. Blank, null and absent values leave the placeholder standing.
 */
const VALUES = { nombre: 'Ana', articulo: '{{nombre}} $& ', fecha: ' ', horaInicio: '9:00', horaFin: null };

test.each([
  ['{{ NOMBRE }} a las {{horainicio}}', 'Ana a las 9:00'],
  ['{{Artículo}}', '{{nombre}} $& '],
  ['{{arti\u0301culo}}', '{{nombre}} $& '],
  ['{{ fecha }} {{horaFin}} {{gimnasio}}', '{{ fecha }} {{horaFin}} {{gimnasio}}'],
  ['{{nombre_completo}} {{constructor}} {nombre}', '{{nombre_completo}} {{constructor}} {nombre}'],
])('%s is filled as %s', (text, filled) => {
  expect(fillPlaceholders(text, VALUES)).toBe(filled);
});

test('names are found once each, as written and in order', () => {
  // Repeats are dropped by exact spelling, so `nombre` and `Nombre` both stay. A name must begin
  // with a letter and can't contain a hyphen.
  const text = '{{nombre}} {{ fecha }} {{nombre}} {{Nombre}} {{1abc}} {{a-b}} {{año2}}';
  expect(findPlaceholders(text)).toEqual(['nombre', 'fecha', 'Nombre', 'año2']);
  expect([hasPlaceholder('{{ARTÍCULO}}', 'articulo'), hasPlaceholder('{{nombreCompleto}}', 'nombre')]).toEqual([
    true,
    false,
  ]);
});

test('what is unresolved is named once, and an unknown name keeps its braces', () => {
  // Both spellings lead to the same label, and repeats are dropped after labelling.
  expect(describeUnresolved('{{horainicio}}', '{{horaInicio}} {{nombres}}')).toBe('hora de inicio, {{nombres}}');
});

test.each([
  [' María  José Paz ', { nombre: 'María', nombreCompleto: 'María  José Paz' }],
  ['', { nombre: '', nombreCompleto: '' }],
])('the name "%s" gives its first word', (name, values) => {
  expect(memberNameValues(name)).toEqual(values);
});
