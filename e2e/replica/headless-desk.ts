/** The desk's replica without a window, in a process of its own that a test can kill. It runs what the test sends it. */
import process from 'node:process';
import { createUploadPass } from '@/common/powersync/connector';
import type { UploadPass } from '@/common/powersync/upload-contract';
import { getReplicaStatus, initPowerSync, requireReplica } from '@main/powersync/local-replica';
import type { Order, Setup } from './start-headless-desk';

const uploadPass = createUploadPass({ newUserPasswordPrefix: 'x' });

/** Dies when the server has everything and the queue doesn't know it yet. */
const dieBeforeCompletion: UploadPass = (session) =>
  uploadPass({
    ...session,
    async nextTransaction() {
      const transaction = await session.nextTransaction();
      return transaction && { ...transaction, complete: async () => process.kill(process.pid, 'SIGKILL') as never };
    },
  });

const answers = {
  write: (statements) => requireReplica().write(statements),
  rows: (sql) => requireReplica().getAll(sql),
  connect: (token) => requireReplica().connect(token),
  status: getReplicaStatus,
} satisfies { [K in keyof Order]: (argument: Order[K]) => unknown };

process.on('message', async ([id, name, argument]: [number, keyof Order, never]) => {
  try {
    process.send!([id, (await answers[name](argument)) ?? null]);
  } catch (error) {
    process.send!([id, null, (error as Error).message]);
  }
});
process.on('disconnect', () => process.exit());

const { dies, ...options } = JSON.parse(process.env.HEADLESS_DESK!) as Setup;
initPowerSync({
  ...options,
  version: '1.0.0-rc.20',
  upload: dies ? dieBeforeCompletion : uploadPass,
  requestToken() {},
});
