/** Writes one member on one terminal: with which window, and whether they may be added at all. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { TerminalSyncResult } from '@main/bridge/types/member-access.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import type { BranchTerminals } from './branch-terminals';
import { accionDeCorte } from './cut-action';
import type { MemberLock } from './member-lock';
import type { MemberRow, MemberRows } from './member-rows';
import type { PlacePerson } from './person-placement';
import type { StaffAccess } from './staff-access';
import type { SyncOutbox } from './sync-outbox';
import { EMPLOYEE_NO_SHARED } from './sync-reasons';
import { memberNotFoundText, syncFailure } from './sync-results';
import { construirVentanaDeVigencia, type TerminalValidWindow, VENTANA_CENTINELA } from './validity-window';

/**
 * The part before the colon travels inside the error text, because a thrown Error has just its
 * message; answering splits it off again as the result's error code.
 */
const MISSING_DATES =
  'MISSING_MEMBERSHIP_DATES: El socio no tiene fechas de membresía (inicio/expiración) — renueva la membresía antes de sincronizar';

/**
 * Each date falls back on its own, and an empty string counts as missing too. An override with
 * just an expiration date therefore keeps the member's two start dates.
 */
function windowOf(member: MemberRow, override: VigenciaProvisional | undefined): TerminalValidWindow {
  const dates = {
    membershipStartDate: override?.startDate || member.membershipStartDate,
    membershipCoverageStartDate: override?.coverageStartDate || member.membershipCoverageStartDate,
    membershipExpirationDate: override?.expirationDate || member.membershipExpirationDate,
  };
  // The coverage start may be missing, the other two dates may not. Callers work out the window
  // before they call write, so this throw leaves the terminal untouched and reaches them as a
  // failed result.
  if (!dates.membershipStartDate || !dates.membershipExpirationDate) throw new Error(MISSING_DATES);
  return construirVentanaDeVigencia(dates);
}

const membershipNotActiveResult = (status: string | null) =>
  syncFailure(
    'MEMBERSHIP_NOT_ACTIVE',
    `La membresía no está activa (${status || 'sin estado'}): no se da de alta en este terminal.`,
  );

interface Collaborators {
  members: MemberRows;
  terminals: BranchTerminals;
  lock: MemberLock;
  outbox: Pick<SyncOutbox, 'tieneVentaPendiente' | 'pendingSaleId' | 'vigenciaAEmpujar' | 'enqueue'>;
  staff: Pick<StaffAccess, 'resolveStaffAccess'>;
  placePerson: PlacePerson;
}

export function createDeviceSync({ auditLog }: AccessContext, collaborators: Collaborators) {
  const { members, terminals, lock, outbox, staff, placePerson } = collaborators;

  // An ACTIVE status settles it without a query, whatever the expiration date says. Otherwise a
  // current employment or a sale still waiting in the outbox keeps the member in validity.
  async function isOutOfValidity({ id, membershipStatus, isAccountSuspended }: MemberRow): Promise<boolean> {
    if (membershipStatus === 'ACTIVE') return false;
    const [employment, today] = await Promise.all([staff.resolveStaffAccess(id), members.today()]);
    // Both ends count: employment from 2025-01-01 to 2025-06-30 still lets the person in on
    // 2025-06-30.
    if (employment && employment.startDate <= today && today <= employment.expirationDate) return false;
    // A suspended account outweighs a pending sale, so the outbox isn't asked about it.
    return Boolean(isAccountSuspended) || !(await outbox.tieneVentaPendiente(id));
  }

  /** Until the sale's period arrives, the replica's dates would take back days that the member has paid. */
  async function validityOfPendingSale(memberId: string): Promise<VigenciaProvisional | undefined> {
    const saleId = await outbox.pendingSaleId(memberId);
    // Once the sale is in the history, or is no longer alive, undefined makes windowOf use the
    // member row's own dates.
    if (!saleId || (await members.saleInHistory(saleId)) || !(await members.saleAlive(saleId))) return undefined;
    return outbox.vigenciaAEmpujar(memberId, saleId);
  }

  async function write(
    member: MemberRow,
    deviceId: string,
    window: TerminalValidWindow,
    mayAdd: boolean,
  ): Promise<TerminalSyncResult> {
    const { id: memberId, membershipStatus } = member;
    const terminal = await terminals.require(deviceId);
    const client = await terminals.quickClientFor(terminal);
    // Checked before placePerson, so that a terminal that is off gives DEVICE_OFFLINE with its
    // address and nothing is attempted on it.
    if (!(await terminals.isDeviceReachable(terminal))) {
      const { name, ipAddress, port } = terminal;
      auditLog('ACCESS_CONTROL_SYNC_DEVICE_UNREACHABLE', { memberId, deviceId, ipAddress });
      return syncFailure(
        'DEVICE_OFFLINE',
        `El terminal "${name}" no responde en ${ipAddress}:${port}. Verifica que esté encendido y en la misma red que esta computadora (Configuración → Control de Acceso).`,
      );
    }
    const placement = await placePerson({ member, window, terminal, client }, { mayAdd });
    // No placement means that the person was not put on the terminal; the caller gets a failed
    // result with the membership's status instead of an exception.
    if (!placement) {
      auditLog('ACCESS_CONTROL_SYNC_NO_ADD_OUT_OF_VALIDITY', { memberId, deviceId, membershipStatus });
      return membershipNotActiveResult(membershipStatus);
    }
    const { action, employeeNo, biometrics } = placement;
    // The number comes from the placement and not from the member row, since the two can differ;
    // syncMemberToDevice compares them afterwards.
    const written = { action, devicePersonId: employeeNo, deviceEmployeeNo: employeeNo };
    auditLog('ACCESS_CONTROL_SYNC_MEMBER_TO_DEVICE_SUCCESS', { memberId, deviceId, ...written });
    return { success: true, status: 'REGISTERED', ...written, numOfFP: biometrics };
  }

  async function answering(memberId: string, deviceId: string, work: () => Promise<TerminalSyncResult>) {
    auditLog('ACCESS_CONTROL_SYNC_MEMBER_TO_DEVICE_START', { memberId, deviceId });
    try {
      // The await matters: without it a rejected promise would leave this function past the catch,
      // and callers would get an exception instead of a failed result.
      return await work();
    } catch (error) {
      const { code: errorCode = 'SYNC_ERROR', message: errorMessage } = splitErrorText(messageOf(error));
      auditLog('ACCESS_CONTROL_SYNC_MEMBER_TO_DEVICE_ERROR', { memberId, deviceId, errorCode, errorMessage });
      return syncFailure(errorCode, errorMessage);
    }
  }

  // Takes no lock itself; syncMemberToDevice runs it inside the member's lock.
  const syncMemberToDeviceUnlocked = (memberId: string, deviceId: string, override?: VigenciaProvisional) =>
    answering(memberId, deviceId, async () => {
      const member = await members.get(memberId);
      if (!member) throw new Error(memberNotFoundText(memberId));
      if (!member.userId) throw new Error(`Member ${memberId} has no associated user data`);
      // An override permits adding whatever the status is, and then neither employment nor outbox
      // is looked up.
      const mayAdd = override !== undefined || !(await isOutOfValidity(member));
      // Someone out of validity whose status calls for no cut still gets the window of their
      // dates, but with mayAdd false. A status with a cut action goes on to the sentinel window
      // below.
      if (mayAdd || !accionDeCorte(member.membershipStatus))
        return write(member, deviceId, windowOf(member, override ?? (await validityOfPendingSale(memberId))), mayAdd);

      const { deviceEmployeeNo } = member;
      // The terminal knows a person by this number, so closing a shared one would also shut out
      // the other member who has it.
      if (await members.isEmployeeNoShared(memberId, deviceEmployeeNo)) {
        auditLog('ACCESS_CONTROL_SYNC_SHARED_EMPLOYEE_NO', { memberId, deviceId, deviceEmployeeNo });
        return syncFailure(EMPLOYEE_NO_SHARED.code, EMPLOYEE_NO_SHARED.message);
      }
      // With mayAdd false, a cut changes an entry that the terminal holds but never creates one
      // for somebody it lacks.
      return write(member, deviceId, VENTANA_CENTINELA, false);
    });

  return {
    syncMemberToDeviceUnlocked,
    syncMemberToDevice: (memberId: string, deviceId: string, override?: VigenciaProvisional) =>
      lock.withMemberLock(memberId, async () => {
        // Read inside the lock and before the sync, which may give the member another number. If
        // 1001 becomes 1040, the member is queued; a first number, with nothing before it, queues
        // nothing.
        const before = (await members.get(memberId))?.deviceEmployeeNo;
        const result = await syncMemberToDeviceUnlocked(memberId, deviceId, override);
        // The other doors have them under the old number.
        if (before && result.success && result.deviceEmployeeNo !== before) await outbox.enqueue(memberId);
        return result;
      }),
    /** Answers "MEMBERSHIP_NOT_ACTIVE" where the terminal doesn't hold the member. */
    writeSentinelUnlocked: (member: MemberRow, deviceId: string) =>
      answering(member.id, deviceId, () => write(member, deviceId, VENTANA_CENTINELA, false)),
  };
}

export type DeviceSync = ReturnType<typeof createDeviceSync>;
