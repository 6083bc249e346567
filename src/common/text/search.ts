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

/** A text of digits and what people write between them: "(555) 123", "+52 55-12". */
const looksLikeNumber = (text: string) => /\d/.test(text) && /^[\d\s()+.-]+$/.test(text);

/** Whether a text contains every word of a search. */
export function matchesSearch(text: string, search: string): boolean {
  const words = toKey(search).split(/\s+/).filter(Boolean);
  if (words.length === 0) return true;
  const key = toKey(text);
  if (words.every((word) => key.includes(word))) return true;
  return looksLikeNumber(search) && text.replace(/\D/g, '').includes(search.replace(/\D/g, ''));
}
