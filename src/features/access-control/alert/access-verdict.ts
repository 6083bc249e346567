/** A door event in the words of the alert. */
import type { DayString } from '@/common/days/calendar-days';
import { daysUntilCoverageStart, daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import type { AccessEvent, AccessEventAlerts } from '@main/bridge/types/door.types';
import { daysLeftTone, shortSpanishDate, type Tone } from '../events/access-texts';

/**
 * Plain data derived from one event and one day, so the view can render it without repeating any
 * membership rule.
 */
export interface VeredictoDeAcceso {
  paso: boolean;
  /** Why the person was refused. */
  motivo: string | null;
  /**
   * Null when there is no expiry date or it cannot be read, except for a membership that has yet
   * to start, which uses its start date.
   */
  lineaVigencia: { texto: string; tono: Tone } | null;
  /** Explains a membership that lets nobody in. */
  tarjeta: { tipo: 'expirada' | 'aun-no-empieza' | 'inactiva'; titulo: string; detalle: string | null } | null;
  /** The terminal refused a membership that is current, and is being corrected. */
  hayDiscrepancia: boolean;
  /** It refused one that is current at another branch, and always will. */
  esDeOtraSucursal: boolean;
  /**
   * True for any refusal as well, even when there is no debt, loan or card to show.
   */
  hayAlertas: boolean;
}

/**
 * TERMINAL_DENIED has no entry because reasonOf words it first, preferring the terminal's own
 * text.
 */
const DENIAL_REASON_LABELS: Record<string, string> = {
  MEMBERSHIP_EXPIRED: 'su membresía venció',
  MEMBERSHIP_INACTIVE: 'su membresía está suspendida o cancelada',
  MEMBERSHIP_NOT_STARTED: 'su membresía todavía no empieza',
  INVALID_MEMBERSHIP_DATA: 'los datos de vigencia del socio no se pueden leer',
  MEMBER_NOT_FOUND: 'no se encontró al socio',
  DEVICE_ERROR: 'falló la comunicación con el terminal',
};

/**
 * The order of checks matters: a granted pass gives null even if the event still carries a denial
 * reason.
 */
function reasonOf({ accessGranted, denialReason, motivoDelTerminal }: AccessEvent): string | null {
  if (accessGranted) return null;
  // An empty text from the terminal also falls back to the general sentence, which is why this
  // uses || and not ??.
  if (denialReason === 'TERMINAL_DENIED') return motivoDelTerminal || 'el terminal no reconoció la credencial';
  // A refusal without a reason is worded as a communication failure, while a code missing from the
  // table gives null and the view then prints no reason.
  return DENIAL_REASON_LABELS[denialReason ?? 'DEVICE_ERROR'] ?? null;
}

function validityOf(alerts: AccessEventAlerts, today: DayString): VeredictoDeAcceso['lineaVigencia'] {
  const { estadoMembresia, membershipStartsAt: startsAt, membershipExpiresAt: expiresAt } = alerts;
  // The start date takes precedence here, because the days left until expiry would suggest that
  // the membership can already be used. Without a start date the expiry line below is used
  // instead.
  if (estadoMembresia === 'not-started' && startsAt) {
    const days = daysUntilCoverageStart(startsAt, today) ?? 0;
    const when = days === 1 ? 'mañana' : `en ${days} días`;
    return { texto: `Inicia el ${shortSpanishDate(startsAt)} (${when})`, tono: 'sky' };
  }
  // Zero still counts as valid and reads 'Vence el', while -1 reads 'Venció el'. For example, an
  // expiry of 5 February seen on the 4th gives 1 and the singular 'día restante'.
  const days = daysUntilExpiry(expiresAt, today);
  if (!expiresAt || days === null) return null;
  const date = shortSpanishDate(expiresAt);
  const left = `${days} ${days === 1 ? 'día restante' : 'días restantes'}`;
  return { texto: days < 0 ? `Venció el ${date}` : `Vence el ${date} (${left})`, tono: daysLeftTone(days) };
}

/**
 * A null result means the membership itself is no obstacle, and veredictoDeAcceso relies on that
 * to recognise a refusal that contradicts the system.
 */
function cardOf(alerts: AccessEventAlerts): VeredictoDeAcceso['tarjeta'] {
  const { membershipStartsAt: startsAt, membershipExpiresAt: expiresAt } = alerts;
  switch (alerts.estadoMembresia) {
    case 'active':
    case 'expiring-soon':
      return null;
    case 'expired':
      return {
        tipo: 'expirada',
        titulo: 'Membresía vencida',
        detalle: expiresAt ? `Venció el ${shortSpanishDate(expiresAt)}` : null,
      };
    case 'not-started':
      return {
        tipo: 'aun-no-empieza',
        titulo: 'La membresía todavía no empieza',
        detalle: startsAt ? `Su vigencia inicia el ${shortSpanishDate(startsAt)}` : null,
      };
    // Any state not listed above lands here, and the expiry date decides the title: having one
    // means there was a membership, having none reads 'Sin membresía'.
    default:
      return {
        tipo: 'inactiva',
        titulo: expiresAt ? 'Membresía suspendida o cancelada' : 'Sin membresía',
        detalle: null,
      };
  }
}

export function veredictoDeAcceso(event: AccessEvent, today: DayString): VeredictoDeAcceso {
  const { accessGranted, denialReason, alerts } = event;
  const { pendingPayments, unseenDebts, pendingLoans } = alerts;
  const tarjeta = cardOf(alerts);
  // Only a refusal by the terminal itself counts. A DEVICE_ERROR with an active membership, for
  // instance, sets neither the discrepancy nor the branch flag.
  const refusesCurrent = !accessGranted && denialReason === 'TERMINAL_DENIED' && tarjeta === null;
  // This value splits refusesCurrent in two, so the two flags are never true together. An event
  // that does not state the branch is treated as belonging to this one.
  const isOfOtherBranch = event.isOfOtherBranch ?? false;
  return {
    paso: accessGranted,
    motivo: reasonOf(event),
    lineaVigencia: validityOf(alerts, today),
    tarjeta,
    hayDiscrepancia: refusesCurrent && !isOfOtherBranch,
    esDeOtraSucursal: refusesCurrent && isOfOtherBranch,
    hayAlertas:
      pendingPayments.length + unseenDebts.length + pendingLoans.length > 0 || tarjeta !== null || !accessGranted,
  };
}
