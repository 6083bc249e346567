// The window: how soon it paints, and how quickly the page and the main process talk.
import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { findBrowser } from '../../platform/browser/find-browser.mjs';
import { joinBrowser, openDesk, removeFolder } from '../open-desk.mjs';
import { figure, median } from './support/figure.mjs';

const STARTS = 9;
/** Both windows have painted by then. */
const PAINTED_MS = 2000;

/** When the page first painted, in milliseconds since the epoch. */
const FIRST_PAINT = `new Promise((resolve) => {
  const at = (entry) => resolve(performance.timeOrigin + entry.startTime);
  new PerformanceObserver((list) => at(list.getEntries()[0])).observe({ type: 'paint', buffered: true });
})`;

async function deskToFirstPaint() {
  const started = Date.now();
  const desk = await openDesk({ aloneMs: PAINTED_MS });
  const painted = Number(await desk.page.evaluate(FIRST_PAINT));
  await desk.close();
  return painted - started;
}

/** The same browser with a new profile and an empty page. */
async function browserToFirstPaint() {
  const profile = mkdtempSync(path.join(tmpdir(), 'nubo-bench-'));
  const started = Date.now();
  const child = spawn(
    findBrowser() ?? '',
    [
      `--user-data-dir=${profile}`,
      '--remote-debugging-port=0',
      '--no-first-run',
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
      '--app=data:text/html,<title>empty</title><p>.',
    ],
    { stdio: 'ignore' },
  );
  const ended = new Promise((resolve) => child.once('exit', resolve));
  try {
    await sleep(PAINTED_MS);
    const browser = await joinBrowser(profile, () => child.exitCode !== null);
    return Number(await browser.contexts()[0]?.pages()[0]?.evaluate(FIRST_PAINT)) - started;
  } finally {
    child.kill();
    await ended;
    await removeFolder(profile);
  }
}

/** The page's clock counts tenths of a millisecond, so short calls are timed several at a time. */
const CALLS_TIMED_TOGETHER = 10;

/** Runs in the page: the median time of one call. @param {string} call @param {number} rounds */
const timed = (call, rounds, together = 1) => `(async () => {
  const taken = [];
  for (let i = 0; i < ${rounds}; i++) {
    const started = performance.now();
    for (let j = 0; j < ${together}; j++) await ${call};
    taken.push((performance.now() - started) / ${together});
  }
  return taken.sort((a, b) => a - b)[${Math.floor(rounds / 2)}];
})()`;

/** The baseline for a request: a worker that answers with the last text it was given. */
const ASK_WORKER = `window.askWorker = (() => {
  const source = 'let held = "x"; onmessage = ({ data }) => { if (data) held = data; postMessage({ success: true, data: held }); };';
  const worker = new Worker(URL.createObjectURL(new Blob([source])));
  return (text) => new Promise((resolve) => { worker.onmessage = resolve; worker.postMessage(text); });
})()`;

/** A megabyte that looks like rows of the gym's data. */
const MEGABYTE = JSON.stringify(
  Array.from({ length: 7_000 }, (_, index) => ({
    id: (index * 2_654_435_761).toString(16).padStart(12, '0'),
    name: `Socio ${index}`,
    balance: (index * 37) % 9_001,
    status: index % 3 ? 'ACTIVE' : 'EXPIRED',
    createdAt: new Date(1.7e12 + index * 4.7e6).toISOString(),
  })),
);

export async function measure() {
  const desks = [];
  const browsers = [];
  for (let i = 0; i < STARTS; i++) {
    browsers.push(await browserToFirstPaint());
    desks.push(await deskToFirstPaint());
  }

  const desk = await openDesk();
  try {
    const inPage = async (/** @type {string} */ code) => Number(await desk.page.evaluate(code));
    await desk.page.evaluate(ASK_WORKER);
    const small = await inPage(timed('api.system.nombreDelEquipo()', 200, CALLS_TIMED_TOGETHER));
    const smallFloor = await inPage(timed('askWorker()', 200, CALLS_TIMED_TOGETHER));
    // The computer's settings hold any name, so this answer is as large as the name.
    const name = JSON.stringify(MEGABYTE);
    await desk.page.evaluate(`Promise.all([api.workstation.updateName(${name}), askWorker(${name})])`);
    const large = await inPage(timed('api.workstation.getConfig()', 30));
    const largeFloor = await inPage(timed('askWorker()', 30));
    return [
      figure({
        name: 'start to first paint',
        value: median(desks),
        unit: 'ms',
        floor: median(browsers),
        atMostTimes: 1.5,
      }),
      figure({ name: 'small request, p50', value: small, unit: 'ms', floor: smallFloor, atMost: 1 }),
      figure({
        name: `answer of ${(MEGABYTE.length / 1e6).toFixed(1)} MB`,
        value: large,
        unit: 'ms',
        floor: largeFloor,
      }),
    ];
  } finally {
    await desk.close();
  }
}
