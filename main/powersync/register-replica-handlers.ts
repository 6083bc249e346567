/** Answers the `db` namespace: the window's only road to the replica. */
import { randomUUID } from 'node:crypto';
import { errorMessageOr, errorResult, okResult } from '@main/bridge/envelope';
import type { AppWindow } from '../../platform/port';
import type { RequestHandlers } from '../shell/handle';
import {
  connectReplica,
  disconnectReplica,
  getReplicaStatus,
  requireReplica,
  updateReplicaToken,
} from './local-replica';
import { checkReadSql, checkWriteSql, refuseSql } from './sql-guards';

/** What each window's present page waits for: the next page must not wait behind it. */
function createPageReads() {
  // Keyed by the watch id, so a page can stop a watch with nothing but the id it was given. The
  // window is kept beside it to find all watches of a page that ends.
  const watches = new Map<string, { window: AppWindow; stop: () => void }>();
  const pages = new WeakMap<AppWindow, AbortController>();

  // An id that is unknown or already stopped does nothing, so an unwatch may arrive after an error
  // or a reload has ended the watch.
  function stopWatch(watchId: string): void {
    watches.get(watchId)?.stop();
    watches.delete(watchId);
  }

  /** Aborted when the page is closed or reloaded. */
  function pageOf(window: AppWindow): AbortSignal {
    // The listeners below are added once per window; later calls only hand out the signal of the
    // page that is there now.
    const known = pages.get(window);
    if (known) return known.signal;
    const page = new AbortController();
    pages.set(window, page);
    const end = () => {
      pages.get(window)?.abort();
      // An aborted controller stays aborted. Without a new one, the reads of the reloaded page
      // would all be refused.
      pages.set(window, new AbortController());
      for (const [id, watch] of watches) if (watch.window === window) stopWatch(id);
    };
    window.on('page-started', end);
    window.on('closed', end);
    return page.signal;
  }

  return {
    pageOf,
    stopWatch,
    registerWatch: (window: AppWindow, watchId: string, stop: () => void): void => {
      // Called for its listeners, not its result: a window that watches but has never queried
      // would otherwise keep its watches after a reload.
      pageOf(window);
      watches.set(watchId, { window, stop });
    },
  };
}

export function registerReplicaHandlers(requests: RequestHandlers): void {
  const { pageOf, registerWatch, stopWatch } = createPageReads();

  requests.handleSafely(
    'db:powersync:connect',
    'POWERSYNC_CONNECT_ERROR',
    'Failed to connect PowerSync',
    connectReplica,
  );
  requests.handleSafely(
    'db:powersync:disconnect',
    'POWERSYNC_DISCONNECT_ERROR',
    'Failed to disconnect PowerSync',
    disconnectReplica,
  );
  requests.handleSafely(
    'db:powersync:update-token',
    'POWERSYNC_CONNECT_ERROR',
    'Failed to update PowerSync token',
    updateReplicaToken,
  );
  requests.handle('db:powersync:query', async ({ sender }, sql, params) => {
    // Taken on arrival: a read still waiting for its turn keeps the signal of the page that asked,
    // even if the window shows another page by then.
    const page = pageOf(sender);
    try {
      refuseSql(checkReadSql(sql), sql);
      return okResult(await requireReplica().getAllForWindow(sql, params, page));
    } catch (error) {
      // When the page is gone, nobody waits for the rows, so the abandoned read isn't logged as an
      // error.
      if (!page.aborted) console.error('[Core IPC] db:powersync:query:', error);
      return errorResult('POWERSYNC_QUERY_ERROR', errorMessageOr(error, 'PowerSync query failed'));
    }
  });
  requests.handleSafely(
    'db:powersync:execute',
    'POWERSYNC_EXECUTE_ERROR',
    'PowerSync execute failed',
    (sql, params) => {
      refuseSql(checkWriteSql(sql), sql);
      return requireReplica().write([{ sql, params }]);
    },
  );
  requests.handleSafely(
    'db:powersync:execute-batch',
    'POWERSYNC_EXECUTE_BATCH_ERROR',
    'PowerSync executeBatch failed',
    (statements) => {
      // The whole batch is checked before any of it is written, so a refused last statement costs
      // no rollback.
      for (const { sql } of statements) refuseSql(checkWriteSql(sql), sql);
      return requireReplica().write(statements);
    },
  );
  requests.handleSafely(
    'db:powersync:get-status',
    'POWERSYNC_STATUS_ERROR',
    'Failed to read PowerSync status',
    getReplicaStatus,
  );
  requests.handle('db:powersync:watch', ({ sender }, sql, params = []) => {
    try {
      refuseSql(checkReadSql(sql), sql);
      const watchId = randomUUID();
      const stop = requireReplica().watch(sql, params, {
        onResult: (rows) => sender.send('db:powersync:watch-result', { watchId, rows }),
        // The request was answered long before, so a later failure travels as a message with the
        // watch id, and the watch ends with it.
        onError(message) {
          sender.send('db:powersync:watch-error', { watchId, message });
          stopWatch(watchId);
        },
      });
      registerWatch(sender, watchId, stop);
      return okResult({ watchId });
    } catch (error) {
      return errorResult('POWERSYNC_WATCH_ERROR', errorMessageOr(error, 'Failed to start PowerSync watch'));
    }
  });
  requests.handleSafely('db:powersync:unwatch', 'POWERSYNC_UNWATCH_ERROR', 'Failed to stop PowerSync watch', stopWatch);
  console.log('[PowerSync] IPC handlers registered');
}
