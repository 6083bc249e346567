/** Finds out which person on a terminal is the member, by number or else by name, and writes them there. */
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { MemberRows } from './member-rows';
import { terminalNameOf } from './person-names';
import { ownNumberTakenError, type PersonWrite, type PersonWriter } from './person-writer';

export interface Placement {
  action: 'ADD' | 'UPDATE';
  employeeNo: string;
  numOfFP: number;
}

const REJECTED_UPDATE_DETAIL =
  'La persona SÍ está en el terminal con este mismo número: lo que el aparato rechazó es el contenido de la actualización, no la identidad. La vigencia NO quedó escrita.';

const numberOf = (person: IsapiPerson) => employeeNoText(person.employeeNo);

const whoAndWhere = ({ member, terminal }: PersonWrite) => ({
  memberId: member.id,
  memberNumber: member.memberNumber,
  deviceId: terminal.id,
});

export function createPersonPlacement(
  { auditLog }: AccessContext,
  { members, writer }: { members: MemberRows; writer: PersonWriter },
) {
  const nameOf = ({ member }: PersonWrite) => terminalNameOf(member.name, member.lastName);

  /** A person whose number another member holds is a namesake: rewriting them would take their door and fingerprints. */
  async function findByName(write: PersonWrite): Promise<IsapiPerson | null> {
    for (const person of await write.client.searchPersonsByName(nameOf(write)))
      if (!(await members.isEmployeeNoShared(write.member.id, numberOf(person)))) return person;
    return null;
  }

  /** At once, not after the last terminal: the next terminal and the fingerprint upload read the number. */
  async function persistDeviceIdentityEarly(memberId: string, employeeNo: string): Promise<void> {
    try {
      await members.write(memberId, { employeeNo });
    } catch (error) {
      auditLog('ACCESS_CONTROL_EARLY_PERSIST_FAILED', { memberId, employeeNo, error: messageOf(error) });
    }
  }

  async function add(write: PersonWrite, ownNumber?: string): Promise<string> {
    const employeeNo = await writer.addPersonToDevice(write, ownNumber, findByName);
    await persistDeviceIdentityEarly(write.member.id, employeeNo);
    return employeeNo;
  }

  async function adopt(write: PersonWrite, person: IsapiPerson): Promise<string> {
    const employeeNo = numberOf(person);
    await writer.updatePersonInDevice(write, employeeNo, person);
    await members.write(write.member.id, { employeeNo });
    auditLog('ACCESS_CONTROL_DEVICE_EMPLOYEE_NO_RECOVERED', {
      ...whoAndWhere(write),
      oldEmployeeNo: write.member.deviceEmployeeNo,
      newEmployeeNo: employeeNo,
    });
    return employeeNo;
  }

  async function afterRefusedUpdate(write: PersonWrite, attemptedEmployeeNo: string, error: unknown): Promise<string> {
    const attempt = { ...whoAndWhere(write), attemptedEmployeeNo };
    auditLog('ACCESS_CONTROL_UPDATE_FAILED', { ...attempt, error: messageOf(error) });
    const person = await findByName(write);
    if (!person) {
      auditLog('ACCESS_CONTROL_USER_NOT_FOUND_ADDING', { ...whoAndWhere(write), searchedName: nameOf(write) });
      return add(write, attemptedEmployeeNo);
    }
    if (numberOf(person) === attemptedEmployeeNo) {
      auditLog('ACCESS_CONTROL_UPDATE_REJECTED_BY_DEVICE', { ...attempt, detalle: REJECTED_UPDATE_DETAIL });
      throw error;
    }
    const found = { foundEmployeeNo: numberOf(person), foundName: person.name };
    auditLog('ACCESS_CONTROL_FOUND_BY_NAME_AFTER_UPDATE_FAILED', { ...attempt, ...found });
    return adopt(write, person);
  }

  async function identify(write: PersonWrite): Promise<IsapiPerson | null> {
    const { deviceEmployeeNo } = write.member;
    if (deviceEmployeeNo) {
      const person = await write.client.searchPerson(deviceEmployeeNo);
      const found = { deviceEmployeeNo, numOfFP: person?.numOfFP ?? 0, personFound: person !== null };
      auditLog('ACCESS_CONTROL_TRUST_DEVICE_EMPLOYEE_NO', { ...whoAndWhere(write), ...found });
      if (person && (await members.isAnotherMembersPerson(write.member.id, person)))
        throw ownNumberTakenError(write.terminal, deviceEmployeeNo);
      return person;
    }
    const person = await findByName(write);
    if (person) {
      const found = { originalEmployeeNo: null, foundEmployeeNo: numberOf(person), searchedName: nameOf(write) };
      auditLog('ACCESS_CONTROL_FOUND_EXISTING_BY_NAME', { ...whoAndWhere(write), ...found });
    }
    return person;
  }

  /** Null when the terminal doesn't hold the member, who may not be added. */
  return async function placePerson(write: PersonWrite, { mayAdd }: { mayAdd: boolean }): Promise<Placement | null> {
    const storedNumber = write.member.deviceEmployeeNo;
    if (!storedNumber && !mayAdd) return null;
    const person = await identify(write);
    const employeeNo = person ? numberOf(person) : storedNumber;
    if (!employeeNo) return { action: 'ADD', employeeNo: await add(write), numOfFP: 0 };

    const updated = { action: 'UPDATE', employeeNo, numOfFP: person?.numOfFP ?? 0 } as const;
    try {
      if (person && !storedNumber) await adopt(write, person);
      else await writer.updatePersonInDevice(write, employeeNo, person);
      return updated;
    } catch (error) {
      // Terminals refuse the update of an absent person in either way.
      const text = messageOf(error);
      const isAbsent = text.includes('NOT_FOUND') || (!person && text.includes('INVALID_REQUEST'));
      if (!isAbsent) throw error;
      return mayAdd ? { ...updated, employeeNo: await afterRefusedUpdate(write, employeeNo, error) } : null;
    }
  };
}

export type PlacePerson = ReturnType<typeof createPersonPlacement>;
