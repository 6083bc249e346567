/**
 * Compares the members' access columns with what the terminals of their branch hold, and repairs the replica's side.
 * It takes no lock and concludes an absence only on full evidence: anything less leaves the member as they are.
 */
import type { DayString } from '@/common/days/calendar-days';
import type { ValidationSummary } from '@main/bridge/types/member-access.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { biometricsOf, type IsapiPerson } from '../isapi/isapi-person';
import type { BranchTerminals } from './branch-terminals';
import type { CredentialRepair } from './credential-repair';
import type { HeldNumbers } from './held-numbers';
import type { MemberRow, MemberRows } from './member-rows';
import type { PersonIdentity } from './person-identity';
import { isStaffValidityDueForRenewal, STAFF_MEMBER_EXISTS } from './staff-rules';
import type { SyncOutbox } from './sync-outbox';
import { createTerminalLists, isFoundBySearch, type TerminalList } from './terminal-lists';
import { isMembershipUnexpired } from './validity-window';

/**
 * Takes those who should be on a door and those whose row claims it, so an expired member still
 * marked REGISTERED is checked too. The branch ids travel as one JSON array, which keeps it at one
 * parameter for any number of branches.
 */
const SHOULD_BE_ON_TERMINALS = `m.preferred_branch_id IN (SELECT value FROM json_each(?))
  AND (m.membership_status = 'ACTIVE' OR m.access_control_status IN ('ACTIVE', 'REGISTERED') OR ${STAFF_MEMBER_EXISTS})`;

const NOTHING = { totalMembers: 0, validated: 0, notFoundInDevice: 0, updated: 0, errors: 0 };

/**
 * An absent member had neither a number nor a status that claimed a door, so nothing was written.
 * A reset one had, and the row was cleared. Unverified means the evidence was not enough to
 * decide.
 */
type Finding = 'present' | 'status-corrected' | 'absent' | 'reset' | 'unverified' | 'error';

/**
 * isComplete is true when every active door of the branch delivered a usable list. Without that, a
 * missing person proves nothing.
 */
interface BranchLists {
  lists: TerminalList[];
  isComplete: boolean;
}

const hasBiometrics = (person: IsapiPerson) => biometricsOf(person) > 0;

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  heldNumbers: Pick<HeldNumbers, 'of'>;
  identity: PersonIdentity;
  outbox: Pick<SyncOutbox, 'enqueue'>;
  repair: Pick<CredentialRepair, 'queueStaffAccessRenewal'>;
}

export function createMemberValidation(context: AccessContext, collaborators: Collaborators) {
  const { members, terminals, heldNumbers, identity, outbox, repair } = collaborators;
  const { auditLog, clock } = context;
  const readLists = createTerminalLists(context, terminals);

  // Needs at least one copy. A face or fingerprint on a single door is enough for ACTIVE, so a
  // copy with biometrics is preferred to the first one.
  async function correctStatus(member: MemberRow, copies: IsapiPerson[]): Promise<Finding> {
    const person = copies.find(hasBiometrics) ?? copies[0]!;
    const newStatus = hasBiometrics(person) ? 'ACTIVE' : 'REGISTERED';
    if (newStatus === member.accessControlStatus) return 'present';
    // The lists are minutes old by now: a member who was removed meanwhile must not read as registered again.
    await members.write(member.id, { status: newStatus, synced: true }, { whileNumberIs: member.deviceEmployeeNo });
    auditLog('ACCESS_CONTROL_VALIDATE_MEMBER_STATUS_UPDATED', {
      memberId: member.id,
      deviceEmployeeNo: member.deviceEmployeeNo,
      previousStatus: member.accessControlStatus,
      newStatus,
      numOfFace: person.numOfFace,
      numOfFP: person.numOfFP,
      hasBiometrics: hasBiometrics(person),
      reason: hasBiometrics(person) ? 'Biometrics configured (face or fingerprint)' : 'No biometrics configured',
    });
    return 'status-corrected';
  }

  // Only queues; the terminals are written later from the outbox. With two doors read and one copy
  // found, the member is queued, provided they are staff or their membership still runs. If a list
  // is missing, the count can't tell an absent member from an unread door.
  async function queueWhatIsMissing(member: MemberRow, copies: IsapiPerson[], branch: BranchLists, today: DayString) {
    const { id: memberId, deviceEmployeeNo, esPersonal } = member;
    const [enPuertas, puertas] = [copies.length, branch.lists.length];
    if (branch.isComplete && enPuertas < puertas && (esPersonal || isMembershipUnexpired(member, today))) {
      await outbox.enqueue(memberId);
      auditLog('ACCESS_CONTROL_VALIDATE_MISSING_IN_SOME_DOORS', { memberId, deviceEmployeeNo, enPuertas, puertas });
    }
    // Independent of the count above: an employee present on each door is still queued when the
    // validity stored on one of them is close to its end.
    if (esPersonal && copies.some(({ Valid }) => isStaffValidityDueForRenewal(Valid?.endTime, clock.now())))
      await repair.queueStaffAccessRenewal(memberId, 'validity_expiring');
  }

  // A number found on a terminal may belong to somebody else, so the person behind it is compared
  // with the member before it counts.
  const isMember = (member: MemberRow) => (person: IsapiPerson, list: TerminalList) =>
    identity.isMember(member, person, list.on);

  /** One of each terminal that holds the member; their finger may be stored under a former number. */
  async function copiesOf(member: MemberRow, lists: TerminalList[]): Promise<IsapiPerson[]> {
    const copies: IsapiPerson[] = [];
    for (const list of lists) {
      const held: IsapiPerson[] = [];
      // The current number comes first, then those this terminal is known to hold for the member.
      // Blank numbers are skipped.
      for (const number of [member.deviceEmployeeNo?.trim(), ...(await heldNumbers.of(list.deviceId, member.id))]) {
        const person = number && list.persons.get(number);
        if (person && (await isMember(member)(person, list))) held.push(person);
      }
      // At most one copy per terminal, so that the number of copies equals the number of doors. If
      // the current number has no finger and a former one has, the former one speaks for that
      // door.
      const copy = held.find(hasBiometrics) ?? held[0];
      if (copy) copies.push(copy);
    }
    return copies;
  }

  // Expects the complete lists of the branch. Absence from a list is only a suspicion here: it
  // takes a search by number and an unchanged row before anything is cleared.
  async function judgeUnlisted(member: MemberRow, lists: TerminalList[]): Promise<Finding> {
    const { id: memberId, deviceEmployeeNo, accessControlStatus } = member;
    const number = deviceEmployeeNo?.trim();
    if (!number && accessControlStatus !== 'REGISTERED' && accessControlStatus !== 'ACTIVE') return 'absent';
    // Without a number there is nothing to search for. A row that says REGISTERED all the same
    // goes straight on to the reset.
    const isFound = number ? await isFoundBySearch(lists, number, isMember(member)) : false;
    // Null means that the search gave no answer. It has to be told apart from false, which leads
    // to the reset.
    if (isFound === null) return 'unverified';
    if (isFound) {
      const reason = 'no estaba en el listado pero la búsqueda por número lo encontró';
      auditLog('ACCESS_CONTROL_VALIDATE_ABSENCE_NOT_CONFIRMED', { memberId, deviceEmployeeNo, reason });
      return 'present';
    }
    // A sync may have given the member another number during the search, and then the search was
    // for the wrong one. The condition on the write covers the moment between this read and the
    // write.
    if ((await members.get(memberId))?.deviceEmployeeNo !== deviceEmployeeNo) return 'unverified';
    await members.write(memberId, { status: 'NOT_SYNCED', employeeNo: null }, { whileNumberIs: deviceEmployeeNo });
    auditLog('ACCESS_CONTROL_VALIDATE_MEMBER_RESET', {
      memberId,
      deviceEmployeeNo,
      terminalesRevisados: lists.length,
      reason: 'Active member not found in any device of its branch',
    });
    return 'reset';
  }

  // One copy is enough to judge a member as present, even with a door unread. Absence needs the
  // full set of lists.
  async function check(member: MemberRow, branch: BranchLists, today: DayString): Promise<Finding> {
    const copies = await copiesOf(member, branch.lists);
    if (copies.length > 0) {
      const finding = await correctStatus(member, copies);
      await queueWhatIsMissing(member, copies, branch, today);
      return finding;
    }
    const finding = branch.isComplete ? await judgeUnlisted(member, branch.lists) : 'unverified';
    // An employee on no door is queued to be written again. Other members are only counted, and
    // reset where their row claimed a door.
    if (member.esPersonal && (finding === 'absent' || finding === 'reset'))
      await repair.queueStaffAccessRenewal(member.id, 'missing_in_device');
    return finding;
  }

  // Reads the members before the terminals, so that with nobody to check no door is asked.
  // Terminals without a branch are left out, as no member could be matched to them.
  async function validate(): Promise<ValidationSummary> {
    const doors = (await terminals.active()).filter(({ branchId }) => branchId);
    if (doors.length === 0) {
      auditLog('ACCESS_CONTROL_VALIDATE_SYNC_ERROR', { error: 'No active devices found' });
      return { ...NOTHING, message: 'No hay terminales de control de acceso activos configurados.' };
    }
    const rows = await members.where(SHOULD_BE_ON_TERMINALS, [JSON.stringify(doors.map(({ branchId }) => branchId))]);
    const totalMembers = rows.length;
    if (totalMembers === 0) return NOTHING;
    const { lists, notes } = await readLists(doors, rows);
    // With no list at all, each member would come out unverified. The message says so instead, and
    // the other counts stay at zero.
    if (lists.length === 0) {
      const message = `No se validó ningún socio: ${notes}. Vuelve a intentarlo en unos segundos.`;
      return { ...NOTHING, totalMembers, message };
    }

    const today = await members.today();
    const found = { present: 0, 'status-corrected': 0, absent: 0, reset: 0, unverified: 0, error: 0 };
    for (const member of rows) {
      // The same test picks the lists and the doors of the member's branch. With two doors and one
      // list the branch is incomplete, while other branches are judged on their own.
      const isOwn = ({ branchId }: { branchId: string | null }) => branchId === member.branchId;
      const own = lists.filter(isOwn);
      const branch = { lists: own, isComplete: own.length === doors.filter(isOwn).length };
      // A failure with one member is counted and logged, and the rest are still checked.
      const finding = await check(member, branch, today).catch((error: unknown): Finding => {
        auditLog('ACCESS_CONTROL_VALIDATE_MEMBER_ERROR', { memberId: member.id, error: messageOf(error) });
        return 'error';
      });
      found[finding]++;
    }
    // The groups overlap: three present, one corrected, one absent and two reset give four
    // validated, three not found and three updated, out of seven members.
    const summary = {
      totalMembers,
      validated: found.present + found['status-corrected'],
      notFoundInDevice: found.absent + found.reset,
      updated: found['status-corrected'] + found.reset,
      errors: found.error + found.unverified,
      ...(notes && {
        message: `${notes}. ${found.unverified} socio(s) de esas sucursales no se validaron y no se les tocó nada.`,
      }),
    };
    auditLog('ACCESS_CONTROL_VALIDATE_SYNC_COMPLETE', { summary, sinVerificar: found.unverified });
    return summary;
  }

  /** Rejects on an unexpected failure, which a summary of zeros would show as "everybody is in step". */
  return async function validateMembersInDevices(): Promise<ValidationSummary> {
    auditLog('ACCESS_CONTROL_VALIDATE_SYNC_START', {});
    try {
      return await validate();
    } catch (error) {
      auditLog('ACCESS_CONTROL_VALIDATE_SYNC_EXCEPTION', { error: messageOf(error) });
      throw error;
    }
  };
}
