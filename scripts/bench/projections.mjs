// Stock projections of 2,000 products over 180 days with about 75,000 sale lines: whether the inventory page waits for
// them, how soon they are complete, and how soon a preview follows a slider.
import { figure, median } from './support/figure.mjs';
import { query, TIMED, WITH_FRAMES } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 5;

/** A page that reads nothing of this, from which the others are opened. */
const START = '#/admin/finance';

/** @typedef {import('playwright-core').Page} Page */

/** Empties the query cache, so that the next page is read in full. @param {Page} page */
async function startAgain(page) {
  await page.evaluate(`location.hash = '${START}'`);
  await page.reload();
  await page.locator('main a[href*="cash-cut"]').waitFor();
  // Lets the desk finish prefetching its pages.
  await page.waitForTimeout(2500);
}

/** @param {Page} page @param {string} route @param {string} isDone @returns {Promise<{ total: number, longest: number }>} */
async function timeOpening(page, route, isDone) {
  await startAgain(page);
  return page.evaluate(`(${WITH_FRAMES})(() => (${TIMED})(() => (location.hash = '${route}'), ${isDone}))`);
}

/** Moves the slider as a pointer does, until the preview tells the counts from before, or no longer does. @param {number} value */
const moveSlider = (value) => `(${TIMED})(
  () => {
    const slider = document.querySelector('#cfg-critical');
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(slider, ${value});
    slider.dispatchEvent(new Event('input', { bubbles: true }));
  },
  () => document.querySelector('[role=dialog]').textContent.includes('antes ') === ${value > 10})`;

/** @param {Page} page @returns {Promise<number[]>} */
async function timeSlider(page) {
  await page.getByRole('button', { name: 'Configuración' }).click();
  await page.getByText('Así quedaría hoy').waitFor();
  await page.waitForTimeout(500);
  const times = [];
  for (let round = 0; round < ROUNDS; round++)
    for (const value of [15, 10]) times.push(Number(await page.evaluate(moveSlider(value))));
  return times;
}

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    const [{ lines }] = await query(
      page,
      "SELECT COUNT(*) AS lines FROM sale_details_public WHERE created_at >= date('now', '-180 days')",
    );
    const [{ name }] = await query(page, 'SELECT name FROM products WHERE deleted_at IS NULL ORDER BY name LIMIT 1');
    const hasRows = `() => document.querySelector('main tbody')?.textContent.includes(${JSON.stringify(name)})`;
    const hasProjection = `() => /\\d+ de \\d+ productos/.test(document.querySelector('main').textContent)`;
    const [rows, complete, frames] = /** @type {[number[], number[], number[]]} */ ([[], [], []]);
    for (let round = 0; round < ROUNDS; round++) {
      rows.push((await timeOpening(page, '#/inventory', hasRows)).total);
      const { total, longest } = await timeOpening(page, '#/inventory/projections', hasProjection);
      complete.push(total);
      frames.push(longest);
    }
    return [
      figure({ name: 'sale lines in 180 days', value: lines, unit: 'lines' }),
      figure({ name: 'first rows of the inventory', value: median(rows), unit: 'ms', atMost: 150 }),
      figure({ name: 'projections complete', value: median(complete), unit: 'ms', atMost: 2500 }),
      figure({ name: 'longest frame meanwhile', value: median(frames), unit: 'ms', atMost: 50 }),
      figure({ name: 'preview after a slider', value: median(await timeSlider(page)), unit: 'ms', atMost: 50 }),
    ];
  } finally {
    await desk.close();
  }
}
