/** Signing in without the server, against the credential that the replica keeps of whoever was here before. */
import type { WindowApi } from '@main/bridge/contract';
import { errorMessageOr, type ResultEnvelope } from '@main/bridge/envelope';
import type { OfflineSession } from '@main/bridge/types/user.types';
import type { TextStorage } from './text-storage';

/** Ids of the users whose credential here the server has refused since, with commas between. */
const REFUSED_KEY = 'korvane.refused-users';

/** The statuses by which the server refuses a person. By any other it only failed to decide. */
const REFUSALS = [400, 401, 403];

export function createLocalSignIn(storage: TextStorage, bridge: WindowApi | undefined) {
  /** How often the server has let somebody in: a refusal that is still being looked into then no longer counts. */
  let admissions = 0;

  const readRefused = () => (storage.getItem(REFUSED_KEY) ?? '').split(',').filter(Boolean);

  function setRefused(userId: string, isRefused: boolean): void {
    const others = readRefused().filter((id) => id !== userId);
    storage.setItem(REFUSED_KEY, (isRefused ? [...others, userId] : others).join());
  }

  async function askReplica(email: string, password: string): Promise<ResultEnvelope<OfflineSession> | null> {
    if (!bridge) return null;
    try {
      const answer = await bridge.user.authenticate(email, password);
      return !answer.success && answer.error.code === 'LOCAL_AUTH_SIN_CREDENCIAL' ? null : answer;
    } catch (error) {
      const message = errorMessageOr(error, '') || 'Local authentication failed';
      return { success: false, data: null, error: { code: 'LOCAL_AUTH_ERROR', message } };
    }
  }

  return {
    /** Null when this computer has no answer: no desk around the page, or no credential of that person that still counts. */
    async authenticate(email: string, password: string): Promise<ResultEnvelope<OfflineSession> | null> {
      const answer = await askReplica(email, password);
      return answer?.success && readRefused().includes(answer.data.user.id) ? null : answer;
    },

    admitted(userId: string): void {
      admissions++;
      setRefused(userId, false);
    },

    /** A password that is wrong here too was only mistyped, and the right one still counts. */
    async refused(status: number | undefined, email: string, password: string): Promise<void> {
      if (!status || !REFUSALS.includes(status)) return;
      const before = admissions;
      const answer = await askReplica(email, password);
      if (answer?.success && admissions === before) setRefused(answer.data.user.id, true);
    },
  };
}

export type LocalSignIn = ReturnType<typeof createLocalSignIn>;
