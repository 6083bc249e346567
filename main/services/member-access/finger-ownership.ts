/** What the fingerprint upload has to know about the numbers under which a terminal holds a member. */
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { HeldNumbers } from './held-numbers';
import type { MemberRows } from './member-rows';
import type { PersonIdentity, PersonsOn } from './person-identity';
import type { SyncOutbox } from './sync-outbox';

interface Collaborators {
  members: MemberRows;
  heldNumbers: HeldNumbers;
  identity: PersonIdentity;
  outbox: Pick<SyncOutbox, 'enqueue'>;
}

export function createFingerOwnership({ members, heldNumbers, identity, outbox }: Collaborators) {
  return {
    /** For a person under the member's number. */
    async isMembersPerson(memberId: string, person: IsapiPerson, on: PersonsOn): Promise<boolean> {
      const member = await members.get(memberId);
      return member !== null && identity.isMember(member, person, on);
    },

    /**
     * A terminal refuses a finger that it holds already. Where that is the member under a former number, the finger opens
     * the door all the same, so it is left there: deleting it first would risk losing it.
     */
    async isFingerOfMember(memberId: string, holder: IsapiPerson, on: PersonsOn): Promise<boolean> {
      const member = await members.get(memberId);
      if (!member || (await identity.isAnotherMember(member, holder, on))) return false;
      if (!(await identity.isMember(member, holder, on))) return false;
      await heldNumbers.remember(on.deviceId, [[employeeNoText(holder.employeeNo), memberId]]);
      await outbox.enqueue(memberId);
      return true;
    },

    /** Now that a finger is stored under the present number, the next sync removes the former ones. */
    async noteFingerStored(memberId: string, deviceId: string): Promise<void> {
      if ((await heldNumbers.of(deviceId, memberId)).length > 0) await outbox.enqueue(memberId);
    },
  };
}

export type FingerOwnership = ReturnType<typeof createFingerOwnership>;
