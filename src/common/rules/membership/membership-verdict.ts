/** Whether a membership lets its member train today. Screens and doors ask the same rule, so that they never disagree. */
import { type DayString, esDiaValido } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

export type EstadoMembresia = 'active' | 'expiring-soon' | 'not-started' | 'expired' | 'inactive';

export const EXPIRING_SOON_DAYS = 7;

/** With one of these the dates don't matter. */
const BLOCKING_MEMBERSHIP_STATUSES: ReadonlySet<string> = new Set(['SUSPENDED', 'CANCELLED', 'FROZEN', 'PENDING']);

/** A day, or an instant whose day counts as it is written. */
type DateText = string | null | undefined;

/** Whole days from today to the date, negative when it is past; null for a text that is no date. */
export function daysUntilExpiry(expirationDate: DateText, today: DayString): number | null {
  const day = expirationDate?.slice(0, 10);
  if (!esDiaValido(day) || !esDiaValido(today)) return null;
  const [from, to] = [leerMarcaDeTiempo(today), leerMarcaDeTiempo(day)];
  return from === null || to === null ? null : (to - from) / DAY_MS;
}

export const daysUntilCoverageStart: (coverageStartDate: DateText, today: DayString) => number | null = daysUntilExpiry;

interface VerdictOptions {
  today: DayString;
  /** First day of the unbroken chain of periods. */
  coverageStartDate?: DateText;
  expiringSoonDays?: number;
}

export function membershipVerdict(
  status: string | null | undefined,
  expirationDate: DateText,
  { today, coverageStartDate, expiringSoonDays = EXPIRING_SOON_DAYS }: VerdictOptions,
): EstadoMembresia {
  if (BLOCKING_MEMBERSHIP_STATUSES.has((status ?? '').toUpperCase())) return 'inactive';
  if ((daysUntilCoverageStart(coverageStartDate, today) ?? 0) > 0) return 'not-started';
  const left = daysUntilExpiry(expirationDate, today);
  if (left === null) return 'inactive';
  if (left < 0) return 'expired';
  return left <= expiringSoonDays ? 'expiring-soon' : 'active';
}
