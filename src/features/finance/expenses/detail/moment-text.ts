import { formatInZone, parseDateTime } from '@/common/days/date-texts';

/** "9 mar 2026, 14:30" in the zone; empty for a text that is no instant. */
export function momentText(stored: string | null, zone: string): string {
  const instant = parseDateTime(stored);
  const parts = { year: 'numeric', month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const;
  return instant ? formatInZone(instant, parts, zone) : '';
}
