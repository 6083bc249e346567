/** The latest person at the door, large enough to compare the photo from across the counter. */
import { ScanFace } from 'lucide-react';
import type { DayString } from '@/common/days/calendar-days';
import { formatInZone } from '@/common/days/date-texts';
import { ZoomableMemberAvatar } from '@/common/people/member-avatar';
import { Badge } from '@/common/ui/display/badge';
import { Notice } from '@/common/ui/feedback/notice';
import { MembershipExpiryText } from './membership-expiry-text';
import type { MonitorEntry } from './monitor-entries';

/**
 * Includes the seconds, unlike the rows of the lists; the listener's card uses it too for its last
 * event.
 */
export const timeWithSeconds = (instant: number): string =>
  formatInZone(instant, { hour: '2-digit', minute: '2-digit', second: '2-digit' });

/**
 * An absent or empty number gives undefined, which removes both the line under the name and the
 * text under the enlarged photo.
 */
export const memberCaption = ({ memberNumber }: MonitorEntry): string | undefined =>
  memberNumber ? `Miembro #${memberNumber}` : undefined;

interface LastAccessCardProps {
  /**
   * Undefined while there is neither a logged entry nor a pushed event.
   */
  entry: MonitorEntry | undefined;
  today: DayString;
  /**
   * Matters only without an entry; one that is already known is shown even while the log is being
   * read.
   */
  isLoading: boolean;
}

export function LastAccessCard({ entry, today, isLoading }: LastAccessCardProps) {
  // A read still under way is announced as loading, so that it is not mistaken for a door where
  // nobody has come.
  if (!entry) {
    return (
      <Notice
        icon={<ScanFace aria-hidden />}
        title={isLoading ? 'Cargando accesos...' : 'Esperando acceso...'}
        description="Los eventos de acceso aparecerán aquí"
      />
    );
  }
  const caption = memberCaption(entry);
  // The key changes with the entry, so React builds the block anew for the next person, and
  // nothing from the previous one, such as an enlarged photo, carries over.
  return (
    <div key={entry.key} className="m-auto flex flex-col items-center gap-3 p-4 text-center">
      <ZoomableMemberAvatar
        foto={entry.profilePictureUrl}
        nombre={entry.name}
        detalle={caption}
        className="size-40 text-3xl"
      />
      <div>
        <p className="font-display text-3xl font-semibold wrap-anywhere">{entry.name}</p>
        {caption && <p className="text-lg text-secondary">{caption}</p>}
      </div>
      <div className="flex gap-2 *:h-7 *:px-3 *:text-base">
        <Badge color={entry.accessGranted ? 'green' : 'red'}>
          {entry.accessGranted ? 'ACCESO PERMITIDO' : 'ACCESO DENEGADO'}
        </Badge>
        {entry.typeLabel && <Badge color="blue">{entry.typeLabel}</Badge>}
      </div>
      <MembershipExpiryText form="full" expiresAt={entry.membershipExpiresAt} today={today} />
      <p className="text-lg text-secondary tabular-nums">{entry.at === null ? '--:--' : timeWithSeconds(entry.at)}</p>
    </div>
  );
}
