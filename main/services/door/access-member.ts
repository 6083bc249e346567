/** A member as the door needs to know them. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { ReplicaAccess } from '../access/access-context';
import { ENTRY_STATUS } from '../member-access/cut-action';
import type { MemberAccess } from '../member-access/member-access';

export interface AccessMember {
  id: string;
  memberNumber: string | null;
  membershipExpirationDate: string | null;
  membershipCoverageStartDate: string | null;
  membershipStatus: string | null;
  preferredBranchId: string | null;
  /** When the member was last written on the terminals. */
  lastSyncedAt: string | null;
  userId: string | null;
  /** Empty without a user, or when that user was deleted. */
  fullName: string;
  profilePictureUrl: string | null;
}

/** The "+" keeps SQLite from choosing the index on `deleted_at`, which holds nearly every row under one value. */
const MEMBERS_SQL = `
  SELECT m.id, m.member_number AS memberNumber, m.membership_expiration_date AS membershipExpirationDate,
    m.membership_coverage_start_date AS membershipCoverageStartDate, ${ENTRY_STATUS} AS membershipStatus,
    m.preferred_branch_id AS preferredBranchId, m.last_synced_at AS lastSyncedAt, m.user_id AS userId,
    trim(coalesce(u.name, '') || ' ' || coalesce(u.last_name, '')) AS fullName,
    u.profile_picture_url AS profilePictureUrl
  FROM members m LEFT JOIN "USERS" u ON u.id = m.user_id AND +u.deleted_at IS NULL
  WHERE +m.deleted_at IS NULL`;

export const findMemberById = (replica: ReplicaAccess, memberId: string) =>
  replica.getOptional<AccessMember>(`${MEMBERS_SQL} AND m.id = ?`, [memberId]);

export type NumberHolders = Pick<MemberAccess, 'holderAt' | 'lastMemberAt'>;

/**
 * Whom a terminal knows by this number. Two desks can give out one number at the same time; then it is the member of the
 * terminal's own branch.
 */
export async function findMemberByEmployeeNo(
  replica: ReplicaAccess,
  { holderAt, lastMemberAt }: NumberHolders,
  employeeNo: string,
  terminal: Pick<AccessControlDevice, 'id' | 'branchId'> | null,
): Promise<AccessMember | null> {
  const holder = terminal ? await holderAt(terminal.id, employeeNo) : undefined;
  if (holder !== undefined) return holder === null ? null : findMemberById(replica, holder);
  const member = await replica.getOptional<AccessMember>(
    `${MEMBERS_SQL} AND m.device_employee_no = ? ORDER BY m.preferred_branch_id = ? DESC LIMIT 1`,
    [employeeNo, terminal?.branchId ?? null],
  );
  if (member || !terminal) return member;
  // Another desk may have given somebody a new number since, while their finger is still stored under this one.
  const renumbered = await lastMemberAt(terminal.id, employeeNo);
  if (!renumbered) return null;
  return replica.getOptional<AccessMember>(`${MEMBERS_SQL} AND m.id = ? AND m.device_employee_no <> ''`, [renumbered]);
}
