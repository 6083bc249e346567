import { Link } from 'wouter';
import type { DayString } from '@/common/days/calendar-days';
import { formatInZone, parseDateTime } from '@/common/days/date-texts';
import { MemberAvatar } from '@/common/people/member-avatar';
import { initialsOf } from '@/common/people/person-name';
import { ROUTES } from '@/common/routing/routes';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
/** What a row of the member list says of a member. */
import type { AccessControlStatus } from '@main/powersync/tables/enums';
import { membershipBadgeOf } from './membership-badge';

export function MemberNameCell({ member }: { member: MemberRecord }) {
  const name = memberDisplayName(member);
  return (
    <Link href={ROUTES.MEMBERS.DETAIL(member.id)} className="flex items-center gap-2.5 rounded-sm">
      <MemberAvatar
        foto={member.userProfilePictureUrl}
        nombre={name}
        iniciales={name === 'Sin nombre' ? '' : initialsOf(name)}
      />
      <span className="min-w-0">
        <span className="block truncate font-medium" title={name}>
          {name}
        </span>
        <span className="block text-xs text-secondary">{member.memberNumber}</span>
      </span>
    </Link>
  );
}

interface MembershipStatusCellProps {
  member: MemberRecord;
  today: DayString;
  warningDays: number;
}

export function MembershipStatusCell({ member, today, warningDays }: MembershipStatusCellProps) {
  const { label, tone, line } = membershipBadgeOf(member, today, warningDays);
  return (
    <>
      <Status tone={tone}>{label}</Status>
      <span className="block text-xs text-secondary">{line}</span>
    </>
  );
}

export const ACCESS_CONTROL_BADGES: Readonly<Record<AccessControlStatus, { label: string; tone: StatusTone }>> = {
  NOT_SYNCED: { label: 'Sin Sincronizar', tone: 'warning' },
  REGISTERED: { label: 'Falta Biometría', tone: 'warning' },
  ACTIVE: { label: 'Sincronizado', tone: 'ok' },
  INACTIVE: { label: 'Fuera del terminal', tone: 'off' },
  ERROR: { label: 'Error Sync', tone: 'danger' },
};

export function AccessControlStatusCell({ member, zone }: { member: MemberRecord; zone: string }) {
  const { label, tone } =
    ACCESS_CONTROL_BADGES[member.accessControlStatus ?? 'NOT_SYNCED'] ?? ACCESS_CONTROL_BADGES.NOT_SYNCED;
  const message = member.accessControlReasonMessage;
  const at = parseDateTime(member.accessControlReasonAt);
  const time = at ? ` (${formatInZone(at, { dateStyle: 'short', timeStyle: 'short' }, zone)})` : '';
  return (
    <span title={message ? message + time : undefined} data-access-reason={member.accessControlReasonCode ?? undefined}>
      <Status tone={tone}>{label}</Status>
    </span>
  );
}
