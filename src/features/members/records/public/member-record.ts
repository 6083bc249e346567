/** A member as the screens use it: the replica's row, its user row, and the fields derived from both. */
import { type DayString, wholeYearsSince } from '@/common/days/calendar-days';
import type { MaybeMasked } from '@/common/money/money-display';
import { personFullName, personInitials } from '@/common/people/person-name';
import { parseIdArray } from '@/common/powersync/rows';
import { daysUntilExpiry, type EstadoMembresia, membershipVerdict } from '@/common/rules/membership/membership-verdict';
import type { MemberRow } from '@main/powersync/tables/row-types';

type Text = string | null;

/** As stored: flags are 1 and 0, and a row made here lacks what the server adds. */
type StoredMember = { id: string } & {
  [Column in Exclude<keyof MemberRow, 'id'>]: (MemberRow[Column] extends boolean ? number : MemberRow[Column]) | null;
};

/** All empty while the person hasn't come down. */
interface MemberPerson {
  /** Name and last name. */
  userName: Text;
  userFirstName: Text;
  userLastName: Text;
  userEmail: Text;
  userPhone: Text;
  userBirthDate: Text;
  userGender: Text;
  userAddress: Text;
  userColonyId: Text;
  userProfilePictureUrl: Text;
  userIsActive: number | null;
}

/** Amounts that did not come down to this viewer are masked; null means that there is none. */
export interface MemberFeeAmounts {
  inscriptionAmount?: MaybeMasked | null;
  inscriptionOwnerUserId?: Text;
  lastMaintenanceAmount?: MaybeMasked | null;
  lastMaintenanceOwnerUserId?: Text;
}

export interface MemberRecord extends StoredMember, MemberPerson, MemberFeeAmounts {
  calculatedMembershipStatus: EstadoMembresia;
  /** Only from the read of a single member. */
  currentMembership?: { id: string; name: string; price: number; durationDays: number };
  /** Only from the read of a single member: 1 for staff, who sign in with theirs. */
  needsEmail?: number;
  /** Only from the list. */
  isStaff?: boolean;
}

/** The person as the REST API nests it in a member. */
interface NestedPerson {
  name?: Text;
  lastName?: Text;
  email?: Text;
  phone?: Text;
  birthDate?: Text;
  gender?: Text;
  address?: Text;
  colonyId?: Text;
  colony?: { name?: Text; postalCode?: Text; zone?: Text } | null;
}

/** A member from the replica or from the REST API, whole or in part. */
export type AnyMember = Partial<MemberRecord> & { user?: NestedPerson | null };

export function splitFullName(name: string | null | undefined): { firstName: string; lastName: string } {
  const [, firstName = '', lastName = ''] = /^(\S*)\s*(.*)$/s.exec((name ?? '').trim()) ?? [];
  return { firstName, lastName };
}

export function memberDisplayName({ userName, user }: AnyMember): string {
  return userName?.trim() || personFullName(user ?? {}) || 'Sin nombre';
}

export function memberInitials({ userName, user }: AnyMember): string {
  const { firstName, lastName } = splitFullName(userName);
  return personInitials(firstName ? { name: firstName, lastName } : (user ?? {})) || '??';
}

export function memberPersonalInfo(member: AnyMember) {
  const { userName, userFirstName, userLastName, user } = member;
  const whole = splitFullName(userName);
  return {
    firstName: userFirstName || whole.firstName || user?.name || '',
    lastName: userLastName || (!userFirstName && (whole.lastName || user?.lastName)) || '',
    email: member.userEmail || user?.email || '',
    phone: member.userPhone || user?.phone || '',
    birthDate: member.userBirthDate || user?.birthDate || '',
    gender: member.userGender || user?.gender || '',
    address: member.userAddress || user?.address || '',
    colonyId: member.userColonyId || user?.colonyId || undefined,
    colonyName: user?.colony?.name || undefined,
    colonyPostalCode: user?.colony?.postalCode || undefined,
    colonyZone: user?.colony?.zone || undefined,
  };
}

export function memberHealthInfo(member: AnyMember) {
  const conditions = parseIdArray(member.healthConditions);
  return {
    healthConditions: conditions.length > 0 ? conditions : ['Ninguna'],
    height: member.height ?? null,
    weight: member.weight ?? null,
    healthNotes: member.healthNotes ?? '',
  };
}

export const memberAddress = ({ userAddress, user }: AnyMember): string => userAddress || user?.address || 'N/A';

export const memberContact = ({ userEmail, userPhone, user }: AnyMember) => ({
  email: userEmail || user?.email || 'N/A',
  phone: userPhone || user?.phone || 'N/A',
});

export const memberMembershipState = ({ calculatedMembershipStatus, membershipStatus }: AnyMember): string =>
  calculatedMembershipStatus || membershipStatus || 'inactive';

export const memberCoverageStartDate = (member: AnyMember): string | null =>
  member.membershipCoverageStartDate || member.membershipStartDate || null;

export function withCalculatedStatus<Member extends AnyMember>(member: Member, today: DayString) {
  const calculatedMembershipStatus = membershipVerdict(member.membershipStatus, member.membershipExpirationDate, {
    coverageStartDate: memberCoverageStartDate(member),
    today,
  });
  return { ...member, calculatedMembershipStatus };
}

export const memberDaysRemaining = (member: AnyMember, today: DayString): number =>
  Math.max(0, daysUntilExpiry(member.membershipExpirationDate, today) ?? 0);

export const memberTenureYears = (member: AnyMember, today: DayString): number =>
  wholeYearsSince(member.joinDate, today) ?? 0;

/**
 * When the current period began. `coveringStart` belongs to the active or frozen period that covers today, `chainStart`
 * to the periods that lead into it without a gap.
 */
export function currentPeriodStart(
  coveringStart: DayString | null,
  member: AnyMember,
  chainStart: DayString | null,
): string | null {
  const expiration = member.membershipExpirationDate?.slice(0, 10);
  if (!coveringStart) return memberCoverageStartDate(member);
  if (expiration && coveringStart > expiration) return member.membershipStartDate || memberCoverageStartDate(member);
  return chainStart && chainStart < coveringStart ? chainStart : coveringStart;
}

/** For the round place of a photo: two letters also of a single name. */
export function nameInitials(name: string | null | undefined): string {
  const words = (name ?? '').trim().split(/\s+/);
  const letters = words.length > 1 ? words.slice(0, 2).map((word) => word.charAt(0)) : [words[0]!.slice(0, 2)];
  return letters.join('').toUpperCase() || '??';
}
