/** One sign-in of staff, or a failed attempt, as the server records it. */
import type { StatusTone } from '@/common/ui/display/status';

type Text = string | null;

/**
 * `as const` keeps the names as literal types, from which the keys of `AccessLogEntry.flags` are
 * derived. A flag added here is at once allowed there.
 */
export const ACCESS_LOG_FLAGS = [
  { flag: 'otherNetwork', label: 'Otra red', color: 'red' },
  { flag: 'movedNetwork', label: 'Siguió en otra red', color: 'red' },
  { flag: 'newDevice', label: 'Equipo nuevo', color: 'orange' },
  { flag: 'offSchedule', label: 'Fuera de horario', color: 'orange' },
  { flag: 'staffBrowser', label: 'Navegador', color: 'blue' },
] as const;

export interface AccessLogEntry {
  id: string;
  userId: string;
  userName: string;
  branchName: Text;
  startedAt: string;
  lastSeenAt: Text;
  /** "failed", "active", "expired", or anything else for a session that has ended. */
  status: string;
  outcome: Text;
  endReason: Text;
  endedByName: Text;
  installationId: Text;
  device: string;
  clientType: string;
  appVersion: Text;
  ip: Text;
  lastIp: Text;
  city: Text;
  region: Text;
  country: Text;
  /**
   * Both the object and each flag in it may be missing, so a reader must take absence as not
   * flagged.
   */
  flags?: Partial<Record<(typeof ACCESS_LOG_FLAGS)[number]['flag'], boolean>>;
}

type StatusFields = Pick<AccessLogEntry, 'status' | 'outcome' | 'endReason' | 'endedByName'>;

/**
 * The status decides first, and the reason for the end is looked at only when no status matched.
 * An ended entry with reason "closed" and `endedByName` "Luz" gives "Cerrada por Luz"; without a
 * name it gives "Cerrada"; an unknown or null reason gives "Salió".
 */
export function accessLogStatusBadge(entry: StatusFields): { text: string; tone: StatusTone } {
  const { status, outcome, endReason, endedByName } = entry;
  // Each outcome but "inactive", null included, reads as a wrong password.
  if (status === 'failed')
    return { text: outcome === 'inactive' ? 'Cuenta inactiva' : 'Contraseña incorrecta', tone: 'danger' };
  if (status === 'active') return { text: 'Activa', tone: 'ok' };
  if (status === 'expired') return { text: 'Vencida', tone: 'off' };
  if (endReason === 'closed') return { text: endedByName ? `Cerrada por ${endedByName}` : 'Cerrada', tone: 'off' };
  return { text: endReason === 'reuse' ? 'Cerrada por seguridad' : 'Salió', tone: 'off' };
}

export const clientTypeLabel = (type: string): string =>
  type === 'desktop' ? 'Desk' : type === 'web' ? 'Web' : 'Otro';

/**
 * A region equal to the city is dropped: Puebla, Puebla, México gives "Puebla, México". Null parts
 * are left out with their comma, and with none left the result is an empty string.
 */
export const approximateLocation = ({ city, region, country }: AccessLogEntry): string =>
  [city, region !== city && region, country].filter(Boolean).join(', ');
