/** What the technician is told of a request, and how an estimate for several machines is divided. */
import { fromCents, type Pesos, toCents } from '@/common/money/cents';
import { type MaintenanceRequestDetails, WHATSAPP_TEMPLATES } from '@/common/text/whatsapp';
import { dueLabel } from '../../equipment/due-status';

/** A machine that needs its technician. */
export interface MaintenanceRequestTarget {
  id: string;
  name: string;
  /** Null for a machine without a schedule. */
  daysUntilDue: number | null;
  location?: string | null;
  hasOpenOrder: boolean;
}

/** The parts add up to the total; the first ones carry the odd cents. */
export function repartirCosto(total: Pesos, parts: number): Pesos[] {
  const cents = toCents(total);
  const base = Math.floor(cents / parts);
  const odd = cents - base * parts;
  return Array.from({ length: Math.max(0, parts) }, (_, part) => fromCents(part < odd ? base + 1 : base));
}

interface RequestedMachine {
  target: MaintenanceRequestTarget;
  /** To the order in the technician's portal. */
  link: string | null;
}

function renglonDeEquipo({ target, link }: RequestedMachine, comment: string): string {
  const due = target.daysUntilDue === null ? '' : ` — ${dueLabel(target.daysUntilDue)}`;
  const location = target.location ? ` (${target.location})` : '';
  return [
    `• ${target.name}${due}${location}`,
    ...(comment ? [`  "${comment}"`] : []),
    ...(link ? [`  Detalle y fotos: ${link}`] : []),
  ].join('\n');
}

export const mensajeDeSolicitud = (
  provider: string,
  machines: readonly RequestedMachine[],
  comment: string,
  details: MaintenanceRequestDetails,
): string =>
  WHATSAPP_TEMPLATES.MAINTENANCE_REQUEST(
    provider,
    machines.map((machine) => renglonDeEquipo(machine, comment.trim())),
    details,
  );
