// The reports on a gym with about 150,000 sale lines a year: how soon each page has all its figures, the longest frame
// while a year is read, and whether a year that was once opened slows the drawer down.
import { figure, median } from './support/figure.mjs';
import { query, startAgain, TIMED, WITH_FRAMES } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 5;
const DAY_MS = 86_400_000;

const shows = (/** @type {string[]} */ ...texts) =>
  `() => ${JSON.stringify(texts)}.every((text) => document.querySelector('main').textContent.includes(text))`;

/** @typedef {import('playwright-core').Page} Page */

/** @param {Page} page @param {string} route @param {string} isDone @returns {Promise<number>} */
async function timeOpening(page, route, isDone) {
  await startAgain(page);
  return page.evaluate(`(${TIMED})(() => (location.hash = '${route}'), ${isDone})`);
}

/** Chooses the last 365 days, without applying them: "Este año" would be short in January. @param {Page} page */
async function chooseYear(page) {
  await page.getByRole('button', { name: /\d{4} - / }).click();
  const picker = page.getByRole('dialog', { name: 'Periodo' });
  for (const [daysAgo, towards] of /** @type {const} */ ([
    [365, /anterior/i],
    [1, /siguiente/i],
  ])) {
    const day = new Date(Date.now() - daysAgo * DAY_MS).toISOString().slice(0, 10);
    const cell = picker.locator(`[data-day="${day}"]:not([data-outside]) button`);
    while ((await cell.count()) === 0) await picker.getByRole('button', { name: towards }).click();
    await cell.click();
  }
}

/** The trend has a point for each day. */
const STATISTICS_OF_YEAR = /\d{3} puntos de datos/;
/** With the comparison to the year before. A month has only hundreds of sessions. */
const CUTS_OF_YEAR = / vs\. .*de \d,\d{3} sesiones/s;

/** @param {Page} page @param {RegExp} text is on the page once it shows the year @returns {Promise<{ total: number, longest: number }>} */
async function timeYear(page, text) {
  await chooseYear(page);
  const apply = `() => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Aplicar').click()`;
  const isDone = `() => ${text}.test(document.querySelector('main').textContent)`;
  return page.evaluate(`(${WITH_FRAMES})(() => (${TIMED})(${apply}, ${isDone}))`);
}

/** Opening, closing and refreshing a drawer all wait for the same reads. @param {Page} page @returns {Promise<number>} */
async function timeDrawerRefresh(page) {
  await page.evaluate("location.hash = '#/day-sales'");
  const refresh = await page.getByRole('button', { name: 'Actualizar', exact: true }).first().elementHandle();
  await page.waitForTimeout(500);
  await refresh?.evaluate((button) => Object.assign(globalThis, { button }));
  return page.evaluate(
    `(${TIMED})(() => button.click(), () => document.body.textContent.includes('Datos actualizados'))`,
  );
}

export async function measure() {
  // The manager has an open drawer, and sees every report.
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    const [{ lines }] = await query(
      page,
      "SELECT COUNT(*) AS lines FROM sale_details WHERE created_at >= date('now', '-1 year')",
    );
    /** @type {Record<'panel' | 'cuts' | 'cutsOfYear' | 'month' | 'year' | 'longest' | 'drawerAlone' | 'drawer', number>[]} */
    const rounds = [];
    for (let round = 0; round < ROUNDS; round++) {
      const panel = await timeOpening(page, '#/dashboard', shows('Utilidad Neta', 'socios ('));
      const cuts = await timeOpening(page, '#/cash-cut', shows('Historial de Sesiones'));
      const cutsOfYear = await timeYear(page, CUTS_OF_YEAR);
      await startAgain(page);
      const drawerAlone = await timeDrawerRefresh(page);
      const month = await timeOpening(page, '#/statistics', shows('puntos de datos'));
      const year = await timeYear(page, STATISTICS_OF_YEAR);
      const longest = Math.max(cutsOfYear.longest, year.longest);
      const drawer = await timeDrawerRefresh(page);
      rounds.push({
        panel,
        cuts,
        cutsOfYear: cutsOfYear.total,
        drawerAlone,
        month,
        year: year.total,
        longest,
        drawer,
      });
    }
    const of = (/** @type {keyof (typeof rounds)[number]} */ name) => median(rounds.map((round) => round[name]));
    return [
      figure({ name: 'sale lines in a year', value: lines, unit: 'lines' }),
      figure({ name: 'control panel', value: of('panel'), unit: 'ms', atMost: 300 }),
      figure({ name: 'cut history of this month', value: of('cuts'), unit: 'ms', atMost: 300 }),
      figure({ name: 'cut history of a year', value: of('cutsOfYear'), unit: 'ms', atMost: 1000 }),
      figure({ name: 'statistics of this month', value: of('month'), unit: 'ms', atMost: 300 }),
      figure({ name: 'statistics of a year', value: of('year'), unit: 'ms', atMost: 1000 }),
      figure({ name: 'longest frame meanwhile', value: of('longest'), unit: 'ms', atMost: 50 }),
      figure({
        name: 'drawer refreshed after that year',
        value: of('drawer'),
        unit: 'ms',
        floor: of('drawerAlone'),
        atMostTimes: 2,
      }),
    ];
  } finally {
    await desk.close();
  }
}
