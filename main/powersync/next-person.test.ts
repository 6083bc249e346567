/** One computer, several cashiers. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { openTestDesk, signInAs, soon, startTestService } from '../../service/testing/test-desk';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import { closeReplica } from './local-replica';

/** A slow line: uploads get their numbers, and no row comes down. */
async function startUploadsOnly(address: string): Promise<string> {
  const door = createServer((request, response) => {
    if (!request.url!.startsWith('/write-checkpoint')) return;
    const headers = { Authorization: request.headers.authorization! };
    void fetch(address + request.url, { headers }).then(async (answer) => response.end(await answer.text()));
  });
  await new Promise<void>((resolve) => void door.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    door.closeAllConnections();
    door.close();
  });
  return `http://127.0.0.1:${(door.address() as AddressInfo).port}`;
}

test('whoever signs in next gets their own rows, also when the one before left right after a sale', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const desk = openTestDesk({ ...service, address: await startUploadsOnly(service.address) }, { folder });
  desk.connect((await signInAs(service, 'cashier')).token).catch(() => {});
  await desk.write({ sql: `INSERT INTO suppliers (id, name) VALUES ('a', 'Aguas')` });
  const numbered = 'SELECT value FROM _write_checkpoints';
  await soon(() => expect(service.store.all(numbered)).toEqual([{ value: 1 }]));
  await closeReplica();

  const next = openTestDesk(service, { folder });
  await next.connect((await signInAs(service, 'owner')).token);
  await soon(async () => expect(await next.rows('SELECT count(*) AS gyms FROM "GYMS"')).toEqual([{ gyms: 1 }]));
});

test('the status tells whose rows are here after a change of person', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const first = openTestDesk(service, { folder });
  const statusOf = async (desk: typeof first) => unwrapApiResponse(await desk.ask('db:powersync:get-status'), '').data;
  await first.connect((await signInAs(service, 'cashier')).token);
  await soon(async () => expect(await statusOf(first)).toMatchObject({ hasSynced: true, awaitsOwnRows: false }));
  const { lastSyncedAt } = await statusOf(first);
  await closeReplica();
  // The client keeps the time of a sync in whole seconds.
  await soon(() => expect(Date.now()).toBeGreaterThan(Date.parse(lastSyncedAt!) + 1000));

  const { token } = await signInAs(service, 'owner');
  const unreachable = openTestDesk({ ...service, address: await startUploadsOnly(service.address) }, { folder });
  unreachable.connect(token).catch(() => {});
  await soon(async () => expect(await statusOf(unreachable)).toMatchObject({ hasSynced: true, awaitsOwnRows: true }));
  await closeReplica();

  const next = openTestDesk(service, { folder });
  await next.connect(token);
  await soon(async () => expect(await statusOf(next)).toMatchObject({ connected: true, awaitsOwnRows: false }));
});
