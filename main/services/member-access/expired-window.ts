/**
 * The repair of a refused credential while other desks may know more than this one. Then a terminal's own entry tells
 * whether only time has passed since this desk's rows were written there. Anything else is a change made at another desk.
 */
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { IsapiClient, IsapiPerson } from '../isapi/isapi-client';
import { employeeNoText } from '../isapi/isapi-person';
import type { BranchTerminals } from './branch-terminals';
import type { HeldNumbers } from './held-numbers';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import { type PersonIdentity, personsOnTerminal } from './person-identity';
import type { PersonWriter } from './person-writer';
import type { StaffAccess } from './staff-access';
import {
  coversToday,
  isMembershipCurrent,
  storedWindow,
  type TerminalValidWindow,
  VENTANA_CENTINELA,
  windowOfDays,
} from './validity-window';

/** Of every period and employment, whatever became of it: a terminal that was off may still hold its window. */
const LAST_DAYS_SQL = `SELECT expiration_date AS lastDay FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND +deleted_at IS NULL
  UNION SELECT end_date FROM "EMPLOYEES" WHERE user_id = ? AND +deleted_at IS NULL`;

interface Collaborators {
  members: Pick<MemberRows, 'get' | 'today'>;
  terminals: BranchTerminals;
  lock: MemberLock;
  staff: Pick<StaffAccess, 'windowByEmployment'>;
  heldNumbers: Pick<HeldNumbers, 'of'>;
  identity: Pick<PersonIdentity, 'isMember'>;
  writer: Pick<PersonWriter, 'updatePersonInDevice'>;
}

export function createExpiredWindows({ replica, auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, lock, staff, heldNumbers, identity, writer } = collaborators;

  /** Null for somebody whom this desk's rows don't let in today. */
  async function windowOf(member: MemberRow, today: DayString): Promise<TerminalValidWindow | null> {
    const employment = await staff.windowByEmployment(member);
    if (!employment) return isMembershipCurrent(member, today) ? storedWindow(member) : null;
    return coversToday(employment, today) ? windowOfDays(employment) : null;
  }

  async function pastLastDaysOf({ userId }: MemberRow, today: DayString): Promise<Set<DayString | null>> {
    const rows = await replica.getAll<{ lastDay: string | null }>(LAST_DAYS_SQL, [userId, userId]);
    const days = rows.map(({ lastDay }) => calendarDay(lastDay));
    return new Set(days.filter((day) => day && day < today && day !== calendarDay(VENTANA_CENTINELA.endTime)));
  }

  /** Under the number that they have, and under those that only this terminal knows them by. */
  async function entriesOf(member: MemberRow, door: AccessControlDevice, client: IsapiClient): Promise<IsapiPerson[]> {
    const entries: IsapiPerson[] = [];
    for (const employeeNo of new Set([member.deviceEmployeeNo, ...(await heldNumbers.of(door.id, member.id))])) {
      const person = employeeNo ? await client.searchPersonOrThrow(employeeNo) : null;
      if (person && (await identity.isMember(member, person, personsOnTerminal(door.id, client)))) entries.push(person);
    }
    return entries;
  }

  async function renewUnlocked(memberId: string): Promise<number> {
    const member = await members.get(memberId);
    if (!member?.branchId) return 0;
    const today = await members.today();
    const window = await windowOf(member, today);
    if (!window) return 0;
    const lastDays = await pastLastDaysOf(member, today);
    const hasOnlyExpired = ({ Valid }: IsapiPerson) =>
      Valid?.enable === true && lastDays.has(calendarDay(Valid.endTime));
    // So that the terminal's own name of them stays.
    const unnamed = { ...member, name: null, lastName: null };

    let renewed = 0;
    for (const door of await terminals.ofBranch(member.branchId)) {
      try {
        if (!(await terminals.isDeviceReachable(door))) continue;
        const client = await terminals.quickClientFor(door);
        const entries = await entriesOf(member, door, client);
        if (entries.length === 0 || !entries.every(hasOnlyExpired)) continue;
        for (const person of entries)
          await writer.updatePersonInDevice(
            { member: unnamed, window, terminal: door, client },
            employeeNoText(person.employeeNo),
            person,
          );
        renewed++;
      } catch (error) {
        auditLog('ACCESS_CONTROL_EXPIRED_WINDOW_ERROR', { memberId, deviceId: door.id, error: messageOf(error) });
      }
    }
    return renewed;
  }

  /** Answers on how many terminals the member has a new window. */
  return (memberId: string): Promise<number> => lock.withMemberLock(memberId, () => renewUnlocked(memberId));
}

export type RenewExpiredWindows = ReturnType<typeof createExpiredWindows>;
