// Reception of a gym with 10,000 members: from the click until every count is painted, and what a busy day with the page
// open leaves in the window's memory.
import { figure, median } from './support/figure.mjs';
import { execute, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;
const DAY = { batches: 100, entries: 20, sales: 5 };

const LINK = `document.querySelector('nav a[href="#/reception"]')`;
/** @param {string[]} names of tabs, each with the beginning of its count */
const hasCounts = (...names) =>
  `${JSON.stringify(names)}.every((start) => document.querySelector('[role=tab][aria-label^="' + start + '"]'))`;
/** Members, birthdays, expenses, machines and orders. */
const IS_COMPLETE = `${hasCounts('Vencimientos ', 'Cumpleaños ', 'Gastos ', 'Equipos (')}
  && document.body.textContent.includes('Pedidos por recibir (')`;

/** Copies of stored rows, made now. @param {string} table @param {string[]} own @param {number} count */
const copies = (table, own, count) =>
  `INSERT INTO ${table} (id, ${own.join()}, created_at, updated_at)
   SELECT lower(hex(randomblob(16))), ${own.map((column) => (column === 'entry_time' ? "strftime('%Y-%m-%dT%H:%M:%fZ', 'now')" : column)).join()},
     strftime('%Y-%m-%dT%H:%M:%fZ', 'now'), strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
   FROM ${table} LIMIT ${count}`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    const opening = [];
    const stock = [];
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      const started = `window.started = performance.now()`;
      opening.push(
        Number(await page.evaluate(`(${TIMED})(() => (${started}, ${LINK}.click()), () => ${IS_COMPLETE})`)),
      );
      // They need the projection of the whole stock, which follows after the rest.
      await page.evaluate(`(${TIMED})(() => {}, () => ${hasCounts('Inventario (')})`);
      stock.push(Number(await page.evaluate('performance.now() - window.started')));
    }

    const devTools = await page.context().newCDPSession(page);
    const heap = async () => {
      await devTools.send('HeapProfiler.collectGarbage');
      return (await devTools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
    };
    await page.evaluate(`window.answered = new Set();
      rawChannelBridge.on('db:powersync:watch-result', (_, { watchId }) => answered.add(watchId))`);
    /** How many live reads answer to one batch. */
    const addBatch = async () => {
      await page.evaluate('answered.clear()');
      await execute(
        page,
        copies('"GYM_ACCESS_LOGS"', ['gym_id', 'user_id', 'branch_id', 'entry_time', 'access_type'], DAY.entries),
      );
      await execute(page, copies('sales', ['gym_id', 'branch_id', 'user_id', 'total', 'status'], DAY.sales));
      await page.waitForTimeout(150);
      return Number(await page.evaluate('answered.size'));
    };
    // The first one fills caches that stay.
    await addBatch();
    await page.waitForTimeout(3000);
    const before = { heap: await heap(), reads: await addBatch() };
    for (let batch = 0; batch < DAY.batches; batch++) await addBatch();
    await page.waitForTimeout(3000);
    const after = { reads: await addBatch(), heap: await heap() };
    return [
      figure({ name: 'reception with the counts of its tabs', value: median(opening), unit: 'ms', atMost: 200 }),
      figure({ name: 'until the alerts of the stock', value: median(stock), unit: 'ms', atMost: 1000 }),
      figure({
        name: 'memory after 2,000 entries and 500 sales',
        value: after.heap - before.heap,
        unit: 'MB',
        atMost: 20,
      }),
      figure({ name: 'live reads that such a day adds', value: after.reads - before.reads, unit: 'reads', atMost: 0 }),
    ];
  } finally {
    await desk.close();
  }
}
