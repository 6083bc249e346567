/** The criteria by which staff narrow the member list, as its filter panel holds them. */
import type { TableFilters } from '@/common/data-table/table-query';
import type { DayString } from '@/common/days/calendar-days';
import { birthdayOccasion } from '@/features/members/adjustments/public/gift-occasion';

export interface MemberListCriteria {
  /** Any of them. */
  membershipStatus?: string[];
  membershipExpirationFrom?: DayString;
  membershipExpirationTo?: DayString;
  joinDateFrom?: DayString;
  joinDateTo?: DayString;
  /** "MM-DD". */
  birthdayMonthDayFrom?: string;
  birthdayMonthDayTo?: string;
  /** Of the account; any of them. */
  status?: string[];
  staffOnly?: boolean;
  preferredBranchId?: string;
  inGymWithinMinutes?: number;
  minLoyaltyMonths?: number;
  loyaltyAtRisk?: boolean;
}

const RECENT_ENTRY_MINUTES = [30, 60, 120];

/** What another screen's link asks for. */
export function criteriaFromAddress(search: string): MemberListCriteria {
  const wanted = new URLSearchParams(search);
  const status = wanted.get('membershipStatus');
  const minutes = Number(wanted.get('inGymWithinMinutes'));
  return {
    ...(status && { membershipStatus: [status] }),
    ...(RECENT_ENTRY_MINUTES.includes(minutes) && { inGymWithinMinutes: minutes }),
  };
}

const isSet = (value: unknown) =>
  value !== undefined && value !== '' && value !== false && !(Array.isArray(value) && value.length === 0);

/** Without criteria that select nothing. */
export const pruneMemberFilters = (criteria: MemberListCriteria): MemberListCriteria =>
  Object.fromEntries(Object.entries(criteria).filter(([, value]) => isSet(value)));

/** A range counts once. */
export function countMemberCriteria(criteria: MemberListCriteria): number {
  const names = Object.keys(pruneMemberFilters(criteria)).map((name) => name.replace(/(From|To)$/, ''));
  return new Set(names).size;
}

export const toTableFilters = (criteria: MemberListCriteria): TableFilters =>
  Object.fromEntries(
    Object.entries(pruneMemberFilters(criteria)).map(([name, value]) => [
      name,
      Array.isArray(value) ? value : String(value),
    ]),
  );

export type BirthdayHalf = 'all' | 'first' | 'second';

/** Every month counts 31 days: no birthday lies beyond its last one. */
export function birthdayRange(
  month: string,
  half: BirthdayHalf,
): Pick<MemberListCriteria, 'birthdayMonthDayFrom' | 'birthdayMonthDayTo'> {
  if (!month) return { birthdayMonthDayFrom: undefined, birthdayMonthDayTo: undefined };
  return {
    birthdayMonthDayFrom: `${month}-${half === 'second' ? '16' : '01'}`,
    birthdayMonthDayTo: `${month}-${half === 'first' ? '15' : '31'}`,
  };
}

export function birthdayChoiceOf({ birthdayMonthDayFrom: from, birthdayMonthDayTo: to }: MemberListCriteria) {
  const half: BirthdayHalf = from?.endsWith('-16') ? 'second' : to?.endsWith('-15') ? 'first' : 'all';
  return { month: (from ?? to ?? '').slice(0, 2), half };
}

/** For days given to those whom the birthday filter finds. */
export function birthdayOccasionTag(criteria: MemberListCriteria, today: DayString): string | undefined {
  const { month } = birthdayChoiceOf(criteria);
  return /^\d{2}$/.test(month) ? birthdayOccasion(month, today) : undefined;
}
