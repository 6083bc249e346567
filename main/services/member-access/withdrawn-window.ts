/**
 * A cancelled sale, a sanction or an undone grant can leave the member expired in the replica while the terminals still
 * hold the days that were taken away. Otherwise an expired member is cut only where a terminal holds them from before
 * the gym used this program.
 */
import type { DayString } from '@/common/days/calendar-days';
import type { DeviceSyncResult, MemberSyncResult } from '@main/bridge/types/member-access.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { BranchTerminals } from './branch-terminals';
import { IS_NEITHER_CUT_NOR_ACTIVE, isUnknownStatus } from './cut-action';
import type { DeviceSync } from './device-sync';
import type { FormerBranch } from './former-branch';
import type { HeldNumbers } from './held-numbers';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import type { MemberSync } from './member-sync';
import type { RenamedMembers } from './renamed-member';
import { STAFF_MEMBER_EXISTS } from './staff-rules';
import type { SyncOutbox } from './sync-outbox';
import { summaryOf } from './sync-results';

/** Sanctions and undone grants. Those before the last payment don't count: that sale wrote the window anew. */
const TAKEN = `FROM membership_adjustments a
  WHERE a.member_id = m.id AND +a.deleted_at IS NULL AND (a.days < 0) = (a.reverted_at IS NULL)
    AND datetime(COALESCE(a.reverted_at, a.created_at)) >= COALESCE(datetime(m.last_payment_date), '')`;

/** Over the alias m. The usual sync serves, or cuts, the other statuses that are known. */
export function withdrawnMembers(today: DayString) {
  // As text, so that the index serves it: whatever time follows a day sorts after the day. The last condition finds a sale
  // that was cancelled after its days were taken: the member has an earlier last day then, or none.
  return {
    clause: `m.device_employee_no <> ''
      AND ${IS_NEITHER_CUT_NOR_ACTIVE}
      AND (m.user_id IN (SELECT h.user_id FROM "MEMBERSHIP_HISTORY" h
          WHERE h.expiration_date >= ? AND h.status = 'CANCELLED' AND +h.deleted_at IS NULL)
        OR date(m.membership_expiration_date, (SELECT SUM(ABS(a.days)) ${TAKEN}) || ' days') >= ?
        OR (SELECT MAX(a.previous_expiration_date) ${TAKEN}) >= ?)
      AND NOT ${STAFF_MEMBER_EXISTS}`,
    params: [today, today, today],
  };
}

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  lock: MemberLock;
  outbox: Pick<SyncOutbox, 'tieneVentaPendiente'>;
  sync: Pick<MemberSync, 'syncMemberToAccessControlUnlocked'>;
  deviceSync: Pick<DeviceSync, 'writeSentinelUnlocked'>;
  heldNumbers: Pick<HeldNumbers, 'of'>;
  formerBranch: Pick<FormerBranch, 'closeFormerBranchUnlocked'>;
  renamed: Pick<RenamedMembers, 'writeNewNameUnlocked'>;
}

export function createQueuedSync(collaborators: Collaborators) {
  const { members, terminals, lock, outbox, sync, deviceSync, heldNumbers, formerBranch, renamed } = collaborators;

  async function findWithdrawn(memberId: string) {
    const { clause, params } = withdrawnMembers(await members.today());
    const [member] = await members.where(`m.id = ? AND ${clause}`, [memberId, ...params]);
    if (!member || (await members.isEmployeeNoShared(memberId, member.deviceEmployeeNo))) return null;
    return (await outbox.tieneVentaPendiente(memberId)) ? null : member;
  }

  const doorsOf = async ({ branchId }: MemberRow) => (branchId ? terminals.ofBranch(branchId) : []);

  async function closeDoors(member: MemberRow, doors: AccessControlDevice[]): Promise<MemberSyncResult> {
    let failure: MemberSyncResult | undefined;
    const lines: DeviceSyncResult[] = [];
    for (const { id: deviceId, name: deviceName } of doors) {
      const outcome = await deviceSync.writeSentinelUnlocked((await members.get(member.id)) ?? member, deviceId);
      const success = outcome.success || outcome.errorCode === 'MEMBERSHIP_NOT_ACTIVE';
      if (!success) failure ??= outcome;
      lines.push({ deviceId, deviceName, success });
    }
    return { ...(failure ?? { success: true, status: 'REGISTERED' }), summary: summaryOf(lines) };
  }

  /**
   * Ends the window of somebody whose membership is over or paused where a door holds them from before the gym had them in
   * this program. Null where none does.
   */
  async function closeUnlinked(memberId: string): Promise<MemberSyncResult | null> {
    const member = await members.get(memberId);
    if (!member || isUnknownStatus(member.membershipStatus)) return null;
    if (await outbox.tieneVentaPendiente(memberId)) return null;
    const [unlinked, others]: [AccessControlDevice[], AccessControlDevice[]] = [[], []];
    for (const door of await doorsOf(member))
      ((await heldNumbers.of(door.id, memberId)).length > 0 ? unlinked : others).push(door);
    if (unlinked.length === 0) return null;
    const result = await closeDoors(member, unlinked);
    // The number that they take from there may be somebody else's at the other doors. The scan comes back to one that is off.
    if (!member.deviceEmployeeNo) await closeDoors(member, others);
    return result;
  }

  /** The usual sync, and the end of a window where that one does nothing. One lock, so that no sale gets between. */
  return (memberId: string): Promise<MemberSyncResult> =>
    lock.withMemberLock(memberId, async () => {
      const result = await sync.syncMemberToAccessControlUnlocked(memberId);
      await formerBranch.closeFormerBranchUnlocked(memberId);
      const isPausedWithoutNumber = result.success && !result.summary && result.status === 'NOT_SYNCED';
      if (result.errorCode !== 'MEMBERSHIP_NOT_ACTIVE' && !isPausedWithoutNumber) return result;
      const withdrawn = await findWithdrawn(memberId);
      if (withdrawn) return closeDoors(withdrawn, await doorsOf(withdrawn));
      const closed = await closeUnlinked(memberId);
      if (closed) return closed;
      return (await renamed.writeNewNameUnlocked(memberId)) ? { success: true, status: 'REGISTERED' } : result;
    });
}

export type SyncQueuedMember = ReturnType<typeof createQueuedSync>;
