// 2,000 purchase orders with their lines, events and payments: from the click until the list, or an order of 200 lines, is
// painted.
import { figure, median } from './support/figure.mjs';
import { query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ORDERS = 2000;
const LINES = 200;
const ROUNDS = 7;

const AT = "strftime('%Y-%m-%dT%H:%M:%SZ', 'now', '-' || i || ' hours')";

/** The first order, which has the most lines, is the newest. One in forty is still open. */
const FILL = [
  `INSERT INTO purchase_orders (id, gym_id, branch_id, supplier_id, folio, status, priority, channel, requested_at, sent_at,
      received_at, created_at, updated_at)
    WITH RECURSIVE numbers(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM numbers WHERE i < ${ORDERS - 1})
    SELECT 'bench-' || i, b.gym_id, b.id, s.id, 90000 - i, iif(i % 40, 'RECEIVED', 'REQUESTED'), 'NORMAL', 'PORTAL', ${AT},
      ${AT}, iif(i % 40, ${AT}, NULL), ${AT}, ${AT}
    FROM numbers, (SELECT id, gym_id FROM "BRANCHES" WHERE id = ?) b, (SELECT id FROM suppliers LIMIT 1) s`,
  `INSERT INTO purchase_order_lines (id, gym_id, order_id, product_id, position, product_name, product_sku, qty_requested,
      qty_received, sin_precio, created_at, updated_at)
    SELECT o.id || '-' || p.at, o.gym_id, o.id, p.id, p.at, p.name, p.sku, 12, iif(o.received_at, 12, NULL), 0, o.created_at,
      o.created_at
    FROM purchase_orders o, (SELECT id, name, sku, row_number() OVER (ORDER BY id) AS at FROM products LIMIT ${LINES}) p
    WHERE o.id LIKE 'bench-%' AND (p.at <= 8 OR o.id = 'bench-0')`,
  `INSERT INTO purchase_order_costs (id, gym_id, shipping_cost) SELECT id, gym_id, 50 FROM purchase_orders WHERE id LIKE 'bench-%'`,
  `INSERT INTO purchase_order_line_costs (id, gym_id, unit_cost)
    SELECT id, gym_id, 12.5 FROM purchase_order_lines WHERE order_id LIKE 'bench-%'`,
  `INSERT INTO purchase_order_payments (id, gym_id, purchase_order_id, amount, status, payment_method, created_at)
    SELECT 'paid-' || id, gym_id, id, 1250, 'PAID', 'TRANSFER', created_at FROM purchase_orders
    WHERE id LIKE 'bench-%' AND status = 'RECEIVED'`,
  `INSERT INTO purchase_order_events (id, gym_id, order_id, kind, actor_kind, data_public, created_at, updated_at)
    SELECT p.id, p.gym_id, p.purchase_order_id, 'PAYMENT', 'STAFF', json_object('expenseId', p.id, 'part', 'PRODUCTS'),
      p.created_at, p.created_at FROM purchase_order_payments p WHERE p.id LIKE 'paid-%'`,
];

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    // Uploads are not part of this measurement.
    await fetch(`${gym.address}/control`, { method: 'POST', body: '{"set":{"restUp":false,"syncUp":false}}' });
    const [{ branch_id: branch }] = await query(page, `SELECT branch_id FROM "USERS" WHERE email LIKE 'direccion@%'`);
    for (const [index, sql] of FILL.entries()) {
      const answer = await page.evaluate(`api.db.execute(...${JSON.stringify([sql, index === 0 ? [branch] : []])})`);
      if (!(/** @type {{ success: boolean }} */ (answer).success)) throw new Error(JSON.stringify(answer));
    }

    /** @type {(target: string, isDone: string) => Promise<number>} */
    const timedClick = (target, isDone) => page.evaluate(`(${TIMED})(() => ${target}.click(), () => ${isDone})`);
    const tab = `[...document.querySelectorAll('[role=tab]')].find((one) => one.ariaLabel === 'Pedidos')`;
    const row = `document.querySelector('[data-testid=fila-de-pedido]')`;
    const listing = [];
    const opening = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the cache, so that the tab has to read everything.
      await page.evaluate("location.hash = '#/inventory'");
      await page.reload();
      await page.getByRole('tab', { name: 'Pedidos' }).waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(5000);
      listing.push(await timedClick(tab, row));
      await page.waitForTimeout(1000);
      const lines = `document.querySelectorAll('[data-testid=renglon-de-la-hoja]').length === ${LINES}`;
      opening.push(await timedClick(row, lines));
    }
    console.error({ listing, opening });
    return [
      figure({ name: 'orders tab, first rows of 2,000', value: median(listing), unit: 'ms', atMost: 150 }),
      figure({ name: 'order with 200 lines', value: median(opening), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
