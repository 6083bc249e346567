/**
 * The one reader of stored instants. The desk writes "2026-03-09T02:16:50.270Z"; the same instant comes back from the
 * server as "2026-03-09 02:16:50.27Z", with six decimals, or without a zone. A column holds these forms side by side, so
 * never compare or sort its text, and never hand it to `Date`, which reads a text without a zone as local time.
 * For SQL, see `instant-clauses.ts`.
 */

export type StoredInstant = string | Date | null | undefined;

const ISO_FORM = /^(\d{4}-\d{2}-\d{2})(?:[T\s](\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?)([Zz]|[+-]\d{2}(?::?\d{2})?)?)?$/;

function millisecondsOf(text: string): number {
  const [, day, time = '00:00', zone = 'Z'] = ISO_FORM.exec(text.trim()) ?? [];
  return day ? Date.parse(`${day}T${time}${zone.length === 3 ? `${zone}:00` : zone}`) : NaN;
}

/** Epoch milliseconds; null for what is no instant. A text without a zone is UTC. */
export function leerMarcaDeTiempo(value: StoredInstant): number | null {
  if (value == null) return null;
  const milliseconds = typeof value === 'string' ? millisecondsOf(value) : value.getTime();
  return Number.isNaN(milliseconds) ? null : milliseconds;
}

/** For sorting, the oldest first. Zero for the same instant in two forms; a missing one comes before all others. */
export function compareInstants(first: StoredInstant, second: StoredInstant): number {
  const [a, b] = [leerMarcaDeTiempo(first) ?? -Infinity, leerMarcaDeTiempo(second) ?? -Infinity];
  return a === b ? 0 : a < b ? -1 : 1;
}

/** The instant in the form that the desk writes and the API accepts; null for what is no instant. */
export function toIsoInstant(value: StoredInstant): string | null {
  const milliseconds = leerMarcaDeTiempo(value);
  return milliseconds === null ? null : new Date(milliseconds).toISOString();
}
