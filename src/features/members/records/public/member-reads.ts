/** Single reads of a member and what belongs to them, for code outside components. */
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { USER_COLUMNS_SQL } from '@/common/people/user-columns';
import { camelizeRow } from '@/common/powersync/rows';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { readRows } from '@/common/replica/read-rows';
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import { type MemberRecord, withCalculatedStatus } from './member-record';
import { MEMBER_USER_JOIN_SQL } from './member-sql';

const MEMBER_BY_ID_SQL = `SELECT m.*, ${USER_COLUMNS_SQL} FROM members m ${MEMBER_USER_JOIN_SQL}
  WHERE m.id = ? AND m.deleted_at IS NULL LIMIT 1`;

/** Without plan and fees. Null when there is no such member. */
export async function getMemberById(memberId: string): Promise<ResultEnvelope<MemberRecord | null, null>> {
  const adapter = await getPowerSyncAdapter();
  const [answer, today] = await Promise.all([adapter.query(MEMBER_BY_ID_SQL, [memberId]), readTodayInGymZone()]);
  if (!answer.success) return { ...errorResult('DB_ERROR', 'Member by id replica query failed'), data: null };
  const row = answer.data[0];
  return okResult(row ? withCalculatedStatus(camelizeRow<MemberRecord>(row), today) : null);
}

/** Every period that the member's user ever had, in no particular order. Throws when they can't be read. */
export async function readMembershipHistory(userId: string): Promise<MembershipPeriod[]> {
  const rows = await readRows(
    `SELECT id, start_date, expiration_date, status, created_at, sale_id FROM "MEMBERSHIP_HISTORY"
      WHERE user_id = ? AND deleted_at IS NULL`,
    [userId],
  );
  return rows.map((row) => camelizeRow<MembershipPeriod>(row));
}
