// The day's count plan of a gym with 2,000 products: from opening the counts page until it says how many are due.
import { figure, median } from './support/figure.mjs';
import { query, startAgain, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;

const SHOWS_PLAN = `() => document.querySelector('main').textContent.includes('en rotación')`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    const taken = [];
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      taken.push(await page.evaluate(`(${TIMED})(() => (location.hash = '#/inventory/counts'), ${SHOWS_PLAN})`));
    }
    const [{ total }] = await query(page, 'SELECT COUNT(*) AS total FROM products');
    return [figure({ name: `today's count plan, ${total} products`, value: median(taken), unit: 'ms', atMost: 300 })];
  } finally {
    await desk.close();
  }
}
