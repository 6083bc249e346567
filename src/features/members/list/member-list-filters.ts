/** What the member list can be narrowed by, and how it reads that from the table's filters. */
import type { TableFilters } from '@/common/data-table/table-query';
import { type DayString, esDiaValido } from '@/common/days/calendar-days';

/** Every criterion that is given has to hold; of the values in a list, one. */
export interface MemberListFilters {
  /** Of the account. */
  status?: string[];
  isActive?: true;
  preferredBranchId?: string[];
  currentMembershipId?: string;
  level?: number;
  joinDateFrom?: DayString;
  joinDateTo?: DayString;
  lastCheckInFrom?: string;
  lastCheckInTo?: string;
  minCheckIns?: number;
  maxCheckIns?: number;
  minStreak?: number;
  hasHealthConditions?: boolean;
  /** Statuses as stored, and "EXPIRING_SOON" and "NO_MEMBERSHIP". */
  membershipStatus?: string[];
  membershipExpiring?: true;
  expiringSoonDays?: number;
  membershipExpirationFrom?: DayString;
  membershipExpirationTo?: DayString;
  /** "MM-DD". */
  birthdayMonthDayFrom?: string;
  birthdayMonthDayTo?: string;
  /** "NOT_SYNCED" also finds members that never had a status. */
  accessControlStatus?: string[];
  paymentOverdue?: boolean;
  staffOnly?: boolean;
  /** Came in at most so many minutes ago and hasn't left. */
  inGymWithinMinutes?: number;
  minLoyaltyMonths?: number;
  /** Their loyalty ends unless they renew. */
  loyaltyAtRisk?: boolean;
  /** In folio, name, e-mail or phone. */
  search?: string;
}

const valuesOf = (value: unknown): string[] =>
  [value]
    .flat()
    .filter((one) => one !== null && one !== undefined && one !== '')
    .map(String);

/** The table's filters are texts or lists of them; what can't be read filters nothing. */
export function normalizeMemberListFilters(filters?: TableFilters): MemberListFilters {
  if (!filters) return {};
  const list = (...keys: string[]) => keys.map((key) => valuesOf(filters[key])).find((values) => values.length > 0);
  const first = (key: string, isReadable: (value: string) => boolean) => {
    const [value] = valuesOf(filters[key]);
    return value !== undefined && isReadable(value) ? value : undefined;
  };
  const day = (key: string) => first(key, esDiaValido);
  const monthDay = (key: string) => first(key, (value) => /^\d{2}-\d{2}$/.test(value));
  const positive = (key: string) => {
    const value = Number(valuesOf(filters[key])[0]);
    return Number.isFinite(value) && value > 0 ? value : undefined;
  };
  const flag = (key: string) => {
    const [value] = valuesOf(filters[key]);
    return value === undefined ? undefined : value === 'true' || value === '1';
  };

  return {
    status: list('status'),
    accessControlStatus: list('accessControlStatus'),
    membershipStatus: list('membershipStatus', 'membershipExpirationDate'),
    preferredBranchId: list('preferredBranchId', 'branchId'),
    joinDateFrom: day('joinDateFrom'),
    joinDateTo: day('joinDateTo'),
    membershipExpirationFrom: day('membershipExpirationFrom'),
    membershipExpirationTo: day('membershipExpirationTo'),
    birthdayMonthDayFrom: monthDay('birthdayMonthDayFrom'),
    birthdayMonthDayTo: monthDay('birthdayMonthDayTo'),
    expiringSoonDays: positive('expiringSoonDays'),
    inGymWithinMinutes: positive('inGymWithinMinutes'),
    minLoyaltyMonths: positive('minLoyaltyMonths'),
    paymentOverdue: flag('paymentOverdue'),
    loyaltyAtRisk: flag('loyaltyAtRisk'),
    staffOnly: flag('staffOnly'),
  };
}
