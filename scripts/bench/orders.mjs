// The purchase orders of a gym with more than 2,000 of them: from the click until the first rows, or the
// first lines of an order of 200, are painted.
import { figure, median } from './support/figure.mjs';
import { execute, query, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const LINES = 200;
const ROUNDS = 7;

const NOW = "strftime('%Y-%m-%dT%H:%M:%SZ', 'now')";

/** The order of 200 lines, which is the newest. */
const FILL = [
  `INSERT INTO purchase_orders (id, gym_id, branch_id, supplier_id, folio, status, priority, channel, requested_at, sent_at,
      created_at, updated_at)
    SELECT 'long', s.gym_id, u.branch_id, s.id, 99999, 'REQUESTED', 'NORMAL', 'PORTAL', ${NOW}, ${NOW}, ${NOW}, ${NOW}
    FROM (SELECT branch_id FROM "USERS" WHERE email LIKE 'direccion@%') u, (SELECT id, gym_id FROM suppliers LIMIT 1) s`,
  `INSERT INTO purchase_order_lines (id, gym_id, order_id, product_id, position, product_name, product_sku, qty_requested,
      sin_precio, created_at, updated_at)
    SELECT 'long-' || id, gym_id, 'long', id, 0, name, sku, 12, 0, ${NOW}, ${NOW} FROM products LIMIT ${LINES}`,
  `INSERT INTO purchase_order_costs (id, gym_id, shipping_cost) SELECT id, gym_id, 50 FROM purchase_orders WHERE id = 'long'`,
  `INSERT INTO purchase_order_line_costs (id, gym_id, unit_cost)
    SELECT id, gym_id, 12.5 FROM purchase_order_lines WHERE order_id = 'long'`,
];

const TAB = `[...document.querySelectorAll('[role=tab]')].find((one) => one.ariaLabel === 'Pedidos')`;
const ROW = `document.querySelector('[data-testid=fila-de-pedido]')`;
const HAS_LINES = `document.querySelector('[data-testid=renglon-de-la-hoja]')`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    for (const sql of FILL) await execute(page, sql);
    const [{ orders }] = await query(page, 'SELECT count(*) AS orders FROM purchase_orders');
    if (orders < 2000) throw new Error(`The large gym has only ${orders} orders`);

    /** @type {(target: string, isDone: string) => Promise<number>} */
    const timedClick = (target, isDone) => page.evaluate(`(${TIMED})(() => ${target}.click(), () => ${isDone})`);
    const listing = [];
    const opening = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the cache, so that the tab has to read everything.
      await page.evaluate("location.hash = '#/inventory'");
      await page.reload();
      await page.getByRole('tab', { name: 'Pedidos' }).waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(5000);
      listing.push(await timedClick(TAB, ROW));
      // Until the closed orders are counted too.
      await page.getByRole('button', { name: /^Todos \d/ }).waitFor();
      await page.waitForTimeout(500);
      opening.push(await timedClick(ROW, HAS_LINES));
    }
    return [
      figure({ name: 'orders tab, first rows', value: median(listing), unit: 'ms', atMost: 150 }),
      figure({ name: 'order with 200 lines', value: median(opening), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
