/** The cells of the member list that show more than one plain value. */
import type { DayString } from '@/common/days/calendar-days';
import { formatInZone, parseDateTime } from '@/common/days/date-texts';
import { MemberAvatar } from '@/common/people/member-avatar';
import { initialsOf } from '@/common/people/person-name';
import { ROUTES } from '@/common/routing/routes';
import { factOf } from '@/common/text/codes';
import { PageLink } from '@/common/ui/controls/page-link';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { CellText } from '@/common/ui/lists/table';
import { FrozenBadge } from '@/features/members/records/public/member-holds';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import type { AccessControlStatus } from '@main/powersync/tables/enums';
import { membershipBadgeOf } from './membership-badge';

export function MemberNameCell({ member }: { member: MemberRecord }) {
  // When this is the placeholder "Sin nombre", the avatar gets no initials, as they would look
  // like those of a real person.
  const name = memberDisplayName(member);
  return (
    <PageLink href={ROUTES.MEMBERS.DETAIL(member.id)} className="flex items-center gap-2 rounded-sm font-medium">
      <MemberAvatar
        foto={member.userProfilePictureUrl}
        nombre={name}
        iniciales={name === 'Sin nombre' ? '' : initialsOf(name)}
        className="size-6"
      />
      {/* The number tells namesakes apart, so it is the name that gets cut. */}
      <CellText>{name}</CellText>
      <span className="shrink-0 text-xs font-normal text-secondary">{member.memberNumber}</span>
    </PageLink>
  );
}

/**
 * `today` and `warningDays` come from the columns, so the rows of one table are judged by the same
 * day and the same limit.
 */
interface MembershipStatusCellProps {
  member: MemberRecord;
  today: DayString;
  warningDays: number;
}

export function MembershipStatusCell({ member, today, warningDays }: MembershipStatusCellProps) {
  // Wording, colour and date line come from one call and so can't contradict each other. Being
  // frozen is shown apart, by its own badge beside them.
  const { label, tone, line } = membershipBadgeOf(member, today, warningDays);
  return (
    <span className="flex items-center gap-1.5">
      {/* A common width lines the dates up. */}
      <span className="min-w-20">
        <Status tone={tone}>{label}</Status>
      </span>
      <FrozenBadge member={member} />
      <span className="text-xs text-secondary">{line}</span>
    </span>
  );
}

/**
 * The record has to cover each `AccessControlStatus`, so a new one doesn't compile without a
 * badge. The labels also serve as the filter options of the column, and a change here shows in
 * both places.
 */
export const ACCESS_CONTROL_BADGES: Readonly<Record<AccessControlStatus, { label: string; tone: StatusTone }>> = {
  NOT_SYNCED: { label: 'Sin Sincronizar', tone: 'warning' },
  REGISTERED: { label: 'Falta Biometría', tone: 'warning' },
  ACTIVE: { label: 'Sincronizado', tone: 'ok' },
  INACTIVE: { label: 'Fuera del terminal', tone: 'off' },
  ERROR: { label: 'Error Sync', tone: 'danger' },
};

export function AccessControlStatusCell({ member, zone }: { member: MemberRecord; zone: string }) {
  // A member whose status is missing or has no badge is shown as not synchronized instead of
  // breaking the row.
  const { label, tone } = factOf(ACCESS_CONTROL_BADGES, member.accessControlStatus) ?? ACCESS_CONTROL_BADGES.NOT_SYNCED;
  // The message decides whether there is a tooltip at all: a time without a message isn't shown.
  const message = member.accessControlReasonMessage;
  const at = parseDateTime(member.accessControlReasonAt);
  // Written in the zone that is passed in, not in the computer's. It begins with a space because
  // it is appended to the message, and is empty when there is no valid time.
  const time = at ? ` (${formatInZone(at, { dateStyle: 'short', timeStyle: 'short' }, zone)})` : '';
  return (
    <span title={message ? message + time : undefined} data-access-reason={member.accessControlReasonCode ?? undefined}>
      <Status tone={tone}>{label}</Status>
    </span>
  );
}
