/** The words for a terminal's unstable link that the health snapshot and the screens share. */
import { MINUTE_MS } from '../days/time-zones';

interface Evidence {
  windowMs: number;
  nicAlias: string | null;
  terminalReportedDrops?: number;
}

export const FLAPPING_LABEL = 'Enlace intermitente';

export const flapWindowMinutes = (windowMs: number): number => Math.max(1, Math.round(windowMs / MINUTE_MS));

/** The terminal's own count of drops is the better evidence; `changes` stands in when it reported none. */
export function describeFlapping({ windowMs, nicAlias, terminalReportedDrops }: Evidence, changes: string): string {
  const subject = nicAlias ? `La tarjeta ${nicAlias}` : 'El enlace de red';
  const count = terminalReportedDrops ? `el terminal reportó ${terminalReportedDrops} caídas de red` : changes;
  return `${subject} pierde la conexión: ${count} en los últimos ${flapWindowMinutes(windowMs)} minutos. Los accesos se acumulan en el terminal y llegan tarde.`;
}
