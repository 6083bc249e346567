/** Stores a captured fingerprint on every active terminal of the member's branch. The desk keeps no template. */
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { FingerprintTerminalResult, FingerprintUpload } from '@main/bridge/types/fingerprint.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { reachabilityOfTerminals, unreachableTerminalsMessage } from './terminal-reachability';
import { createTerminalUpload } from './terminal-upload';
import type { UploadCollaborators } from './upload-collaborators';

/**
 * Failures inside the upload come back as an error envelope and not as a rejection, so callers
 * check the result.
 */
export type UploadMemberFingerprint = (
  memberId: string,
  template: string,
  fingerPrintID: number,
) => Promise<ResultEnvelope<FingerprintUpload>>;

/**
 * A null number means that the member is on no terminal yet; a null branch is filled in for the
 * one upload.
 */
interface MemberRow {
  device_employee_no: string | null;
  preferred_branch_id: string | null;
}

/**
 * A deleted member is not found, and gets the same refusal as an unknown id.
 */
const MEMBER_SQL = 'SELECT device_employee_no, preferred_branch_id FROM members WHERE id = ? AND deleted_at IS NULL';

/** The reasons that a fingerprint on every terminal disproves. "REGISTERED" is a person without biometrics. */
const REASON_IS_OVER = `(access_control_reason_code = 'DEVICE_FULL' OR (access_control_status = 'REGISTERED'
  AND access_control_reason_code IN ('DEVICE_OFFLINE', 'INVALID_CREDENTIALS', 'SYNC_ERROR', 'SYNC_EXCEPTION')))`;

/**
 * The ELSE branch writes the old value back. With a null code the condition is null, which CASE
 * treats as not met, so nothing changes.
 */
const clearedWithReason = (column: string) => `${column} = CASE WHEN ${REASON_IS_OVER} THEN NULL ELSE ${column} END`;

/**
 * SQL works out every right-hand side from the row as it was, so the new status doesn't disturb
 * the conditions of the reason columns. REGISTERED without a reason needs its own arm, because a
 * comparison with null is not true. INACTIVE with DEVICE_FULL becomes ACTIVE without a reason;
 * ERROR with DEVICE_OFFLINE keeps both and gets new times.
 */
const ON_EVERY_TERMINAL_SQL = `
  UPDATE members SET
    access_control_status = CASE
      WHEN ${REASON_IS_OVER} OR (access_control_status = 'REGISTERED' AND access_control_reason_code IS NULL)
      THEN 'ACTIVE' ELSE access_control_status END,
    ${['code', 'message', 'at'].map((part) => clearedWithReason(`access_control_reason_${part}`)).join(', ')},
    last_synced_at = ?, updated_at = ?
  WHERE id = ?`;

/**
 * The reason stays, since at least one terminal still lacks the finger. A member in another status
 * matches no row here, so even the times are left alone.
 */
const ON_SOME_TERMINALS_SQL = `
  UPDATE members SET access_control_status = 'ACTIVE', last_synced_at = ?, updated_at = ?
  WHERE id = ? AND access_control_status = 'REGISTERED'`;

/**
 * Expects at least one failure, as `every` is true for an empty list. The caller ensures it by
 * refusing a branch without terminals. Mixed codes, such as one duplicate and one terminal that is
 * off, end in UPLOAD_FAILED.
 */
function refusalOfAll(failures: FingerprintTerminalResult[]) {
  const allAre = (code: string) => failures.every(({ errorCode }) => errorCode === code);
  if (allAre('FINGERPRINT_DUPLICATE'))
    return errorResult('FINGERPRINT_DUPLICATE', failures[0]?.error || 'Esta huella ya está registrada.');
  // Gives, for two terminals, "Entrada: … | Lateral: …", so the desk sees the cause for each.
  const text = failures.map(({ deviceName, error }) => `${deviceName}: ${error}`).join(' | ');
  if (allAre('PERSON_NOT_ON_DEVICE')) return errorResult('PERSON_NOT_ON_DEVICE', text);
  return errorResult(
    'UPLOAD_FAILED',
    `No se pudo registrar la huella. ${text} — La huella capturada se conserva; puede reintentar.`,
  );
}

export function createFingerprintUpload(
  context: AccessContext,
  collaborators: UploadCollaborators,
): UploadMemberFingerprint {
  const { clock, replica, auditLog } = context;
  const { registry, memberAccess } = collaborators;
  const uploadToTerminal = createTerminalUpload(context, collaborators);

  /** For this upload only: the member's row keeps no branch. */
  async function branchOfFirstTerminal(memberId: string): Promise<string | null> {
    // The order of the registry decides which terminal is first. Without an active terminal the
    // result is null, and the upload is refused with NO_BRANCH.
    const branchId = (await registry.list({ onlyActive: true }))[0]?.branchId ?? null;
    const message = 'Auto-assigned branch from first active device';
    if (branchId) auditLog('FINGERPRINT_AUTO_BRANCH_ASSIGNED', { memberId, branchId, message });
    return branchId;
  }

  // One terminal with any verdict but 'no-responde' is enough to ask the user to wait. The member
  // is queued only when all of them are silent.
  async function refuseUnregistered(memberId: string, terminals: AccessControlDevice[]) {
    const verdicts = await reachabilityOfTerminals(clock, collaborators, terminals);
    if (verdicts.some((verdict) => verdict !== 'no-responde'))
      return errorResult(
        'MEMBER_NOT_SYNCED',
        'El registro de acceso aún no se ha sincronizado con el dispositivo. Sincronízalo primero e inténtalo de nuevo.',
      );
    // A failure to queue is logged and goes no further, so the user still learns which terminals
    // don't answer.
    await memberAccess
      .enqueue(memberId)
      .catch((error: unknown) => console.error('[Fingerprint] No se pudo encolar el alta del socio:', error));
    auditLog('FINGERPRINT_UPLOAD_TERMINAL_UNREACHABLE', { memberId, deviceIds: terminals.map(({ id }) => id) });
    return errorResult('DEVICE_UNREACHABLE', unreachableTerminalsMessage(terminals.map(({ name }) => name)));
  }

  const upload: UploadMemberFingerprint = async (memberId, template, fingerPrintID) => {
    const member = await replica.getOptional<MemberRow>(MEMBER_SQL, [memberId]);
    if (!member)
      return errorResult(
        'MEMBER_NOT_FOUND',
        'No existe un registro de acceso para esta persona. Si es un empleado, créalo desde Empleados → Registrar huella.',
      );
    const branchId = member.preferred_branch_id || (await branchOfFirstTerminal(memberId));
    if (!branchId)
      return errorResult('NO_BRANCH', 'El socio no tiene sucursal asignada y no se encontraron dispositivos activos');
    const terminals = await registry.list({ onlyActive: true, branchId });
    if (terminals.length === 0)
      return errorResult('NO_DEVICES', 'No hay dispositivos de control de acceso configurados para esta sucursal');
    const employeeNo = member.device_employee_no;
    // A terminal stores a finger under the person's number, so without one there is nothing to
    // send.
    if (!employeeNo) return refuseUnregistered(memberId, terminals);

    const results: FingerprintTerminalResult[] = [];
    // One terminal after the other, in the order of the registry. A result without success doesn't
    // end the loop, so a door that is off doesn't keep the finger from the next.
    for (const terminal of terminals)
      results.push(await uploadToTerminal(terminal, { memberId, employeeNo, template, fingerPrintID }));
    const failures = results.filter(({ success }) => !success);
    // Returns before the update: when no terminal took the finger, the row keeps its status,
    // reason and times.
    if (failures.length === results.length) return refusalOfAll(failures);

    const now = new Date(clock.now()).toISOString();
    // Both statements take the same three parameters in the same order, so a change to one must
    // keep to that.
    await replica.execute(failures.length === 0 ? ON_EVERY_TERMINAL_SQL : ON_SOME_TERMINALS_SQL, [now, now, memberId]);
    return okResult({ message: 'Huella registrada en dispositivo(s)', results });
  };

  return async (memberId, template, fingerPrintID) => {
    auditLog('FINGERPRINT_UPLOAD_START', { memberId, fingerPrintID });
    try {
      // The `await` matters: without it a rejection would pass by the catch and reach the caller.
      return await upload(memberId, template, fingerPrintID);
    } catch (caught) {
      const error = messageOf(caught);
      auditLog('FINGERPRINT_UPLOAD_ERROR', { memberId, error });
      return errorResult('FINGERPRINT_UPLOAD_ERROR', error);
    }
  };
}
