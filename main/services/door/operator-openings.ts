/** The openings by an operator: for a member, for a visitor, and the bare opening that the till uses for paid visits. */
import { errorResult, okResult } from '@main/bridge/envelope';
import type { ManualAccessRequest, OpenDoorRequest, VisitorAccessRequest } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import { byDeviceName } from '../terminals/device-order';
import type { AccessControlDevice, TerminalRegistry } from '../terminals/terminal-registry';
import type { AccessLog } from './access-log';
import { findMemberById } from './access-member';
import type { DoorCommands } from './door-commands';
import { errorDetail } from './error-detail';

/**
 * The keys are the error codes, and `refuse` accepts only them, so a code can't be used without a
 * text.
 */
const REFUSALS = {
  MEMBER_NOT_FOUND: 'No se encontró al socio.',
  MEMBER_WITHOUT_USER: 'Este socio no tiene ficha de usuario, así que su entrada no puede registrarse a su nombre.',
  NO_DEVICE: 'No hay ningún terminal de acceso configurado y activo.',
  VISITOR_WITHOUT_NAME: 'Escribe el nombre de quien entra: una entrada sin nombre no dice quién pasó.',
  NO_BRANCH: 'No se pudo resolver la sucursal del terminal, y una entrada tiene que decir dónde ocurrió.',
  LOG_FAILED: 'La puerta se abrió, pero la entrada no quedó registrada. Avisa a quien administre.',
};

const refuse = (code: keyof typeof REFUSALS) => errorResult(code, REFUSALS[code]);
const granted = () => okResult({ message: 'Acceso concedido' });

/**
 * Asks for `deviceId` before `branchId`, the same order in which `terminalToOpen` searches, so the
 * text names the search that failed.
 */
function noTerminalText({ deviceId, branchId }: OpenDoorRequest): string {
  if (deviceId) return `Device with ID '${deviceId}' not found`;
  return branchId ? 'No hay torniquete configurado para esta sucursal' : 'No access control devices configured';
}

interface Collaborators {
  registry: Pick<TerminalRegistry, 'list' | 'getById'>;
  doors: DoorCommands;
  accessLog: AccessLog;
}

/** The operator's right is checked by the caller. */
export function createOperatorOpenings(context: AccessContext, { registry, doors, accessLog }: Collaborators) {
  const { replica, clock, auditLog } = context;

  // A named terminal that is inactive or unknown gives undefined and is not replaced by another.
  // Without a name the first in the registry's own order is taken, not the first by name.
  async function activeTerminal(deviceId: string | undefined): Promise<AccessControlDevice | undefined> {
    const active = await registry.list({ onlyActive: true });
    return deviceId ? active.find(({ id }) => id === deviceId) : active[0];
  }

  /** Another branch's door is never a substitute. */
  async function terminalToOpen({ deviceId, branchId }: OpenDoorRequest) {
    // A named terminal is final: the branch isn't compared, and a miss isn't made good by another
    // door.
    if (deviceId) return registry.getById(deviceId);
    const all = (await registry.list()).toSorted(byDeviceName);
    if (!branchId) return all[0];
    // With Entrada in b1 and Suelta without a branch, a request for b1 gets Entrada and one for b2
    // gets Suelta. Without Suelta, b2 gets nothing and `openDoor` answers DEVICE_NOT_FOUND.
    return all.find((terminal) => terminal.branchId === branchId) ?? all.find((terminal) => !terminal.branchId);
  }

  /** Whether it was recorded. The door is open by now, so a failure here must not pass for a closed door. */
  async function recordPaidVisit(terminal: AccessControlDevice, request: OpenDoorRequest): Promise<boolean> {
    const { actorUserId } = request;
    const subject = { actorUserId, deviceId: terminal.id };
    try {
      // The terminal's own branch wins over the one in the request. This lookup is inside the try
      // because its failure, too, must end as false and not as a rejection.
      const branchId = await accessLog.resolveVisitorBranchId(terminal, request.branchId);
      const entry = { at: clock.now(), accessType: 'DAY_PASS', verifiedBy: actorUserId } as const;
      if (branchId) await accessLog.insertVisitorAccessLog('Visita pagada', branchId, entry);
      else auditLog('ACCESS_PAID_VISIT_LOG_SKIPPED', { ...subject, reason: 'NO_BRANCH' });
      // False means that no branch was found and the entry was skipped; a failed write leaves
      // through the catch.
      return branchId !== null;
    } catch (error) {
      auditLog('ACCESS_PAID_VISIT_LOG_FAILED', { ...subject, ...errorDetail(error) });
      return false;
    }
  }

  async function grantManualAccess(request: ManualAccessRequest) {
    const { memberId, actorUserId, motivo, accessType = 'MEMBERSHIP' } = request;
    const member = await findMemberById(replica, memberId);
    if (!member) return refuse('MEMBER_NOT_FOUND');
    // The entry is logged under the user's id, so a member without one is refused before the door
    // moves.
    if (!member.userId) return refuse('MEMBER_WITHOUT_USER');
    const terminal = await activeTerminal(request.deviceId);
    if (!terminal) return refuse('NO_DEVICE');

    auditLog('ACCESS_MANUAL_GRANT', { memberId, actorUserId, deviceId: terminal.id, motivo, accessType });
    // Not awaited: the door gets its command before the log is written, and the operator's answer
    // doesn't say whether it opened.
    doors.commandDoorAsync(terminal, memberId);
    const entry = { at: clock.now(), accessType, verifiedBy: actorUserId, notes: motivo };
    await accessLog.recordAccessLog(member, terminal, entry);
    return granted();
  }

  async function grantVisitorAccess(request: VisitorAccessRequest) {
    const { actorUserId, motivo, accessType = 'GUEST' } = request;
    // Trimmed before the check, so a name of blanks is refused and ' Eva ' is logged as 'Eva'.
    const visitorName = request.visitorName?.trim();
    if (!visitorName) return refuse('VISITOR_WITHOUT_NAME');
    const terminal = await activeTerminal(request.deviceId);
    if (!terminal) return refuse('NO_DEVICE');
    // Settled before the door is commanded, because afterwards a missing branch could no longer be
    // refused.
    const branchId = await accessLog.resolveVisitorBranchId(terminal);
    if (!branchId) return refuse('NO_BRANCH');

    auditLog('ACCESS_VISITOR_GRANT', { visitorName, actorUserId, deviceId: terminal.id, branchId, motivo, accessType });
    // A visitor has no member id, so the prefixed name takes its place as the subject of the
    // command.
    doors.commandDoorAsync(terminal, `visitante:${visitorName}`);
    try {
      const entry = { at: clock.now(), accessType, verifiedBy: actorUserId, notes: motivo };
      await accessLog.insertVisitorAccessLog(visitorName, branchId, entry);
      return granted();
    } catch (error) {
      // The door has its command by now and can't be called back, so the operator is told that the
      // entry is missing.
      auditLog('ACCESS_VISITOR_GRANT_LOG_FAILED', { visitorName, ...errorDetail(error) });
      return refuse('LOG_FAILED');
    }
  }

  /** Unlike the other two it waits for the door, and rejects when that doesn't open. */
  async function openDoor(request: OpenDoorRequest) {
    const { actorUserId, doorId = 1 } = request;
    const terminal = await terminalToOpen(request);
    if (!terminal) return errorResult('DEVICE_NOT_FOUND', noTerminalText(request));
    // A rejection leaves here, before the audit line and before `recordPaidVisit`, so a door that
    // stayed closed never counts as a paid visit.
    await doors.openDoor(terminal, doorId);
    auditLog('ACCESS_OPEN_DOOR_MANUAL', { actorUserId, deviceId: terminal.id, doorId });
    // `visitaRegistrada` is undefined for an opening that isn't a paid visit, and false for a paid
    // one that couldn't be recorded. The answer is a success in both cases, since the door did
    // open.
    return okResult({
      message: 'Door opened successfully',
      deviceId: terminal.id,
      deviceName: terminal.name,
      doorId,
      visitaRegistrada: request.visitaPagada ? await recordPaidVisit(terminal, request) : undefined,
    });
  }

  return { grantManualAccess, grantVisitorAccess, openDoor };
}
