// What watching two terminals costs, and how long a terminal that was switched off takes to show in the sidebar.
import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { figure } from './support/figure.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** The first sweep after a start lists every person on both terminals, at 30 requests a minute. */
const SETTLE_MS = 150_000;
/** Two probe intervals, so that probes are in it as well as heartbeats. */
const IDLE_MS = 90_000;
/**
 * A post just before the terminal went off may be 45 s old and still put its probe off by 45 s. Then come the wait for a
 * pass, the probe's time limit, the discovery and the adapter query.
 */
const NOTICED_WITHIN_S = 45 + 45 + 15 + 3 + 1.5 + 4;

/** User and system time. @param {number} pid */
function cpuSeconds(pid) {
  const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').at(-1)?.split(' ') ?? [];
  return (Number(fields[11]) + Number(fields[12])) / 100;
}

/** Starts a stopwatch for the main process and the window's thread. @param {import('../open-desk.mjs').Desk} desk */
async function startMeter({ page, pid }) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const window = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN;
    return { at: performance.now() / 1000, main: cpuSeconds(pid), window };
  };
  const start = await read();
  return async () => {
    const end = await read();
    await session.detach();
    const seconds = end.at - start.at;
    return {
      seconds,
      main: (100 * (end.main - start.main)) / seconds,
      window: (100 * (end.window - start.window)) / seconds,
    };
  };
}

/** Playwright's own waits poll, which would count as work of the window. @param {string} tone */
const toneShown = (tone) => `new Promise((resolve, reject) => {
  const look = () => document.querySelector('[data-terminal-tone=${tone}]') && resolve(true);
  new MutationObserver(look).observe(document.querySelector('aside footer'), { subtree: true, childList: true, attributes: true });
  look();
  setTimeout(() => reject(new Error('The indicator never became ${tone}.')), 300_000);
})`;

export async function measure() {
  const desk = await openLargeDesk('caja', { KORVANE_SERVICES_E2E: '1' });
  try {
    await desk.page.evaluate(toneShown('ok'));
    await sleep(SETTLE_MS);

    const endIdle = await startMeter(desk);
    await sleep(IDLE_MS);
    const idle = await endIdle();

    const endOutage = await startMeter(desk);
    await desk.gym.runVerb(['terminal', 'off']);
    await desk.page.evaluate(toneShown('error'));
    const outage = await endOutage();

    return [
      figure({ name: 'idle main process, two terminals', value: idle.main, unit: '% of a core', atMost: 1 }),
      figure({
        name: 'terminal off, until the sidebar says so',
        value: outage.seconds,
        unit: 's',
        atMost: NOTICED_WITHIN_S,
      }),
      figure({
        name: "window's thread meanwhile",
        value: outage.window,
        floor: idle.window,
        unit: '% busy',
        atMost: 0.5,
      }),
    ];
  } finally {
    await desk.close();
  }
}
