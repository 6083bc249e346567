// The local replica: a first sync, a server change's latency, batches, reads, uploads, memory.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PowerSyncDatabase } from '@powersync/node';
import Sqlite from 'better-sqlite3';
import { clientSchema } from '@main/powersync/open-database';
import { DEMO_PASSWORD } from '../demo-desk.mjs';
import { openDesk, waitInPage } from '../open-desk.mjs';
import { figure, median } from './support/figure.mjs';
import { startLargeGym } from './support/large-gym.mjs';

const UPLOADS = 300;

/** @param {() => Promise<unknown>} work */
async function timed(work) {
  const started = performance.now();
  await work();
  return performance.now() - started;
}

/** @param {string} url @param {object} body @param {Record<string, string>} [headers] @returns {Promise<any>} */
async function post(url, body, headers = {}) {
  const answer = await fetch(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });
  if (!answer.ok) throw new Error(`${url}: ${answer.status} ${await answer.text()}`);
  return answer.json();
}

/** The sync client with its default settings and the same tables. @param {string} endpoint @param {string} token @param {string} folder */
async function bareFirstSync(endpoint, token, folder) {
  const db = new PowerSyncDatabase({ schema: clientSchema, database: { dbFilename: path.join(folder, 'bare.db') } });
  await db.waitForReady();
  const connector = { fetchCredentials: async () => ({ endpoint, token }), uploadData: async () => {} };
  const taken = await timed(async () => {
    await db.connect(connector);
    await db.waitForFirstSync();
  });
  await db.close();
  return taken;
}

export async function measure() {
  const gym = await startLargeGym();
  try {
    const desk = await openDesk({ env: gym.env });
    try {
      return await measureOn(desk, gym);
    } finally {
      await desk.close();
    }
  } finally {
    await gym.stop();
  }
}

/**
 * @param {import('../open-desk.mjs').Desk} desk @param {import('../demo-gym.mjs').DemoGym} gym
 */
async function measureOn(desk, gym) {
  const api = gym.env.VITE_API_URL;
  const credentials = { email: 'direccion@animo.example', password: DEMO_PASSWORD };
  const { accessToken: token } = await post(`${api}/auth/login`, credentials);
  const inPage = (/** @type {string} */ code) => desk.page.evaluate(code);
  /** @param {string} call @returns {Promise<any>} */
  const ask = (call) =>
    inPage(`api.db.${call}.then((answer) => {
      if (!answer.success) throw new Error(answer.error.message);
      return answer.data;
    })`);
  const inPageTime = async (/** @type {string} */ call) =>
    Number(
      await inPage(`(async () => {
        const started = performance.now();
        await api.db.${call};
        return performance.now() - started;
      })()`),
    );
  const uploaded = async () => {
    while ((await ask(`query('SELECT count(*) AS n FROM ps_crud')`))[0].n > 0) await sleep(10);
  };
  while (!(await ask('getStatus()')).initialized) await sleep(20);
  await ask(`query('SELECT 1')`);
  const bareSync = await bareFirstSync(gym.address, token, desk.userData);
  const firstSync = await timed(async () => {
    await ask(`connect('${token}')`);
    while (!(await ask('getStatus()')).hasSynced) await sleep(50);
  });
  const rows = (await ask(`query('SELECT sum(count_at_last) AS n FROM ps_buckets')`))[0].n;
  // Node collects the sync's garbage once the process has been idle for some seconds.
  await sleep(12_000);
  const memory = Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${desk.pid}/status`, 'utf8'))?.[1]) / 1024;

  // From the moment that someone elsewhere sends a change to the server until this window has it.
  await inPage(`(async () => {
      window.seen = {};
      rawChannelBridge.on('db:powersync:watch-result', (_, { rows }) => {
        for (const { name } of rows) window.seen[name] ??= Date.now();
      });
      await api.db.watch('SELECT name FROM suppliers ORDER BY created_at DESC LIMIT 20');
    })()`);
  const latencyToWindow = async () => {
    const latencies = [];
    for (let i = 0; i < 30; i++) {
      const name = `Proveedor ${randomUUID()}`;
      const started = Date.now();
      const headers = { Authorization: `Bearer ${token}`, 'Idempotency-Key': name, 'X-Client-Version': '1.0.0' };
      await post(`${api}/suppliers`, { id: randomUUID(), name }, headers);
      const seen = await waitInPage(desk.page, `window.seen['${name}']`);
      latencies.push(Number(await seen.jsonValue()) - started);
      await sleep(60);
    }
    return median(latencies);
  };
  const latency = await latencyToWindow();

  const batch = `executeBatch(Array.from({ length: 10 }, () => ({
    sql: 'INSERT INTO suppliers (id, name, created_at) VALUES (?, ?, ?)',
    params: [crypto.randomUUID(), 'Lote', '2020-01-01'],
  })))`;
  const READ = 'SELECT id, user_id, member_number, status, join_date, created_at FROM members ORDER BY id LIMIT 1000';
  const batches = [];
  const reads = [];
  for (let i = 0; i < 30; i++) {
    batches.push(await inPageTime(batch));
    // As between two sales: everything is uploaded and synced back.
    await uploaded();
    await sleep(200);
    reads.push(await inPageTime(`query('${READ}')`));
  }
  const direct = new Sqlite(path.join(desk.userData, 'korvane.powersync.db'), { readonly: true });
  const directReads = [];
  for (let i = 0; i < 30; i++) directReads.push(await timed(async () => direct.prepare(READ).all()));
  direct.close();

  await uploaded();
  await ask('disconnect()');
  for (let i = 0; i < UPLOADS; i++)
    await ask(`execute('INSERT INTO suppliers (id, name) VALUES (?, ?)', ['${randomUUID()}', 'En cola'])`);
  const drained = await timed(async () => {
    await ask(`connect('${token}')`);
    await uploaded();
  });

  // Each of them reads the table that changes.
  await inPage(`Promise.all(Array.from({ length: 100 }, (_, i) =>
    api.db.watch('SELECT count(*) AS n, ' + i + ' AS i FROM suppliers WHERE deleted_at IS NULL')))`);
  const crowdedLatency = await latencyToWindow();

  return [
    figure({ name: `first sync of ${rows} rows`, value: firstSync, unit: 'ms', floor: bareSync, atMostTimes: 1.3 }),
    figure({ name: 'server write to the window, p50', value: latency, unit: 'ms', atMost: 60 }),
    figure({ name: 'the same among 100 live reads, p50', value: crowdedLatency, unit: 'ms' }),
    figure({ name: 'local batch of 10 statements, p50', value: median(batches), unit: 'ms', atMost: 15 }),
    figure({ name: 'read of 1,000 rows, p50', value: median(reads), unit: 'ms', floor: median(directReads) }),
    figure({ name: 'queue drained, transactions a second', value: (UPLOADS / drained) * 1000, unit: '/s' }),
    // 70 MB are Node's program, and 22 each of the replica's four threads: 8 for SQLite's parsed schema, 4 for Node's HTTP
    // client, which the sync client's way of listening loads. About 20 are free, but kept by the C library: the settings that
    // return them make every read a third slower.
    figure({ name: 'main process idle after the sync', value: memory, unit: 'MB', atMost: 270 }),
  ];
}
