/** Reads the instants that the server writes, which come in several forms. */

/** Epoch milliseconds; null for what is no instant. A text without a zone is UTC. */
export function leerMarcaDeTiempo(value: string | Date | null | undefined): number | null {
  if (value == null) return null;
  const text = typeof value === 'string' ? value.trim().replace(/\s/, 'T') : value.toJSON();
  if (!text) return null;
  const zone = /(?:Z|[+-]\d{2}(?::?\d{2})?)$/.exec(text.slice(text.indexOf('T')))?.[0];
  const milliseconds = Date.parse(zone ? text + (zone.length === 3 ? ':00' : '') : `${text}Z`);
  return Number.isNaN(milliseconds) ? null : milliseconds;
}
