/** By what two names are the same to people: without accents, capitals and stray blanks. */
import { stripAccents } from './search';

/** Also what a search is compared with. */
export const normalizarIdentidad = (...parts: (string | null | undefined)[]): string =>
  stripAccents(parts.filter(Boolean).join(' ')).replace(/\s+/g, ' ').trim().toUpperCase();

/** What is called exactly as the search says comes before what only contains it; otherwise the order stays. */
export function exactFirst<Found>(
  found: readonly Found[],
  search: string,
  nameOf: (one: Found) => string | null,
): readonly Found[] {
  const name = normalizarIdentidad(search);
  const isExact = (one: Found) => normalizarIdentidad(nameOf(one)) === name;
  if (name === '' || !found.some(isExact)) return found;
  return [...found.filter(isExact), ...found.filter((one) => !isExact(one))];
}

/** Half characters, as a text that was cut in the middle has them, break what they are stored or sent in. */
export const repararSurrogados = (text: string): string => text.replace(/\p{Surrogate}/gu, '\uFFFD');
