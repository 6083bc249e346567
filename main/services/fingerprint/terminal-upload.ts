/** Stores a member's fingerprint on one terminal, and finds out whether it is really there. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import { errorMessageOr } from '@main/bridge/envelope';
import type { FingerprintTerminalResult } from '@main/bridge/types/fingerprint.types';
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { hasFingerprintStatusList, HuellaDuplicadaError } from '../isapi/fingerprint-setup';
import type { IsapiClient } from '../isapi/isapi-client';
import { hasErrorCode } from '../isapi/isapi-errors';
import { personsOnTerminal } from '../member-access/person-identity';
import { fingerprintDuplicateMessage } from './duplicate-finger';
import type { UploadCollaborators } from './upload-collaborators';

/**
 * `employeeNo` is the number to try first. If the person has to be registered again, the upload
 * goes on with the number that the terminal then has for them.
 */
export interface MemberFinger {
  memberId: string;
  employeeNo: string;
  template: string;
  fingerPrintID: number;
}

/** Reception waits for this, so a dead terminal gets one retry. */
const SEARCH_OPTIONS = { timeoutMs: 5000, retries: 1 };
const UPLOAD_OPTIONS = { timeoutMs: 30_000, retries: 1 };

/**
 * An error with an empty message also ends up with the fallback text.
 */
const textOf = (error: unknown) => errorMessageOr(error, '') || 'Error desconocido';

/** The answer was lost, or the attempt after it found the finger that the first one had stored. */
const mayHaveArrived = (error: unknown, employeeNo: string) =>
  hasErrorCode(error, 'DEVICE_OFFLINE') ||
  hasErrorCode(error, 'UNKNOWN_ERROR') ||
  (error instanceof HuellaDuplicadaError && error.titularEmployeeNo === employeeNo);

export function createTerminalUpload(
  { replica, auditLog }: Pick<AccessContext, 'replica' | 'auditLog'>,
  { clients, memberAccess }: Pick<UploadCollaborators, 'clients' | 'memberAccess'>,
) {
  /** A search that fails is raised: a terminal that doesn't answer isn't a missing person. */
  async function ensurePersonOnTerminal(searcher: IsapiClient, terminal: AccessControlDevice, finger: MemberFinger) {
    const { memberId, employeeNo } = finger;
    const on = personsOnTerminal(terminal.id, searcher);
    const held = await searcher.searchPersonOrThrow(employeeNo);
    // Finding the number isn't enough, as it may belong to somebody else by now. In that case the
    // member counts as missing and is registered again.
    if (held && (await memberAccess.isMembersPerson(memberId, held, on)))
      return { person: held, employeeNo, resincronizado: false };

    const subject = { memberId, deviceId: terminal.id, employeeNo };
    auditLog('FINGERPRINT_PERSON_MISSING_ON_DEVICE', { ...subject, accion: 're-sincronizar antes de subir la huella' });
    const resync = await memberAccess.syncMemberToDevice(memberId, terminal.id);
    // A failed sync, or one that gives no number, becomes null. The search is then skipped and the
    // failure below is raised.
    const nuevoEmployeeNo = resync.success ? resync.deviceEmployeeNo : null;
    // The terminal is asked again after the sync, which confirms the person and also gives the
    // fingerprint count that the upload starts from.
    const person = nuevoEmployeeNo && (await searcher.searchPersonOrThrow(nuevoEmployeeNo));
    // An expired member gets no free number where somebody else has theirs.
    if (!person || !(await memberAccess.isMembersPerson(memberId, person, on))) {
      const error = resync.success ? null : resync.errorMessage;
      auditLog('FINGERPRINT_PERSON_RESYNC_FAILED', { ...subject, resyncOk: resync.success, nuevoEmployeeNo, error });
      // The code before the colon is meant for splitErrorText, which the outer function uses to
      // part it from the readable message. Changing this form changes the `errorCode` in the
      // result.
      throw new Error(
        `PERSON_NOT_ON_DEVICE: La persona ya no está registrada en «${terminal.name}» (quizá se borró desde el menú del terminal) y no se pudo volver a dar de alta${error ? `: ${error}` : '.'}`,
      );
    }
    auditLog('FINGERPRINT_PERSON_RESYNCED', {
      ...subject,
      employeeNoAnterior: employeeNo,
      employeeNo: nuevoEmployeeNo,
    });
    return { person, employeeNo: nuevoEmployeeNo, resincronizado: true };
  }

  /** Gives whether the person had to be registered again. */
  async function uploadFingerprintToTerminal(terminal: AccessControlDevice, finger: MemberFinger): Promise<boolean> {
    const { memberId, template, fingerPrintID } = finger;
    const subject = { memberId, deviceId: terminal.id };
    // Two clients for the same terminal: searches give up after 5 seconds, while storing a
    // template may take up to 30.
    const searcher = await clients.clientFor(terminal, SEARCH_OPTIONS);
    const uploader = await clients.clientFor(terminal, UPLOAD_OPTIONS);
    const { person, employeeNo, resincronizado } = await ensurePersonOnTerminal(searcher, terminal, finger);
    // Must be taken before the upload, since both later checks compare with it. A missing count is
    // read as 0.
    const before = person.numOfFP ?? 0;

    async function confirmByCount(): Promise<void> {
      const after = (await searcher.searchPersonOrThrow(employeeNo))?.numOfFP ?? 0;
      // Only a higher count proves a new finger. With 1 before, 2 afterwards confirms the upload,
      // while 1 again raises FINGERPRINT_UNCONFIRMED.
      const confirmada = after > before;
      auditLog('FINGERPRINT_UPLOAD_CONFIRMATION', {
        ...subject,
        employeeNo,
        motivo: 'la respuesta no trae el resultado por módulo',
        numOfFPAntes: before,
        numOfFPDespues: after,
        confirmada,
      });
      if (confirmada) return;
      // This is raised inside the `try` below, so it passes through the same `catch` as an error
      // of the upload itself.
      throw new Error(
        `FINGERPRINT_UNCONFIRMED: El terminal no confirmó la huella y al revisarlo no aparece ninguna nueva (antes ${before}, ahora ${after}).`,
      );
    }

    async function isStoredUnderFormerNumber(error: unknown): Promise<boolean> {
      const holderNo = error instanceof HuellaDuplicadaError ? error.titularEmployeeNo : null;
      // A duplicate under the current number is left to `mayHaveArrived`. Here the question is
      // only whether a different number belongs to the same member.
      if (!holderNo || holderNo === employeeNo) return false;
      const holder = await searcher.searchPerson(holderNo);
      const on = personsOnTerminal(terminal.id, searcher);
      const isTheirs = holder && (await memberAccess.isFingerOfMember(memberId, holder, on));
      if (isTheirs) auditLog('FINGERPRINT_UNDER_FORMER_NUMBER', { ...subject, employeeNo, holderNo });
      return Boolean(isTheirs);
    }

    try {
      const answer = await uploader.uploadFingerprint(employeeNo, template, fingerPrintID);
      // An answer without the status list doesn't tell whether the finger was stored, so the count
      // has to decide before success is logged.
      if (!hasFingerprintStatusList(answer)) await confirmByCount();
      auditLog('FINGERPRINT_UPLOAD_SUCCESS', { ...subject, fingerPrintID, employeeNo, resincronizado });
    } catch (error) {
      // The finger already opens under another number of the same member, so this counts as
      // success. It returns early, and `noteFingerStored` isn't called because nothing new was
      // stored.
      if (await isStoredUnderFormerNumber(error)) return resincronizado;
      // For other errors the terminal's answer is taken as final, and the count isn't consulted.
      if (!mayHaveArrived(error, employeeNo)) throw error;
      // The count decides whether a lost answer was a success. With 1 before, finding 2 means that
      // the finger arrived, while finding 1 raises the original error and not a new one.
      if (((await uploader.searchPerson(employeeNo))?.numOfFP ?? 0) <= before) throw error;
      const originalError = textOf(error);
      auditLog('FINGERPRINT_VERIFIED_AFTER_ERROR', { ...subject, fingerPrintID, preNumOfFP: before, originalError });
    }
    // The finger is on the terminal by now, so a failure of this follow-up is only logged and
    // doesn't turn the upload into a failure.
    await memberAccess
      .noteFingerStored(memberId, terminal.id)
      .catch((error: unknown) => console.error('[Fingerprint] No se pudo encolar el número anterior:', error));
    return resincronizado;
  }

  /** Never rejects. */
  return async (terminal: AccessControlDevice, finger: MemberFinger): Promise<FingerprintTerminalResult> => {
    const { id: deviceId, name: deviceName } = terminal;
    try {
      const resincronizado = await uploadFingerprintToTerminal(terminal, finger);
      return { deviceId, deviceName, success: true, resincronizado };
    } catch (caught) {
      const text = textOf(caught);
      // A text without a code of its own is reported as UNKNOWN_ERROR.
      const { code: errorCode = 'UNKNOWN_ERROR', message } = splitErrorText(text);
      auditLog('FINGERPRINT_UPLOAD_DEVICE_ERROR', { memberId: finger.memberId, deviceId, errorCode, error: text });
      // A duplicate gets a message of its own, built from the number that holds the finger. The
      // log entry above keeps the original text.
      const error =
        caught instanceof HuellaDuplicadaError
          ? await fingerprintDuplicateMessage(replica, memberAccess, terminal, caught.titularEmployeeNo)
          : message;
      return { deviceId, deviceName, success: false, errorCode, error };
    }
  };
}
