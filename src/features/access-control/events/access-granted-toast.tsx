/** What the toast of a clean entry shows. It stands in the toast's title, so it has no block elements. */
import { todayInZone } from '@/common/days/calendar-days';
import { MemberAvatar } from '@/common/people/member-avatar';
import { daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { daysLeftTone, shortSpanishDate, TONE_CLASSES } from './access-texts';

/**
 * For 2026-02-10 with 5 days left the text is "10 feb 2026 (5 días restantes)" in the danger tone,
 * which daysLeftTone gives up to 7 days. At 0 the date gives way to "Vence hoy".
 */
function validityLine(expiresAt: string | undefined, zona: string) {
  // Without an expiry date there is nothing to count, so the line states just the permission, in a
  // neutral tone.
  if (!expiresAt) return { text: 'Acceso permitido', tone: 'text-secondary' };
  // `??` keeps a 0, which means today. Only a missing count becomes -1, and that reads "Vencida".
  const days = daysUntilExpiry(expiresAt, todayInZone(zona)) ?? -1;
  const tone = TONE_CLASSES[daysLeftTone(days)];
  if (days > 0) return { text: `${shortSpanishDate(expiresAt)} (${days} días restantes)`, tone };
  return { text: days === 0 ? 'Vence hoy' : 'Vencida', tone };
}

export function AccessGrantedToast({ event, zona }: { event: AccessEvent; zona: string }) {
  const { text, tone } = validityLine(event.alerts.membershipExpiresAt, zona);
  return (
    <span className="flex items-center gap-3">
      <MemberAvatar
        foto={event.profilePictureUrl}
        nombre={event.memberName}
        iniciales={event.memberName.charAt(0).toUpperCase()}
        className="size-10 text-lg text-success"
      />
      <span className="flex min-w-0 flex-col">
        <span className="truncate">{event.memberName}</span>
        <span className={`text-sm font-normal ${tone}`}>{text}</span>
      </span>
    </span>
  );
}
