/**
 * Most changes of a membership tell no terminal: a freeze, an import, a sale on another computer. This scan compares
 * each terminal's windows with the replica's and queues the members who differ.
 */
import { calendarDay, type DayString, parseDay } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { employeeNoText, type IsapiPerson } from '../isapi/isapi-person';
import type { BranchTerminals } from './branch-terminals';
import { accionDeCorte, IS_CUT, isUnknownStatus } from './cut-action';
import { hasLeftBranch } from './former-branch';
import type { HeldNumbers } from './held-numbers';
import type { KnownName, KnownNames } from './known-names';
import type { MemberRow, MemberRows } from './member-rows';
import { createPersonIdentity, personsInList } from './person-identity';
import { esElMismoNombre, esElNombreExacto } from './person-names';
import { membershipDecides, type StaffAccess } from './staff-access';
import { hasNoEnd, isStaffValidityDueForRenewal, STAFF_MEMBER_EXISTS } from './staff-rules';
import type { SyncOutbox } from './sync-outbox';
import type { RecognisePeople } from './unlinked-people';
import {
  isOpenOnTerminal,
  storedWindow,
  type TerminalValidWindow,
  VENTANA_CENTINELA,
  windowOfDays,
} from './validity-window';
import { withdrawnMembers } from './withdrawn-window';

const MAX_QUEUED_PER_SCAN = 50;
/** Persons whose window on the terminal ends on this day are queued first. */
const NO_WINDOW_DAY = '2000-01-01';

const COMPARED = `m.device_employee_no IS NOT NULL AND NOT ${STAFF_MEMBER_EXISTS}
  AND (m.membership_status = 'ACTIVE' AND m.membership_expiration_date IS NOT NULL OR ${IS_CUT})`;

interface Expected {
  member: MemberRow;
  /** "paused" and "withdrawn" are only ever written on the doors of the member's own branch. */
  kind: 'active' | 'staff' | 'paused' | 'withdrawn' | 'cancelled';
  window: TerminalValidWindow;
  /** Of somebody who works here. A terminal that holds it is right, also if a membership gives fewer days. */
  employment?: TerminalValidWindow;
  /** The terminals hold the window of a sale that the replica doesn't show yet. */
  hasPendingSale: boolean;
}

const mayEnter = ({ kind }: Expected) => kind === 'active' || kind === 'staff';

function appliesTo({ member, kind }: Expected, door: AccessControlDevice): boolean {
  if (kind === 'active' || kind === 'cancelled' || door.branchId === member.branchId) return true;
  return kind === 'staff' && hasLeftBranch(member, door);
}

/** A terminal may add its zone after the seconds. */
const isSameTime = (held: unknown, wanted: string) => typeof held === 'string' && held.slice(0, 19) === wanted;

const isSameEmployment = ({ beginTime, endTime }: TerminalValidWindow, { Valid }: IsapiPerson, today: DayString) =>
  isSameTime(Valid?.beginTime, beginTime) &&
  (hasNoEnd(calendarDay(endTime), today)
    ? !isStaffValidityDueForRenewal(Valid?.endTime, parseDay(today).getTime())
    : isSameTime(Valid?.endTime, endTime));

/** Which end of the window differs; null when the terminal is right. */
function driftOf({ kind, window, employment }: Expected, person: IsapiPerson, today: DayString): string | null {
  const { Valid } = person;
  if (kind === 'cancelled') return 'cancelado';
  if (kind === 'withdrawn') return isOpenOnTerminal(person, today) ? 'fin' : null;
  if (employment && isSameEmployment(employment, person, today)) return null;
  const [sameBegin, sameEnd] = [
    isSameTime(Valid?.beginTime, window.beginTime),
    isSameTime(Valid?.endTime, window.endTime),
  ];
  if (sameEnd) return sameBegin ? null : 'inicio';
  return sameBegin ? 'fin' : 'ambos';
}

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  staff: Pick<StaffAccess, 'presentStaff' | 'resolveStaffAccess'>;
  outbox: Pick<SyncOutbox, 'tieneVentaPendiente' | 'enqueueMany'>;
  heldNumbers: HeldNumbers;
  knownNames: KnownNames;
  recognisePeople: RecognisePeople;
}

export function createDriftScan({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, staff, outbox, heldNumbers, knownNames, recognisePeople } = collaborators;

  async function expectedOf(member: MemberRow, today: DayString): Promise<Expected | null> {
    const days = member.esPersonal ? await staff.resolveStaffAccess(member.id) : null;
    if (days && !membershipDecides(member, days, today)) {
      const window = windowOfDays(days);
      const hasPendingSale = await outbox.tieneVentaPendiente(member.id);
      return { member, kind: 'staff', window, employment: window, hasPendingSale };
    }
    const paidUntil = calendarDay(member.membershipExpirationDate) ?? today;
    const isLonger = days && days.startDate <= today && days.expirationDate >= paidUntil;
    const employment = isLonger ? windowOfDays(days) : undefined;
    if (member.membershipStatus === 'ACTIVE') {
      try {
        return { member, kind: 'active', window: storedWindow(member), employment, hasPendingSale: false };
      } catch {
        // A date that can't be read can't be written either, and must not stop the scan of everybody else.
        return null;
      }
    }
    // Staff whose last day can't be read, and statuses of a newer server: nothing tells what they should have.
    if (member.esPersonal || isUnknownStatus(member.membershipStatus)) return null;
    const action = accionDeCorte(member.membershipStatus);
    const kind = action === 'BORRAR' ? 'cancelled' : action ? 'paused' : 'withdrawn';
    const hasPendingSale = !member.isAccountSuspended && (await outbox.tieneVentaPendiente(member.id));
    return { member, kind, window: VENTANA_CENTINELA, hasPendingSale };
  }

  async function expectedOfAll(rows: MemberRow[], today: DayString): Promise<Expected[]> {
    const shared = await members.sharedEmployeeNos();
    const all: Expected[] = [];
    for (const member of rows) {
      const expected = await expectedOf(member, today);
      const number = member.deviceEmployeeNo!;
      // Cutting a shared number would take the door from the other member.
      if (expected && (mayEnter(expected) || !shared.has(number))) all.push(expected);
    }
    return all;
  }

  async function compare(
    door: AccessControlDevice,
    all: Expected[],
    namesakesOf: MemberRows['namesakesOf'],
    today: DayString,
  ) {
    const identity = createPersonIdentity({ heldNumbers, knownNames, members: { ...members, namesakesOf } });
    const isOwn = ({ member }: Expected) => member.branchId === door.branchId;
    // Of two members with one number and one name, the one of the door's branch.
    const ownFirst = [...all.filter(isOwn), ...all.filter((one) => !isOwn(one))];
    const byNumber = groupBy(ownFirst, ({ member }) => member.deviceEmployeeNo!);
    const byMember = new Map(all.map((one) => [one.member.id, one]));
    const listed = await (await terminals.clientFor(door)).getAllPersons();
    const persons = new Map(listed.map((person) => [employeeNoText(person.employeeNo), person]));
    const on = personsInList(door.id, persons);
    const { personAt } = on;

    async function whoIs(employeeNo: string, person: IsapiPerson): Promise<Expected | undefined> {
      const holder = byMember.get((await heldNumbers.holderAt(door.id, employeeNo)) ?? '');
      for (const one of holder ? [holder] : (byNumber.get(employeeNo) ?? []))
        if (await identity.isMember(one.member, person, on)) return one;
      return undefined;
    }

    /** Then a sync removes the person under their former number. */
    async function hasFingerElsewhere(member: MemberRow, employeeNo: string): Promise<boolean> {
      const own = member.deviceEmployeeNo === employeeNo ? null : personAt(member.deviceEmployeeNo!);
      return Boolean(own?.numOfFP) && identity.isMember(member, own!, on);
    }

    /** What a sync puts right of it. */
    async function wrongIdentityOf(member: MemberRow, employeeNo: string, person: IsapiPerson) {
      if (await hasFingerElsewhere(member, employeeNo)) return 'número';
      const { name, lastName } = member;
      const hasName =
        !name || esElNombreExacto(person.name, name, lastName) || esElMismoNombre(person.name, name, lastName);
      // Known here by a former name, which another computer may never have seen.
      return hasName ? null : 'nombre';
    }

    const seen = new Set<Expected>();
    const inPlace = new Set<Expected>();
    const names: KnownName[] = [];
    const unknown: IsapiPerson[] = [];
    const drifted: { memberId: string; hasNoWindow: boolean; hasMoved: boolean }[] = [];
    for (const [employeeNo, person] of persons) {
      const known = await whoIs(employeeNo, person);
      if (!known) unknown.push(person);
      else if (employeeNo === known.member.deviceEmployeeNo) {
        inPlace.add(known);
        const { id: memberId, name, lastName } = known.member;
        if (esElNombreExacto(person.name, name, lastName)) names.push({ employeeNo, memberId, name: person.name });
      }
      if (!known || !appliesTo(known, door)) continue;
      const isFormerStaff = known.kind === 'staff' && hasLeftBranch(known.member, door);
      const expected = isFormerStaff ? { ...known, kind: 'withdrawn' as const } : known;
      seen.add(expected);
      const wrongIdentity = isOwn(expected) && (await wrongIdentityOf(expected.member, employeeNo, person));
      const extremo = !expected.hasPendingSale && (wrongIdentity || driftOf(expected, person, today));
      if (!extremo) continue;
      const memberId = expected.member.id;
      const hasMoved = expected.kind === 'active' && expected.member.branchId !== null && !isOwn(expected);
      drifted.push({ memberId, hasMoved, hasNoWindow: calendarDay(person.Valid?.endTime) === NO_WINDOW_DAY });
      auditLog('ACCESS_CONTROL_VALIDITY_DRIFT_FOUND', {
        memberId,
        deviceId: door.id,
        extremo,
        inicioEnTerminal: person.Valid?.beginTime,
        inicioEnSistema: expected.window.beginTime,
        finEnTerminal: person.Valid?.endTime,
        finEnSistema: expected.window.endTime,
      });
    }
    await knownNames.remember(door.id, names);
    const belongsHere = (expected: Expected) =>
      (expected.kind === 'active' || expected.kind === 'paused') && appliesTo(expected, door);
    // Somebody else has their number here, and a sync gives them a free one.
    const displaced = all.filter(
      (one) => mayEnter(one) && isOwn(one) && !inPlace.has(one) && personAt(one.member.deviceEmployeeNo!),
    );
    const recognised = await recognisePeople(door, unknown, persons, namesakesOf, today);
    for (const memberId of [...displaced.map(({ member }) => member.id), ...recognised])
      drifted.push({ memberId, hasMoved: false, hasNoWindow: false });
    return { drifted, absent: all.filter((one) => belongsHere(one) && !seen.has(one)).length };
  }

  return async function scanForStaleMembershipValidity() {
    const counts = { revisados: 0, divergentes: 0, encolados: 0, ausentesEnTerminal: 0 };
    const doors = await terminals.active();
    if (doors.length === 0) return counts;
    const today = await members.today();
    const withdrawn = withdrawnMembers(today);
    const rows = [
      ...(await members.where(COMPARED, [], { isLong: true })),
      ...(await members.where(withdrawn.clause, withdrawn.params, { isLong: true })),
      ...(await staff.presentStaff()).filter(({ deviceEmployeeNo }) => deviceEmployeeNo),
    ];
    counts.revisados = rows.length;

    const expected = await expectedOfAll(rows, today);
    const namesakesOf = members.readNamesakesOnce();
    const found = [];
    for (const door of doors) {
      try {
        const { drifted, absent } = await compare(door, expected, namesakesOf, today);
        found.push(...drifted);
        counts.ausentesEnTerminal += absent;
      } catch (error) {
        auditLog('ACCESS_CONTROL_VALIDITY_DRIFT_DEVICE_ERROR', { deviceId: door.id, error: messageOf(error) });
      }
    }
    counts.divergentes = found.length;
    if (found.length === 0) return counts;

    // A sync doesn't reach a former branch's door, so every scan finds who moved again, and they could fill the limit.
    const fixable = found.filter(({ hasMoved }) => !hasMoved);
    const urgentFirst = [...fixable.filter(({ hasNoWindow }) => hasNoWindow), ...fixable, ...found];
    const memberIds = [...new Set(urgentFirst.map(({ memberId }) => memberId))];
    counts.encolados = await outbox.enqueueMany(memberIds.slice(0, MAX_QUEUED_PER_SCAN));
    const pendientesParaElSiguienteBarrido = Math.max(0, memberIds.length - MAX_QUEUED_PER_SCAN);
    auditLog('ACCESS_CONTROL_VALIDITY_DRIFT_SCAN', { ...counts, pendientesParaElSiguienteBarrido });
    return counts;
  };
}

export type DriftScan = ReturnType<typeof createDriftScan>;
