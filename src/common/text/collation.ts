/** The order of names in lists: accents don't count, and ñ follows n. */
import { stripAccents } from './search';

// Creating a collator is slow, so everyone shares this one.
const SPANISH = new Intl.Collator('es');

export const compareSpanish = (first: string, second: string): number => SPANISH.compare(first, second);

/** For days, ids and other texts that aren't words. */
export const compareTexts = (first: string, second: string): number => (first < second ? -1 : Number(first > second));

const SORTED_AS = [...Array.from('áéíóúüÁÉÍÓÚÜ', (letter) => [letter, stripAccents(letter)]), ['ñ', 'n~'], ['Ñ', 'N~']];

/** `compareSpanish` in an ORDER BY, where SQLite alone puts accented letters after Z. DESC may follow a single expression. */
export const sqlSpanishOrder = (...expressions: string[]): string =>
  expressions
    .map(
      (text) =>
        `${SORTED_AS.reduce((inner, [letter, key]) => `REPLACE(${inner}, '${letter}', '${key}')`, text)} COLLATE NOCASE`,
    )
    .join(', ');
