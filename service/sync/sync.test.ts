/*
 * Runs the service on a temporary folder and connects real client databases to it, to see which
 * rows arrive, for whom and until when. Rows are written straight into the service's store or
 * locally on a desk, whose upload function decides what becomes of them. Expectations wrapped in
 * `soon` are those that depend on the stream having delivered. One test reads the raw stream
 * instead, because it is about its last line.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { AbstractPowerSyncDatabase } from '@powersync/node';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { startService, type RunningService } from '../start';
import { openDesk } from '../testing/desk-client';
import { callOpen, signIn } from '../testing/rest-client';
import { soon } from '../testing/test-desk';

// Other tests may be using the computer's every core.
vi.setConfig({ testTimeout: 40_000 });

let folder: string;
/**
 * Replaced by the test that restarts the service, so afterEach closes whichever one is running.
 */
let service: RunningService;

beforeEach(async () => {
  folder = mkdtempSync(path.join(tmpdir(), 'service-'));
  service = await startService({ folder });
});

afterEach(async () => {
  // Closed before the folder goes, since the service keeps its data there.
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

const gymOf = ({ store }: RunningService) => store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;

test('20,000 rows reach a desk whole', async () => {
  const gym_id = gymOf(service);
  // One transaction for all rows. At 300 operations a line, 20,000 rows in one bucket take 67
  // lines, so this also covers the paging of the stream.
  service.store.transaction(() => {
    for (let i = 0; i < 20_000; i++)
      service.store.insert(suppliers, { gym_id, name: `Proveedor ${i}`, notes: 'Entrega los martes por la mañana' });
  });
  const { token } = await signIn(service, 'direccion@animo.example');
  await using desk = await openDesk(service.address, () => token);
  await desk.db.waitForFirstSync();
  expect(await desk.rows('SELECT count(*) AS n FROM suppliers')).toEqual([{ n: 20_000 }]);
});

test('a local write is uploaded and comes back with what the server adds; others see it too', async () => {
  const manager = await signIn(service, 'gerencia@animo.example');
  // Completing comes last: if a call throws, the transaction stays in the client's queue and is
  // tried again.
  const upload = async (db: AbstractPowerSyncDatabase) => {
    const transaction = await db.getNextCrudTransaction();
    for (const { id, opData } of transaction?.crud ?? [])
      await manager.call('POST /suppliers', { id, name: opData!.name }, `psync:test:${id}:1`);
    await transaction?.complete();
  };
  await using desk = await openDesk(service.address, () => manager.token, upload);
  const other = await signIn(service, 'recepcion@animo.example');
  await using otherDesk = await openDesk(service.address, () => other.token);
  await desk.db.waitForFirstSync();
  const id = randomUUID();
  // Only the id and the name are given. The gym_id and is_active expected below can come only from
  // the server.
  await desk.db.execute('INSERT INTO suppliers (id, name, is_synced) VALUES (?, ?, 0)', [id, 'Aguas del Bajío']);

  const read = 'SELECT name, gym_id, is_active FROM suppliers WHERE id = ?';
  const stored = [{ name: 'Aguas del Bajío', gym_id: gymOf(service), is_active: 1 }];
  await soon(async () => expect(await desk.rows(read, id)).toEqual(stored));
  // This desk wrote nothing, so the row can have reached it only by its own stream.
  await soon(async () => expect(await otherDesk.rows(read, id)).toEqual(stored));
});

test('a local value that the server refuses to keep goes away with the write checkpoint', async () => {
  const { token } = await signIn(service, 'direccion@animo.example');
  // The upload marks the change as done without telling the server, which stands for a server that
  // drops it.
  await using desk = await openDesk(
    service.address,
    () => token,
    async (db) => (await db.getNextCrudTransaction())?.complete(),
  );
  await desk.db.waitForFirstSync();
  // The server's row never changes, so no operation comes to overwrite the new name. The client
  // gives it up once the raised write checkpoint arrives.
  await desk.db.execute("UPDATE GYMS SET name = 'Otro nombre'");
  await soon(async () => expect(await desk.rows('SELECT name FROM GYMS')).toEqual([{ name: 'Gimnasio Ánimo' }]));
});

test('money reaches its owner and whoever holds the right; the token alone says who holds it', async () => {
  const { store } = service;
  const [caja, gerencia] = [
    await signIn(service, 'caja@animo.example'),
    await signIn(service, 'gerencia@animo.example'),
  ];
  const branch_id = store.get<{ id: string }>('SELECT id FROM "BRANCHES"')!.id;
  store.transaction(() => {
    // One session per person, with different amounts, so that the balance alone tells whose row a
    // desk received.
    for (const [user_id, opening_balance] of [
      [caja.userId, 500],
      [gerencia.userId, 900],
    ] as const)
      store.insert(cashRegisterSessions, {
        gym_id: gymOf(service),
        branch_id,
        user_id,
        opening_balance,
        register_id: 'MAIN-REGISTER',
        opened_at: new Date().toISOString(),
      });
  });
  const read = 'SELECT opening_balance FROM cash_register_sessions ORDER BY opening_balance';
  await using cashier = await openDesk(service.address, () => caja.token);
  await using manager = await openDesk(service.address, () => gerencia.token);
  // The cashier gets only the session that is their own; the manager gets both, one as owner and
  // one by right.
  await soon(async () => expect(await cashier.rows(read)).toEqual([{ opening_balance: 500 }]));
  await soon(async () => expect(await manager.rows(read)).toHaveLength(2));

  // Takes the right away in the database, while the manager's token was issued before and stays in
  // use.
  store.transaction(() =>
    store.run(
      `UPDATE role_permissions SET is_active = 0 WHERE module = 'cash_cut'
       AND role_id = (SELECT id FROM "ROLES" WHERE key = 'branch_manager')`,
    ),
  );
  // Touches both rows, so that they pass through the log again: 500 becomes 501 and 900 becomes
  // 901. The manager's open desk shows 501 only if it still receives the cashier's session.
  store.transaction(() => store.run('UPDATE cash_register_sessions SET opening_balance = opening_balance + 1'));
  const both = [{ opening_balance: 501 }, { opening_balance: 901 }];
  await soon(async () => expect(await manager.rows(read)).toEqual(both));
  // A desk that starts empty, to rule out that the rows were merely left over from before the
  // right was withdrawn.
  await using withOldToken = await openDesk(service.address, () => gerencia.token);
  await soon(async () => expect(await withOldToken.rows(read)).toEqual(both));
  const { token } = await signIn(service, 'gerencia@animo.example');
  await using withNewToken = await openDesk(service.address, () => token);
  // The new token no longer carries the right, so only the manager's own session remains.
  await soon(async () => expect(await withNewToken.rows(read)).toEqual([{ opening_balance: 901 }]));
  expect(await cashier.rows('SELECT user_id FROM USER_CREDENTIALS')).toEqual([{ user_id: caja.userId }]);
});

test('a stream ends with its token, however much goes on in the gym', async () => {
  const { token } = await signIn(service, 'caja@animo.example');
  const headers = { Authorization: `Token ${token}` };
  // Resolves once the headers are there, so the token is accepted before the clock moves.
  const stream = await fetch(`${service.address}/sync/stream`, { method: 'POST', headers, body: '{"buckets":[]}' });
  // Puts the clock past the token's end; the test needs tokens that last less than 13 hours.
  service.set({ clockOffsetMs: 13 * HOUR_MS });
  // Wakes the waiting stream, which finds the token expired and ends instead of sending the row.
  service.store.transaction(() => service.store.insert(suppliers, { gym_id: gymOf(service), name: 'Nuevo' }));
  // The text is complete only when the service closes the answer, so a stream that stayed open
  // would fail here by timeout.
  const lines = (await stream.text()).trim().split('\n');
  expect(lines.at(-1)).toBe('{"token_expires_in":0}');
  expect(lines.join()).not.toContain('Nuevo');
});

test('as in a real sync service, the rows go on after the session was closed, which only the REST API notices', async () => {
  const { token, call } = await signIn(service, 'direccion@animo.example');
  await using early = await openDesk(service.address, () => token);
  await early.db.waitForFirstSync();
  await callOpen(service, 'POST /auth/logout', { token });
  // Opened after the logout, with the token of the closed session: new streams are accepted as
  // well, not just the running one continued.
  await using late = await openDesk(service.address, () => token);
  service.store.transaction(() => service.store.insert(suppliers, { gym_id: gymOf(service), name: 'Nuevo' }));
  for (const desk of [early, late])
    await soon(async () => expect(await desk.rows('SELECT name FROM suppliers')).toEqual([{ name: 'Nuevo' }]));
  // The same token is refused by the REST API, which shows that the logout did take effect.
  expect(await call('GET /users')).toMatchObject({ status: 401 });
});

test('a desk goes on where it was after the service was away', async () => {
  const { token } = await signIn(service, 'direccion@animo.example');
  await using desk = await openDesk(service.address, () => token);
  await desk.db.waitForFirstSync();
  // The desk keeps the address it was opened with, so the new service has to listen on the same
  // port.
  const port = Number(new URL(service.address).port);
  await service.close();
  // The same folder brings back the log and its id, so the bucket names the desk knows remain
  // valid.
  service = await startService({ folder, port });
  service.store.transaction(() => service.store.insert(suppliers, { gym_id: gymOf(service), name: 'Nuevo' }));
  await soon(async () => expect(await desk.rows('SELECT name FROM suppliers')).toEqual([{ name: 'Nuevo' }]));
});
