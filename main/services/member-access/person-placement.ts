/**
 * Writes a member on one terminal under the number that they have everywhere. Nobody is written over a person of another
 * name, and no finger is lost: a person whom the terminal holds under a former number stays, with the member's window,
 * until a finger is stored under the present one.
 */
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { hasErrorCode } from '../isapi/isapi-errors';
import { biometricsOf, employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { HeldNumbers } from './held-numbers';
import { ensureDeleted } from './member-removal';
import type { MemberRows } from './member-rows';
import { onlyPersonOf, type PersonIdentity, personsOnTerminal } from './person-identity';
import { terminalNameOf } from './person-names';
import { numberTakenError, type PersonWrite, type PersonWriter } from './person-writer';

export interface Placement {
  action: 'ADD' | 'UPDATE';
  employeeNo: string;
  /** Fingers and faces, under whichever number. */
  biometrics: number;
}

interface Collaborators {
  members: MemberRows;
  heldNumbers: HeldNumbers;
  identity: PersonIdentity;
  writer: PersonWriter;
}

const numberOf = (person: IsapiPerson) => employeeNoText(person.employeeNo);

const on = ({ terminal, client }: PersonWrite) => personsOnTerminal(terminal.id, client);

const whoAndWhere = ({ member, terminal }: PersonWrite) => ({
  memberId: member.id,
  memberNumber: member.memberNumber,
  deviceId: terminal.id,
});

export function createPersonPlacement({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, heldNumbers, identity, writer } = collaborators;

  /** At once, not after the last terminal: the next terminal and the fingerprint upload read the number. */
  async function keepNumber(write: PersonWrite, employeeNo: string): Promise<void> {
    const { id: memberId, deviceEmployeeNo } = write.member;
    await heldNumbers.forget(write.terminal.id, [employeeNo]);
    if (employeeNo === deviceEmployeeNo) return;
    try {
      await members.write(memberId, { employeeNo });
    } catch (error) {
      auditLog('ACCESS_CONTROL_EARLY_PERSIST_FAILED', { memberId, employeeNo, error: messageOf(error) });
    }
  }

  /** Of several persons with the member's name none is taken, and none who may be a namesake. */
  async function findByName(write: PersonWrite, own: IsapiPerson | null): Promise<IsapiPerson | null> {
    const { member, client } = write;
    const searchedName = terminalNameOf(member.name, member.lastName);
    // The terminal still has the name from before a correction.
    const names = new Set([searchedName, own?.name.trim() || searchedName]);
    const found = new Map<string, IsapiPerson>();
    for (const name of names)
      for (const person of await client.searchPersonsByName(name))
        if (
          numberOf(person) !== member.deviceEmployeeNo &&
          !(await identity.isAnotherMember(member, person, on(write)))
        )
          found.set(numberOf(person), person);
    const person = onlyPersonOf(member, [...found.values()]);
    const isCertain = person !== undefined && (await identity.isOnlyNamesake(member, person, on(write)));
    if (found.size > 0) {
      const details = { ...whoAndWhere(write), searchedName, foundEmployeeNos: [...found.keys()], isCertain };
      auditLog('ACCESS_CONTROL_FOUND_EXISTING_BY_NAME', details);
    }
    return isCertain ? person : null;
  }

  async function findUnderHeldNumbers(write: PersonWrite, own: IsapiPerson | null): Promise<IsapiPerson[]> {
    const { member, terminal, client } = write;
    const known: IsapiPerson[] = [];
    for (const employeeNo of await heldNumbers.of(terminal.id, member.id)) {
      const person = employeeNo === member.deviceEmployeeNo ? null : await client.searchPersonOrThrow(employeeNo);
      if (person && (await identity.isMember(member, person, on(write)))) known.push(person);
      else await heldNumbers.forget(terminal.id, [employeeNo]);
    }
    if (known.length > 0 || own?.numOfFP) return known;
    const found = await findByName(write, own);
    return found ? [found] : [];
  }

  async function removeFormer(write: PersonWrite, employeeNo: string): Promise<void> {
    await ensureDeleted(write.client, employeeNo);
    await heldNumbers.forget(write.terminal.id, [employeeNo]);
    auditLog('ACCESS_CONTROL_FORMER_NUMBER_REMOVED', { ...whoAndWhere(write), employeeNo });
  }

  async function add(write: PersonWrite, preferredNumber: string | undefined): Promise<string> {
    const { member, client } = write;
    let employeeNo = preferredNumber ?? (await writer.freeNumber(write));
    for (let isSecond = false; ; isSecond = true) {
      try {
        await writer.addPersonToDevice(write, employeeNo);
        return employeeNo;
      } catch (error) {
        if (!hasErrorCode(error, 'PERSON_ALREADY_EXISTS')) throw error;
        if (isSecond) throw numberTakenError(write.terminal, employeeNo, error);
        // Another desk may have added them since the first search.
        const person = await client.searchPersonOrThrow(employeeNo);
        if (person && (await identity.isMember(member, person, on(write)))) {
          await writer.updatePersonInDevice(write, employeeNo, person);
          return employeeNo;
        }
        const ocupado = employeeNo;
        employeeNo = await writer.freeNumber(write, ocupado);
        auditLog('ACCESS_CONTROL_ADD_EMPLOYEE_NO_TAKEN', { memberId: member.id, ocupado, nuevo: employeeNo });
      }
    }
  }

  /** Null when the terminal doesn't hold the member, who may not be added. */
  return async function placePerson(write: PersonWrite, { mayAdd }: { mayAdd: boolean }): Promise<Placement | null> {
    const { member, terminal, client } = write;
    // Terminals take only digits.
    const storedNumber = /^\d+$/.test(member.deviceEmployeeNo ?? '') ? member.deviceEmployeeNo! : undefined;
    const held = storedNumber ? await client.searchPersonOrThrow(storedNumber) : null;
    const own = held && (await identity.isMember(member, held, on(write))) ? held : null;
    if (storedNumber) {
      const found = { deviceEmployeeNo: storedNumber, numOfFP: own?.numOfFP ?? 0, personFound: held !== null };
      auditLog('ACCESS_CONTROL_TRUST_DEVICE_EMPLOYEE_NO', { ...whoAndWhere(write), ...found, isMember: own !== null });
    }
    // Until the member has another number, an entry there isn't theirs.
    if (held && !own && !(await heldNumbers.holderAt(terminal.id, storedNumber!)))
      await heldNumbers.remember(terminal.id, [
        [storedNumber!, await identity.findOtherMember(member, held, on(write))],
      ]);
    const former = await findUnderHeldNumbers(write, own);
    // Without a number, the member takes that one, unless another member has it at the other doors.
    const isFree = !storedNumber && former[0] && !(await members.isEmployeeNoShared(member.id, numberOf(former[0])));
    const person = own ?? (isFree ? former.shift()! : null);
    const hasFinger = Boolean(person?.numOfFP);

    if (!hasFinger)
      // Before the present number, which the terminal may have no room for: with these the member gets in.
      for (const one of former) {
        await heldNumbers.remember(terminal.id, [[numberOf(one), member.id]]);
        await writer.updatePersonInDevice(write, numberOf(one), one);
      }
    const biometrics = (person && biometricsOf(person)) || Math.max(0, ...former.map(biometricsOf));
    if (person) {
      const employeeNo = numberOf(person);
      await writer.updatePersonInDevice(write, employeeNo, person);
      if (!own) {
        const details = { oldEmployeeNo: member.deviceEmployeeNo, newEmployeeNo: employeeNo };
        auditLog('ACCESS_CONTROL_DEVICE_EMPLOYEE_NO_RECOVERED', { ...whoAndWhere(write), ...details });
      }
      await keepNumber(write, employeeNo);
      if (hasFinger) for (const one of former) await removeFormer(write, numberOf(one));
      return { action: 'UPDATE', employeeNo, biometrics };
    }
    if (!mayAdd)
      return former[0] ? { action: 'UPDATE', employeeNo: storedNumber ?? numberOf(former[0]), biometrics } : null;
    try {
      const employeeNo = await add(write, held ? undefined : storedNumber);
      await keepNumber(write, employeeNo);
      return { action: storedNumber ? 'UPDATE' : 'ADD', employeeNo, biometrics };
    } catch (error) {
      if (former.length === 0 || !storedNumber || !hasErrorCode(error, 'DEVICE_FULL')) throw error;
      return { action: 'UPDATE', employeeNo: storedNumber, biometrics };
    }
  };
}

export type PlacePerson = ReturnType<typeof createPersonPlacement>;
