/**
 * A terminal's person is the member who has that number and name. After a change of name, a computer that never saw the
 * former one would take them for somebody else, and give the member a second number without the finger.
 */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { BranchTerminals } from './branch-terminals';
import type { KnownNames } from './known-names';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import { nameKey, terminalNameOf } from './person-names';
import type { PersonWriter } from './person-writer';

interface Collaborators {
  members: Pick<MemberRows, 'get'>;
  terminals: BranchTerminals;
  knownNames: KnownNames;
  identity: Pick<PersonIdentity, 'isMember'>;
  writer: Pick<PersonWriter, 'updatePersonInDevice'>;
}

export function createRenamedMembers({ members, terminals, knownNames, identity, writer }: Collaborators) {
  async function writeName(member: MemberRow, employeeNo: string, door: AccessControlDevice): Promise<void> {
    const client = await terminals.quickClientFor(door);
    const person = await client.searchPersonOrThrow(employeeNo);
    if (person?.Valid && (await identity.isMember(member, person, personsOnTerminal(door.id, client)))) {
      const { beginTime, endTime } = person.Valid;
      const window = { enable: true, beginTime, endTime } as const;
      await writer.updatePersonInDevice({ member, window, terminal: door, client }, employeeNo, person);
    } else {
      const name = terminalNameOf(member.name, member.lastName);
      await knownNames.remember(door.id, [{ employeeNo, memberId: member.id, name }]);
    }
  }

  return {
    /** For a computer that hasn't seen it at its terminals. What they were told, or have shown, counts more. */
    async noteFormerName(memberId: string, formerName: string): Promise<void> {
      const employeeNo = (await members.get(memberId))?.deviceEmployeeNo;
      if (!employeeNo) return;
      const name = terminalNameOf(formerName, null);
      for (const { id } of await terminals.active())
        if (!(await knownNames.nameOf(id, employeeNo, memberId)))
          await knownNames.remember(id, [{ employeeNo, memberId, name }]);
    },

    /** For an expired member, on whom a sync writes nothing. The window stays. True when every terminal has the new name now. */
    async writeNewNameUnlocked(memberId: string): Promise<boolean> {
      const member = await members.get(memberId);
      if (!member?.name || !member.branchId || !member.deviceEmployeeNo) return false;
      const { deviceEmployeeNo } = member;
      let [written, failed] = [0, 0];
      for (const door of await terminals.ofBranch(member.branchId)) {
        const held = await knownNames.nameOf(door.id, deviceEmployeeNo, memberId);
        if (!held || held === nameKey(terminalNameOf(member.name, member.lastName))) continue;
        if (await terminals.isDeviceReachable(door)) {
          await writeName(member, deviceEmployeeNo, door);
          written++;
        } else failed++;
      }
      return written > 0 && failed === 0;
    },
  };
}

export type RenamedMembers = ReturnType<typeof createRenamedMembers>;
