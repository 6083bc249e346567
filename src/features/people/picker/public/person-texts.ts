/** How a person is written in the search for people: many names were once typed in capitals. */
import { searchKey, wordsOf } from '@/common/text/search';

const NAME_PARTICLES: ReadonlySet<string> = new Set('de del la las los y e van von da do dos'.split(' '));

/** A name typed in capitals gets the usual ones; any other stays as it was typed. */
export function capitalizeName(text: string): string {
  const words = wordsOf(text);
  const name = words.join(' ');
  const isInCapitals = /\p{L}/u.test(name) && name === name.toLocaleUpperCase('es');
  if (!isInCapitals) return name;
  return words
    .map((word) => word.toLocaleLowerCase('es'))
    .map((word, index) =>
      index > 0 && NAME_PARTICLES.has(word)
        ? word
        : word.replace(/(^|[-'’])\p{L}/gu, (start) => start.toLocaleUpperCase('es')),
    )
    .join(' ');
}

export function nameInitials(text: string): string {
  const words = wordsOf(text).filter((word) => !NAME_PARTICLES.has(word.toLocaleLowerCase('es')));
  const ends = words.length > 1 ? [words[0]!, words.at(-1)!] : words;
  return (
    ends
      .map((word) => word.charAt(0))
      .join('')
      .toLocaleUpperCase('es') || '?'
  );
}

export interface TextPiece {
  text: string;
  isMatch: boolean;
}

/** One folded character for each of the text, so that a place in one is the same place in the other. */
const foldedCharactersOf = (text: string) => Array.from(text, (character) => searchKey(character)[0] ?? character);

/** The text with the first place that the search matches set apart. */
export function splitHighlight(text: string, term: string): TextPiece[] {
  const characters = Array.from(text);
  const folded = foldedCharactersOf(text);
  const wanted = foldedCharactersOf(term.trim());
  const start = folded.findIndex((_, index) =>
    wanted.every((character, offset) => folded[index + offset] === character),
  );
  if (wanted.length === 0 || start < 0) return [{ text, isMatch: false }];
  const piece = (from: number, to?: number, isMatch = false) => ({
    text: characters.slice(from, to).join(''),
    isMatch,
  });
  const end = start + wanted.length;
  return [piece(0, start), piece(start, end, true), piece(end)].filter((part) => part.text !== '');
}

/** "555 123 4567 · ana@correo.mx". */
export function contactLine({ phone, email }: { phone?: string | null; email?: string | null }): string {
  const digits = (phone ?? '').replace(/\D/g, '');
  const shownPhone = digits.length === 10 ? digits.replace(/(\d{3})(\d{3})/, '$1 $2 ') : phone?.trim();
  return [shownPhone, email?.trim()].filter(Boolean).join(' · ');
}
