/**
 * Whose person a terminal holds. The number alone doesn't tell: two desks can give out one number twice, and a terminal
 * may come with people of its own.
 */
import { calendarDay } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { IsapiClient } from '../isapi/isapi-client';
import { biometricsOf, employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { HeldNumbers } from './held-numbers';
import type { KnownNames } from './known-names';
import type { MemberRow, MemberRows } from './member-rows';
import { esElMismoNombre, esElNombreExacto, nameKey, terminalNameOf } from './person-names';

/** The terminal that holds the person, and whom else it holds. */
export interface PersonsOn {
  deviceId: string;
  personAt: (employeeNo: string) => Promise<IsapiPerson | null> | IsapiPerson | null;
  /** Those of exactly that name. */
  personsNamed: (name: string) => Promise<IsapiPerson[]> | IsapiPerson[];
}

export const personsOnTerminal = (
  deviceId: string,
  client: Pick<IsapiClient, 'searchPersonOrThrow' | 'searchPersonsByName'>,
): PersonsOn => ({ deviceId, personAt: client.searchPersonOrThrow, personsNamed: client.searchPersonsByName });

/** For a terminal whose list was read already. */
export function personsInList(deviceId: string, persons: ReadonlyMap<string, IsapiPerson>) {
  let byName: ReadonlyMap<string, IsapiPerson[]> | undefined;
  return {
    deviceId,
    personAt: (employeeNo: string) => persons.get(employeeNo) ?? null,
    personsNamed(name: string) {
      byName ??= groupBy([...persons.values()], (person) => nameKey(person.name));
      return byName.get(nameKey(name)) ?? [];
    },
  };
}

/** As another desk adds a member: without finger or face, and with the days of the membership. */
const isJustAdded = (member: MemberRow, person: IsapiPerson): boolean =>
  biometricsOf(person) === 0 &&
  calendarDay(person.Valid?.beginTime) ===
    calendarDay(member.membershipCoverageStartDate || member.membershipStartDate) &&
  calendarDay(person.Valid?.endTime) === calendarDay(member.membershipExpirationDate);

/** Of several persons with the member's name none is taken. One whom another desk has just added doesn't count. */
export function onlyPersonOf(member: MemberRow, persons: readonly IsapiPerson[]): IsapiPerson | undefined {
  const candidates = persons.length > 1 ? persons.filter((person) => !isJustAdded(member, person)) : persons;
  return candidates.length === 1 ? candidates[0] : undefined;
}

const hasExactly = ({ name, lastName }: MemberRow, person: IsapiPerson | null | undefined) =>
  esElNombreExacto(person?.name, name, lastName);

interface Collaborators {
  heldNumbers: Pick<HeldNumbers, 'holderAt'>;
  knownNames: Pick<KnownNames, 'memberAt'>;
  members: Pick<MemberRows, 'namesakesOf' | 'where' | 'isEmployeeNoShared'>;
}

export function createPersonIdentity({ heldNumbers, knownNames, members }: Collaborators) {
  const others = async (member: MemberRow, person: IsapiPerson) =>
    (await members.namesakesOf(person.name)).filter(({ id }) => id !== member.id);

  /** The terminal has somebody of exactly the member's name whom no number explains. */
  async function isElsewhere(member: MemberRow, employeeNo: string, on: PersonsOn): Promise<boolean> {
    for (const person of await on.personsNamed(terminalNameOf(member.name, member.lastName))) {
      const number = employeeNoText(person.employeeNo);
      const isExplained =
        number === employeeNo ||
        number === member.deviceEmployeeNo ||
        Boolean(await heldNumbers.holderAt(on.deviceId, number)) ||
        (await members.isEmployeeNoShared(member.id, number));
      if (!isExplained) return true;
    }
    return false;
  }

  /** For a person under a number that is, or was, the member's. A name that was corrected since still counts. */
  async function isMember(member: MemberRow, person: IsapiPerson, on: PersonsOn): Promise<boolean> {
    const employeeNo = employeeNoText(person.employeeNo);
    const holder = await heldNumbers.holderAt(on.deviceId, employeeNo);
    if (holder && holder !== member.id) return false;
    // A deleted account has no name any more, and its number must be enough to close the door.
    if (!member.name) return holder !== null;
    if (hasExactly(member, person)) return true;
    if (holder === null) return false;
    if ((await knownNames.memberAt(on.deviceId, employeeNo, person.name)) === member.id) return true;
    if (!esElMismoNombre(person.name, member.name, member.lastName)) return false;
    if (await isElsewhere(member, employeeNo, on)) return false;
    // It may be the whole name of a relative, who then has no other entry here.
    for (const other of await others(member, person)) {
      const number = other.deviceEmployeeNo;
      if (!number && other.membershipStatus !== 'ACTIVE') continue;
      if (!number || number === employeeNo || !hasExactly(other, await on.personAt(number))) return false;
    }
    return true;
  }

  /** The other member who the person is, under that member's number or under an earlier one. */
  async function findOtherMember(member: MemberRow, person: IsapiPerson, on: PersonsOn): Promise<string | null> {
    const employeeNo = employeeNoText(person.employeeNo);
    const holder = await heldNumbers.holderAt(on.deviceId, employeeNo);
    if (holder) return holder === member.id ? null : holder;
    for (const other of await members.where('m.device_employee_no = ? AND m.id <> ?', [employeeNo, member.id]))
      if (await isMember(other, person, on)) return other.id;
    return null;
  }

  return {
    isMember,
    findOtherMember,
    isAnotherMember: async (member: MemberRow, person: IsapiPerson, on: PersonsOn): Promise<boolean> =>
      (await findOtherMember(member, person, on)) !== null,

    /** Two members have both the number and the name, so either may be meant. */
    isSharedWithNamesake: async (member: MemberRow, person: IsapiPerson): Promise<boolean> =>
      (await others(member, person)).some(
        ({ deviceEmployeeNo }) => deviceEmployeeNo === employeeNoText(person.employeeNo),
      ),

    /** For a person of the member's exact name under another number: whether nobody else of the branch can be meant. */
    async isOnlyNamesake(member: MemberRow, person: IsapiPerson, { personAt }: PersonsOn): Promise<boolean> {
      for (const other of await others(member, person)) {
        if (other.branchId !== member.branchId) continue;
        const own = other.deviceEmployeeNo ? await personAt(other.deviceEmployeeNo) : null;
        if (!own || !hasExactly(other, own)) return false;
        // Without a finger or a face under their number, this may be theirs, from before they had that number.
        if (!own.numOfFP && (person.numOfFP || (person.numOfFace && !own.numOfFace))) return false;
      }
      return true;
    },
  };
}

export type PersonIdentity = ReturnType<typeof createPersonIdentity>;
