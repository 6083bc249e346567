/** Reads one page of the members that match, with the number of them all. */
import { readGymTimeZone } from '@/common/clock/read-gym-days';
import { todayInZone } from '@/common/days/calendar-days';
import { camelizeRow } from '@/common/powersync/rows';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { type MemberRecord, withCalculatedStatus } from '@/features/members/records/public/member-record';
import { errorResult, okListResult, type ResultEnvelope } from '@main/bridge/envelope';
import { members } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { employees } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { type MemberListQuery, memberListStatements } from './member-list-sql';

/** Employees give the mark "Personal", entries the criterion of who came in lately. */
export const MEMBER_LIST_TABLES = [members, users, employees, gymAccessLogs] as const;

/** Whoever knows the gym's time zone saves a read. */
export async function fetchMembersList(
  query: MemberListQuery,
  knownZone?: string,
): Promise<ResultEnvelope<MemberRecord[]>> {
  const [adapter, zone] = await Promise.all([getPowerSyncAdapter(), knownZone ?? readGymTimeZone()]);
  const statements = memberListStatements(query, zone);
  const [page, count] = await Promise.all(
    [statements.page, statements.count].map(({ sql, params }) => adapter.query(sql, params)),
  );
  if (!page!.success || !count!.success)
    return { ...errorResult('DB_ERROR', 'Members list replica query failed'), data: [] };
  const today = todayInZone(zone);
  const found = page!.data.map((row) => {
    const { isStaff, ...member } = camelizeRow<Omit<MemberRecord, 'isStaff'> & { isStaff: number | null }>(row);
    return { ...withCalculatedStatus(member, today), isStaff: isStaff === 1 };
  });
  return okListResult(found, Number(count!.data[0]?.total ?? 0));
}
