/**
 * Finds out who the people are whom a terminal holds under a number that no member of its has: a terminal that was in use
 * before, or somewhere else, has its own numbers. Whoever has the name of exactly one member of the branch is that member.
 */
import { addDaysToDay, calendarDay, type DayString } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { HeldNumbers, Holder } from './held-numbers';
import type { MemberRow, MemberRows } from './member-rows';
import { createPersonIdentity } from './person-identity';
import { esElNombreExacto, nameKey, terminalNameOf } from './person-names';
import { isMembershipUnexpired } from './validity-window';

/** A window that began so lately may be that of a sale which this computer hasn't received yet. */
const SALE_UNDERWAY_DAYS = 7;

interface Collaborators {
  members: MemberRows;
  heldNumbers: HeldNumbers;
}

export function createUnlinkedPeople({ auditLog }: AccessContext, { members, heldNumbers }: Collaborators) {
  const isOpen = ({ Valid }: IsapiPerson, today: DayString) => (calendarDay(Valid?.endTime) ?? today) >= today;

  /** For a member whose membership is over or paused. */
  function isWronglyOpen(member: MemberRow, person: IsapiPerson, own: IsapiPerson | null, today: DayString): boolean {
    const paidUntil = calendarDay(member.membershipExpirationDate);
    if (!paidUntil || !isOpen(person, today) || (own && isOpen(own, today))) return false;
    const began = calendarDay(person.Valid?.beginTime) ?? paidUntil;
    return began <= paidUntil || began <= addDaysToDay(today, -SALE_UNDERWAY_DAYS);
  }

  /** Remembers who they are, and gives the members whose window there must be written. */
  return async function recognise(
    door: AccessControlDevice,
    unknown: readonly IsapiPerson[],
    persons: ReadonlyMap<string, IsapiPerson>,
    today: DayString,
  ): Promise<string[]> {
    if (unknown.length === 0 || !door.branchId) return [];
    const numbers = JSON.stringify(unknown.map(({ employeeNo }) => employeeNoText(employeeNo)));
    const inNumbers = 'm.device_employee_no IN (SELECT value FROM json_each(?))';
    const owners = groupBy(await members.where(inNumbers, [numbers]), (owner) => owner.deviceEmployeeNo!);
    const branch = await members.where('m.preferred_branch_id = ?', [door.branchId], { isLong: true });
    const namesakes = groupBy(branch, ({ name, lastName }) => nameKey(terminalNameOf(name, lastName)));
    const { isMember, isOnlyNamesake } = createPersonIdentity({
      heldNumbers,
      namesakesOf: async (name) => namesakes.get(nameKey(name)) ?? [],
    });

    const personAt = (employeeNo: string) => persons.get(employeeNo) ?? null;
    const on = { deviceId: door.id, personAt };
    const ownEntry = (member: MemberRow) => {
      const own = member.deviceEmployeeNo ? personAt(member.deviceEmployeeNo) : null;
      return own && esElNombreExacto(own.name, member.name, member.lastName) ? own : null;
    };
    const holders: Holder[] = [];
    const strangers: IsapiPerson[] = [];
    const recognised: { person: IsapiPerson; member: MemberRow }[] = [];
    for (const person of unknown) {
      const employeeNo = employeeNoText(person.employeeNo);
      const holder = await heldNumbers.holderAt(door.id, employeeNo);
      const member = holder && branch.find(({ id }) => id === holder);
      const present = await Promise.all((owners.get(employeeNo) ?? []).map((owner) => isMember(owner, person, on)));
      if (member && (await isMember(member, person, on))) recognised.push({ person, member });
      else if (present.includes(true)) holders.push([employeeNo, undefined]);
      else {
        strangers.push(person);
        holders.push([employeeNo, owners.has(employeeNo) ? null : undefined]);
      }
    }
    for (const [name, [person, ...others]] of groupBy(strangers, (one) => nameKey(one.name))) {
      if (others.length > 0) continue;
      for (const member of namesakes.get(name) ?? [])
        if (!member.esPersonal && !ownEntry(member)?.numOfFP && (await isOnlyNamesake(member, person, on)))
          recognised.push({ person, member });
    }

    const toWrite: string[] = [];
    for (const { person, member } of recognised) {
      const employeeNo = employeeNoText(person.employeeNo);
      holders.push([employeeNo, member.id]);
      if (isMembershipUnexpired(member, today) || isWronglyOpen(member, person, ownEntry(member), today))
        toWrite.push(member.id);
    }
    if (recognised.length > 0)
      auditLog('ACCESS_CONTROL_PEOPLE_RECOGNISED', {
        deviceId: door.id,
        reconocidos: recognised.length,
        porEscribir: toWrite.length,
      });
    await heldNumbers.remember(door.id, holders);
    return toWrite;
  };
}

export type RecognisePeople = ReturnType<typeof createUnlinkedPeople>;
