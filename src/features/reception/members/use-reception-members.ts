/** Whose membership runs out, and who has a birthday, live and for the gym's today. */
import type { Read } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { useRows } from '@/common/replica/use-rows';
import {
  type BirthdayMember,
  birthdaysTodayQuery,
  type ExpiringMember,
  expiringMembersQuery,
  toBirthdayMember,
  toExpiringMember,
} from '@/features/members/records/public/reception-lists';

/**
 * The window reaches both ways from today: with 7, the page's test keeps expiries from 7 days ago
 * to 7 days ahead. Both today and days are in the key, since each changes the query.
 */
export function useExpiringMemberships(days = 7): Read<ExpiringMember[]> {
  const today = useTodayDateString();
  const { sql, params } = expiringMembersQuery(today, days);
  return useRows(['expiring-memberships', today, days], sql, params, {
    transform: (row) => toExpiringMember(row, today),
  });
}

/**
 * With today in the key, a new day asks anew, and toBirthdayMember gets that same day.
 */
export function useTodayBirthdays(): Read<BirthdayMember[]> {
  const today = useTodayDateString();
  const { sql, params } = birthdaysTodayQuery(today);
  return useRows(['today-birthdays', today], sql, params, { transform: (row) => toBirthdayMember(row, today) });
}
