// The door of a gym with 10,000 members: from a terminal's post to its door command and to the window, and a rush.
import { setTimeout as sleep } from 'node:timers/promises';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { loadCashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import { okResult } from '@main/bridge/envelope';
import { startSimulatedNetwork } from '../../service/devices/simulated-network';
import { figure, median } from './support/figure.mjs';
import { query } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** @typedef {import('playwright-core').Page} Page */
/** @typedef {import('../../service/devices/terminal/simulated-terminal').SimulatedTerminal} Terminal */
/** @typedef {{ number: string, name: string, branchId: string, isClean: number }} Person */

const ROUNDS = 15;
const RUSH = { events: 200, ms: 10_000 };

/** A clean entry gets a toast; anything else opens the alert. */
const PERSONS = `SELECT m.device_employee_no AS number, u.name || ' ' || u.last_name AS name, m.preferred_branch_id AS branchId,
    m.user_id NOT IN (SELECT user_id FROM "EMPLOYEES" UNION SELECT user_id FROM member_loans WHERE status = 'ACTIVE'
      UNION SELECT user_id FROM sales WHERE remaining_amount > 0 AND user_id IS NOT NULL
      UNION SELECT user_id FROM "GYM_ACCESS_LOGS" WHERE datetime(entry_time) > datetime('now', '-5 minutes') AND user_id IS NOT NULL
    ) AS isClean
  FROM members m JOIN "USERS" u ON u.id = m.user_id
  WHERE m.device_employee_no IS NOT NULL AND m.deleted_at IS NULL LIMIT 1200`;

/** The time of day, which this process and the page share. */
const NOW = 'performance.timeOrigin + performance.now()';
const now = () => performance.timeOrigin + performance.now();

/** @param {string} name Runs in the page: resolves to the time at which that person's toast was painted. */
const toastPainted = (name) => `new Promise((resolve) => {
  const toasts = document.querySelector('[data-toasts]');
  const observer = new MutationObserver(() => {
    if (!toasts.textContent.includes(${JSON.stringify(name)})) return;
    observer.disconnect();
    requestAnimationFrame(() => setTimeout(() => resolve(${NOW})));
  });
  observer.observe(toasts, { subtree: true, childList: true });
})`;

/** @param {number} ms */
const framesPerSecond = (ms) => `new Promise((resolve) => {
  const end = performance.now() + ${ms};
  const count = (frames) => performance.now() < end ? requestAnimationFrame(() => count(frames + 1)) : resolve(frames / ${ms / 1000});
  count(0);
})`;

/** @param {Page} page @param {string} method of `window.api` @param {unknown[]} args @returns {Promise<any>} */
async function ask(page, method, ...args) {
  const answer = /** @type {any} */ (await page.evaluate(`window.api.${method}(...${JSON.stringify(args)})`));
  if (!answer.success) throw new Error(`${method}: ${answer.error.message}`);
  return answer.data;
}

/** @param {Page} page @param {Terminal} terminal @param {Person} person */
async function timeEntry(page, terminal, { number, name }) {
  await page.evaluate(`void (window.toastPainted = ${toastPainted(name)})`);
  /** @type {Promise<number>} */
  const commanded = new Promise((resolve) => terminal.next({ match: 'RemoteControl', before: () => resolve(now()) }));
  const posted = now();
  await terminal.present(number);
  return { door: (await commanded) - posted, toast: Number(await page.evaluate('window.toastPainted')) - posted };
}

/** @param {Page} page @param {Terminal} terminal @param {Person[]} persons */
async function timeEntries(page, terminal, persons) {
  const entries = [];
  for (const person of persons) {
    entries.push(await timeEntry(page, terminal, person));
    await sleep(500);
  }
  return { door: median(entries.map(({ door }) => door)), toast: median(entries.map(({ toast }) => toast)) };
}

/** The window asks for all that "Corte de Caja" reads of a year, over and over, until its page is reloaded. @param {Page} page */
async function keepReadingYear(page) {
  /** @type {[sql: string, params: unknown[]][]} */
  const reads = [];
  const refuse = async () => {
    throw new Error('A report only reads.');
  };
  registerReplicaAdapter({
    async query(sql, params = []) {
      reads.push([sql, [...params]]);
      return okResult(await query(page, sql, ...params));
    },
    execute: refuse,
    executeBatch: refuse,
    getStatus: refuse,
    watch: () => () => {},
  });
  const dateTo = todayInZone(DEFAULT_TIME_ZONE);
  const dateFrom = addDaysToDay(dateTo, -365);
  await loadCashSessionsRangeSummary({ dateFrom, dateTo, timeZone: DEFAULT_TIME_ZONE, porDia: true });
  await page.evaluate(`void (async () => {
    const reads = ${JSON.stringify(reads)};
    for (;;) await Promise.all(reads.map(([sql, params]) => api.db.query(sql, params)));
  })()`);
}

/** @param {Page} page @param {Terminal[]} terminals @param {Person[]} persons */
async function measureRush(page, terminals, persons) {
  const logged = async () => (await ask(page, 'db.query', 'SELECT COUNT(*) AS n FROM "GYM_ACCESS_LOGS"'))[0].n;
  const opened = () => terminals.reduce((sum, { doorOpenings }) => sum + doorOpenings.length, 0);
  const before = { logged: await logged(), opened: opened() };
  const frames = page.evaluate(framesPerSecond(RUSH.ms));
  const started = now();
  for (const [index, { number }] of persons.entries()) {
    await sleep(Math.max(0, started + (index * RUSH.ms) / persons.length - now()));
    void terminals[index % terminals.length]?.present(number);
  }
  const fps = Number(await frames);
  await sleep(2000);
  return { fps, lost: persons.length - Math.min((await logged()) - before.logged, opened() - before.opened) };
}

export async function measure() {
  // In this process, so that a post and its door command are read on one clock.
  const network = await startSimulatedNetwork();
  const desk = await openLargeDesk('direccion', { KORVANE_SIMULATED_NETWORK: network.folder });
  const { page } = desk;
  try {
    const persons = /** @type {Person[]} */ (await ask(page, 'db.query', PERSONS));
    const entrance = await network.addTerminal();
    const terminals = [entrance, await network.addTerminal()];
    for (const terminal of terminals) {
      for (const { number, name } of persons) terminal.putPerson(number, name);
      const { name, username, password, ipAddress } = terminal.state;
      await ask(page, 'accessControl.addDevice', {
        name,
        username,
        password,
        ipAddress,
        branchId: persons[0]?.branchId,
      });
    }
    await ask(page, 'accessControl.startEventServer');
    await page.evaluate("location.hash = '#/access-control/devices'");
    await page.getByRole('tab', { name: 'Monitor en Tiempo Real' }).click();
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    const idleFps = Number(await page.evaluate(framesPerSecond(2000)));

    const clean = persons.filter(({ isClean }) => isClean);
    const alone = await timeEntries(page, entrance, clean.splice(0, ROUNDS));
    const { fps, lost } = await measureRush(page, terminals, clean.splice(0, RUSH.events));
    const missed = Math.max(0, idleFps - fps);
    await keepReadingYear(page);
    const besideReport = await timeEntries(page, entrance, clean.splice(0, ROUNDS));
    return [
      figure({ name: 'post to the door command', value: alone.door, unit: 'ms', atMost: 30 }),
      figure({ name: 'the same beside a report of a year', value: besideReport.door, unit: 'ms', atMost: 50 }),
      figure({ name: 'post to the toast', value: alone.toast, unit: 'ms', atMost: 100 }),
      figure({ name: '200 events in 10 s, lost', value: lost, unit: 'events', atMost: 0 }),
      figure({ name: '200 events in 10 s, frames missed in the monitor', value: missed, unit: 'a second', atMost: 3 }),
    ];
  } finally {
    await desk.close();
    await network.close();
  }
}
