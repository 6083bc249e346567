/** Signing in without the server, against the credential that the replica keeps of whoever was here before. */
import type { WindowApi } from '@main/bridge/contract';
import { errorMessageOr, type ResultEnvelope } from '@main/bridge/envelope';
import type { OfflineSession } from '@main/bridge/types/user.types';

/** Null when this computer has no answer: no desk around the page, or no credential of that person. */
export async function localAuthenticate(
  bridge: WindowApi | undefined,
  email: string,
  password: string,
): Promise<ResultEnvelope<OfflineSession> | null> {
  if (!bridge) return null;
  try {
    const answer = await bridge.user.authenticate(email, password);
    return !answer.success && answer.error.code === 'LOCAL_AUTH_SIN_CREDENCIAL' ? null : answer;
  } catch (error) {
    const message = errorMessageOr(error, '') || 'Local authentication failed';
    return { success: false, data: null, error: { code: 'LOCAL_AUTH_ERROR', message } };
  }
}
