/** How the history words a cash session: its state, its times and its difference. */
import { dayStringInZone } from '@/common/days/calendar-days';
import { durationOfMinutes } from '@/common/days/clock-times';
import { formatInZone } from '@/common/days/date-texts';
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { capitalized } from '@/common/text/words';
import type { BadgeColor } from '@/common/ui/display/badge';
import type { StatusTone } from '@/common/ui/display/status';
import type { CashSessionRangeRow } from '@/features/finance/cash-register/public/cash-range-summary';
import { dayAndMonth } from '../parts/period-texts';

/**
 * Keyed by plain string, so a status that isn't listed compiles and is handled by the fallback in
 * `statusStyleOf`.
 */
const SESSION_STATUS_STYLES: Record<string, { label: string; tone: StatusTone }> = {
  RECONCILED: { label: 'Conciliado', tone: 'ok' },
  CLOSED: { label: 'Cerrado', tone: 'accent' },
  OPEN: { label: 'Abierto', tone: 'warning' },
};

/** A paused session counts as open. */
export const statusStyleOf = (status: string) => SESSION_STATUS_STYLES[status] ?? SESSION_STATUS_STYLES.OPEN!;

/**
 * Adds only the plus; a negative amount relies on `formatMoney` for its sign, and 0 has none.
 */
export const signedMoney = (amount: Pesos): string => `${amount > 0 ? '+' : ''}${formatMoney(amount)}`;

/** Null until the drawer was counted. */
export function differenceBadge(difference: Pesos | null): { text: string; color: BadgeColor } | null {
  // Null and 0 must stay apart: null has no badge, while 0 means that the count matched.
  if (difference === null) return null;
  if (difference === 0) return { text: 'Cuadra', color: 'green' };
  return { text: signedMoney(difference), color: difference > 0 ? 'orange' : 'red' };
}

/**
 * Text that can't be read as an instant becomes "N/A" instead of an error, and `clockText`
 * inherits that.
 */
export function instantText(stored: string, options: Intl.DateTimeFormatOptions, zone: string): string {
  const instant = leerMarcaDeTiempo(stored);
  return instant === null ? 'N/A' : formatInZone(instant, options, zone);
}

export const clockText = (stored: string, hour: 'numeric' | '2-digit', zone: string): string =>
  instantText(stored, { hour, minute: '2-digit', hour12: true }, zone);

/** "Lunes, 21 dic" */
export function openingDayText(openedAt: string, zone: string): string {
  // Weekday and date come from the same instant and zone, so they agree near midnight.
  const instant = leerMarcaDeTiempo(openedAt);
  if (instant === null) return 'N/A';
  const weekday = formatInZone(instant, { weekday: 'long' }, zone);
  return `${capitalized(weekday)}, ${dayAndMonth(dayStringInZone(instant, zone))}`;
}

/** "7h 5m"; up to `now` while the session is open. */
export function durationText(
  { openedAt, closedAt }: Pick<CashSessionRangeRow, 'openedAt' | 'closedAt'>,
  now: number,
): string {
  // Only a null `closedAt` means that the session is still running. A closing time that can't be
  // read stays null and leads to "N/A", not to a duration up to now.
  const [start, end] = [leerMarcaDeTiempo(openedAt), closedAt === null ? now : leerMarcaDeTiempo(closedAt)];
  // An end before the start can happen when `now` comes from a clock that runs behind. Equal times
  // pass and give 0 minutes.
  if (start === null || end === null || end < start) return 'N/A';
  // Rounds down: 08:00:00 to 15:05:40 is 425 full minutes, or 7h 5m.
  const minutes = Math.floor((end - start) / MINUTE_MS);
  return durationOfMinutes(minutes);
}
