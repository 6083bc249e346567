/** Sends a captured fingerprint to the terminals, and tells the user what came of a success. */
import { pause } from '@/common/async/pause';
import { toast } from '@/common/ui/feedback/toast';
import type { FingerprintUpload } from '@main/bridge/types/fingerprint.types';

const UPLOAD_RETRY_DELAYS_MS = [2000, 2500, 3000, 3500, 4000];

/** After a sale the member's registration may still be on its way, so that one refusal is waited out. */
export async function uploadWhenRegistered(memberId: string, template: string, fingerPrintID: number) {
  let notice: string | undefined;
  try {
    for (let attempt = 0; ; attempt++) {
      const answer = await window.api!.fingerprint.uploadToDevice(memberId, template, fingerPrintID);
      const delay = UPLOAD_RETRY_DELAYS_MS[attempt];
      if (answer.success || answer.error.code !== 'MEMBER_NOT_SYNCED' || delay === undefined) return answer;
      notice ??= toast.loading('Esperando registro del socio en el terminal...');
      await pause(delay);
    }
  } finally {
    if (notice) toast.dismiss(notice);
  }
}

export function tellUploaded(memberId: string, { results }: FingerprintUpload): void {
  const registeredAgain = results.filter(({ success, resincronizado }) => success && resincronizado);
  const names = registeredAgain.map(({ deviceName }) => `«${deviceName}»`).join(', ');
  toast.success('Huella registrada en dispositivo', {
    description: names
      ? `La persona ya no estaba registrada en ${names}; se volvió a dar de alta antes de guardar la huella.`
      : undefined,
  });
  // Every failure is told: the template is kept nowhere, so that terminal will refuse the finger until it is captured again.
  const failures = results
    .filter(({ success }) => !success)
    .map(({ deviceName, errorCode, error = '' }) =>
      errorCode === 'FINGERPRINT_DUPLICATE' ? error : `«${deviceName}»: ${error}`,
    );
  const id = `fingerprint-missing:${memberId}`;
  if (failures.length === 0) toast.dismiss(id);
  else
    toast.warning('La huella no quedó en todos los terminales', {
      id,
      description: failures.join(' '),
      duration: Infinity,
    });
}
