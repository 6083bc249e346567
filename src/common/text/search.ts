/** Searching as people type: with or without accents, in any order of words, phones by their digits alone. */

const MARKS = /[\u0300-\u036f]/g;

export const stripAccents = (text: string): string => text.normalize('NFD').replace(MARKS, '');

const PLAIN_LETTERS: readonly (readonly [string, string])[] = Array.from('áéíóúüñÁÉÍÓÚÜÑ', (letter) => [
  letter,
  stripAccents(letter),
]);

/** The same for a column or expression of the replica. */
export const sqlStripAccents = (expression: string): string =>
  PLAIN_LETTERS.reduce((inner, [letter, plain]) => `REPLACE(${inner}, '${letter}', '${plain}')`, expression);

const toKey = (text: string) => stripAccents(text).toLowerCase();

/** What people write between the digits of a phone number. */
const BETWEEN_DIGITS = [' ', '(', ')', '-', '+', '.'];

/** The digits of a search that is a number, however it is grouped; empty for any other search. */
export const digitsOfNumber = (search: string): string =>
  /^[\d\s()+.-]+$/.test(search) ? search.replace(/\D/g, '') : '';

/** A stored phone without its grouping, to be compared with `digitsOfNumber`. */
export const sqlDigits = (expression: string): string =>
  BETWEEN_DIGITS.reduce((inner, character) => `REPLACE(${inner}, '${character}', '')`, expression);

/** Whether a text contains every word of a search, or the digits of a search that is a number. */
export function matchesSearch(text: string, search: string): boolean {
  const key = toKey(text);
  if (
    toKey(search)
      .split(/\s+/)
      .every((word) => key.includes(word))
  )
    return true;
  const digits = digitsOfNumber(search);
  return digits !== '' && text.replace(/\D/g, '').includes(digits);
}
