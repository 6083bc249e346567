/** Takes members whose membership ended long ago off a branch's terminals, the oldest first. */
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeDia } from '@/common/days/day-clauses';
import type { AccessContext } from '../access/access-context';
import type { BranchTerminals } from './branch-terminals';
import { evictableMembers, type EvictionCriterion, isEvictable } from './eviction-rules';
import type { HeldNumbers } from './held-numbers';
import type { MemberLock } from './member-lock';
import { type MemberRemoval, wasCalledOff } from './member-removal';
import type { MemberRow, MemberRows } from './member-rows';
import type { SyncOutbox } from './sync-outbox';
import { evictionMessage } from './sync-reasons';
import { isOpenOnTerminal } from './validity-window';

const MAX_FAILURES_IN_A_ROW = 3;

interface FullTerminal {
  id: string;
  branchId: string;
}

interface Collaborators {
  members: MemberRows;
  terminals: Pick<BranchTerminals, 'ofBranch' | 'quickClientFor'>;
  heldNumbers: Pick<HeldNumbers, 'membersOn' | 'of'>;
  lock: MemberLock;
  outbox: Pick<SyncOutbox, 'miembrosPendientes'>;
  removal: Pick<MemberRemoval, 'removeMemberFromAccessControlUnlocked'>;
}

export function createMemberEviction({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, heldNumbers, lock, outbox, removal } = collaborators;

  async function candidatesOf(door: FullTerminal, target: number, criterion: EvictionCriterion) {
    const { clause, params } = evictableMembers(criterion);
    // Whoever the terminal came with has no number of their own yet, or lost it when another computer evicted them.
    const held = await heldNumbers.membersOn(door.id);
    return members.where(
      `(m.device_employee_no <> '' OR m.id IN (SELECT value FROM json_each(?)))
       AND m.preferred_branch_id = ? AND ${clause}
       ORDER BY ${expresionDeDia('m.membership_expiration_date', 'ASC')}, m.id LIMIT ?`,
      [JSON.stringify(held), door.branchId, ...params, target * 3 + 20],
    );
  }

  /** Under a number that isn't theirs: another computer may have sold them days that this one hasn't received yet. */
  async function isAdmitted({ id, branchId }: MemberRow, today: DayString): Promise<boolean> {
    for (const door of await terminals.ofBranch(branchId!)) {
      const client = await terminals.quickClientFor(door);
      for (const employeeNo of await heldNumbers.of(door.id, id)) {
        const person = await client.searchPersonOrThrow(employeeNo);
        if (person && isOpenOnTerminal(person, today)) return true;
      }
    }
    return false;
  }

  /** Judges the member again under the member's lock: they may have paid since they were chosen. */
  const desalojarSocio = (memberId: string, criterion: EvictionCriterion) =>
    lock.withMemberLock(memberId, async (): Promise<'desalojado' | 'no-cumple' | 'fallo'> => {
      const hasNothingQueued = async () => !(await outbox.miembrosPendientes()).has(memberId);
      const member = await members.get(memberId);
      if (!member || !isEvictable(member, criterion) || !(await hasNothingQueued())) return 'no-cumple';
      // A door that stops answering meanwhile counts as one that can't delete anybody.
      const admitted = await isAdmitted(member, criterion.hoy).catch(() => null);
      if (admitted !== false) return admitted ? 'no-cumple' : 'fallo';

      const { deviceEmployeeNo, membershipExpirationDate } = member;
      const { success, summary, errorCode } = await removal.removeMemberFromAccessControlUnlocked(memberId, {
        status: 'INACTIVE',
        reason: { code: 'EVICTED', message: evictionMessage(membershipExpirationDate!) },
        exigirTodos: true,
        antesDeBorrar: hasNothingQueued,
      });
      if (errorCode === 'NOT_REGISTERED') return 'no-cumple';
      const failures = summary?.results.filter((line) => !line.success) ?? [];
      if (failures.length > 0 && failures.every(wasCalledOff)) {
        const parcial = summary!.successCount > 0;
        auditLog('ACCESS_CONTROL_EVICTION_CANCELLED_PENDING_SALE', { memberId, parcial, summary });
        return 'no-cumple';
      }
      const { corte } = criterion;
      const details = { memberId, deviceEmployeeNo, membershipExpirationDate, corte, summary, errorCode };
      auditLog(success ? 'ACCESS_CONTROL_MEMBER_EVICTED' : 'ACCESS_CONTROL_EVICTION_FAILED', details);
      return success ? 'desalojado' : 'fallo';
    });

  return async function evictFromBranch(door: FullTerminal, target: number, criterion: EvictionCriterion) {
    let [desalojados, intentados, failuresInARow] = [0, 0, 0];
    for (const candidate of await candidatesOf(door, target, criterion)) {
      if (desalojados >= target || failuresInARow >= MAX_FAILURES_IN_A_ROW) break;
      // A busy lock is never waited for: its holder may be waiting for this eviction.
      if (!isEvictable(candidate, criterion) || lock.isMemberLocked(candidate.id)) continue;
      intentados++;
      const outcome = await desalojarSocio(candidate.id, criterion);
      if (outcome === 'desalojado') [desalojados, failuresInARow] = [desalojados + 1, 0];
      if (outcome === 'fallo') failuresInARow++;
    }
    return { desalojados, intentados };
  };
}

export type EvictFromBranch = ReturnType<typeof createMemberEviction>;
