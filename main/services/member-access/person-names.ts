/** A member's name as a terminal holds it, and whether a name on a terminal is the member's. */
import { stripAccents } from '@/common/text/search';
import { PERSON_NAME_MAX } from '../isapi/isapi-person';

type Name = string | null | undefined;

/** Terminals cut long names. A shorter beginning could be anybody's. */
const CUT_NAME_MIN_LENGTH = 12;
/** In a shorter word, one letter makes another name. */
const SLIP_MIN_LENGTH = 4;

export function terminalNameOf(name: Name, lastName: Name): string {
  const full = stripAccents(lastName ? `${name ?? ''} ${lastName}` : (name ?? ''));
  if (full.length <= PERSON_NAME_MAX) return full;
  // The first half of a character that takes two is no text.
  return full
    .slice(0, PERSON_NAME_MAX)
    .replace(/[\uD800-\uDBFF]$/, '')
    .trimEnd();
}

const wordsOf = (text: string) =>
  stripAccents(text)
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);

/** Equal for names that differ only in capitals, accents and punctuation. */
export const nameKey = (terminalName: string): string => wordsOf(terminalName).join(' ');

export const esElNombreExacto = (terminalName: Name, name: Name, lastName: Name): boolean =>
  Boolean(terminalName && name) && nameKey(terminalName!) === nameKey(terminalNameOf(name, lastName));

/** The first letter, or the first of those that are taken for it. A silent "h" is none. */
const firstSound = (word: string) =>
  word
    .replace(/^h/, '')
    .charAt(0)
    .replace(/[kqsz]/, 'c')
    .replace('v', 'b')
    .replace(/[jx]/, 'g')
    .replace('y', 'i');

/** One letter was missing, superfluous, wrong, or swapped with its neighbour. */
function isSlip(held: string, wanted: string): boolean {
  if (Math.max(held.length, wanted.length) < SLIP_MIN_LENGTH) return false;
  // A digit tells two people apart. So do the beginnings of Hernández and Fernández, and the endings of Luis and Luisa.
  if (/\d/.test(held + wanted) || firstSound(held) !== firstSound(wanted)) return false;
  if (held.endsWith('a') !== wanted.endsWith('a')) return false;
  let start = 0;
  while (start < held.length && held[start] === wanted[start]) start++;
  let [heldEnd, wantedEnd] = [held.length, wanted.length];
  while (heldEnd > start && wantedEnd > start && held[heldEnd - 1] === wanted[wantedEnd - 1]) {
    heldEnd--;
    wantedEnd--;
  }
  const [heldPart, wantedPart] = [held.slice(start, heldEnd), wanted.slice(start, wantedEnd)];
  if (heldPart.length <= 1 && wantedPart.length <= 1) return true;
  return heldPart.length === 2 && heldPart === wantedPart.slice(1) + wantedPart.charAt(0);
}

/**
 * Whether the person whom a terminal holds under a member's number can be the member. A name is corrected now and then:
 * a letter, a second surname, a second first name. So the first names must agree, and the shorter name must be in the
 * longer one, with one wrong letter at most. It takes a relative for the member only if all that agrees, so where there
 * is no number to go by, use `esElNombreExacto`.
 */
export function esElMismoNombre(terminalName: Name, name: Name, lastName: Name): boolean {
  if (!terminalName || !name) return false;
  const [held, full] = [wordsOf(terminalName), wordsOf(lastName ? `${name} ${lastName}` : name)];
  if (held.length === 0 || full.length === 0) return false;
  if (esElNombreExacto(terminalName, name, lastName)) return true;
  const [shorter, longer] = held.length <= full.length ? [held, full] : [full, held];
  if (shorter.length < 2) return false;

  const isCut = shorter === held && held.join(' ').length >= CUT_NAME_MIN_LENGTH;
  let [at, slips] = [0, 0];
  for (const [index, word] of shorter.entries()) {
    const isLast = index === shorter.length - 1;
    const agrees = (other: string) => other === word || (isCut && isLast && other.startsWith(word));
    const found = longer.findIndex(
      (other, place) => place >= at && (agrees(other) || (slips === 0 && isSlip(word, other))),
    );
    if (found < 0 || (index === 0 && found > 0)) return false;
    if (!agrees(longer[found]!)) slips++;
    at = found + 1;
  }
  return true;
}
