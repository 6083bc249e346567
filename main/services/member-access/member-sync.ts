/** Gives a member the right to pass, changes it or cuts it, on every terminal of their branch, and records the outcome. */
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { DeviceSyncResult, MemberSyncResult, SyncMemberOptions } from '@main/bridge/types/member-access.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { BranchTerminals } from './branch-terminals';
import type { CancelledMemberRemoval } from './cancelled-member';
import { accionDeCorte } from './cut-action';
import type { DeviceSync } from './device-sync';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import type { StaffAccess } from './staff-access';
import type { SyncOutbox } from './sync-outbox';
import { EMPLOYEE_NO_SHARED, MEMBERSHIP_PAUSED, reasonMessage, sanitizeReasonCode } from './sync-reasons';
import { memberNotFoundText, summaryOf, syncFailure } from './sync-results';

/**
 * The two collaborators named "Unlocked" are called with the member's lock already held: this
 * factory takes it once, in syncMemberToAccessControl, and what runs below takes no lock of its
 * own.
 */
interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  lock: MemberLock;
  outbox: Pick<SyncOutbox, 'tieneVentaPendiente'>;
  staff: Pick<StaffAccess, 'windowByEmployment'>;
  deviceSync: Pick<DeviceSync, 'syncMemberToDeviceUnlocked'>;
  quitarCanceladoUnlocked: CancelledMemberRemoval;
}

/**
 * How one push differs from a plain one. An override carries its own period to the terminal, isCut
 * turns a refusal for an inactive membership into a success, and a door with a line in taken is
 * not written. An empty object is the ordinary case of a paid membership.
 */
interface Push {
  override?: VigenciaProvisional;
  isCut?: boolean;
  taken?: readonly DeviceSyncResult[];
}

interface SyncOptions extends SyncMemberOptions {
  /** What terminals that are to be left alone have answered before. */
  taken?: readonly DeviceSyncResult[];
}

export function createMemberSync({ auditLog, replica }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, lock, outbox, staff, deviceSync, quitarCanceladoUnlocked } = collaborators;

  // Ends a sync before any terminal is written. The failure goes to the audit log and to the
  // caller, while the member's row keeps its status and reason.
  function refuse(memberId: string, code: string, error: string, details?: object): MemberSyncResult {
    auditLog('ACCESS_CONTROL_SYNC_MEMBER_ERROR', { memberId, error, ...details });
    return syncFailure(code, error);
  }

  // Looks at the first active terminal before the table of branches, so that the branch chosen is
  // likely to have a door to write to. Null means there is no active branch at all.
  async function sucursalPorOmision(): Promise<string | null> {
    const [first] = await terminals.active();
    if (first?.branchId) return first.branchId;
    const sql = 'SELECT id FROM "BRANCHES" WHERE is_active = 1 AND deleted_at IS NULL LIMIT 1';
    return (await replica.getOptional<{ id: string }>(sql))?.id ?? null;
  }

  // Stores the branch in the member's row, so the next sync finds it there. The row already in the
  // caller's hands doesn't change, which is why the id is returned as well.
  async function assignBranch(memberId: string): Promise<string | null> {
    const start = { memberId, message: 'Member has no preferred branch, attempting auto-assignment' };
    auditLog('ACCESS_CONTROL_AUTO_ASSIGN_BRANCH_START', start);
    const branchId = await sucursalPorOmision();
    if (!branchId) return null;
    await members.write(memberId, { branchId });
    const done = { memberId, branchId, message: 'Auto-assigned preferred branch for access control sync' };
    auditLog('ACCESS_CONTROL_AUTO_ASSIGN_BRANCH_SUCCESS', done);
    return branchId;
  }

  // Undefined sends the caller on to the membership rules. A window whose last day is today has
  // not ended yet, as the comparison is strict. One that has ended is still returned when no sale
  // is pending, and its past end date then goes to the doors.
  async function staffWindowOf(member: MemberRow): Promise<VigenciaProvisional | undefined> {
    const window = await staff.windowByEmployment(member);
    if (!window) return undefined;
    // An employment that has ended takes back nothing that was paid since.
    const hasEnded = window.expirationDate < (await members.today());
    if (hasEnded && (await outbox.tieneVentaPendiente(member.id))) return undefined;
    auditLog('ACCESS_CONTROL_SYNC_STAFF_ACCESS', {
      memberId: member.id,
      validFrom: window.startDate,
      validTo: window.expirationDate,
      message: 'Acceso concedido por relación laboral (sin membresía)',
    });
    return window;
  }

  // Turns the outcome at one door into a line for the summary. The employee number comes back only
  // after a successful write. An exception is not caught here: it ends the whole sync with
  // SYNC_EXCEPTION.
  async function writeTerminal(memberId: string, door: AccessControlDevice, { override, isCut }: Push) {
    const line = { deviceId: door.id, deviceName: door.name };
    const outcome = await deviceSync.syncMemberToDeviceUnlocked(memberId, door.id, override);
    if (outcome.success) {
      const { action, numOfFP, deviceEmployeeNo: employeeNo } = outcome;
      return { line: { ...line, success: true, action, numOfFP }, employeeNo };
    }
    const { errorCode, errorMessage } = outcome;
    // A cut at a door that refuses because the membership is not active has reached its goal.
    // Counting it as a failure would leave the member in error and retried.
    const nothingToCut = isCut && errorCode === 'MEMBERSHIP_NOT_ACTIVE';
    return { line: { ...line, ...(nothingToCut ? { success: true } : { success: false, errorCode, errorMessage }) } };
  }

  // Writes the doors one after another, then goes back to those that were given a number which is
  // no longer the member's. Lines from taken are passed on as they are and carry no number, so the
  // second round skips them too.
  async function writeTerminals(memberId: string, doors: AccessControlDevice[], what: Push) {
    const written: { line: DeviceSyncResult; employeeNo?: string }[] = [];
    for (const door of doors) {
      const line = what.taken?.find(({ deviceId }) => deviceId === door.id);
      written.push(line ? { line } : await writeTerminal(memberId, door, what));
    }
    // The last number handed out wins. If three doors answer 12, 12 and 15, the member is now 15,
    // and the first two doors are written again while the third is left alone.
    const employeeNo = written.findLast((one) => one.employeeNo)?.employeeNo;
    // Where the number was somebody else's, the member got another one, which the doors before that one don't have yet.
    for (const [index, door] of doors.entries())
      if (written[index]!.employeeNo && written[index]!.employeeNo !== employeeNo)
        written[index] = await writeTerminal(memberId, door, what);
    return { summary: summaryOf(written.map(({ line }) => line)), employeeNo };
  }

  // The shared end of granting and cutting: finds the branch and its doors, writes them, then
  // boils the lines down to one status and one reason for the member's row. Without a branch or a
  // door it refuses and leaves the row's status as it was.
  async function push(member: MemberRow, what: Push): Promise<MemberSyncResult> {
    const memberId = member.id;
    const branchId = member.branchId ?? (await assignBranch(memberId));
    if (!branchId)
      return refuse(memberId, 'NO_BRANCH', 'No active branches found for access control sync', {
        errorCode: 'NO_ACTIVE_BRANCHES',
      });
    const doors = await terminals.ofBranch(branchId);
    if (doors.length === 0)
      return refuse(memberId, 'NO_ACTIVE_DEVICES', `No active access control devices found for branch ${branchId}`, {
        branchId,
      });

    const { summary, employeeNo } = await writeTerminals(memberId, doors, what);
    const { results, ...counts } = summary;
    const failed = results.find(({ success }) => !success);
    // One door is enough for success. With two of three doors written the result is a success, yet
    // the first failure is still stored as the reason, and callers that need every door must look
    // at the summary.
    const success = counts.successCount > 0;
    // No failure and no number means that no door holds the member by this push, as when each door
    // of a cut had nothing to cut. That is NOT_SYNCED, although successCount is above zero.
    const status = !failed && !employeeNo ? 'NOT_SYNCED' : success ? 'REGISTERED' : 'ERROR';
    // The lists say of a registered member that their biometrics are missing.
    const hasBiometrics = !what.isCut && results.some(({ numOfFP = 0 }) => numOfFP > 0);
    // Only the row gets ACTIVE. The caller and the audit log still see REGISTERED.
    const storedStatus = hasBiometrics ? 'ACTIVE' : status;
    const failure = failed && { code: sanitizeReasonCode(failed.errorCode), message: reasonMessage(failed.errorCode) };
    // A failing door outranks the pause. With neither, null is written, so that an old reason
    // doesn't outlive the problem.
    const reason = failure ?? (what.isCut ? MEMBERSHIP_PAUSED : null);
    // A door can be off for days. Each write is an upload, and the retry comes every minute.
    const isSameFailure =
      failure?.code === member.reasonCode &&
      storedStatus === member.accessControlStatus &&
      (!employeeNo || employeeNo === member.deviceEmployeeNo);
    if (!isSameFailure) await members.write(memberId, { status: storedStatus, reason, employeeNo, synced: true });
    auditLog('ACCESS_CONTROL_SYNC_MEMBER_COMPLETE', { memberId, ...counts, status });
    return { success, status, devicePersonId: employeeNo, summary };
  }

  // The order matters. A member without a number has nothing on the doors, a cancelled one is
  // removed altogether, and a shared number must be ruled out before push writes to it.
  async function cut(member: MemberRow): Promise<MemberSyncResult> {
    const { id: memberId, membershipStatus, deviceEmployeeNo } = member;
    if (!deviceEmployeeNo) {
      auditLog('ACCESS_CONTROL_SYNC_MEMBER_NOTHING_TO_CUT', { memberId, membershipStatus });
      return { success: true, status: 'NOT_SYNCED' };
    }
    if (accionDeCorte(membershipStatus) === 'BORRAR') {
      auditLog('ACCESS_CONTROL_SYNC_MEMBER_CANCELLED_REMOVE', { memberId });
      // The question about a pending sale is handed over as a function, so that it can be asked at
      // the moment of the removal: a sale made meanwhile then still stops it.
      return quitarCanceladoUnlocked(member, async () => !(await outbox.tieneVentaPendiente(memberId)));
    }
    // A cut under a number that two members share would hit the other one as well. No door is
    // touched, and the row's ERROR with its reason tells the staff, while the result counts as a
    // success.
    if (await members.isEmployeeNoShared(memberId, deviceEmployeeNo)) {
      auditLog('ACCESS_CONTROL_SYNC_SHARED_EMPLOYEE_NO', { memberId, deviceEmployeeNo });
      await members.write(memberId, { status: 'ERROR', reason: EMPLOYEE_NO_SHARED });
      return { success: true, status: 'ERROR', errorCode: EMPLOYEE_NO_SHARED.code };
    }
    return push(member, { isCut: true });
  }

  // The first rule that fits decides: provisional period, employment, cut, paid membership. Each
  // needs the ones before it to have been ruled out, or an employee with an expired membership
  // would be cut.
  async function decide(memberId: string, { membershipOverride, taken }: SyncOptions): Promise<MemberSyncResult> {
    const member = await members.get(memberId);
    if (!member) return refuse(memberId, 'MEMBER_NOT_FOUND', memberNotFoundText(memberId));
    // A suspended account loses the provisional period of a sale, but employment is still looked
    // at and can open the door.
    const override = (!member.isAccountSuspended && membershipOverride) || (await staffWindowOf(member));
    if (override) return push(member, { override, taken });

    // Suspension cuts even with a sale pending, as a payment doesn't lift it.
    const status = member.membershipStatus;
    // While a sale is on its way to the server, the replica still shows the status from before it.
    if (accionDeCorte(status) && (member.isAccountSuspended || !(await outbox.tieneVentaPendiente(memberId))))
      return cut(member);
    // An expired member with a pending sale lands here: neither cut nor granted, so the doors keep
    // what they have.
    if (status !== 'ACTIVE')
      return refuse(memberId, 'MEMBERSHIP_NOT_ACTIVE', `Member does not have an active membership (status: ${status})`);
    // This push carries no override, so the membership's own two dates have to supply the period.
    if (!member.membershipStartDate || !member.membershipExpirationDate)
      return refuse(memberId, 'MISSING_MEMBERSHIP_DATES', 'Member is missing membership start or expiration dates');
    return push(member, {});
  }

  // For callers that already hold the member's lock. Exceptions become a failure with
  // SYNC_EXCEPTION, so a caller checks the result and needs no catch for a failed terminal or
  // query.
  async function syncMemberToAccessControlUnlocked(
    memberId: string,
    options: SyncOptions = {},
  ): Promise<MemberSyncResult> {
    auditLog('ACCESS_CONTROL_SYNC_MEMBER_START', { memberId, provisional: Boolean(options.membershipOverride) });
    try {
      return await decide(memberId, options);
    } catch (error) {
      auditLog('ACCESS_CONTROL_SYNC_MEMBER_EXCEPTION', { memberId, error: messageOf(error) });
      return syncFailure('SYNC_EXCEPTION', messageOf(error));
    }
  }

  return {
    syncMemberToAccessControlUnlocked,
    syncMemberToAccessControl: (memberId: string, options?: SyncOptions) =>
      lock.withMemberLock(memberId, () => syncMemberToAccessControlUnlocked(memberId, options)),

    /** How many terminals a sync of the member would reach. Writes nothing. */
    async terminalesDelSocio(memberId: string): Promise<number> {
      // Picks the branch as push would, but without storing the default one. An unknown member or
      // a missing branch gives 0.
      const member = await members.get(memberId);
      const branchId = member && (member.branchId ?? (await sucursalPorOmision()));
      return branchId ? (await terminals.ofBranch(branchId)).length : 0;
    },
  };
}

export type MemberSync = ReturnType<typeof createMemberSync>;
