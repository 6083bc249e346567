/** After a crash or on a full disk, no confirmed write is lost and none is applied twice. */
import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { saleOf, salesOnRecord } from '@/common/powersync/testing/sale-of';
import { suppliers } from '@main/powersync/tables/products.tables';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { signInAs, signInElsewhere, soon, startTestService } from '../service/testing/test-desk';
import { startHeadlessDesk } from './replica/start-headless-desk';

vi.setConfig({ testTimeout: 90_000 });

/**
 * For the test that never connects: its writes simply stay in the queue, and the setup still needs
 * addresses.
 */
const NO_SERVICE = { powerSyncUrl: 'http://127.0.0.1:9', apiUrl: 'http://127.0.0.1:9' };

/**
 * So many that a first sync is still unfinished 400 ms after connecting, which the first test
 * relies on.
 */
const ROWS = 40_000;
/** No file of a desk on a full disk grows beyond it. */
const LITTLE_KB = 12_000;

/** A batch whose rows are consistent only when all of them are written. */
const batch = (n: number, notes = '') => [
  { sql: `INSERT INTO suppliers (id, name, notes) VALUES ('s${n}', 'Proveedor ${n}', '${notes}')` },
  { sql: `INSERT INTO product_categories (id, name) VALUES ('c${n}', 'Categoría ${n}')` },
];
/**
 * Each batch inserts one supplier and one category, and each insert leaves one entry in the upload
 * queue. Twelve whole batches therefore give 12, 12 and 24; any other proportion shows a partial
 * batch.
 */
const WHOLE = `SELECT (SELECT count(*) FROM suppliers) AS suppliers, (SELECT count(*) FROM product_categories) AS categories,
  (SELECT count(*) FROM ps_crud) AS waiting`;

test('killed during a first sync, the desk resumes it and gets every row', async () => {
  const service = await startTestService();
  const gym_id = service.store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
  service.store.transaction(() => {
    for (let i = 0; i < ROWS; i++) service.store.insert(suppliers, { gym_id, name: `Proveedor ${i}` });
  });
  // The folder is what the processes share: each new desk opens the files that the killed one left
  // behind.
  const setup = { powerSyncUrl: service.address, apiUrl: service.apiAddress, folder: temporaryFolder() };
  const { token } = await signInAs(service, 'owner');
  for (const moment of [50, 400]) {
    const dying = startHeadlessDesk(setup);
    await dying.connect(token);
    await pause(moment);
    // If the sync had already finished, the kill would interrupt nothing and the test would prove
    // nothing.
    expect((await dying.status()).hasSynced).toBe(false);
    await dying.kill();
  }
  const desk = startHeadlessDesk(setup);
  await desk.connect(token);
  await soon(async () => expect((await desk.status()).hasSynced).toBe(true), 60_000);
  // The plain count finds missing or repeated rows, and the distinct one shows that each of the
  // 40,000 names is there.
  expect(await desk.rows('SELECT count(*) AS n, count(DISTINCT name) AS names FROM suppliers')).toEqual([
    { n: ROWS, names: ROWS },
  ]);
});

test('killed while it writes, the desk has every batch that it confirmed, and no partial one', async () => {
  const setup = { ...NO_SERVICE, folder: temporaryFolder() };
  let confirmed = 0;
  for (const moment of [150, 190, 230]) {
    const desk = startHeadlessDesk(setup);
    // Numbering goes on from what is on the disk: after s0 to s11 the next batch is s12, so no id
    // is used again.
    const [{ suppliers: written }] = (await desk.rows(WHOLE)) as [{ suppliers: number }];
    // Started without being awaited. The loop has no end of its own; it stops when the kill makes
    // the pending write reject.
    const writing = (async () => {
      for (let n = written; ; n++) {
        await desk.write(...batch(n));
        // Raised only once the desk has answered. A batch may be on the disk although its answer
        // was lost in the kill, so the check below asks for at least this many, not for equality.
        confirmed = n + 1;
      }
    })();
    // The expectation is attached to `writing` at once, together with the timer, so that the
    // rejection caused by the kill is already handled when it comes.
    await Promise.all([pause(moment).then(desk.kill), expect(writing).rejects.toThrow('The desk is dead')]);
  }
  const [found] = await startHeadlessDesk(setup).rows(WHOLE);
  expect(found!.suppliers).toBeGreaterThanOrEqual(confirmed);
  expect(found).toEqual({
    suppliers: found!.suppliers,
    categories: found!.suppliers,
    waiting: Number(found!.suppliers) * 2,
  });
});

test('killed before an accepted upload leaves the queue, the desk sends it again and the server applies it once', async () => {
  const service = await startTestService();
  const setup = { powerSyncUrl: service.address, apiUrl: service.apiAddress, folder: temporaryFolder() };
  const { token } = await signInAs(service, 'owner');
  // With `dies`, the upload runs as usual, but the process kills itself at the moment it should
  // mark the transaction as complete.
  const dying = startHeadlessDesk({ ...setup, dies: true });
  await dying.write(batch(1)[0]!);
  // The process may die before it answers this call, so its rejection is ignored; `ended` tells
  // when the death has happened.
  dying.connect(token).catch(() => {});
  await dying.ended;
  expect(service.store.all('SELECT name FROM suppliers')).toEqual([{ name: 'Proveedor 1' }]);

  const desk = startHeadlessDesk(setup);
  // Read before connecting: the row is on the server, yet the desk still counts it as unsent and
  // will send it again.
  expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 1 }]);
  await desk.connect(token);
  await soon(async () => expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]));
  expect(service.store.all('SELECT name FROM suppliers')).toEqual([{ name: 'Proveedor 1' }]);
  // The repeated send must count as done, not end up as a refusal.
  expect(await desk.rows('SELECT id FROM upload_dead_letters')).toEqual([]);
});

test('500 sales made without the service arrive once each, though the desk is killed again and again while it sends them', async () => {
  const service = await startTestService();
  const setup = { powerSyncUrl: service.address, apiUrl: service.apiAddress, folder: temporaryFolder() };
  const { token } = await signInAs(service, 'owner');
  // The sign-in above needs the service, so it is switched off only afterwards.
  service.set({ restUp: false, syncUp: false });
  const offline = startHeadlessDesk(setup);
  offline.connect(token).catch(() => {});
  await Promise.all(Array.from({ length: 500 }, () => offline.write(...saleOf(randomUUID()))));
  await offline.kill();

  service.set({ restUp: true, syncUp: true });
  const arrived = () => service.store.get<{ n: number }>('SELECT count(*) AS n FROM sales')!.n;
  // Each round kills a desk once more than 0, 60 and 120 sales in total have arrived, so the queue
  // is cut off at different points.
  for (const before of [0, 60, 120]) {
    const dying = startHeadlessDesk(setup);
    dying.connect(token).catch(() => {});
    await soon(() => expect(arrived()).toBeGreaterThan(before), 30_000);
    await dying.kill();
  }
  // Something must be left for the last desk to send; otherwise the kills would have come too late
  // to matter.
  expect(arrived()).toBeLessThan(500);

  const desk = startHeadlessDesk(setup);
  await desk.connect(token);
  // 29,000 over 500 sales is 58 each. A sale applied twice or a lost payment would change one of
  // the four figures, and the same query must give them on the desk and on the server.
  const everything = [{ sales: 500, folios: 500, lines: 500, paid: 29_000 }];
  // The folios came back from the server.
  await soon(async () => expect(await desk.rows(salesOnRecord)).toEqual(everything), 60_000);
  expect(service.store.all(salesOnRecord)).toEqual(everything);
  expect(await desk.rows('SELECT id FROM upload_dead_letters')).toEqual([]);
});

test('killed while it changes gym, the desk holds the data of exactly one gym', async () => {
  const service = await startTestService();
  const setup = { powerSyncUrl: service.address, apiUrl: service.apiAddress, folder: temporaryFolder() };
  const { token } = await signInAs(service, 'owner');
  const gymId = service.store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
  const elsewhere = signInElsewhere(service).token;
  const first = startHeadlessDesk(setup);
  await first.connect(token);
  await soon(async () => expect((await first.status()).hasSynced).toBe(true));
  // Uploads stop while the sync stays up, so the 400 batches below remain in the queue when the
  // gym changes.
  service.set({ restUp: false });
  await Promise.all(Array.from({ length: 400 }, (_, n) => first.write(...batch(n))));
  await first.kill();

  const holdings = `SELECT (SELECT count(*) FROM ps_crud) AS waiting, (SELECT count(*) FROM suppliers) AS suppliers,
    (SELECT count(*) FROM upload_dead_letters WHERE status = 'orphaned') AS orphaned,
    (SELECT gym_id FROM replica_owner) = '${gymId}' AS isFirst`;
  // 400 batches of two rows make 800 queue entries. After the change they are 400 orphaned
  // letters, one for each batch and not for each row. These are the only two states allowed; a
  // mixture, such as an emptied queue without letters, fails.
  const before = [{ waiting: 800, suppliers: 400, orphaned: 0, isFirst: 1 }];
  const after = [{ waiting: 0, suppliers: 0, orphaned: 400, isFirst: 0 }];
  let found = before;
  // The kill comes after 30, 90, 270 ms and so on, until one comes late enough for the change to
  // have been completed. Every earlier attempt must have left the first gym's data whole.
  for (let moment = 30; found[0]!.isFirst === 1; moment *= 3) {
    const dying = startHeadlessDesk(setup);
    // Waits until the process has opened its replica, so that the pause below measures the change
    // of gym and not the start.
    await dying.rows('SELECT 1');
    dying.connect(elsewhere).catch(() => {});
    await pause(moment);
    await dying.kill();
    // A fresh process that doesn't connect reads what the kill left on the disk, without carrying
    // the change any further.
    const desk = startHeadlessDesk(setup);
    found = (await desk.rows(holdings)) as typeof before;
    expect([before, after]).toContainEqual(found);
    await desk.kill();
  }
});

test('on a full disk a batch fails whole; what was confirmed before stays, and is sent once', async () => {
  const service = await startTestService();
  const setup = { powerSyncUrl: service.address, apiUrl: service.apiAddress, folder: temporaryFolder() };
  const full = startHeadlessDesk(setup, LITTLE_KB);
  const fill = async () => {
    // Notes of 95,000 characters go into the supplier's insert and make the files grow fast. The
    // category's insert is taken from a batch without notes, and both go out in one write.
    for (let n = 0; ; n++) await full.write(batch(n, 'x'.repeat(95_000))[0]!, ...batch(n).slice(1));
  };
  await expect(fill()).rejects.toThrow(/full|disk I\/O/);
  const [kept] = await full.rows(WHOLE);
  const count = Number(kept!.suppliers);
  // Had the desk failed from the start, 0, 0 and 0 would also satisfy the proportions below.
  expect(count).toBeGreaterThan(5);
  expect(kept).toEqual({ suppliers: count, categories: count, waiting: count * 2 });
  await full.kill();

  // With the disk still full it uploads what it can, but may fail to record what was accepted or refused.
  const { token } = await signInAs(service, 'owner');
  const stillFull = startHeadlessDesk(setup, LITTLE_KB);
  expect(await stillFull.rows(WHOLE)).toEqual([kept]);
  // One supplier is refused for good, so the desk has a refusal to record while it has no room
  // left.
  service.next({ route: 'POST /suppliers', refuse: 422 });
  stillFull.connect(token).catch(() => {});
  await soon(() => expect(service.store.get('SELECT id FROM suppliers')).toBeDefined(), 30_000);
  await stillFull.kill();

  const desk = startHeadlessDesk(setup);
  await desk.connect(token);
  await soon(
    async () => expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]),
    20_000,
  );
  const arrived = service.store.all<{ id: string }>('SELECT id FROM suppliers').map(({ id }) => id);
  const letters = await desk.rows('SELECT row_id FROM upload_dead_letters');
  // At most what the server refused, if that refusal came before the disk was full.
  expect(letters.length).toBeLessThanOrEqual(1);
  // Each confirmed row must be either on the server or among the letters; with a count of 40 these
  // are s0 to s39. If the refusal could not be recorded, the row was sent again and accepted,
  // since the fault hits one request only, and then there is no letter.
  const found = new Set([...arrived, ...letters.map(({ row_id }) => row_id)]);
  expect(found).toEqual(new Set(Array.from({ length: count }, (_, n) => `s${n}`)));
});
