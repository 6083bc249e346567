/** By what two names are the same to people: without accents, capitals and stray blanks. */
import { stripAccents } from './search';

/** Also what a search is compared with. */
export const normalizarIdentidad = (...parts: (string | null | undefined)[]): string =>
  stripAccents(parts.filter(Boolean).join(' ')).replace(/\s+/g, ' ').trim().toUpperCase();

/** Half characters, as a text that was cut in the middle has them, break what they are stored or sent in. */
export const repararSurrogados = (text: string): string => text.replace(/\p{Surrogate}/gu, '\uFFFD');
