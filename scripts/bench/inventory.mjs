// The inventory page of a gym with 2,000 products: from opening it until its first products are painted.
import { figure, median } from './support/figure.mjs';
import { query, startAgain, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;

/**
 * Evaluated as text inside the page, so it can't use variables of this module.
 */
const SHOWS_PRODUCTS = `() => document.querySelector('main tbody button[aria-label="Abrir menú"]') !== null`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    const taken = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Setting the hash to the value it already has fires no event, so a round can't simply
      // follow another on the same page.
      await startAgain(page);
      taken.push(await page.evaluate(`(${TIMED})(() => (location.hash = '#/inventory'), ${SHOWS_PRODUCTS})`));
    }
    // Counted rather than written out, so that the figure's name holds the real number.
    const [{ total }] = await query(page, 'SELECT COUNT(*) AS total FROM products');
    return [
      figure({ name: `inventory page, first of ${total} products`, value: median(taken), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
