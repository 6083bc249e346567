// Stock projections of 2,000 products over 180 days with about 75,000 sale lines: how soon they are complete, and how
// soon a preview of other settings follows a slider. The inventory page, which doesn't wait for them, has its own area.
import { figure, median } from './support/figure.mjs';
import { query, startAgain, TIMED, WITH_FRAMES } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 5;

/** @typedef {import('playwright-core').Page} Page */

const OPEN = `() => (location.hash = '#/inventory/projections')`;
const IS_COMPLETE = `() => /[\\d,]+ de [\\d,]+ productos/.test(document.querySelector('main').textContent)`;

/** @param {Page} page @returns {Promise<{ total: number, longest: number }>} */
async function timeOpening(page) {
  await startAgain(page);
  return page.evaluate(`(${WITH_FRAMES})(() => (${TIMED})(${OPEN}, ${IS_COMPLETE}))`);
}

/** Days without sales. */
const STORED = 60;

/** Moves the slider as a pointer does, until the preview tells the counts from before, or no longer does. @param {number} value */
const moveSlider = (value) => `(${TIMED})(
  () => {
    const slider = document.querySelector('#cfg-dead');
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(slider, ${value});
    slider.dispatchEvent(new Event('input', { bubbles: true }));
  },
  () => /antes \\d/.test(document.querySelector('[role=dialog]').textContent) === ${value !== STORED})`;

/** @param {Page} page @returns {Promise<number[]>} */
async function timeSlider(page) {
  await page.getByRole('button', { name: 'Configuración' }).click();
  await page.getByText('Así quedaría hoy').waitFor();
  await page.waitForTimeout(500);
  const times = [];
  for (let round = 0; round < ROUNDS; round++)
    for (const value of [STORED * 2, STORED]) times.push(Number(await page.evaluate(moveSlider(value))));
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
    const rounds = [];
    for (let round = 0; round < ROUNDS; round++) rounds.push(await timeOpening(page));
    return [
      figure({ name: 'sale lines in 180 days', value: lines, unit: 'lines' }),
      figure({
        name: 'projections complete',
        value: median(rounds.map(({ total }) => total)),
        unit: 'ms',
        atMost: 2500,
      }),
      figure({
        name: 'longest frame meanwhile',
        value: median(rounds.map(({ longest }) => longest)),
        unit: 'ms',
        atMost: 50,
      }),
      figure({ name: 'preview after a slider', value: median(await timeSlider(page)), unit: 'ms', atMost: 50 }),
    ];
  } finally {
    await desk.close();
  }
}
