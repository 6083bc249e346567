// The analysis of a difference that built up over 90 days, for the most sold product of a gym with 10,000 members: from
// leaving another page until it tells how much is missing, and until it also tells who was there.
import { figure, median } from './support/figure.mjs';
import { execute, query, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;

const shows = (/** @type {string} */ text) => `() => document.querySelector('main').textContent.includes('${text}')`;

/** @param {import('playwright-core').Page} page @returns {Promise<string>} the address of its analysis */
async function makeLongDifference(page) {
  const [{ id, count_id, product_id, counted_at }] = await query(
    page,
    `SELECT id, count_id, product_id, counted_at FROM inventory_count_lines WHERE counted_qty > 0 AND product_id = (
       SELECT product_id FROM inventory_adjustments WHERE adjustment_type = 'SALE'
         AND product_id IN (SELECT product_id FROM inventory_count_lines) GROUP BY product_id ORDER BY COUNT(*) DESC LIMIT 1)
     ORDER BY counted_at DESC LIMIT 1`,
  );
  const others = 'product_id = ? AND id <> ?';
  const [{ first }] = await query(
    page,
    `SELECT id AS first FROM inventory_count_lines WHERE ${others} AND counted_qty > 0 ORDER BY counted_at LIMIT 1`,
    product_id,
    id,
  );
  await execute(page, `UPDATE inventory_count_lines SET status = 'REJECTED' WHERE ${others}`, product_id, id);
  await execute(
    page,
    `UPDATE inventory_count_lines SET status = 'MATCHED', counted_qty = 100000,
       counted_at = strftime('%Y-%m-%dT%H:%M:%fZ', ?, '-90 days') WHERE id = ?`,
    counted_at,
    first,
  );
  return `#/inventory/counts/${count_id}/analysis/${product_id}`;
}

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { gym, page } = desk;
  try {
    // The server would take the changes back.
    await stopUploads(gym);
    const address = await makeLongDifference(page);
    const open = (/** @type {string} */ text) =>
      page.evaluate(`(${TIMED})(() => (location.hash = '${address}'), ${shows(text)})`);
    const figures = [];
    for (const [name, text] of Object.entries({
      'the difference': 'De dónde sale la diferencia',
      'the difference and who was there': 'Con alguien registrado',
    })) {
      const taken = [];
      for (let round = 0; round < ROUNDS; round++) {
        await startAgain(page);
        taken.push(await open(text));
      }
      figures.push(figure({ name: `${name}, over 90 days`, value: median(taken), unit: 'ms', atMost: 300 }));
    }
    return figures;
  } finally {
    await desk.close();
  }
}
