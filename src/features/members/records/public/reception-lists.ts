/** Who reception greets or reminds today: memberships that run out, and birthdays. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { expresionDeDia } from '@/common/days/day-clauses';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import { sqlSpanishOrder } from '@/common/text/collation';
import { placeholders } from '@/common/text/sql-lists';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import type { MembershipStatus } from '@main/powersync/tables/enums';
import { nameInitials } from './member-record';
import { MEMBER_USER_JOIN_SQL } from './member-sql';

/**
 * A row as reception shows it. Missing texts are empty strings, while `userId`, `avatar` and
 * `membershipStatus` can be null.
 */
export interface ExpiringMember {
  id: string;
  memberId: string;
  userId: string | null;
  /** `avatar`: the stored photo's key. */
  member: { name: string; email: string; phone: string; avatar: string | null; initials: string };
  plan: string;
  planId: string;
  expirationDate: string;
  /** Negative once it is over. */
  daysRemaining: number;
  status: 'crítico' | 'próximo';
  membershipStatus: MembershipStatus | null;
}

/** Who comes back a few days late is reminded too. */
const DAYS_PAST = 7;
/**
 * Inclusive: 3 days left is 'crítico', 4 is 'próximo'. Memberships that are already over have
 * negative days and so are 'crítico' too.
 */
const CRITICAL_DAYS = 3;

/**
 * Both limits are plain days compared with the column as text. For 2025-03-10 and 7 days ahead
 * they are 2025-03-03, included, and 2025-03-18, excluded; the extra day lets in all of March 17th
 * even if the value carries a time. The unary `+` before `m.status` and `m.deleted_at` keeps
 * SQLite from choosing an index on those columns instead of the date's.
 */
export function expiringMembersQuery(today: DayString, daysAhead = 7): SqlStatement {
  const column = 'm.membership_expiration_date';
  return {
    // The whole column is compared, so that its index serves a read that runs again after every entry to the gym.
    sql: `SELECT m.id, m.user_id, ${USER_FULL_NAME_SQL} AS member_name, u.email AS member_email,
        u.phone AS member_phone, u.profile_picture_url AS member_avatar, ${column} AS expiration_date,
        m.membership_status, mb.id AS plan_id, mb.name AS plan_name
      FROM members m ${MEMBER_USER_JOIN_SQL} LEFT JOIN "MEMBERSHIPS" mb ON mb.id = m.current_membership_id
      WHERE ${column} >= ? AND ${column} < ? AND +m.status = 'ACTIVE' AND +m.deleted_at IS NULL
      ORDER BY ${expresionDeDia(column, 'ASC')}, m.id ASC`,
    params: [addDaysToDay(today, -DAYS_PAST), addDaysToDay(today, daysAhead + 1)],
  };
}

/**
 * Turns null and anything else that isn't text into '', which lets the callers choose their own
 * fallback with `||`.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/**
 * Expects the column names of `expiringMembersQuery`. `today` should be the day the query was
 * built for, or the days remaining won't fit the range that was read.
 */
export function toExpiringMember(row: SqlRow, today: DayString): ExpiringMember {
  const name = textOf(row.member_name) || 'Socio';
  const expirationDate = textOf(row.expiration_date);
  // A date from which no days can be worked out counts as 0, and the member is then shown as
  // 'crítico'.
  const daysRemaining = daysUntilExpiry(expirationDate, today) ?? 0;
  return {
    id: textOf(row.id),
    memberId: textOf(row.id),
    userId: textOf(row.user_id) || null,
    member: {
      name,
      email: textOf(row.member_email),
      phone: textOf(row.member_phone),
      avatar: textOf(row.member_avatar) || null,
      initials: nameInitials(name),
    },
    plan: textOf(row.plan_name) || 'Sin plan',
    planId: textOf(row.plan_id),
    expirationDate,
    daysRemaining,
    status: daysRemaining <= CRITICAL_DAYS ? 'crítico' : 'próximo',
    membershipStatus: row.membership_status as MembershipStatus | null,
  };
}

export interface BirthdayMember {
  id: string;
  memberId: string;
  userId: string | null;
  name: string;
  email: string;
  phone: string;
  avatar: string | null;
  initials: string;
  birthDate: string;
  age: number;
}

/** Who was born on February 29th celebrates on March 1st in the other years. */
function birthdayMonthDays(today: DayString): string[] {
  const year = Number(today.slice(0, 4));
  // The full Gregorian rule: 2028 is a leap year, 2100 is not, and 2000 was, because it divides by
  // 400.
  const isLeapYear = (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
  // From 2026-03-01 this takes '03-01', the same five characters that `substr(u.birth_date, 6, 5)`
  // takes in the query, where positions count from 1.
  const monthDay = today.slice(5);
  // 2026-03-01 gives both '03-01' and '02-29'; 2028-03-01 gives '03-01' alone, since that year had
  // its own February 29th.
  return monthDay === '03-01' && !isLeapYear ? [monthDay, '02-29'] : [monthDay];
}

/**
 * One or two month-days come in, and the placeholders are made from the same array, so their
 * number fits the parameters. People without a birth date drop out, because `substr` of null
 * matches nothing.
 */
export function birthdaysTodayQuery(today: DayString): SqlStatement {
  const params = birthdayMonthDays(today);
  return {
    // CROSS JOIN keeps the order: few people have their birthday, so few members are looked up.
    sql: `SELECT m.id, m.user_id, ${USER_FULL_NAME_SQL} AS name, u.email, u.phone, u.profile_picture_url AS avatar,
        u.birth_date
      FROM "USERS" u CROSS JOIN members m ON m.user_id = u.id
      WHERE substr(u.birth_date, 6, 5) IN (${placeholders(params)}) AND +m.deleted_at IS NULL
      ORDER BY ${sqlSpanishOrder(USER_FULL_NAME_SQL)}, m.id ASC`,
    params,
  };
}

/**
 * The age is the difference of the years alone. That is right only because the rows are of people
 * whose birthday is today: born 1990-03-01, on 2026-03-01, gives 36.
 */
export function toBirthdayMember(row: SqlRow, today: DayString): BirthdayMember {
  const name = textOf(row.name) || 'Socio';
  const birthDate = textOf(row.birth_date);
  return {
    id: textOf(row.id),
    memberId: textOf(row.id),
    userId: textOf(row.user_id) || null,
    name,
    email: textOf(row.email),
    phone: textOf(row.phone),
    avatar: textOf(row.avatar) || null,
    initials: nameInitials(name),
    birthDate,
    age: Number(today.slice(0, 4)) - Number(birthDate.slice(0, 4)),
  };
}
