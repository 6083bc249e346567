/** Searching as people type: with or without accents, in any order of words, phones by their digits alone. */

const MARKS = /[\u0300-\u036f]/g;

export const stripAccents = (text: string): string => text.normalize('NFD').replace(MARKS, '');

/** Letters whose stroke is no mark to Unicode, and the apostrophes that keyboards put for each other. */
const PLAIN_FORMS: Readonly<Record<string, string>> = {
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  ı: 'i',
  '’': "'",
  '‘': "'",
  '´': "'",
  '`': "'",
  ʼ: "'",
};

/** The text as a search compares it: without accents and capitals. */
export const searchKey = (text: string): string =>
  stripAccents(text)
    .toLowerCase()
    .replace(/[øłđðı’‘´`ʼ]/g, (character) => PLAIN_FORMS[character]!);

/**
 * What else stands for a letter in people's names, from Spanish to Vietnamese. Ranges, because a search takes longer with
 * each character.
 */
const ACCENTED_FORMS: Readonly<Record<string, string>> = {
  a: 'À-Åà-åĀ-ąẠ-ặ',
  c: 'ÇçĆ-č',
  d: 'ÐðĎ-đ',
  e: 'È-Ëè-ëĒ-ěẸ-ệ',
  g: 'Ĝ-ģ',
  h: 'Ĥĥ',
  i: 'Ì-Ïì-ïĨ-ıỈ-ị',
  j: 'Ĵĵ',
  k: 'Ķķ',
  l: 'Ĺ-ľŁł',
  n: 'ÑñŃ-ň',
  o: 'Ò-ÖØò-öøŌ-őƠơỌ-ợ',
  r: 'Ŕ-ř',
  s: 'Ś-šȘș',
  t: 'Ţ-ťȚț',
  u: 'Ù-Üù-üŨ-ųƯưỤ-ự',
  w: 'Ŵŵ',
  y: 'ÝýÿŶ-ŸỲ-ỹ',
  z: 'Ź-ž',
  "'": '’‘´`ʼ',
};

/** A character class of GLOB: a letter stands for all its forms, a wildcard for itself. */
function globClassOf(character: string): string {
  const plain = searchKey(character);
  const typed = new Set([plain, plain.toUpperCase(), character.toLowerCase(), character.toUpperCase()]);
  return `[${[...typed].join('')}${ACCENTED_FORMS[plain] ?? ''}]`;
}

/**
 * What `column GLOB ?` takes to find the text anywhere in a column, with or without accents, in capitals or not. It
 * takes a third of the time of comparing without accents, and no character of the text has a meaning of its own.
 */
export const globContaining = (text: string): string => `*${globExactly(text)}*`;

/** The same for a column that holds the text and nothing else. */
export const globExactly = (text: string): string => text.normalize('NFC').replace(/[\p{L}*?['’‘´`]/gu, globClassOf);

/** What people write between the digits of a phone number. */
const BETWEEN_DIGITS = [' ', '(', ')', '-', '+', '.'];

/** The digits of a search that is a number, however it is grouped; empty for any other search. */
export const digitsOfNumber = (search: string): string =>
  /^[\d\s()+.-]+$/.test(search) ? search.replace(/\D/g, '') : '';

/** A stored phone without its grouping, to be compared with `digitsOfNumber`. */
export const sqlDigits = (expression: string): string =>
  BETWEEN_DIGITS.reduce((inner, character) => `REPLACE(${inner}, '${character}', '')`, expression);

/** A stored phone as `phoneDigits` gives a whole number: also without its prefix. */
export const sqlPhoneDigits = (expression: string): string => `substr(${sqlDigits(expression)}, -10)`;

export const wordsOf = (search: string): string[] => search.split(/\s+/).filter(Boolean);

/**
 * The condition that each word of a search occurs, in any order, in one of these columns or expressions; met by all when
 * there is no word.
 */
export function sqlContainsWords(search: string, columns: readonly string[]): { clause: string; params: string[] } {
  const words = wordsOf(search);
  const hasWord = `(${columns.map((column) => `${column} GLOB ?`).join(' OR ')})`;
  return {
    clause: words.length === 0 ? 'TRUE' : `(${words.map(() => hasWord).join(' AND ')})`,
    params: words.flatMap((word) => columns.map(() => globContaining(word))),
  };
}

/** As long as a phone number at least: "talla 4 - 5 piezas" isn't the number 45. */
const GROUPED_NUMBER = /\d(?:[ ()+.-]*\d){6,}/g;

type SearchedText = string | null | undefined;

/** Whether each word of a search occurs in one of the texts, or one of them has the phone or code that it is. */
export function matchesSearch(texts: SearchedText | readonly SearchedText[], search: string): boolean {
  const key = searchKey([texts].flat().join('\n'));
  if (wordsOf(searchKey(search)).every((word) => key.includes(word))) return true;
  const digits = digitsOfNumber(search);
  return digits !== '' && (key.match(GROUPED_NUMBER) ?? []).some((found) => found.replace(/\D/g, '').includes(digits));
}
