/**
 * Staff who were moved no longer pass where they worked: that door would admit them for months after they have left. It is
 * noted while it is off, or a membership admits them. When it can be closed, they may have left and lost their number. The
 * comparison of the terminals notes it too, because both may have happened while this computer was off.
 */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import type { BranchTerminals } from './branch-terminals';
import type { DeviceSync } from './device-sync';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import { createTerminalNotes } from './terminal-notes';
import { isMembershipCurrent, isOpenOnTerminal } from './validity-window';

export const hasLeftBranch = (member: MemberRow, { branchId }: AccessControlDevice): boolean =>
  Boolean(member.branchId && branchId && member.branchId !== branchId);

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  lock: MemberLock;
  identity: PersonIdentity;
  deviceSync: Pick<DeviceSync, 'writeSentinelUnlocked'>;
}

export function createFormerBranch(context: AccessContext, collaborators: Collaborators) {
  const { members, terminals, lock, identity, deviceSync } = collaborators;
  /** The member by the number that the door knows them by. */
  const stillOpen = createTerminalNotes<string>(context, '[FormerBranch]', 'terminal-former-staff.json');

  const notesOf = async (door: AccessControlDevice) => (await stillOpen.get())[door.id] ?? {};

  async function note(door: AccessControlDevice, employeeNo: string, memberId: string | undefined): Promise<void> {
    if ((await notesOf(door))[employeeNo] === memberId) return;
    await stillOpen.update((notes) => {
      const { [employeeNo]: _, ...others } = notes[door.id] ?? {};
      return { ...notes, [door.id]: memberId ? { ...others, [employeeNo]: memberId } : others };
    });
  }

  /** False when that is still to do. */
  async function close(member: MemberRow, employeeNo: string, door: AccessControlDevice): Promise<boolean> {
    const today = await members.today();
    if (isMembershipCurrent(member, today) || !(await terminals.isDeviceReachable(door))) return false;
    const client = await terminals.quickClientFor(door);
    const person = await client.searchPersonOrThrow(employeeNo);
    if (!person || !isOpenOnTerminal(person, today)) return true;
    if (!(await identity.isMember(member, person, personsOnTerminal(door.id, client)))) return true;
    return (await deviceSync.writeSentinelUnlocked({ ...member, deviceEmployeeNo: employeeNo }, door.id)).success;
  }

  async function closeOrNote(member: MemberRow, employeeNo: string, door: AccessControlDevice): Promise<void> {
    const isClosed = await close(member, employeeNo, door).catch(() => false);
    await note(door, employeeNo, isClosed ? undefined : member.id);
  }

  return {
    noteOpenDoor: (door: AccessControlDevice, employeeNo: string, memberId: string) => note(door, employeeNo, memberId),

    /** For staff; under the member's lock. */
    async closeFormerBranchUnlocked(memberId: string): Promise<void> {
      const member = await members.get(memberId);
      if (!member?.esPersonal || !member.deviceEmployeeNo) return;
      for (const door of await terminals.active())
        if (hasLeftBranch(member, door)) await closeOrNote(member, member.deviceEmployeeNo, door);
    },

    async closeNotedDoors(): Promise<void> {
      for (const door of await terminals.active()) {
        const notes = Object.entries(await notesOf(door));
        // Asked once here: each try at a door that is off takes seconds.
        if (notes.length === 0 || !(await terminals.isDeviceReachable(door))) continue;
        for (const [employeeNo, memberId] of notes)
          await lock.withMemberLock(memberId, async () => {
            const member = await members.get(memberId);
            if (member && hasLeftBranch(member, door)) await closeOrNote(member, employeeNo, door);
            else await note(door, employeeNo, undefined);
          });
      }
    },
  };
}

export type FormerBranch = ReturnType<typeof createFormerBranch>;
