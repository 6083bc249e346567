/** Speaks of a product's variants by what tells them apart, which the gym names freely: "3 sabores", "2 tallas". */

const VOWELS = 'aeiouáéíóúü';
const STRONG = 'aeoáéó';

const IRREGULAR: Record<string, string> = {
  volumen: 'volúmenes',
  origen: 'orígenes',
  imagen: 'imágenes',
  margen: 'márgenes',
  orden: 'órdenes',
  examen: 'exámenes',
  resumen: 'resúmenes',
  germen: 'gérmenes',
  abdomen: 'abdómenes',
  joven: 'jóvenes',
  mitin: 'mítines',
  regimen: 'regímenes',
  especimen: 'especímenes',
  caracter: 'caracteres',
  album: 'álbumes',
  record: 'récords',
};

const UNITS = new Set('oz onz kcal cal gal pza pzas und unid pulg'.split(' '));

/** Leaves ñ and ü as they are. */
const withoutAcutes = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\u0301/g, '')
    .normalize('NFC');

const isInvariable = (word: string) => UNITS.has(word) || !Array.from(word).some((letter) => VOWELS.includes(letter));

/** Two vowels side by side that belong to two syllables. */
const isHiatus = (a: string, b: string) =>
  (STRONG.includes(a) && STRONG.includes(b)) || 'íú'.includes(a) || 'íú'.includes(b);

function syllablesOf(word: string): number {
  let count = 0;
  let previous = '';
  for (const letter of word) {
    const isVowel = VOWELS.includes(letter);
    if (isVowel && (previous === '' || isHiatus(previous, letter))) count++;
    previous = isVowel ? letter : '';
  }
  return count;
}

/** Of a word in lower case. */
function pluralizarPalabra(word: string): string {
  const irregular = IRREGULAR[withoutAcutes(word)];
  if (irregular) return irregular;
  if (isInvariable(word)) return word;
  if (/[aeiouáéíóú]$/.test(word)) return `${word}s`;
  if (word.endsWith('z')) return `${word.slice(0, -1)}ces`;
  const isShort = syllablesOf(word) === 1;
  if (/[^aeiouáéíóúü]s$/.test(word) || (isShort && /[áéíóú]s$|^tes$|[iu][aeo]s$/.test(word))) return word;
  if (/[áéíóú][ns]$/.test(word))
    return /[aeo][íú][ns]$/.test(word) ? `${word}es` : `${word.slice(0, -2)}${withoutAcutes(word.slice(-2))}es`;
  if (!isShort && /[sx]$/.test(word)) return word;
  return /(?:[lrndjsxy]|ch)$/.test(word) ? `${word}es` : `${word}s`;
}

/** As it reads in the middle of a sentence: acronyms and what stands in parentheses stay as written. */
function axisText(axis: string | null): string {
  const text = (axis ?? '')
    .normalize('NFC')
    .replace(/(?<=\p{L})\(e?s\)/giu, '')
    .trim()
    .replace(/\s+/g, ' ');
  const isShouted = text === text.toUpperCase();
  let words = 0;
  const lowered = text.replace(/\([^()]*\)|[^\s(]+/g, (piece) => {
    if (piece.startsWith('(')) return piece;
    const isAcronym = words++ > 0 && !isShouted && piece.length > 1 && piece === piece.toUpperCase();
    return isAcronym ? piece : piece.toLowerCase();
  });
  return lowered || 'variante';
}

/** What may follow a noun in the plural and stay as it is: "colores de tapa", "tamaños (ml)". */
const COMPLEMENT = /^ ?(?:\(|(?:de|del|en|con|para|por|sin|a|al) )/;

export function contarVariantes(axis: string | null, count: number): string {
  const text = axisText(axis);
  const word = /^\p{L}+/u.exec(text)?.[0];
  const rest = text.slice(word?.length);
  const unnamed = count === 1 ? '1 variante' : `${count} variantes`;
  if (!word) return unnamed;
  if (count === 1) {
    const isPlural = word.endsWith('s') && !isInvariable(word) && pluralizarPalabra(word) === word;
    return isPlural ? unnamed : `1 ${text}`;
  }
  return rest && !COMPLEMENT.test(rest) ? unnamed : `${count} ${pluralizarPalabra(word)}${rest}`;
}

/** What tells variants apart in most gyms, with its article. */
export const TIPOS_DE_VARIANTE: readonly (readonly [axis: string, article: 'un' | 'una'])[] = [
  ['Sabor', 'un'],
  ['Tamaño', 'un'],
  ['Color', 'un'],
  ['Talla', 'una'],
  ['Presentación', 'una'],
];

const axisKey = (axis: string) => withoutAcutes(axis.trim().toLowerCase());

export function pistaDeVariante(axis: string | null): string {
  const key = axisKey(axis ?? 'Sabor');
  const [name = 'variante', article = 'una'] = TIPOS_DE_VARIANTE.find(([known]) => axisKey(known) === key) ?? [];
  return `Toca ${article} ${name.toLowerCase()} para agregar ${article === 'un' ? 'uno' : 'una'} más`;
}
