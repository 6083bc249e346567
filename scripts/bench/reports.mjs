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

/** @param {Page} page @returns {Promise<{ total: number, longest: number }>} */
async function timeYear(page) {
  await chooseYear(page);
  const apply = `() => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Aplicar').click()`;
  const isDone = `() => /\\d{3} puntos de datos/.test(document.querySelector('main').textContent)`;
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
    /** @type {Record<'panel' | 'cuts' | 'month' | 'year' | 'longest' | 'drawerAlone' | 'drawer', number>[]} */
    const rounds = [];
    for (let round = 0; round < ROUNDS; round++) {
      const panel = await timeOpening(page, '#/dashboard', shows('Utilidad Neta', 'socios ('));
      const cuts = await timeOpening(page, '#/cash-cut', shows('Historial de Sesiones'));
      await startAgain(page);
      const drawerAlone = await timeDrawerRefresh(page);
      const month = await timeOpening(page, '#/statistics', shows('puntos de datos'));
      const { total: year, longest } = await timeYear(page);
      rounds.push({ panel, cuts, drawerAlone, month, year, longest, drawer: await timeDrawerRefresh(page) });
    }
    const of = (/** @type {keyof (typeof rounds)[number]} */ name) => median(rounds.map((round) => round[name]));
    return [
      figure({ name: 'sale lines in a year', value: lines, unit: 'lines' }),
      figure({ name: 'control panel', value: of('panel'), unit: 'ms', atMost: 300 }),
      figure({ name: 'cut history of this month', value: of('cuts'), unit: 'ms', atMost: 300 }),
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
