/** A real replica with the desk's own uploader. Unlike `openTestDesk`, a test can open several. */
import { expect, onTestFinished } from 'vitest';
import { createUploadPass } from '@/common/powersync/connector';
import type { UploadSession } from '@/common/powersync/upload-contract';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { nextUpload } from '@main/powersync/upload-queue';
import type { RunningService } from '../start';
import { openDesk } from './desk-client';
import { soon } from './test-desk';

type Client = Parameters<typeof nextUpload>[0];

/** Resolves after the first sync, and closes with the test. `changed` overrides parts of each upload pass's session. */
export async function openUploadingDesk(
  service: RunningService,
  user: { token: string },
  changed: (session: UploadSession) => Partial<UploadSession> = () => ({}),
) {
  // The switch that the upload callback and the two methods below share: null means that uploads
  // are paused. It is read at each pass, so a change takes effect from the next one.
  let uploader: { token: string } | null = user;
  const pass = createUploadPass({ newUserPasswordPrefix: 'provisional-1' });
  // Builds a fresh session for each pass, bound to this desk's database and to the token in force
  // at that moment.
  const sessionOf = async (db: Client, token: string): Promise<UploadSession> => {
    const replicaId = await db.getClientId();
    return {
      apiUrl: service.apiAddress,
      clientVersion: '1.0.0',
      replicaId,
      signal: new AbortController().signal,
      getToken: () => token,
      versionVerdict: async () => ({ puedeEscribir: true }) as Awaited<ReturnType<UploadSession['versionVerdict']>>,
      nextTransaction: () => nextUpload(db, replicaId),
      getAll: (sql, params = []) => db.getAll(sql, [...params]),
      getOptional: (sql, params = []) => db.getOptional(sql, [...params]),
    };
  };
  const desk = await openDesk(
    service.address,
    () => user.token,
    async (db) => {
      // Failing the pass, instead of returning quietly, is what makes a pause look like a lost
      // connection to the replica.
      if (!uploader) throw new Error('offline');
      const session = await sessionOf(db as Client, uploader.token);
      // The overrides are spread last, so they win over the real session; `changed` is called
      // again for every pass and can answer differently each time.
      await pass({ ...session, ...changed(session) });
    },
  );
  // Registered before the wait for the first sync, so a desk that doesn't get that far is closed
  // too.
  onTestFinished(() => desk[Symbol.asyncDispose]());
  await desk.db.waitForFirstSync();
  return {
    ...desk,
    /** One transaction. */
    write: (...statements: SqlStatement[]) =>
      desk.db.writeTransaction(async (tx) => {
        // Awaited one by one, so the statements run in the order given, and a failing one rejects
        // the whole transaction.
        for (const { sql, params = [] } of statements) await tx.execute(sql, [...params]);
      }),
    /** Writes stay in the queue until `resumeUploads`. */
    pauseUploads: () => void (uploader = null),
    // Another user can be given to upload what is queued, while the sync connection keeps asking
    // for the first user's token.
    resumeUploads: (as = user) => void (uploader = as),
    uploaded: () =>
      soon(async () => expect(await desk.rows('SELECT count(*) AS n FROM ps_crud')).toEqual([{ n: 0 }]), 50_000),
    // Reads what the uploader set aside in this replica, with the error and the operations as JSON
    // text.
    deadLetters: () =>
      desk.rows<{ error_message: string; ops_json: string }>('SELECT error_message, ops_json FROM upload_dead_letters'),
  };
}

export type UploadingDesk = Awaited<ReturnType<typeof openUploadingDesk>>;
