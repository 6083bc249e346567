import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { USER_COLUMNS_SQL } from '@/common/people/user-columns';
import { camelizeRow } from '@/common/powersync/rows';
import { QUERY_KEYS } from '@/common/query-keys';
import { usePowerSyncAdapter } from '@/common/replica/adapter';
import { useReplicaWatch } from '@/common/replica/use-replica-watch';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
/** One member with his plan and fees, live. */
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { type MemberRecord, withCalculatedStatus } from './member-record';
import {
  CURRENT_PLAN_COLUMNS_SQL,
  CURRENT_PLAN_JOIN_SQL,
  MEMBER_FEE_COLUMNS_SQL,
  MEMBER_FEE_JOINS_SQL,
  MEMBER_USER_JOIN_SQL,
  toMemberFeeAmounts,
} from './member-sql';

const MEMBER_DETAIL_SQL = `SELECT m.*, ${USER_COLUMNS_SQL}, ${CURRENT_PLAN_COLUMNS_SQL}, ${MEMBER_FEE_COLUMNS_SQL}
  FROM members m ${MEMBER_USER_JOIN_SQL} ${CURRENT_PLAN_JOIN_SQL} ${MEMBER_FEE_JOINS_SQL}
  WHERE m.id = ? AND m.deleted_at IS NULL LIMIT 1`;

export function toMemberDetailRecord(row: SqlRow, today: DayString): MemberRecord {
  const {
    current_membership_name: name,
    current_membership_price: price,
    current_membership_duration_days: durationDays,
    inscription_amount_visible: _,
    last_maintenance_amount_visible: __,
    ...columns
  } = row;
  const member = { ...camelizeRow<MemberRecord>(columns), ...toMemberFeeAmounts(row) };
  if (typeof name === 'string' && member.currentMembershipId)
    member.currentMembership = {
      id: member.currentMembershipId,
      name,
      price: Number(price),
      durationDays: Number(durationDays),
    };
  return withCalculatedStatus(member, today);
}

type MemberResult = ResultEnvelope<MemberRecord | null, null>;

const failed = (message: string): MemberResult => ({
  success: false,
  data: null,
  error: { code: 'DB_ERROR', message },
});

export function useGetMemberByIdQuery(memberId: string, options: { enabled?: boolean } = {}) {
  const adapter = usePowerSyncAdapter();
  const cache = useQueryClient();
  const today = useLatestRef(useTodayDateString());
  const queryKey = QUERY_KEYS.MEMBERS.DETAIL(memberId);
  const enabled = Boolean(memberId) && options.enabled !== false;
  const resultOf = ([row]: SqlRow[]): MemberResult => okResult(row ? toMemberDetailRecord(row, today.current) : null);

  useReplicaWatch(MEMBER_DETAIL_SQL, [memberId], {
    enabled,
    onResult: (rows) => cache.setQueryData(queryKey, resultOf(rows)),
    onError: (message) => cache.setQueryData(queryKey, failed(message)),
  });
  return useQuery({
    queryKey,
    queryFn: async () => {
      const answer = await adapter.query(MEMBER_DETAIL_SQL, [memberId]);
      return answer.success ? resultOf(answer.data) : failed('Replica query failed');
    },
    staleTime: Infinity,
    ...options,
    enabled,
  });
}

/** For screens that only need the record: null also when it can't be read. */
export function useMemberRecordQuery(memberId: string) {
  const query = useGetMemberByIdQuery(memberId);
  return { ...query, data: query.data && (query.data.success ? query.data.data : null) };
}
