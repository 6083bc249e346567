/** What the sync client asks of the program: a token for its stream, and the upload of what waits in its queue. */
import type { PowerSyncBackendConnector, PowerSyncDatabase } from '@powersync/node';
import { decodeJwtPayload } from '@/common/access/jwt-payload';
import type { UploadPass, UploadSession } from '@/common/powersync/upload-contract';
import type { StuckUpload } from '@main/bridge/types/db.types';
import { watchForStuckUpload } from './stuck-upload';
import { nextUpload } from './upload-queue';
import type { VersionPolicy } from './version-policy';

const CREDENTIAL_REFRESH_THROTTLE_MS = 30_000;

export interface ConnectorOptions {
  /** Address of the sync service. */
  powerSyncUrl: string;
  apiUrl: string;
  version: string;
  getToken: () => string | null;
  /** Of the current connection: fires when it ends. */
  signal: () => AbortSignal;
  policy: VersionPolicy;
  upload: UploadPass;
  /** Asks the windows for a new token. */
  requestToken: () => void;
}

export interface Connector extends PowerSyncBackendConnector {
  invalidateCredentials(): void;
  readonly stuckUpload: StuckUpload | null;
  /** The server takes nothing from this version, and something waits for it. */
  readonly isHeldBack: boolean;
}

export function createConnector(options: ConnectorOptions): Connector {
  const { apiUrl, getToken, policy, powerSyncUrl: endpoint } = options;
  const queue = watchForStuckUpload();
  let requestedAt = -Infinity;
  let isHeldBack = false;

  function requestCredentialRefresh(reason: string): void {
    if (performance.now() - requestedAt < CREDENTIAL_REFRESH_THROTTLE_MS) return;
    requestedAt = performance.now();
    console.warn(`[PowerSync] credentials invalid (${reason}) — requesting refresh`);
    options.requestToken();
  }

  return {
    get stuckUpload() {
      return queue.current;
    },
    get isHeldBack() {
      return isHeldBack;
    },

    async fetchCredentials() {
      void policy.refrescarPoliticaDeVersion();
      const token = getToken();
      if (!token) throw new Error('No auth token available — user is not logged in.');
      const seconds = decodeJwtPayload(token)?.exp;
      const expiresAt = typeof seconds === 'number' ? new Date(seconds * 1000) : undefined;
      // It goes out all the same: the window's new one is read as soon as the service refuses this one.
      if (expiresAt && expiresAt.getTime() <= Date.now()) requestCredentialRefresh('token-expired');
      return { endpoint, token, expiresAt };
    },

    invalidateCredentials: () => requestCredentialRefresh('sdk-invalidate'),

    async uploadData(client) {
      const db = client as PowerSyncDatabase;
      const replicaId = await db.getClientId();
      const session: UploadSession = {
        apiUrl,
        clientVersion: options.version,
        replicaId,
        signal: options.signal(),
        getToken,
        async versionVerdict() {
          const verdict = await policy.esperarVeredictoDeVersion();
          isHeldBack = !verdict.puedeEscribir;
          return verdict;
        },
        async nextTransaction() {
          const transaction = await nextUpload(db, replicaId);
          return transaction && queue.tried(transaction);
        },
        getAll: (sql, params = []) => db.getAll(sql, [...params]),
        getOptional: (sql, params = []) => db.getOptional(sql, [...params]),
      };
      await options.upload(session).then(queue.ended, (error: unknown) => {
        queue.ended(error);
        // It would be refused with the same token for hours, and what the server changed would wait with it.
        if ((error as { status?: unknown }).status === 401) requestCredentialRefresh('upload-refused');
        throw error;
      });
    },
  };
}
