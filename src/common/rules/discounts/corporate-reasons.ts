/** Why a member's corporate agreement gives nothing, in words for the cashier. */
import { calendarDay } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { countOf } from '@/common/text/counts';

/** Of several agreements the cashier hears about the one whose reason comes first: it is the easiest to put right. */
export const CORPORATE_REASON_ORDER = [
  'VERIFICATION_EXPIRED',
  'LINK_SUSPENDED',
  'BELOW_FIRST_TIER',
  'NO_TIER_CONFIGURED',
  'ZERO_BENEFIT',
  'PLAN_NOT_COVERED',
  'AGREEMENT_EXPIRED',
  'WRONG_BRANCH',
] as const;

/**
 * Derived from the ordered list, so a code can't exist without a rank.
 */
export type CorporateReasonCode = (typeof CORPORATE_REASON_ORDER)[number];

export interface CorporateReason {
  code: CorporateReasonCode;
  message: string;
}

/**
 * Only the name is needed for every code; the rest matter to single messages, which have a wording
 * or a default for when they are absent.
 */
export interface ReasonDetails {
  agreementName: string;
  activeCount?: number;
  firstTierMinimum?: number;
  /** The last day of the verification or of the agreement. */
  day?: string | null;
  planName?: string | undefined;
}

const membersText = (count: number) => countOf(count, 'socio', 'socios');

/**
 * Drops the full stop that a shortened month may end with, because the sentence adds its own: "9
 * mar" and not "9 mar.". A stored value that can't be read as a day is shown as it is.
 */
function dayText(stored: string): string {
  const day = calendarDay(stored);
  return day ? formatDayLocale(day, { day: 'numeric', month: 'short' }).replace(/\.$/, '') : stored;
}

/**
 * The switch covers each code of the union and has no default, so under strict null checks a new
 * code without a message fails to compile.
 */
export function corporateBenefitMessage(code: CorporateReasonCode, details: ReasonDetails): string {
  const { agreementName, activeCount = 0, firstTierMinimum = 1, day, planName } = details;
  // An empty name would leave bare quotation marks, so a general noun replaces it.
  const agreement = agreementName ? `«${agreementName}»` : 'el convenio';
  // With a first tier of 4 and 3 accredited, 1 is missing and the verb is singular; with a tier of
  // 5 it is 2 and plural.
  const missing = firstTierMinimum - activeCount;
  switch (code) {
    case 'BELOW_FIRST_TIER':
      // At zero or below nobody is missing by the count, so the message says only that no tier is
      // active.
      return missing > 0
        ? `${missing === 1 ? 'Falta' : 'Faltan'} ${membersText(missing)} para el primer tramo (${firstTierMinimum}). Acreditados: ${activeCount}.`
        : `${agreement} todavía no activa ningún tramo con ${membersText(activeCount)}.`;
    case 'VERIFICATION_EXPIRED':
      return day
        ? `La verificación del convenio venció el ${dayText(day)}. Hay que revalidarla para volver a aplicar el descuento.`
        : 'La verificación del convenio está vencida. Hay que revalidarla para volver a aplicar el descuento.';
    case 'PLAN_NOT_COVERED':
      return planName
        ? `${agreement} no cubre «${planName}».`
        : `Nada de lo que hay en el carrito entra en ${agreement}.`;
    case 'WRONG_BRANCH':
      return `${agreement} aplica sólo en otra sucursal.`;
    case 'LINK_SUSPENDED':
      return `La acreditación de este socio en ${agreement} está suspendida.`;
    case 'AGREEMENT_EXPIRED':
      // `benefitOf` passes a day only when the end date has passed; a switched-off agreement or
      // one yet to start gets the shorter text.
      return day ? `${agreement} terminó su vigencia el ${dayText(day)}.` : `${agreement} no está vigente.`;
    case 'NO_TIER_CONFIGURED':
      return `${agreement} no tiene tramos configurados todavía, así que no da beneficio.`;
    case 'ZERO_BENEFIT':
      return `El tramo vigente de ${agreement} no descuenta nada sobre este carrito.`;
  }
}
