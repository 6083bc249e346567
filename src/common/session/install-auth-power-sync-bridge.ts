/** Connects this window's session with the main process's sync stream. */
import { waitForReplicaReady } from '../replica/replica-ready';
import { createAuthPowerSyncBridge, TAG } from './auth-power-sync-bridge';
import { authTokenService, storedSession, tokenRefreshService } from './session';

/** Once, before the first render; it lives as long as the window. Does nothing in a plain browser. */
export function installAuthPowerSyncBridge(): () => void {
  const db = window.api?.db;
  const channels = window.rawChannelBridge;
  if (!db || !channels) return () => {};

  // Kept in a constant because `off` needs the same function that `on` was given.
  const renew = () => void tokenRefreshService.refreshNow();
  channels.on('db:powersync:refresh-token-request', renew);
  const stop = createAuthPowerSyncBridge({
    tokens: authTokenService,
    storedSession,
    connect: async (token) => {
      // Both failures must be thrown: the main process reports a refusal as an ordinary answer
      // with `success` false, which would otherwise pass for a connection.
      if (!(await waitForReplicaReady())) throw new Error('PowerSync no está inicializado en el main');
      const answer = await db.connect(token);
      if (!answer.success) throw new Error(answer.error.message || 'El main no pudo conectar PowerSync');
      console.log(`${TAG} connected`);
    },
    disconnect: async () => {
      // A failed disconnect is logged and goes no further, so whoever awaits this goes on as after
      // a successful one.
      try {
        await db.disconnect();
        console.log(`${TAG} disconnected`);
      } catch (error) {
        console.error(`${TAG} disconnect failed:`, error);
      }
    },
    onTokenRotated: (token) => {
      db.updateToken(token).catch((error: unknown) => console.error(`${TAG} updateToken failed:`, error));
    },
  });
  return () => {
    // Unsubscribing comes first, so a request for a token can't start a renewal through this
    // listener once the bridge has stopped.
    channels.off('db:powersync:refresh-token-request', renew);
    stop();
  };
}
