/** One member with their plan and fees, live. */
import { useMemo } from 'react';
import { mapRead, type Read, wrapRead } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { USER_COLUMNS_SQL } from '@/common/people/user-columns';
import { camelizeRow } from '@/common/powersync/rows';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { NEEDS_EMAIL_SQL } from '@/common/rules/people/staff-email';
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

/**
 * Takes the columns and the joins of member-sql together, as neither works without the other. A
 * deleted member gives no row, just like an unknown id.
 */
const MEMBER_DETAIL_SQL = `SELECT m.*, ${USER_COLUMNS_SQL}, ${NEEDS_EMAIL_SQL} AS needs_email, ${CURRENT_PLAN_COLUMNS_SQL}, ${MEMBER_FEE_COLUMNS_SQL}
  FROM members m ${MEMBER_USER_JOIN_SQL} ${CURRENT_PLAN_JOIN_SQL} ${MEMBER_FEE_JOINS_SQL}
  WHERE m.id = ? AND m.deleted_at IS NULL LIMIT 1`;

/**
 * Takes the plan's columns and the two visibility flags out of the row, so that they don't end up
 * as fields of the record.
 */
function toMemberDetailRecord(row: SqlRow, today: DayString): MemberRecord {
  const {
    current_membership_name: name,
    current_membership_price: price,
    current_membership_duration_days: durationDays,
    inscription_amount_visible: _,
    last_maintenance_amount_visible: __,
    ...columns
  } = row;
  // The order matters: `columns` still holds the amounts as stored, and the fees spread after them
  // put the values from `montoVisible` in their place. They are read from the whole `row`, because
  // the flags are gone from `columns`.
  const member = { ...camelizeRow<MemberRecord>(columns), ...toMemberFeeAmounts(row) };
  // The name is null when the join found no plan, and `currentMembership` is then left unset.
  if (typeof name === 'string' && member.currentMembershipId)
    member.currentMembership = {
      id: member.currentMembershipId,
      name,
      price: Number(price),
      durationDays: Number(durationDays),
    };
  return withCalculatedStatus(member, today);
}

/** The status is worked out after the read, so that it follows the gym's day. */
export function useMember(memberId: string, { enabled = true } = {}): Read<MemberRecord | null> {
  const today = useTodayDateString();
  // Keeps the raw row. Converting it here would tie the result to the day on which it was read.
  const read = useRecord(QUERY_KEYS.MEMBERS.DETAIL(memberId), MEMBER_DETAIL_SQL, [memberId], {
    transform: (row) => row,
    enabled: enabled && Boolean(memberId),
  });
  // Converts again when either the row or the day changes, so a membership can run out at midnight
  // without a new read. A missing row passes through as it is.
  return useMemo(() => mapRead(read, (row) => row && toMemberDetailRecord(row, today)), [read, today]);
}

export const useGetMemberByIdQuery = (memberId: string, options?: { enabled?: boolean }) =>
  wrapRead(useMember(memberId, options));

/** Null also when the member can't be read: `error` tells the two apart. */
export function useMemberRecordQuery(memberId: string) {
  const read = useMember(memberId);
  // Clears whatever data came with the error; without an error the read is handed on unchanged.
  return read.error ? { ...read, data: null } : read;
}
