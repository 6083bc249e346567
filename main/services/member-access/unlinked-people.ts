/**
 * Finds out who the people are whom a terminal holds under a number that no member of its has: a terminal that was in use
 * before, or somewhere else, has its own numbers. Whoever has the name of exactly one member of the branch is that member.
 */
import { addDaysToDay, calendarDay, type DayString } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import { accionDeCorte } from './cut-action';
import { type FormerBranch, hasLeftBranch } from './former-branch';
import type { HeldNumbers, Holder } from './held-numbers';
import type { KnownNames } from './known-names';
import type { MemberRow, MemberRows } from './member-rows';
import { createPersonIdentity, onlyPersonOf, personsInList } from './person-identity';
import { esElNombreExacto, nameKey } from './person-names';
import { type StaffAccess, WHOEVER_WORKED_HERE } from './staff-access';
import { isMembershipUnexpired, isOpenOnTerminal } from './validity-window';

/** A window that began so lately may be that of a sale which this computer hasn't received yet. */
const SALE_UNDERWAY_DAYS = 7;

interface Recognised {
  person: IsapiPerson;
  member: MemberRow;
  /** The person under the member's present number, on the same terminal. */
  own: IsapiPerson | null;
}

/** The end of a membership without dates, and the begin of an entry without a limit. */
const LONG_AGO = '2000-01-01';

/**
 * Over the alias m: former staff, and whoever got the money back. Of anybody else without a membership, as the owner, a
 * terminal that was in use before may know more than this program.
 */
const HAD_A_WAY_IN = `(${WHOEVER_WORKED_HERE}
  OR EXISTS (SELECT 1 FROM "MEMBERSHIP_HISTORY" h WHERE h.user_id = m.user_id AND +h.status = 'CANCELLED'))`;

/**
 * The terminal lacks the window of a paid membership, or admits somebody whose membership is over or paused.
 * @param lastDay of the membership; null where it isn't known to be over
 */
function mustWrite({ person, member, own }: Recognised, lastDay: DayString | null, today: DayString): boolean {
  if (isMembershipUnexpired(member, today)) return true;
  const { enable, beginTime } = person.Valid ?? {};
  const began = enable === false ? LONG_AGO : calendarDay(beginTime);
  if (!began || !lastDay || !isOpenOnTerminal(person, today)) return false;
  // Under the present number, a sale's window begins after the last membership or extends it.
  if (person === own)
    return began <= lastDay && began !== calendarDay(member.membershipCoverageStartDate ?? member.membershipStartDate);
  const isSaleUnderway = began > lastDay && began > addDaysToDay(today, -SALE_UNDERWAY_DAYS);
  return !isSaleUnderway && !(own && isOpenOnTerminal(own, today));
}

interface Collaborators {
  members: MemberRows;
  heldNumbers: HeldNumbers;
  knownNames: KnownNames;
  staff: Pick<StaffAccess, 'resolveStaffAccess'>;
  formerBranch: Pick<FormerBranch, 'noteOpenDoor'>;
}

export function createUnlinkedPeople({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, heldNumbers, knownNames, staff, formerBranch } = collaborators;

  /** Until their last day. Of an employment whose end can't be read, nothing tells that it is over. */
  async function entersByEmployment({ id, esPersonal }: MemberRow, today: DayString): Promise<boolean> {
    const employment = esPersonal ? await staff.resolveStaffAccess(id) : null;
    return Boolean(esPersonal) && !(employment && employment.expirationDate < today);
  }

  /** The members without a membership's dates who had a way in before. */
  async function findTurnedAway(recognised: readonly Recognised[]): Promise<Set<string>> {
    const undated = recognised.filter(({ member }) => !member.membershipExpirationDate);
    const ids = JSON.stringify(undated.map(({ member }) => member.id));
    const rows = await members.where(`m.id IN (SELECT value FROM json_each(?)) AND ${HAD_A_WAY_IN}`, [ids]);
    return new Set(rows.map(({ id }) => id));
  }

  async function noteFormerStaff(door: AccessControlDevice, recognised: readonly Recognised[], today: DayString) {
    const open = recognised.filter(
      ({ person, member }) => hasLeftBranch(member, door) && isOpenOnTerminal(person, today),
    );
    if (open.length === 0) return;
    const ids = JSON.stringify(open.map(({ member }) => member.id));
    const rows = await members.where(`m.id IN (SELECT value FROM json_each(?)) AND ${WHOEVER_WORKED_HERE}`, [ids]);
    const worked = new Set(rows.map(({ id }) => id));
    for (const { person, member } of open)
      if (worked.has(member.id)) await formerBranch.noteOpenDoor(door, employeeNoText(person.employeeNo), member.id);
  }

  /** Remembers who they are, and gives the members who must be written there. */
  return async function recognisePeople(
    door: AccessControlDevice,
    unknown: readonly IsapiPerson[],
    persons: ReadonlyMap<string, IsapiPerson>,
    findNamesakes: MemberRows['namesakesOf'],
    today: DayString,
  ): Promise<string[]> {
    if (unknown.length === 0 || !door.branchId) return [];
    const numbers = JSON.stringify(unknown.map(({ employeeNo }) => employeeNoText(employeeNo)));
    const inNumbers = 'm.device_employee_no IN (SELECT value FROM json_each(?))';
    const owners = groupBy(await members.where(inNumbers, [numbers]), (owner) => owner.deviceEmployeeNo!);
    const namesakesOf = async (name: string) =>
      (await findNamesakes(name)).filter(({ branchId }) => branchId === door.branchId);
    const { isMember, isOnlyNamesake } = createPersonIdentity({
      heldNumbers,
      knownNames,
      members: { ...members, namesakesOf },
    });

    const on = personsInList(door.id, persons);
    const pair = (person: IsapiPerson, member: MemberRow): Recognised => {
      const own = member.deviceEmployeeNo ? on.personAt(member.deviceEmployeeNo) : null;
      return { person, member, own: own && esElNombreExacto(own.name, member.name, member.lastName) ? own : null };
    };
    const holders: Holder[] = [];
    const recognised: Recognised[] = [];
    const strangers: IsapiPerson[] = [];
    for (const person of unknown) {
      const employeeNo = employeeNoText(person.employeeNo);
      // Another desk may have given the member a new number since.
      const holder =
        (await heldNumbers.holderAt(door.id, employeeNo)) ??
        (await knownNames.memberAt(door.id, employeeNo, person.name));
      const remembered = holder ? await members.get(holder) : null;
      const candidates = [...(remembered ? [remembered] : []), ...(owners.get(employeeNo) ?? [])];
      let member: MemberRow | undefined;
      for (const one of candidates) if (!member && (await isMember(one, person, on))) member = one;
      if (member) recognised.push(pair(person, member));
      else {
        strangers.push(person);
        holders.push([employeeNo, owners.has(employeeNo) ? null : undefined]);
      }
    }
    for (const [name, sameName] of groupBy(strangers, (one) => nameKey(one.name))) {
      if (!name) continue;
      for (const member of await namesakesOf(name)) {
        const person = onlyPersonOf(member, sameName);
        if (person && !pair(person, member).own?.numOfFP && (await isOnlyNamesake(member, person, on)))
          recognised.push(pair(person, member));
      }
    }

    const turnedAway = await findTurnedAway(recognised);
    const toWrite: string[] = [];
    for (const one of recognised) {
      const { person, member, own } = one;
      const isOver = turnedAway.has(member.id) || accionDeCorte(member.membershipStatus) !== null;
      const lastDay = calendarDay(member.membershipExpirationDate) ?? (isOver ? LONG_AGO : null);
      // A sync doesn't reach the door of a former branch.
      const isDue =
        member.branchId === door.branchId &&
        mustWrite(one, lastDay, today) &&
        !(await entersByEmployment(member, today));
      if (isDue) toWrite.push(member.id);
      holders.push([employeeNoText(person.employeeNo), person === own && !isDue ? undefined : member.id]);
    }
    const counts = { reconocidos: recognised.length, porEscribir: toWrite.length };
    if (toWrite.length > 0) auditLog('ACCESS_CONTROL_PEOPLE_RECOGNISED', { deviceId: door.id, ...counts });
    await heldNumbers.remember(door.id, holders);
    await noteFormerStaff(door, recognised, today);
    const inPlace = recognised.filter(({ person, own }) => person === own);
    await knownNames.remember(
      door.id,
      inPlace.map(({ person, member }) => ({
        employeeNo: employeeNoText(person.employeeNo),
        memberId: member.id,
        name: person.name,
      })),
    );
    return toWrite;
  };
}

export type RecognisePeople = ReturnType<typeof createUnlinkedPeople>;
