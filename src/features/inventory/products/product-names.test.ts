/*
 * Covers how product and variant names are compared, split, turned into codes, checked, ordered
 * and counted in Spanish. Most cases rest on the same idea of equality, in which accents, capitals
 * and extra blanks don't matter, while the text shown to the user keeps its own spelling. The
 * helpers take plain values and return new ones, so the tests share no state.
 */
import { expect, test } from 'vitest';
import { normalizarIdentidad, repararSurrogados } from '@/common/text/identity';
import { contarVariantes, pistaDeVariante } from './public/variant-count';
import {
  compararVariantes,
  separarBaseComun,
  siguientePosicion,
  skuDeVariante,
  validarNombresDeVariantes,
} from './public/variant-names';

// Empty and undefined parts are skipped and the rest joined by single blanks. Half of a surrogate
// pair becomes the replacement character, while a whole emoji stays.
test('names are the same without accents, capitals and stray blanks', () => {
  expect(normalizarIdentidad('', undefined, ' pingüino ', 'Peña  Ortíz')).toBe('PINGUINO PENA ORTIZ');
  expect(repararSurrogados('💪 \ud83d fin')).toBe('💪 \ufffd fin');
});

// The base is taken in whole words and spelled as in the first name; a name equal to the base has
// an empty rest. A single name has nothing to share, so its base is empty.
test.each([
  [['Proteína Whey', 'PROTEINA whey  Fresa'], 'Proteína Whey', ['', 'Fresa']],
  [['Agua', 'Té'], '', ['Agua', 'Té']],
  [[' Agua  fría '], '', ['Agua fría']],
])('what %j have in common', (names, base, restos) => {
  expect(separarBaseComun(names)).toEqual({ base, restos });
});

// A name without usable letters falls back to VAR. A base of 49 characters leaves no room for a
// suffix and comes back unchanged.
test('a variant gets a code that fits, whatever its name', () => {
  expect(skuDeVariante(' pro-1 ', 'Cookies & Crème')).toBe('PRO-1-COOKIES-CREME');
  expect(skuDeVariante('A', '★')).toBe('A-VAR');
  expect(skuDeVariante('X'.repeat(49), 'Uva')).toBe('X'.repeat(49));
});

// The limit applies to base, blank and variant together: 94 + 1 + 5 makes 100 and passes, 95 makes
// 101.
test('a variant whose full name would not fit into the catalogue is refused', () => {
  const faults = (base: string) => validarNombresDeVariantes(base, ['Mango']).variantes;
  expect(faults('X'.repeat(94))).toEqual([]);
  expect(faults('X'.repeat(95))).toEqual([{ indice: 0, mensaje: 'El nombre completo queda demasiado largo' }]);
});

// The last list holds variants the product already has, which get a different message from repeats
// within the input. The name of 61 characters is refused, while its slice of 60 passes and is
// absent from the faults.
test('each faulty variant name is told once, the later of two equal ones', () => {
  const long = 'a'.repeat(61);
  expect(validarNombresDeVariantes('P', ['Fresa', ' FRESA ', '', 'Úva', long, long.slice(1)], ['uva'])).toEqual({
    base: 'El nombre debe tener al menos 2 caracteres',
    variantes: [
      { indice: 1, mensaje: '«FRESA» está repetida' },
      { indice: 2, mensaje: 'Falta el nombre de la variante' },
      { indice: 3, mensaje: '«Úva» ya es una variante de este producto' },
      { indice: 4, mensaje: 'La variante pasa de 60 caracteres' },
    ],
  });
});

// A position that is null or no number counts as none. Names compare by the value of their digits,
// so 2 precedes 10, and a row without a variant name is ordered by its product name.
test('variants follow their places; those without one come first, by name', () => {
  const rows = [
    { name: 'c', variantName: 'Talla 10', variantPosition: 2 },
    { name: 'd', variantName: 'Talla 10', variantPosition: null },
    { name: 'a', variantName: 'Álamo', variantPosition: 0 },
    { name: 'talla 2', variantName: null, variantPosition: 'x' },
  ];
  expect(rows.toSorted(compararVariantes).map(({ name }) => name)).toEqual(['talla 2', 'd', 'a', 'c']);
  // One more than the highest usable place, here 2 + 1; the null and the 'x' are ignored.
  expect(siguientePosicion(rows)).toBe(3);
  expect(siguientePosicion([])).toBe(0);
  // The place stops at 9999, so later variants share it.
  expect(siguientePosicion([{ variantPosition: 9999 }])).toBe(9999);
});

// An axis is used as the noun when its singular and plural can be formed; otherwise the count
// falls back to variantes. Talla US works for one but not for two, and an axis already in the
// plural, such as Sabores, falls back even for one. Accents move with the plural, as in Imagen and
// imágenes.
test.each<[axis: string | null, count: number, text: string]>([
  [null, 2, '2 variantes'],
  ['Sabores', 1, '1 variante'],
  ['Sabor(es)', 1, '1 sabor'],
  ['SABOR', 3, '3 sabores'],
  ['Imagen', 2, '2 imágenes'],
  ['Presentación', 0, '0 presentaciones'],
  ['Luz', 2, '2 luces'],
  ['País', 2, '2 países'],
  ['Bíceps', 2, '2 bíceps'],
  ['Mes', 2, '2 meses'],
  ['oz', 2, '2 oz'],
  ['Color de Tapa', 2, '2 colores de tapa'],
  ['Tamaño (ML)', 3, '3 tamaños (ML)'],
  ['Talla US', 2, '2 variantes'],
  ['Talla US', 1, '1 talla US'],
  ['2 litros', 3, '3 variantes'],
])('%s, %i: %s', (axis, count, text) => {
  expect(contarVariantes(axis, count)).toBe(text);
});

// The article must agree in gender with the noun. No axis means sabor, and one that isn't
// recognised, such as Tamano without its tilde, gets the general variante.
test.each([
  [null, 'Toca un sabor para agregar uno más'],
  ['TALLA', 'Toca una talla para agregar una más'],
  ['Tamano', 'Toca una variante para agregar una más'],
])('the hint for %s', (axis, text) => {
  expect(pistaDeVariante(axis)).toBe(text);
});
