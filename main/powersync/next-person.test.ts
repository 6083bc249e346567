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
  // Whatever isn't a request for a write checkpoint is left without an answer, neither data nor
  // failure, so the desk goes on waiting as it would on a stalled line.
  const door = createServer((request, response) => {
    if (!request.url!.startsWith('/write-checkpoint')) return;
    const headers = { Authorization: request.headers.authorization! };
    void fetch(address + request.url, { headers }).then(async (answer) => response.end(await answer.text()));
  });
  await new Promise<void>((resolve) => void door.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    // `close()` lets requests under way finish first, and those left unanswered never would, so
    // their connections are cut before it.
    door.closeAllConnections();
    door.close();
  });
  return `http://127.0.0.1:${(door.address() as AddressInfo).port}`;
}

test('whoever signs in next gets their own rows, also when the one before left right after a sale', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const desk = openTestDesk({ ...service, address: await startUploadsOnly(service.address) }, { folder });
  // Not awaited, since no row comes down over this line; the empty catch keeps a later rejection
  // from failing the test as an unhandled one.
  desk.connect((await signInAs(service, 'cashier')).token).catch(() => {});
  await desk.write({ sql: `INSERT INTO suppliers (id, name) VALUES ('a', 'Aguas')` });
  const numbered = 'SELECT value FROM _write_checkpoints';
  // The desk is closed only once the service has recorded checkpoint 1. Closing sooner could miss
  // the case meant here: a write that has its number while the rows belonging to it never arrived.
  await soon(() => expect(service.store.all(numbered)).toEqual([{ value: 1 }]));
  await closeReplica();

  // The same folder means the same database file, with whatever the cashier's session left in it,
  // now over the full line.
  const next = openTestDesk(service, { folder });
  await next.connect((await signInAs(service, 'owner')).token);
  await soon(async () => expect(await next.rows('SELECT count(*) AS gyms FROM "GYMS"')).toEqual([{ gyms: 1 }]));
});

test("the rows are the present user's only once theirs were synced, also after a restart", async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const unreachable = { ...service, address: await startUploadsOnly(service.address) };
  const [cashier, owner] = [await signInAs(service, 'cashier'), await signInAs(service, 'owner')];
  const start = (at: typeof unreachable, { token }: typeof cashier) => {
    const desk = openTestDesk(at, { folder });
    desk.connect(token).catch(() => {});
    const isThere = (expected: object) =>
      soon(async () =>
        expect(unwrapApiResponse(await desk.ask('db:powersync:get-status'), '').data).toMatchObject(expected),
      );
    return { desk, isThere };
  };

  const first = start(service, cashier);
  await first.isThere({ hasSynced: true, rowsOf: cashier.userId, awaitsOwnRows: false });
  await first.desk.ask('db:powersync:disconnect');
  // Disconnecting takes back `hasSynced` but not `rowsOf`: the cashier's rows are still in the
  // file.
  await first.isThere({ hasSynced: false, rowsOf: cashier.userId });
  await closeReplica();

  // The second round opens a file in which the owner has already tried to connect, so the attempt
  // alone must not have made the rows count as theirs.
  for (let run = 0; run < 2; run++) {
    await start(unreachable, owner).isThere({ hasSynced: false, rowsOf: cashier.userId, awaitsOwnRows: true });
    await closeReplica();
  }
  // This line brings no rows, so `hasSynced` can only be true here because the file still holds
  // what the cashier synced earlier.
  await start(unreachable, cashier).isThere({ hasSynced: true, rowsOf: cashier.userId, awaitsOwnRows: false });
  await closeReplica();

  await start(service, owner).isThere({ hasSynced: true, rowsOf: owner.userId, awaitsOwnRows: false });
});
