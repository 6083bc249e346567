/** Takes a member whose membership was cancelled off every terminal of this computer: they may have changed branch. */
import type { DeviceSyncResult, MemberSyncResult } from '@main/bridge/types/member-access.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { BranchTerminals } from './branch-terminals';
import type { HeldNumbers } from './held-numbers';
import { type BeforeDelete, ensureDeleted, wasCalledOff } from './member-removal';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import { cancelledOtherPersonMessage, EMPLOYEE_NO_SHARED, MEMBERSHIP_CANCELLED } from './sync-reasons';
import { summaryOf } from './sync-results';

interface Visit {
  line: DeviceSyncResult;
  isOwnDoor: boolean;
  /** Absent when the terminal failed. */
  found?: 'nobody' | 'deleted' | 'somebody-else';
}

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  heldNumbers: HeldNumbers;
  identity: PersonIdentity;
}

export function createCancelledMemberRemoval({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, heldNumbers, identity } = collaborators;

  async function visit(member: MemberRow, door: AccessControlDevice, antesDeBorrar: BeforeDelete): Promise<Visit> {
    const deviceEmployeeNo = member.deviceEmployeeNo!.trim();
    const isOwnDoor = member.branchId !== null && door.branchId === member.branchId;
    const line = { deviceId: door.id, deviceName: door.name };
    const done = (found: Visit['found']) => ({ line: { ...line, success: true }, isOwnDoor, found });
    const failed = (errorCode: string, errorMessage: string) => ({
      line: { ...line, success: false, errorCode, errorMessage },
      isOwnDoor,
    });
    const details = { memberId: member.id, deviceId: door.id, deviceEmployeeNo };

    if (!(await terminals.isDeviceReachable(door)))
      return failed('DEVICE_OFFLINE', 'El terminal no responde: se reintenta.');
    try {
      const client = await terminals.clientFor(door);
      const on = personsOnTerminal(door.id, client);
      let found: Visit['found'] = 'nobody';
      const former = await heldNumbers.of(door.id, member.id);
      for (const employeeNo of [...former, deviceEmployeeNo]) {
        const person = await client.searchPersonOrThrow(employeeNo);
        // On another branch's door the number alone tells nothing.
        const isKnown = isOwnDoor || Boolean(member.name);
        if (person && isKnown && (await identity.isMember(member, person, on))) {
          await ensureDeleted(client, employeeNo, antesDeBorrar);
          auditLog('ACCESS_CONTROL_CANCELLED_REMOVED_FROM_DEVICE', { ...details, employeeNo });
          found = 'deleted';
        } else if (person && employeeNo === deviceEmployeeNo && found === 'nobody') {
          auditLog('ACCESS_CONTROL_CANCELLED_OTHER_PERSON_ON_DEVICE', details);
          found = 'somebody-else';
        }
      }
      await heldNumbers.forget(door.id, former);
      return done(found);
    } catch (error) {
      return failed('REMOVE_EXCEPTION', messageOf(error));
    }
  }

  async function conclude(memberId: string, visits: Visit[], totalDevices: number): Promise<MemberSyncResult> {
    const summary = summaryOf(
      visits.map(({ line }) => line),
      totalDevices,
    );
    const failures = visits.filter(({ line }) => !line.success);
    const borradas = visits.filter(({ found }) => found === 'deleted').length;
    const fallidasDeSuSucursal = failures.filter(({ isOwnDoor }) => isOwnDoor).length;
    const counts = { borradas, fallidas: failures.length, fallidasDeSuSucursal };
    auditLog('ACCESS_CONTROL_CANCELLED_REMOVE_COMPLETE', { memberId, ...counts });

    if (fallidasDeSuSucursal > 0 || summary.results.some(wasCalledOff)) {
      const { errorCode, errorMessage } = failures[0]!.line;
      return { success: false, status: 'ERROR', errorCode, errorMessage, summary };
    }
    const doubtful = visits.filter(({ found }) => found === 'somebody-else').map(({ line }) => line.deviceName);
    if (doubtful.length > 0) {
      const reason = { code: 'EMPLOYEE_NO_UNVERIFIED', message: cancelledOtherPersonMessage(doubtful) };
      await members.write(memberId, { status: 'ERROR', reason });
      return { success: true, status: 'ERROR', errorCode: reason.code, summary };
    }
    // Otherwise a terminal that is off, or one of another computer, may still hold them under that number.
    const employeeNo = failures.length === 0 && borradas > 0 ? null : undefined;
    await members.write(memberId, { status: 'INACTIVE', reason: MEMBERSHIP_CANCELLED, employeeNo });
    return { success: true, status: 'INACTIVE', summary };
  }

  return async function quitarCanceladoUnlocked(
    member: MemberRow,
    antesDeBorrar: BeforeDelete,
  ): Promise<MemberSyncResult> {
    const { id: memberId, deviceEmployeeNo } = member;
    if (!deviceEmployeeNo?.trim()) return { success: true, status: 'NOT_SYNCED' };
    if (await members.isEmployeeNoShared(memberId, deviceEmployeeNo)) {
      auditLog('ACCESS_CONTROL_CANCELLED_SHARED_EMPLOYEE_NO', { memberId, deviceEmployeeNo });
      await members.write(memberId, { status: 'ERROR', reason: EMPLOYEE_NO_SHARED });
      return { success: true, status: 'ERROR', errorCode: EMPLOYEE_NO_SHARED.code };
    }
    const doors = await terminals.active();
    if (doors.length === 0) return { success: false, status: 'ERROR', errorCode: 'NO_ACTIVE_DEVICES' };

    const visits: Visit[] = [];
    for (const door of doors) {
      visits.push(await visit(member, door, antesDeBorrar));
      if (wasCalledOff(visits.at(-1)!.line)) break;
    }
    return conclude(memberId, visits, doors.length);
  };
}

export type CancelledMemberRemoval = ReturnType<typeof createCancelledMemberRemoval>;
