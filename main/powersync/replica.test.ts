/*
 * Runs the replica against a test service and checks what the window would see: rows, refusals,
 * status and the upload queue. Each test starts its own service and opens a desk on it, which
 * sends requests over the `db` channels. The replica is shared by the whole process, so a restart
 * is played by closing it and opening another desk on the same folder. Sync and upload go on in
 * the background, so their results are awaited with `soon`. Counting the rows of `ps_crud` shows
 * what has not been uploaded yet.
 */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import process from 'node:process';
import type { Worker } from 'node:worker_threads';
import Sqlite from 'better-sqlite3';
import { SignJWT } from 'jose';
import { expect, onTestFinished, test } from 'vitest';
import type { UploadPass } from '@/common/powersync/upload-contract';
import { openTestDesk, signInAs, signInElsewhere, soon, startTestService } from '../../service/testing/test-desk';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import {
  closeReplica,
  expectNewSync,
  getReplicaStatus,
  initPowerSync,
  isReplicaCurrent,
  isReplicaInitialized,
} from './local-replica';

const SUPPLIERS = 'SELECT name FROM suppliers ORDER BY name';
/**
 * Only builds the statement; the desk's `write` runs it. The random id keeps rows apart, and a
 * test passes its own where it provokes a clash or looks for the row later.
 */
const insertSupplier = (name: string, id: string = randomUUID()) => ({
  sql: 'INSERT INTO suppliers (id, name) VALUES (?, ?)',
  params: [id, name],
});
/**
 * `hasSynced` holds only when the rows are those of the person signed in, so this waits for their
 * first complete sync and not just for an open stream.
 */
const connected = () => expect(getReplicaStatus()).toMatchObject({ connected: true, hasSynced: true });

/** Stands in for a service that can't be reached: everything stays queued. */
const uploadNothing: UploadPass = async () => {};

test('what the window writes reaches the server and comes back with what the server adds', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  await desk.connect((await signInAs(service, 'manager')).token);
  await soon(connected);

  const id = randomUUID();
  const written = await desk.write(
    insertSupplier('Aguas del Bajío', id),
    { sql: 'UPDATE suppliers SET phone = ? WHERE id = ?', params: ['442 123 4567', id] },
    { sql: 'UPDATE suppliers SET phone = NULL WHERE id = ?', params: ['nobody'] },
    { sql: `INSERT INTO upload_dead_letters (id, status) VALUES ('one', 'pending'), ('two', 'pending')` },
  );
  // Changed rows are added up over the batch: 1 inserted, 1 updated, 0 for the unknown id and 2
  // dead letters make 4.
  expect(written).toBe(4);
  // The window wrote neither `is_active` nor `gym_id`, so their values prove that the row came
  // back from the server.
  await soon(async () =>
    expect(await desk.rows('SELECT name, phone, is_active, gym_id FROM suppliers')).toEqual([
      { name: 'Aguas del Bajío', phone: '442 123 4567', is_active: 1, gym_id: expect.any(String) },
    ]),
  );
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]);
});

test('a batch is written whole or not at all', async () => {
  const desk = openTestDesk(await startTestService());
  // The three batches fail at different points: on a missing id while writing, on a schema change
  // that the check refuses before writing, and on a second row with the same id. In each, the
  // valid first insert must vanish too.
  await expect(desk.write(insertSupplier('Uno'), { sql: 'INSERT INTO suppliers (id) VALUES (NULL)' })).rejects.toThrow(
    'id is required',
  );
  await expect(desk.write(insertSupplier('Dos'), { sql: 'DROP VIEW suppliers' })).rejects.toThrow('no el esquema');
  await expect(desk.write(insertSupplier('Tres', 'x'), insertSupplier('Cuatro', 'x'))).rejects.toThrow('UNIQUE');
  expect(await desk.write()).toBe(0);
  expect(await desk.rows(SUPPLIERS)).toEqual([]);
  // Nobody is connected here, so an empty queue can't come from an upload: the failed batches left
  // nothing behind.
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]);
});

test('without a replica every call says so, and the status reports it as missing', async () => {
  const desk = openTestDesk(await startTestService());
  await closeReplica();
  const failure = (code: string) => ({
    success: false,
    error: { code, message: 'PowerSync not initialized — call initPowerSync() first.' },
  });
  expect(await desk.ask('db:powersync:query', 'SELECT 1')).toEqual(failure('POWERSYNC_QUERY_ERROR'));
  expect(await desk.ask('db:powersync:connect', 'x')).toEqual(failure('POWERSYNC_CONNECT_ERROR'));
  expect(await desk.ask('db:powersync:watch', 'SELECT 1')).toEqual(failure('POWERSYNC_WATCH_ERROR'));
  // These three have nothing to end or renew without a replica, so they succeed. A sign-out must
  // not fail because the replica is missing.
  for (const channel of ['db:powersync:disconnect', 'db:powersync:update-token', 'db:powersync:unwatch'] as const)
    expect(await desk.ask(channel, 'x')).toEqual({ success: true });
  expect(isReplicaInitialized()).toBe(false);
  expect(getReplicaStatus()).toEqual({
    initialized: false,
    connected: false,
    lastSyncedAt: null,
    versionGate: expect.objectContaining({ puedeEscribir: true, aviso: null }),
    openFailure: null,
  });
});

test('several windows that connect at once share one stream; another person of the gym gets their own', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  const [caja, direccion] = [await signInAs(service, 'cashier'), await signInAs(service, 'owner')];
  // Connects run one after another: the first opens the stream, and the other two find it open
  // with the same token and change nothing.
  await Promise.all([desk.connect(caja.token), desk.connect(caja.token), desk.connect(caja.token)]);
  await soon(connected);
  const credentials = () => desk.rows('SELECT user_id FROM replica_owner');
  expect(await credentials()).toEqual([{ user_id: caja.userId }]);

  // A colleague of the same gym: the stream is reopened for the new identity and the recorded
  // owner changes, but the data is not handed over as it is for another gym.
  await desk.connect(direccion.token);
  await soon(async () =>
    expect(await desk.rows('SELECT user_id FROM replica_owner')).toEqual([{ user_id: direccion.userId }]),
  );
});

test('other desks may know more while nobody is signed in or the line is down, until the next complete sync', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const { token } = await signInAs(service, 'manager');
  const current = (expected: boolean) => soon(() => expect(isReplicaCurrent()).toBe(expected));
  await openTestDesk(service, { folder }).connect(token);
  await current(true);
  service.set({ syncUp: false });
  await current(false);
  await closeReplica();

  const desk = openTestDesk(service, { folder });
  // Waits until the replica is open. It holds the rows of the earlier sync, yet it isn't current,
  // because nobody has connected since.
  await desk.rows('SELECT 1');
  expect(isReplicaCurrent()).toBe(false);
  service.set({ syncUp: true });
  await desk.connect(token);
  await current(true);

  // Connected, as far as anybody can tell.
  expectNewSync();
  // The time of the last sync is now remembered as old, so the replica counts as behind although
  // the stream is still connected.
  expect([getReplicaStatus().connected, isReplicaCurrent()]).toEqual([true, false]);
  // A change on the server brings another complete sync with a later time, which makes the replica
  // current again.
  service.store.transaction(() => service.store.run('UPDATE "GYMS" SET name = \'Otro nombre\''));
  await current(true);
  await desk.ask('db:powersync:disconnect');
  expect(isReplicaCurrent()).toBe(false);
});

test('changes of other desks count as missing while the server takes nothing from this version', async () => {
  const service = await startTestService();
  const clientPolicy = { minVersion: '1.0.0', nivel: 'bloquear-escrituras' };
  service.set({ clientPolicy });
  const desk = openTestDesk(service);
  await desk.connect((await signInAs(service, 'manager')).token);
  // With nothing to send, they come.
  await soon(() => expect(isReplicaCurrent()).toBe(true));
  // Now something waits that the server won't take. Rows don't come past a held-back upload, so
  // the replica stops being current although it stays connected.
  await desk.write(insertSupplier('Aguas del Bajío'));
  await soon(() => expect(isReplicaCurrent()).toBe(false));
});

test('another gym finds an empty replica; what the first had not sent stays as orphaned dead letters', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service, { upload: uploadNothing });
  await desk.connect((await signInAs(service, 'cashier')).token);
  await soon(connected);
  // Two transactions wait from here on: B with C, then A with its change of phone. Each becomes
  // one dead letter later.
  expect(await desk.write(insertSupplier('B', 'b'), insertSupplier('C', 'c'))).toBe(2);
  await desk.write(insertSupplier('A', 'a'), { sql: `UPDATE suppliers SET phone = '1' WHERE id = 'a'` });
  await desk.write({
    sql: `INSERT INTO upload_dead_letters (id, table_name, status) VALUES ('old', 'sales', 'pending'), ('done', 'sales', 'retried')`,
  });

  const elsewhere = signInElsewhere(service);
  // Not awaited on purpose: the session already names the other gym while the file still holds the
  // data of the first, and reads and writes in between must be refused.
  const switching = desk.connect(elsewhere.token);
  await expect(desk.rows('SELECT name FROM GYMS')).rejects.toThrow('preparando los datos de tu gimnasio');
  await expect(desk.write(insertSupplier('C'))).rejects.toThrow('preparando los datos de tu gimnasio');
  await switching;

  await soon(async () => expect(await desk.rows('SELECT name FROM GYMS')).toEqual([{ name: 'Otro gimnasio' }]));
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]);
  expect(await desk.rows(SUPPLIERS)).toEqual([]);
  const letters = await desk.rows(
    'SELECT row_id, status, status_code, ops_json FROM upload_dead_letters ORDER BY row_id',
  );
  // Null ids sort first. The old pending letter becomes orphaned, while the one already retried
  // keeps its status. B and C share one letter under the id of their first row, so no `c` appears.
  expect(letters.map(({ row_id, status }) => [row_id, status])).toEqual([
    [null, 'orphaned'],
    [null, 'retried'],
    ['a', 'orphaned'],
    ['b', 'orphaned'],
  ]);
  // Both operations of the transaction stay together in their order, the insert before the change
  // of phone.
  expect(JSON.parse(letters[2]!.ops_json as string)).toEqual([
    { table: 'suppliers', op: 'PUT', id: 'a', opData: { name: 'A' } },
    { table: 'suppliers', op: 'PATCH', id: 'a', opData: { phone: '1' } },
  ]);
});

test('a change of gym that fails keeps all data of the first gym, whose staff can continue', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const desk = openTestDesk(service, { folder, upload: uploadNothing });
  await desk.connect((await signInAs(service, 'cashier')).token);
  await soon(connected);
  await desk.write(insertSupplier('A'));
  const onDisk = new Sqlite(path.join(folder, 'korvane.powersync.db'));
  // Makes the handover fail at the moment the new owner is recorded, with the message that SQLite
  // gives for a full disk.
  onDisk.exec(`CREATE TRIGGER full BEFORE INSERT ON ps_data_local__replica_owner
    BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`);

  const elsewhere = signInElsewhere(service);
  await expect(desk.connect(elsewhere.token)).rejects.toThrow('El disco de este equipo está lleno');
  // The session still names the other gym although the handover failed, so the first gym's rows
  // stay hidden from that person.
  await expect(desk.rows(SUPPLIERS)).rejects.toThrow('preparando los datos de tu gimnasio');
  // The sign-out clears the session, and with it the reason to refuse. The supplier and its queued
  // upload are both still there.
  await desk.ask('db:powersync:disconnect');
  expect(await desk.rows(SUPPLIERS)).toEqual([{ name: 'A' }]);
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 1 }]);

  onDisk.exec('DROP TRIGGER full');
  onDisk.close();
  // With the obstacle gone, the same sign-in succeeds, so a failed handover leaves nothing that
  // blocks the next attempt.
  await desk.connect(elsewhere.token);
  await soon(async () => expect(await desk.rows('SELECT name FROM GYMS')).toEqual([{ name: 'Otro gimnasio' }]));
});

test('the next start knows who was signed in, also when there was no internet', async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const [cashier, manager] = [await signInAs(service, 'cashier'), await signInAs(service, 'manager')];
  service.set({ syncUp: false });
  const restart = async () => {
    await closeReplica();
    const desk = openTestDesk(service, { folder });
    // Read before anybody connects, so it shows what the previous run noted: undefined when
    // nothing was ever noted, null after a sign-out, otherwise the user id.
    return { desk, signedIn: getReplicaStatus().sessionOf };
  };
  const { desk, signedIn } = await restart();
  expect(signedIn).toBeUndefined();
  for (const { token } of [manager, cashier]) {
    // Without the service a connect need not succeed, so its outcome is ignored. The note of who
    // signed in is written before the connection is tried.
    void desk.connect(token).catch(() => {});
    await desk.ask('db:powersync:disconnect');
  }
  const next = await restart();
  expect(next.signedIn).toBeNull();
  // No sign-out follows this time, so the restart has to find the cashier.
  void next.desk.connect(cashier.token).catch(() => {});
  expect((await restart()).signedIn).toBe(cashier.userId);
});

test('a sign-out ends an upload that hangs, and keeps what it was sending', async () => {
  const service = await startTestService();
  let uploads = 0;
  const desk = openTestDesk(service, {
    async upload({ signal }) {
      uploads++;
      // Ends only when the connection's signal is aborted. If the sign-out waited for the upload
      // before aborting it, this test would hang.
      await new Promise((resolve) => signal.addEventListener('abort', resolve, { once: true }));
    },
  });
  const { token } = await signInAs(service, 'cashier');
  await desk.connect(token);
  await soon(connected);
  await desk.write(insertSupplier('Uno'));
  await soon(() => expect(uploads).toBe(1));
  expect(await desk.ask('db:powersync:disconnect')).toEqual({ success: true });
  expect(getReplicaStatus().connected).toBe(false);
  expect(await desk.rows(SUPPLIERS)).toEqual([{ name: 'Uno' }]);
  // The upload returned without completing its transaction, so the supplier is still queued for
  // the next connection.
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 1 }]);
});

test('after a refused token a new one is requested, which opens the stream without another connect', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  const { token, userId } = await signInAs(service, 'cashier');
  const gym_id = service.store.get('SELECT id FROM "GYMS"')!.id as string;
  // Names a real person and gym, but is signed with a key that the service doesn't know, so the
  // service answers with a refusal.
  const own = await new SignJWT({ sub: userId, user_id: userId, gym_id })
    .setProtectedHeader({ alg: 'HS256' })
    .sign(Buffer.from('not the service’s'));
  await expect(desk.connect(own)).rejects.toThrow('Unauthorized');
  expect(desk.requestToken).toHaveBeenCalledTimes(1);
  // The refused connection still stands and only gets a new token. The stream is restarted at
  // once, because the client would otherwise wait out its retry delay.
  await desk.ask('db:powersync:update-token', token);
  await soon(connected);
});

test('an upload that is refused for its token asks for another', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  await desk.connect((await signInAs(service, 'manager')).token);
  await soon(connected);
  // The stream is already open, so only the upload meets the refusal, and the request for a token
  // must come from there.
  service.next({ route: 'POST /suppliers', refuse: 401 });
  await desk.write(insertSupplier('Uno'));
  await soon(() => expect(desk.requestToken).toHaveBeenCalledTimes(1));
});

test('a refused transaction leaves the queue for the dead letters, once, and later ones are uploaded', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  // Both suppliers are written before anybody connects, so they wait as two transactions and the
  // refused one is first in line.
  service.next({ route: 'POST /suppliers', refuse: 422, body: { message: 'Nombre repetido' } });
  await desk.write(insertSupplier('Uno', 'one'));
  await desk.write(insertSupplier('Dos', 'two'));
  await desk.connect((await signInAs(service, 'manager')).token);
  // The refused supplier disappears from the table as well, since the server never had it and its
  // change no longer waits in the queue.
  await soon(async () => expect(await desk.rows(SUPPLIERS)).toEqual([{ name: 'Dos' }]));
  expect(await desk.rows('SELECT row_id, status, status_code FROM upload_dead_letters')).toEqual([
    { row_id: 'one', status: 'pending', status_code: 422 },
  ]);
});

test('a replica is opened once', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  await desk.write(insertSupplier('Uno'));
  // These options would be useless if they were read. The second call must leave the open replica
  // alone, which the row written before it proves.
  initPowerSync({ ...({} as Parameters<typeof initPowerSync>[0]), folder: '/nowhere' });
  expect(await desk.rows(SUPPLIERS)).toEqual([{ name: 'Uno' }]);
});

test.each(['first', 'last'])(
  'a replica whose %s thread ends while it opens is opened anew by the next sign-in',
  async (which) => {
    const service = await startTestService();
    let others = which === 'first' ? 0 : 3;
    // Counts down the threads as they start: from 0 it ends the first, from 3 it lets three pass
    // and ends the fourth. Below zero it never matches again, so the threads of the second opening
    // live.
    const end = (thread: Worker) => void (others-- === 0 && thread.terminate());
    process.on('worker', end);
    // The listener belongs to the whole process and would otherwise stay on after this test.
    onTestFinished(() => void process.off('worker', end));
    const desk = openTestDesk(service);
    await expect(desk.rows('SELECT 1')).rejects.toThrow('thread of the replica ended');
    // The failed opening isn't repeated by reads; a connect starts it anew and waits for it.
    await desk.connect((await signInAs(service, 'owner')).token);
    expect(await desk.rows('SELECT 1 AS one')).toEqual([{ one: 1 }]);
  },
);
