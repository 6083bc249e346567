/** The member list's reads. Whatever a user types or chooses reaches SQL as a parameter only. */
import type { TableSorting } from '@/common/data-table/table-query';
import { todayInZone } from '@/common/days/calendar-days';
import { agregarClausula, diaComparado, type OrderOperator } from '@/common/days/day-clauses';
import { expresionDeInstante, instanteDesde, instanteHasta } from '@/common/days/instant-clauses';
import { MINUTE_MS } from '@/common/days/time-zones';
import { userIdsContaining } from '@/common/people/people-search';
import { isStaffColumnSql, isStaffSql, USER_COLUMNS_SQL, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { sqlSpanishOrder } from '@/common/text/collation';
import { globContaining } from '@/common/text/search';
import { placeholders } from '@/common/text/sql-lists';
import {
  expiringSoon,
  HAS_NO_MEMBERSHIP,
  IS_EXPIRED,
  MEMBER_USER_JOIN_SQL,
} from '@/features/members/records/public/member-sql';
import type { SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import { propertyOf } from '@main/powersync/tables/rows';
import type { MemberListFilters } from './member-list-filters';

/**
 * A condition and its values, which belong together and are of use only as a pair.
 */
interface Where {
  /** Over the alias `m` alone. */
  where: string;
  /**
   * One for each question mark in the condition, in the same order.
   */
  params: SqlValue[];
}

/**
 * The column goes into the SQL as it stands, so it has to be a constant of the code. Callers make
 * sure the list isn't empty.
 */
const isOneOf = (column: string, values: readonly string[]) => ({
  clause: `${column} IN (${placeholders(values)})`,
  params: [...values],
});

/** Statuses that are no plain value of the column. */
const DERIVED_STATUSES = new Set(['EXPIRING_SOON', 'EXPIRED', 'NO_MEMBERSHIP']);

/**
 * Each given filter appends a clause and its values, and the clauses are joined with AND. Without
 * filters only the deleted members are left out.
 */
function buildMemberListWhere(filters: MemberListFilters | undefined, zone: string): Where {
  // The plus keeps SQLite from opening every living member by this index before it looks at anything else.
  const clauses = ['+m.deleted_at IS NULL'];
  // Clauses and values grow side by side and are bound by position, so whatever adds a question
  // mark has to add its value in the same step.
  const params: SqlValue[] = [];
  const where = () => ({ where: clauses.join(' AND '), params });
  if (!filters) return where();

  // One day in the gym's zone serves all the comparisons below, so they can't disagree around
  // midnight.
  const today = todayInZone(zone);
  const add = (clause: string, ...values: SqlValue[]) => agregarClausula(clauses, params, { clause, params: values });
  const addDay = (column: string, operator: OrderOperator, day: string | undefined) =>
    day !== undefined && agregarClausula(clauses, params, diaComparado(column, operator, day));
  // Part of a day counts as a whole one: 7.5 becomes 8. Without a number, undefined is passed on
  // and the default window applies.
  const isExpiringSoon = () => expiringSoon(today, filters.expiringSoonDays && Math.ceil(filters.expiringSoonDays));

  if (filters.status?.length) agregarClausula(clauses, params, isOneOf('m.status', filters.status));
  if (filters.isActive) add("m.status = 'ACTIVE'");
  if (filters.preferredBranchId?.length)
    agregarClausula(clauses, params, isOneOf('m.preferred_branch_id', filters.preferredBranchId));
  if (filters.currentMembershipId) add('m.current_membership_id = ?', filters.currentMembershipId);
  // Compared with undefined, so that level 0 is a filter too; the same goes for the numbers of
  // check-ins and the streak below.
  if (filters.level !== undefined) add('m.level = ?', filters.level);
  addDay('m.join_date', '>=', filters.joinDateFrom);
  addDay('m.join_date', '<=', filters.joinDateTo);
  if (filters.lastCheckInFrom)
    agregarClausula(clauses, params, instanteDesde('m.last_check_in', filters.lastCheckInFrom));
  if (filters.lastCheckInTo) agregarClausula(clauses, params, instanteHasta('m.last_check_in', filters.lastCheckInTo));
  if (filters.minCheckIns !== undefined) add('m.total_check_ins >= ?', filters.minCheckIns);
  if (filters.maxCheckIns !== undefined) add('m.total_check_ins <= ?', filters.maxCheckIns);
  if (filters.minStreak !== undefined) add('m.check_in_streak >= ?', filters.minStreak);
  // NULL, an empty text and an empty JSON list all mean that there are no conditions.
  if (filters.hasHealthConditions !== undefined)
    add(`COALESCE(m.health_conditions, '') ${filters.hasHealthConditions ? 'NOT IN' : 'IN'} ('', '[]')`);

  // The statuses are alternatives. Plain ones are compared with the column, derived ones bring a
  // condition of their own: EXPIRED and ACTIVE together give an IN over ACTIVE, or the condition
  // for expired.
  if (filters.membershipStatus?.length) {
    const stored = filters.membershipStatus.filter((status) => !DERIVED_STATUSES.has(status));
    const wanted = new Set(filters.membershipStatus);
    const any = [
      ...(stored.length > 0 ? [isOneOf('m.membership_status', stored)] : []),
      ...(wanted.has('EXPIRED') ? [{ clause: IS_EXPIRED, params: [] }] : []),
      ...(wanted.has('EXPIRING_SOON') ? [isExpiringSoon()] : []),
      ...(wanted.has('NO_MEMBERSHIP') ? [{ clause: HAS_NO_MEMBERSHIP, params: [] }] : []),
    ];
    // The brackets matter: AND binds tighter than OR, so without them the other filters would hold
    // for only one of the alternatives. The values follow the order of the clauses.
    add(`(${any.map(({ clause }) => clause).join(' OR ')})`, ...any.flatMap((one) => one.params));
  }
  // Skipped if the list already has EXPIRING_SOON: there it is one alternative among others, and a
  // further AND would narrow them all to it.
  if (filters.membershipExpiring && !filters.membershipStatus?.includes('EXPIRING_SOON'))
    agregarClausula(clauses, params, isExpiringSoon());
  addDay('m.membership_expiration_date', '>=', filters.membershipExpirationFrom);
  addDay('m.membership_expiration_date', '<=', filters.membershipExpirationTo);

  const { birthdayMonthDayFrom: firstBirthday, birthdayMonthDayTo: lastBirthday } = filters;
  if (firstBirthday || lastBirthday) {
    // Takes "02-28" out of "1990-02-28". With two digits each, the order of the texts is that of
    // the calendar. Both bounds have to hold, so a range doesn't run on past the end of the year.
    const monthDay = 'substr(u.birth_date, 6, 5)';
    add(
      `m.user_id IN (SELECT u.id FROM "USERS" u WHERE length(u.birth_date) >= 10
        ${firstBirthday ? `AND ${monthDay} >= ?` : ''} ${lastBirthday ? `AND ${monthDay} <= ?` : ''})`,
      ...[firstBirthday, lastBirthday].filter((value) => value !== undefined),
    );
  }

  if (filters.accessControlStatus?.length) {
    const { clause, params: values } = isOneOf('m.access_control_status', filters.accessControlStatus);
    // IN never matches NULL, so members without a status have to be asked for separately.
    const orNone = filters.accessControlStatus.includes('NOT_SYNCED') ? ' OR m.access_control_status IS NULL' : '';
    add(`(${clause}${orNone})`, ...values);
  }
  // A payment due today is not overdue yet.
  if (filters.paymentOverdue) addDay('m.next_payment_due', '<', today);
  if (filters.staffOnly) add(isStaffSql('m'));
  if (filters.inGymWithinMinutes) {
    // With 30 minutes at 18:00 UTC the bound is 17:30, and an entry at 17:31 still counts. Only
    // entries without an exit are looked at.
    const since = new Date(Date.now() - filters.inGymWithinMinutes * MINUTE_MS).toISOString();
    const entered = instanteDesde('entry_time', since);
    add(
      `m.user_id IN (SELECT user_id FROM "GYM_ACCESS_LOGS"
        WHERE +deleted_at IS NULL AND exit_time IS NULL AND ${entered.clause})`,
      ...entered.params,
    );
  }

  if (filters.minLoyaltyMonths)
    add('m.loyalty_computed_at IS NOT NULL AND m.loyalty_months >= ?', filters.minLoyaltyMonths);
  // At risk are those with computed loyalty of at least some months, whose last day to renew
  // hasn't passed and whose membership doesn't already cover today.
  if (filters.loyaltyAtRisk) {
    add('m.loyalty_computed_at IS NOT NULL AND m.loyalty_months > 0');
    addDay('m.loyalty_renew_by', '>=', today);
    const isCovered = diaComparado('m.membership_expiration_date', '>=', today);
    // SQL drops a row whose condition is NULL, and NOT of NULL is NULL again. COALESCE and the
    // check for a date keep the result true or false, so members without a status or an expiry
    // date are still found.
    add(
      `NOT (COALESCE(m.membership_status, '') IN ('ACTIVE', 'FROZEN') AND m.membership_expiration_date IS NOT NULL
        AND ${isCovered.clause})`,
      ...isCovered.params,
    );
  }

  // A search of nothing but spaces filters nothing.
  const search = filters.search?.trim();
  if (search) agregarClausula(clauses, params, searchClause(search));
  return where();
}

/** Both subqueries read an index alone: the folios', and the one that holds what is compared of a person. */
function searchClause(search: string) {
  // The values below keep the order of the question marks: the folio's pattern first, then those
  // of the people search. The outer brackets keep the OR together among the other clauses.
  const people = userIdsContaining(search);
  return {
    clause: `(m.member_number IN (SELECT member_number FROM members WHERE member_number GLOB ?)
      OR m.user_id IN (${people.sql}))`,
    params: [globContaining(search), ...people.params],
  };
}

/**
 * Sort columns can't be bound as parameters, so the chosen id only picks one of these fixed
 * expressions. Those about the person use the alias u, which the statements below look for to
 * decide on a join.
 */
const MEMBER_SORT_COLUMNS: Readonly<Record<string, string>> = {
  memberNumber: 'm.member_number',
  joinDate: 'm.join_date',
  status: 'm.status',
  level: 'm.level',
  totalCheckIns: 'm.total_check_ins',
  lastCheckIn: expresionDeInstante('m.last_check_in'),
  membershipExpirationDate: 'm.membership_expiration_date',
  userName: sqlSpanishOrder(USER_FULL_NAME_SQL),
  userEmail: 'u.email',
  userPhone: 'u.phone',
  accessControlStatus: 'm.access_control_status',
};

/** The newest members come first unless a column is chosen; equal ones always come in the same order. */
function memberListOrderBy([first]: TableSorting = []): string {
  // Only the first sort entry counts. The id is turned into a property name first, so user_name
  // finds userName.
  const column = first && MEMBER_SORT_COLUMNS[propertyOf(first.id)];
  // Without the id as a last key, members who joined on the same day could change places between
  // two reads, and paging would repeat some and miss others.
  return `ORDER BY ${column ? `${column} ${first.desc ? 'DESC' : 'ASC'}` : 'm.join_date DESC'}, m.id ASC`;
}

/**
 * Holds the filters directly, so the whole query can be passed on where filters are expected.
 */
export interface MemberListQuery extends MemberListFilters {
  sorting?: TableSorting;
  limit?: number;
  offset?: number;
}

/** One page, and how many members there are in all. */
export function memberListStatements(query: MemberListQuery, zone: string) {
  // Page and count share one condition and its values, so the total fits the rows. As it names no
  // table but members outside its subqueries, the count needs no join.
  const { where, params } = buildMemberListWhere(query, zone);
  const orderBy = memberListOrderBy(query.sorting);
  // The inner query joins the users only if the order needs them.
  const sortsByPerson = orderBy.includes('u.');
  // Sorting carries along every column that is selected: only the page's members are opened in full.
  const ids = `SELECT m.id FROM members m ${sortsByPerson ? MEMBER_USER_JOIN_SQL : ''} WHERE ${where} ${orderBy} LIMIT ? OFFSET ?`;
  // The order appears twice: inside it decides which members are on the page, outside it arranges
  // them, since IN keeps no order. The limit and offset close the inner query, so their values
  // come after those of the condition. By default that is the first 50; an offset of 50 gives the
  // 51st to the 100th.
  return {
    page: {
      sql: `SELECT m.*, ${USER_COLUMNS_SQL}, ${isStaffColumnSql('m')} FROM members m ${MEMBER_USER_JOIN_SQL}
        WHERE m.id IN (${ids}) ${orderBy}`,
      params: [...params, query.limit ?? 50, query.offset ?? 0],
    },
    count: { sql: `SELECT COUNT(*) AS total FROM members m WHERE ${where}`, params },
  } satisfies Record<string, SqlStatement>;
}
