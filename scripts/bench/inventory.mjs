// The inventory page of a gym with 2,000 products: from opening it until its first products are painted.
import { figure, median } from './support/figure.mjs';
import { query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;

/** A page without reads of its own. */
const START = '#/admin/finance';

const SHOWS_PRODUCTS = `() => document.querySelector('main tbody button[aria-label="Abrir menú"]') !== null`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    const taken = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the query cache, so that the figures above the products are computed anew.
      await page.evaluate(`location.hash = '${START}'`);
      await page.reload();
      await page.locator('main a[href*="cash-cut"]').waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(2500);
      taken.push(await page.evaluate(`(${TIMED})(() => (location.hash = '#/inventory'), ${SHOWS_PRODUCTS})`));
    }
    const [{ total }] = await query(page, 'SELECT COUNT(*) AS total FROM products');
    return [
      figure({ name: `inventory page, first of ${total} products`, value: median(taken), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
