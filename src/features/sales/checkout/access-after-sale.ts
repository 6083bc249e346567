/** Lets a member through the turnstile as soon as the membership is paid, long before the server's period arrives. */
import type { DayString } from '@/common/days/calendar-days';
import { computeMembershipActivation } from '@/common/rules/membership/membership-coverage';
import { toast } from '@/common/ui/feedback/toast';
import { isAccountSuspended } from '@/features/members/records/public/member-holds';
import { getMemberById, readMembershipHistory } from '@/features/members/records/public/member-reads';
import type { EnvelopeError } from '@main/bridge/envelope';
import type { MemberSyncResult } from '@main/bridge/types/member-access.types';

export interface PaidMembership {
  memberId: string;
  saleId: string;
  /** Of each period sold, in the cart's order. */
  durations: readonly number[];
  /** The gym's day of the charge; absent when no terminal admits the member. */
  opensOn: DayString | undefined;
  timeZone: string;
  askForFingerprint: () => void;
}

/** `historial` is null when it is missing and the member is known to be frozen: then their terminals stay as they are. */
async function readMember(memberId: string) {
  // Declared outside the `try`, so that what the first read told survives a failure of the second:
  // with the history unreadable, a frozen member is still known to be frozen.
  let status: string | null | undefined;
  let needsFingerprint = false;
  let isSuspended = false;
  try {
    const answer = await getMemberById(memberId);
    const member = answer.success ? answer.data : null;
    status = member?.membershipStatus;
    // True for a member who has no number on the terminal yet. A member who couldn't be read
    // counts as false, so no fingerprint is asked for on a guess.
    needsFingerprint = member ? !member.deviceEmployeeNo : false;
    isSuspended = member ? isAccountSuspended(member) : false;
    if (member?.userId) return { needsFingerprint, isSuspended, historial: await readMembershipHistory(member.userId) };
  } catch (error) {
    console.error('[AccessControl] No se leyeron los periodos del socio:', error);
  }
  // Reached when a read failed or the member has no `userId`. An empty list lets the activation be
  // computed from the new sale alone; null makes `syncMemberAfterSale` stop without a notice.
  return { needsFingerprint, isSuspended, historial: status === 'FROZEN' ? null : [] };
}

const RETRIED = 'Se reintentará automáticamente en segundo plano.';

/**
 * A code that isn't listed here gets `RETRIED` alone in `tellFailure`.
 */
const FAILURE_CONTINUATIONS: Record<string, string> = {
  NO_ACTIVE_DEVICES: 'No hay dispositivos activos configurados.',
  NO_BRANCH: 'El socio no tiene sucursal asignada.',
  DEVICE_OFFLINE: `El terminal no está conectado. ${RETRIED}`,
};

/**
 * Both notices can appear for one sync: with 3 devices, 2 that succeeded and 1 that failed, the
 * cashier reads 2/3 as success and 1/3 as a problem. Without a summary nothing is said.
 */
function tellOutcome({ summary }: MemberSyncResult, lacksFingerprint: boolean): void {
  if (!summary) return;
  const { successCount, failedCount, totalDevices } = summary;
  if (successCount > 0)
    toast.success(`Datos registrados en ${successCount}/${totalDevices} dispositivo(s).`, {
      ...(lacksFingerprint && { description: 'Dirigir al socio al terminal para registrar su biometría.' }),
      duration: 8000,
    });
  if (failedCount > 0)
    toast.warning(`Hubo problemas al registrar en ${failedCount}/${totalDevices} dispositivo(s).`, {
      description: 'Reintentar desde gestión de socios.',
      duration: 6000,
    });
}

function tellFailure({ code, message }: EnvelopeError): void {
  console.error(`[AccessControl] Error en sincronización: ${code} - ${message}`);
  toast.warning('No se pudo sincronizar con control de acceso.', {
    description: FAILURE_CONTINUATIONS[code] ?? RETRIED,
    duration: 6000,
  });
}

/**
 * Goes through the reasons to leave the terminal alone first, those that need no read before the
 * others, and sends the computed period when none holds. Failures of the sync itself end in a
 * notice, not in a rejection.
 */
export async function syncMemberAfterSale(sold: PaidMembership): Promise<void> {
  const { memberId, saleId, durations, opensOn, timeZone, askForFingerprint } = sold;
  const accessControl = window.api?.accessControl;
  if (!accessControl) {
    toast.info(
      'Membresía cobrada, pero desde la web no se registra en el terminal de acceso. Sincroniza al socio desde el escritorio del mostrador para tomar su huella.',
      { duration: 8000 },
    );
    return;
  }
  if (!opensOn) {
    toast.info('El socio no tiene una terminal de acceso asignada: el torniquete no se actualizó.', { duration: 6000 });
    return;
  }
  const { historial, needsFingerprint, isSuspended } = await readMember(memberId);
  if (isSuspended) {
    toast.info('La cuenta del socio está suspendida: el torniquete no se actualizó.', { duration: 8000 });
    return;
  }
  if (!historial) return;
  const activation = { historial, durationDays: durations, saleId, timeZone, hoy: opensOn };
  const membershipOverride = computeMembershipActivation(activation);
  if (!membershipOverride) {
    toast.info(
      'El socio está congelado: la membresía nueva empieza al terminar su periodo. El torniquete no se actualizó.',
      { duration: 8000 },
    );
    return;
  }
  // Asked before the sync is awaited, so that the request doesn't wait for the terminal. The check
  // after the answer leaves this member out, otherwise the same fingerprint would be asked for
  // twice.
  if (needsFingerprint) askForFingerprint();
  try {
    const answer = await accessControl.syncMember(memberId, { membershipOverride, saleId });
    if (!answer.success) return tellFailure(answer.error);
    // A device counts here if it took the member and reports 0 fingers or no number at all; one
    // that failed says nothing about fingerprints. Without a summary the result is false.
    const lacksFingerprint = answer.data.summary?.results.some(({ success, numOfFP }) => success && !numOfFP) ?? false;
    tellOutcome(answer.data, lacksFingerprint);
    if (lacksFingerprint && !needsFingerprint) askForFingerprint();
  } catch (error) {
    console.error('[AccessControl] Excepción al sincronizar:', error);
    toast.warning('Error al sincronizar con control de acceso.', { description: RETRIED, duration: 6000 });
  }
}
