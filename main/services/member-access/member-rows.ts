/** The members as the terminals' services read them from the replica, and the access columns that they write back. */
import { type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import { globExactly } from '@/common/text/search';
import type { SqlValue } from '@main/bridge/types/db.types';
import type { AccessControlStatus } from '@main/bridge/types/member-access.types';
import type { ReadOptions } from '@main/powersync/replica';
import type { AccessContext } from '../access/access-context';
import { ENTRY_STATUS, IS_ACCOUNT_SUSPENDED } from './cut-action';
import { esElNombreExacto, nameKey, terminalNameOf } from './person-names';
import { STAFF_MEMBER_EXISTS } from './staff-rules';
import type { AccessReason } from './sync-reasons';
import type { MembershipDates } from './validity-window';

export interface MemberRow extends MembershipDates {
  id: string;
  userId: string | null;
  memberNumber: string | null;
  name: string | null;
  lastName: string | null;
  membershipStatus: string | null;
  /** Also when it is cancelled. No sale opens the door then. */
  isAccountSuspended: 0 | 1 | null;
  branchId: string | null;
  deviceEmployeeNo: string | null;
  accessControlStatus: string | null;
  reasonCode: string | null;
  esPersonal: 0 | 1;
}

/** The plus sign keeps SQLite off the index of deleted_at, which holds every member. */
const MEMBERS_SQL = `SELECT m.id, m.user_id AS userId, m.member_number AS memberNumber, u.name, u.last_name AS lastName,
    ${ENTRY_STATUS} AS membershipStatus, ${IS_ACCOUNT_SUSPENDED} AS isAccountSuspended,
    m.membership_start_date AS membershipStartDate, m.membership_coverage_start_date AS membershipCoverageStartDate,
    m.membership_expiration_date AS membershipExpirationDate, m.preferred_branch_id AS branchId,
    m.device_employee_no AS deviceEmployeeNo, m.access_control_status AS accessControlStatus,
    m.access_control_reason_code AS reasonCode, ${STAFF_MEMBER_EXISTS} AS esPersonal
  FROM members m LEFT JOIN "USERS" u ON u.id = m.user_id AND u.deleted_at IS NULL
  WHERE +m.deleted_at IS NULL`;

/** A change of only these columns is uploaded on a route that needs no right to edit members. */
export interface AccessChange {
  status?: AccessControlStatus;
  /** Null clears the reason. */
  reason?: AccessReason | null;
  /** Null when the member is on no terminal any more. */
  employeeNo?: string | null;
  /** Stamps the time of the last sync. */
  synced?: boolean;
  branchId?: string;
}

function columnsOf({ status, reason, employeeNo, synced, branchId }: AccessChange, now: string) {
  const columns: Record<string, SqlValue | undefined> = {
    access_control_status: status,
    access_control_reason_code: reason && reason.code,
    access_control_reason_message: reason && reason.message,
    access_control_reason_at: reason && now,
    device_employee_no: employeeNo,
    device_person_id: employeeNo,
    last_synced_at: employeeNo === null ? null : synced ? now : undefined,
    preferred_branch_id: branchId,
    updated_at: now,
  };
  return Object.entries(columns).filter((column): column is [string, SqlValue] => column[1] !== undefined);
}

export function createMemberRows({ replica, clock, gymClock }: AccessContext) {
  const exists = async (sql: string, params: SqlValue[]) =>
    (await replica.getOptional(`${sql} LIMIT 1`, params)) !== null;

  /** `rest` is program text over the alias m, and may end in an ORDER BY. */
  const where = (rest: string, params: SqlValue[] = [], options?: ReadOptions) =>
    replica.getAll<MemberRow>(`${MEMBERS_SQL} AND ${rest}`, params, options);

  /** The members who have exactly the name of a person on a terminal. */
  async function namesakesOf(terminalName: string): Promise<MemberRow[]> {
    const pattern = terminalName.trim().split(/\s+/).map(globExactly).join('*');
    const named = await where(
      `m.user_id IN (SELECT id FROM "USERS" WHERE name || ' ' || COALESCE(last_name, '') GLOB ?)`,
      [`*${pattern}*`],
    );
    return named.filter(({ name, lastName }) => esElNombreExacto(terminalName, name, lastName));
  }

  /** Like `namesakesOf`, for a whole terminal's names: reads the members once, at the first name. */
  function readNamesakesOnce() {
    let reading: Promise<ReadonlyMap<string, MemberRow[]>> | undefined;
    return async (terminalName: string): Promise<MemberRow[]> => {
      reading ??= where('TRUE', [], { isLong: true }).then((all) =>
        groupBy(all, ({ name, lastName }) => nameKey(terminalNameOf(name, lastName))),
      );
      return (await reading).get(nameKey(terminalName)) ?? [];
    };
  }

  return {
    today: async (): Promise<DayString> => dayStringInZone(clock.now(), await gymClock.gymTimeZone()),

    get: (memberId: string) => replica.getOptional<MemberRow>(`${MEMBERS_SQL} AND m.id = ?`, [memberId]),

    where,
    namesakesOf,
    readNamesakesOnce,

    /** With `whileNumberIs`, nothing is written when a sync has changed the member's number meanwhile. */
    async write(memberId: string, change: AccessChange, guard?: { whileNumberIs: string | null }): Promise<void> {
      const columns = columnsOf(change, new Date(clock.now()).toISOString());
      await replica.execute(
        `UPDATE members SET ${columns.map(([name]) => `${name} = ?`).join(', ')}
         WHERE id = ?${guard ? ' AND device_employee_no IS ?' : ''}`,
        [...columns.map(([, value]) => value), memberId, ...(guard ? [guard.whileNumberIs] : [])],
      );
    },

    isEmployeeNoShared: (memberId: string, employeeNo: string | null) =>
      exists('SELECT 1 FROM members WHERE device_employee_no = ? AND id <> ? AND deleted_at IS NULL', [
        employeeNo,
        memberId,
      ]),

    async sharedEmployeeNos(): Promise<Set<string>> {
      const rows = await replica.getAll<{ employeeNo: string }>(
        `SELECT device_employee_no AS employeeNo FROM members WHERE device_employee_no > '' AND +deleted_at IS NULL
         GROUP BY device_employee_no HAVING COUNT(*) > 1`,
      );
      return new Set(rows.map(({ employeeNo }) => employeeNo));
    },

    saleInHistory: (saleId: string) => exists('SELECT 1 FROM "MEMBERSHIP_HISTORY" WHERE sale_id = ?', [saleId]),

    /** After a change of user, a colleague's sale is only in the table without amounts. */
    saleAlive: (saleId: string) =>
      exists(
        `SELECT 1 FROM (SELECT status FROM sales WHERE id = ? AND deleted_at IS NULL
           UNION ALL SELECT status FROM sales_public WHERE id = ?)
         WHERE status IS NOT 'CANCELLED'`,
        [saleId, saleId],
      ),
  };
}

export type MemberRows = ReturnType<typeof createMemberRows>;
