/** A member's name as a terminal holds it. */
import { stripAccents } from '@/common/text/search';

type Name = string | null | undefined;

/** Terminals cut long names. A shorter beginning could be anybody's. */
const CUT_NAME_MIN_LENGTH = 12;

export const terminalNameOf = (name: Name, lastName: Name): string =>
  stripAccents(lastName ? `${name ?? ''} ${lastName}` : (name ?? ''));

const comparable = (text: string) => stripAccents(text).toLowerCase().replace(/\s+/g, ' ').trim();

export function esElMismoNombre(terminalName: Name, name: Name, lastName: Name): boolean {
  if (!terminalName || !name) return false;
  const [held, full] = [comparable(terminalName), comparable(terminalNameOf(name, lastName))];
  return held !== '' && (held === full || (held.length >= CUT_NAME_MIN_LENGTH && full.startsWith(held)));
}
