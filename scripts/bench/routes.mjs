// Every route of the program in a gym with 10,000 members: how soon it shows something, and what all of them together
// leave in the memory of both processes.
import { execFileSync } from 'node:child_process';
import { ROUTE_ORDER } from '@/common/routing/route-order';
import { addressOf } from '../../e2e/route-addresses';
import { figure, median } from './support/figure.mjs';
import { query, startAgain, stopUploads } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 3;

/** Runs in the page: from the change of address until the first text of the new page is painted. @param {string} address */
const open = (address) => `(async () => {
  // The set-up wizard covers the frame.
  const text = () => (document.querySelector('#onboarding-wizard') ?? document.querySelector('main'))?.innerText.trim();
  const before = text();
  // While a page's code is loaded, its place says only that.
  const isThere = () => !['', 'Loading...', before, undefined].includes(text());
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const started = performance.now();
  location.hash = ${JSON.stringify(`#${address}`)};
  while (!isThere() && performance.now() - started < 10_000) await painted();
  return performance.now() - started;
})()`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym, pid } = desk;
  try {
    await stopUploads(gym);
    // The home address shows the dashboard, which has an address of its own.
    const routes = ROUTE_ORDER.filter(({ path }) => path !== '/');
    const addresses = [];
    for (const { path } of routes) addresses.push(await addressOf(path, async (sql) => (await query(page, sql))[0]));
    /** @type {Map<string, number[]>} */
    const taken = new Map(routes.map(({ path }) => [path, []]));
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      for (const [index, { path }] of routes.entries()) {
        taken.get(path)?.push(Number(await page.evaluate(open(addresses[index] ?? ''))));
        // What the page reads after its first content is not the next page's doing.
        await page.waitForTimeout(500);
      }
    }
    const [slowest = ['', Number.NaN]] = [...taken]
      .map(([path, times]) => /** @type {const} */ ([path, median(times)]))
      .toSorted(([, one], [, other]) => other - one);

    const devTools = await page.context().newCDPSession(page);
    await devTools.send('HeapProfiler.collectGarbage');
    const { usedSize } = await devTools.send('Runtime.getHeapUsage');
    const residentKilobytes = Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)], { encoding: 'utf8' }));
    return [
      figure({ name: `first content of the slowest route, ${slowest[0]}`, value: slowest[1], unit: 'ms', atMost: 300 }),
      // What an idle desk needs (replica.mjs), and 30 MB for each of the window's two readers: half is their cache of the file.
      figure({ name: 'main process after every route', value: residentKilobytes / 1024, unit: 'MB', atMost: 340 }),
      figure({ name: "window's heap after every route", value: usedSize / 2 ** 20, unit: 'MB', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
