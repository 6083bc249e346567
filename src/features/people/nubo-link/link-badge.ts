/** How a member's link to the member app is worded. */
import { formatInZone, parseDateTime } from '@/common/days/date-texts';
import type { BadgeColor } from '@/common/ui/display/badge';
import type { NuboLinkStatus } from './public/nubo-link';

/**
 * Null means no badge: without a status, without a partner's name, or when no invitation was sent
 * to someone who is not linked.
 */
export function linkBadgeOf(
  link: NuboLinkStatus | undefined,
  zone: string,
): { text: string; color: BadgeColor } | null {
  if (!link?.partnerName) return null;
  const { status, partnerName, nuboDisplayName } = link;
  // Returns the whole phrase or nothing, so a missing date leaves no dangling prefix. The zone
  // decides the day: 03:00 UTC on 6 March is "5 de marzo" in Mexico City.
  const dated = (prefix: string, stored: string | null | undefined, month: 'long' | 'short') => {
    const date = parseDateTime(stored);
    return date
      ? `${prefix}${formatInZone(date, { day: 'numeric' }, zone)} de ${formatInZone(date, { month }, zone)}`
      : '';
  };
  if (status === 'active') {
    const handle = nuboDisplayName ? ` como @${nuboDisplayName}` : '';
    return { text: `Vinculado a ${partnerName}${handle}${dated(' desde el ', link.linkedAt, 'long')}`, color: 'green' };
  }
  if (status === 'revoked') return { text: `Desvinculado de ${partnerName}`, color: 'red' };
  // Reached by statuses other than active and revoked.
  if (!link.lastInviteAt) return null;
  const expiry = dated(' · expira ', link.lastInviteExpiresAt, 'short');
  return { text: `Invitación a ${partnerName} enviada${expiry}`, color: 'orange' };
}
