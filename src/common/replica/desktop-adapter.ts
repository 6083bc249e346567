/** The replica as the desktop program gives it to the window: over the bridge's `db` namespace. */
import { errorMessageOr } from '@main/bridge/envelope';
import type { PowerSyncAdapter, WatchCallbacks } from './adapter';

type LiveReadEvent = (callbacks: WatchCallbacks) => void;

/** The window's live reads by the id that the main process gave them. */
const watchCallbacksById = new Map<string, WatchCallbacks>();

let hasChannels = false;
let startsUnderWay = 0;
/** First rows can come in one delivery with the answer that names their read, and are handled before that answer. */
const early = new Map<string, LiveReadEvent>();

/** Once a window: the channels stay subscribed until it closes. */
function installWatchChannels(): void {
  const channels = window.rawChannelBridge;
  if (hasChannels || !channels) return;
  hasChannels = true;
  const deliver = (watchId: string, event: LiveReadEvent) => {
    const callbacks = watchCallbacksById.get(watchId);
    if (callbacks) event(callbacks);
    else if (startsUnderWay > 0) early.set(watchId, event);
  };
  channels.on('db:powersync:watch-result', (_, { watchId, rows }) =>
    deliver(watchId, (callbacks) => callbacks.onResult(rows)),
  );
  channels.on('db:powersync:watch-error', (_, { watchId, message }) =>
    deliver(watchId, (callbacks) => callbacks.onError(message)),
  );
}

export function createDesktopPowerSyncAdapter(): PowerSyncAdapter {
  const db = window.api?.db;
  if (!db)
    throw new Error(
      '[PowerSync] Falta el espacio `db` del puente: fuera de la app de escritorio, PowerSyncProvider necesita un adaptador propio.',
    );
  return {
    query: db.query,
    execute: db.execute,
    executeBatch: db.executeBatch,
    getStatus: db.getStatus,
    watch(sql, params, callbacks) {
      installWatchChannels();
      let isCancelled = false;
      let watchId: string | undefined;

      const start = async () => {
        const answer = await db.watch(sql, params);
        const id = answer.success ? answer.data.watchId : undefined;
        if (isCancelled) {
          if (id) await db.unwatch(id);
        } else if (id) {
          watchId = id;
          watchCallbacksById.set(id, callbacks);
          early.get(id)?.(callbacks);
        } else callbacks.onError((!answer.success && answer.error.message) || 'Failed to start PowerSync watch');
      };
      startsUnderWay++;
      start()
        .catch((error) => isCancelled || callbacks.onError(errorMessageOr(error, 'Failed to start PowerSync watch')))
        .finally(() => {
          if (--startsUnderWay === 0) early.clear();
        });

      return () => {
        isCancelled = true;
        if (!watchId) return;
        watchCallbacksById.delete(watchId);
        db.unwatch(watchId).catch(() => {});
        watchId = undefined;
      };
    },
  };
}
