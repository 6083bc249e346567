/**
 * A terminal's person is the member who has that number and name. After a change of name, a computer that never saw the
 * former one would take them for somebody else, and give the member a second number without the finger.
 */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { BranchTerminals } from './branch-terminals';
import type { KnownName, KnownNames } from './known-names';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import { terminalNameOf } from './person-names';
import type { PersonWriter } from './person-writer';

interface Collaborators {
  members: Pick<MemberRows, 'get'>;
  terminals: BranchTerminals;
  knownNames: KnownNames;
  identity: Pick<PersonIdentity, 'isMember'>;
  writer: Pick<PersonWriter, 'updatePersonInDevice'>;
}

export function createRenamedMembers({ members, terminals, knownNames, identity, writer }: Collaborators) {
  async function writeName(member: MemberRow, known: KnownName, door: AccessControlDevice): Promise<void> {
    const { employeeNo } = known;
    const client = await terminals.quickClientFor(door);
    const person = await client.searchPersonOrThrow(employeeNo);
    if (!person?.Valid || !(await identity.isMember(member, person, personsOnTerminal(door.id, client))))
      return knownNames.remember(door.id, [known]);
    // A terminal may add its zone after the seconds.
    const [beginTime, endTime] = [person.Valid.beginTime.slice(0, 19), person.Valid.endTime.slice(0, 19)];
    const window = { enable: true, beginTime, endTime } as const;
    await writer.updatePersonInDevice({ member, window, terminal: door, client }, employeeNo, person);
  }

  return {
    /** For a computer that hasn't seen that name at its terminals. */
    async noteFormerName(memberId: string, formerName: string): Promise<void> {
      const employeeNo = (await members.get(memberId))?.deviceEmployeeNo;
      if (!employeeNo) return;
      const known = { employeeNo, memberId, name: terminalNameOf(formerName, null) };
      for (const { id } of await terminals.active()) await knownNames.addPossible(id, known);
    },

    /** For an expired member, on whom a sync writes nothing. The window stays. True once no terminal lacks the new name. */
    async writeNewNameUnlocked(memberId: string): Promise<boolean> {
      const member = await members.get(memberId);
      if (!member?.name || !member.branchId || !member.deviceEmployeeNo) return false;
      const name = terminalNameOf(member.name, member.lastName);
      const known = { employeeNo: member.deviceEmployeeNo, memberId, name };
      let [written, failed] = [0, 0];
      for (const door of await terminals.ofBranch(member.branchId)) {
        if (!(await knownNames.isOutdated(door.id, known))) continue;
        if (await terminals.isDeviceReachable(door)) {
          await writeName(member, known, door);
          written++;
        } else failed++;
      }
      return written > 0 && failed === 0;
    },
  };
}

export type RenamedMembers = ReturnType<typeof createRenamedMembers>;
