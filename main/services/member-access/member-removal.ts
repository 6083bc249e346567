/** Takes a member off the terminals of their branch. A delete also destroys their fingerprints. */
import type { DeviceSyncResult, MemberSyncResult } from '@main/bridge/types/member-access.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient } from '../isapi/isapi-client';
import { hasErrorCode } from '../isapi/isapi-errors';
import type { BranchTerminals } from './branch-terminals';
import type { HeldNumbers } from './held-numbers';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import type { AccessReason } from './sync-reasons';
import { memberNotFoundText, summaryOf, syncFailure } from './sync-results';

/** Asked in the terminal's turn, just before each delete leaves; false calls it off. */
export type BeforeDelete = () => Promise<boolean>;

export interface RemovalOptions {
  /**
   * Written to the member's row only once no terminal failed the removal; a partial removal leaves
   * the stored status as it was.
   */
  status?: 'NOT_SYNCED' | 'INACTIVE';
  /**
   * Left out, it becomes null, which clears the reason stored on the row.
   */
  reason?: AccessReason;
  /** Success only when every terminal took the delete. */
  exigirTodos?: boolean;
  antesDeBorrar?: BeforeDelete;
}

/**
 * The call-off is recognised by the start of the error message, so a layer that puts other words
 * before "ABORTED:" would turn it into an ordinary failure. A line without a message gives false.
 */
export const wasCalledOff = ({ errorMessage }: DeviceSyncResult): boolean =>
  errorMessage?.startsWith('ABORTED:') ?? false;

/** A person who isn't there counts as deleted: a repeated removal, or a lost answer, finds nobody. */
export async function ensureDeleted(client: IsapiClient, employeeNo: string, antesDeBorrar?: BeforeDelete) {
  try {
    await client.deletePerson(employeeNo, antesDeBorrar);
  } catch (error) {
    // Any other error goes on to the caller, a call-off included. Swallowing it here would report
    // a person as deleted who is still on the terminal.
    if (!hasErrorCode(error, 'PERSON_NOT_FOUND')) throw error;
  }
}

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  lock: MemberLock;
  heldNumbers: HeldNumbers;
  identity: PersonIdentity;
}

export function createMemberRemoval({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, lock, heldNumbers, identity } = collaborators;

  // Used before any terminal has been asked to delete, so the row and the terminals stay as they
  // were.
  function refuse(memberId: string, code: string, error: string): MemberSyncResult {
    auditLog('ACCESS_CONTROL_REMOVE_MEMBER_ERROR', { memberId, error });
    return syncFailure(code, error);
  }

  /** Not somebody else: they would lose their fingerprints, and the member has nothing to delete there. */
  async function mayDelete(client: IsapiClient, deviceId: string, member: MemberRow, employeeNo: string) {
    const person = await client.searchPersonOrThrow(employeeNo);
    // Nobody under this number: the delete may still go out, because ensureDeleted accepts
    // PERSON_NOT_FOUND.
    if (!person) return true;
    if (!(await identity.isMember(member, person, personsOnTerminal(deviceId, client)))) return false;
    // The name alone is not enough when another member's row has the same number. Then the person
    // is deleted only if the identity check doesn't find them shared with a namesake. The second
    // check is skipped for a number that no other row has.
    const isShared = await members.isEmployeeNoShared(member.id, employeeNo);
    return !isShared || !(await identity.isSharedWithNamesake(member, person));
  }

  async function removeMemberFromDevice(
    member: MemberRow,
    terminal: AccessControlDevice,
    antesDeBorrar?: BeforeDelete,
  ): Promise<DeviceSyncResult> {
    const { id: memberId, memberNumber, deviceEmployeeNo } = member;
    const line = { deviceId: terminal.id, deviceName: terminal.name };
    const details = { memberId, deviceId: terminal.id, deviceEmployeeNo };
    auditLog('ACCESS_CONTROL_REMOVE_FROM_DEVICE_START', { ...details, memberNumber });
    try {
      // A number of blanks such as "  " is truthy and would be sent to the terminal as a person to
      // delete, so it ends in a failed line. Null and the empty string pass, and leave just the
      // former numbers to delete.
      if (deviceEmployeeNo && !deviceEmployeeNo.trim())
        throw new Error(`Cannot delete member: deviceEmployeeNo is missing or empty (memberId: ${memberId})`);
      const client = await terminals.clientFor(terminal);
      const former = await heldNumbers.of(terminal.id, memberId);
      // The current number goes first, then those still noted for this terminal: with 1005 on the
      // row and 1001 noted, the order is 1005, 1001. An error at one number skips the rest of this
      // terminal.
      for (const employeeNo of deviceEmployeeNo ? [deviceEmployeeNo, ...former] : former) {
        if (await mayDelete(client, terminal.id, member, employeeNo))
          await ensureDeleted(client, employeeNo, antesDeBorrar);
        else auditLog('ACCESS_CONTROL_REMOVE_OTHER_PERSON', { ...details, employeeNo });
      }
      // Reached only when no delete threw. After a failure the former numbers stay noted, and the
      // next removal tries them again.
      await heldNumbers.forget(terminal.id, former);
      auditLog('ACCESS_CONTROL_REMOVE_FROM_DEVICE_SUCCESS', details);
      return { ...line, success: true };
    } catch (error) {
      auditLog('ACCESS_CONTROL_REMOVE_FROM_DEVICE_ERROR', { ...details, error: messageOf(error) });
      // The failure becomes a line instead of an exception, so that the loop over the doors can go
      // on to the next terminal.
      return { ...line, success: false, errorMessage: messageOf(error) };
    }
  }

  async function remove(memberId: string, options: RemovalOptions): Promise<MemberSyncResult> {
    const { status = 'NOT_SYNCED', reason = null, exigirTodos, antesDeBorrar } = options;
    const member = await members.get(memberId);
    if (!member) return refuse(memberId, 'MEMBER_NOT_FOUND', memberNotFoundText(memberId));
    const doors = member.branchId ? await terminals.ofBranch(member.branchId) : [];
    // A terminal may hold somebody who has no number of their own, as one that was in use before.
    const held = await Promise.all(doors.map(({ id }) => heldNumbers.of(id, memberId)));
    // This comes before the branch check: a member with neither a number nor a branch is answered
    // NOT_REGISTERED, and one with a number but no branch gets NO_BRANCH.
    if (!member.deviceEmployeeNo && held.flat().length === 0)
      return refuse(memberId, 'NOT_REGISTERED', 'Member is not registered in any access control device');
    if (!member.branchId) return refuse(memberId, 'NO_BRANCH', 'Member does not have a preferred branch');
    if (doors.length === 0) return refuse(memberId, 'NO_DEVICES', 'No active devices found for member branch');

    const lines: DeviceSyncResult[] = [];
    for (const door of doors) {
      const line = await removeMemberFromDevice(member, door, antesDeBorrar);
      lines.push(line);
      // A call-off ends the loop only while no terminal has deleted the person. If the first of
      // three doors deleted them and the second was called off, the third is still tried.
      if (wasCalledOff(line) && !lines.some(({ success }) => success)) break;
    }
    // The number of doors is passed on its own because the lines are fewer after an early stop.
    const summary = summaryOf(lines, doors.length);
    // While one terminal may still hold the person, the number is the only way to find them there.
    const isGone = summary.successCount === doors.length;
    // A null number also empties the person id and the time of the last sync, see columnsOf.
    if (isGone) await members.write(memberId, { status, reason, employeeNo: null });
    auditLog('ACCESS_CONTROL_REMOVE_MEMBER_COMPLETE', { memberId, summary });
    if (isGone) return { success: true, status, summary };
    // With one of two terminals done, the answer is a success with REGISTERED, or a failure with
    // ERROR under exigirTodos. The row isn't written in either case, and the number stays for the
    // next try.
    const success = summary.successCount > 0 && !exigirTodos;
    return { success, status: success ? 'REGISTERED' : 'ERROR', summary };
  }

  // Takes no lock, so the caller must keep other work on this member from running meanwhile.
  // Exceptions come back as a REMOVE_EXCEPTION result.
  async function removeMemberFromAccessControlUnlocked(
    memberId: string,
    options: RemovalOptions = {},
  ): Promise<MemberSyncResult> {
    auditLog('ACCESS_CONTROL_REMOVE_MEMBER_START', { memberId, motivo: options.reason?.code });
    try {
      return await remove(memberId, options);
    } catch (error) {
      auditLog('ACCESS_CONTROL_REMOVE_MEMBER_EXCEPTION', { memberId, error: messageOf(error) });
      return syncFailure('REMOVE_EXCEPTION', messageOf(error));
    }
  }

  return {
    removeMemberFromAccessControlUnlocked,
    // Waits for its turn among the other work on the same member, so that a sync under that lock
    // can't add the person back between two deletes.
    removeMemberFromAccessControl: (memberId: string, options?: RemovalOptions) =>
      lock.withMemberLock(memberId, () => removeMemberFromAccessControlUnlocked(memberId, options)),
  };
}

export type MemberRemoval = ReturnType<typeof createMemberRemoval>;
