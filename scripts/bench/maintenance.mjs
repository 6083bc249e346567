// The maintenance page of a gym with 500 open orders: from the click on the orders' tab until the first rows are painted.
import { figure, median } from './support/figure.mjs';
import { execute, query, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/**
 * The name of the figure spells out 500, so a change here needs one there.
 */
const ORDERS = 500;
const ROUNDS = 7;

/** ISO text of a moment as many hours ago as the column says. @param {string} hours */
const ago = (hours) => `strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-' || (${hours}) || ' hours')`;

/**
 * The order matters: costs and events are selected from the 'bench-' orders that the first
 * statement inserts. Orders are dealt out over the branch's machines by remainder: with 3
 * machines, order 4 goes to the one at 1. Order i was requested i hours ago, and each order gets
 * four events, 2,000 in all.
 */
const FILL = [
  `INSERT INTO maintenance_orders (id, gym_id, equipment_id, provider_id, type, status, priority, problem_comment, requested_at,
      created_at, updated_at)
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${ORDERS}),
      machines AS (SELECT id, gym_id, row_number() OVER () - 1 AS at, count(*) OVER () AS total FROM equipment
        WHERE branch_id = (SELECT branch_id FROM "USERS" WHERE email LIKE 'gerencia@%'))
    SELECT 'bench-' || i, m.gym_id, m.id, (SELECT id FROM maintenance_providers LIMIT 1), 'CORRECTIVE', 'REQUESTED', 'NORMAL',
      'Hace ruido', ${ago('i')}, ${ago('i')}, ${ago('i')}
    FROM n JOIN machines m ON m.at = n.i % m.total`,
  `INSERT INTO maintenance_order_costs (id, gym_id, cost)
    SELECT id, gym_id, 500 FROM maintenance_orders WHERE id LIKE 'bench-%'`,
  `INSERT INTO maintenance_order_events (id, gym_id, order_id, kind, actor_kind, data_public, created_at)
    SELECT o.id || kinds.value, o.gym_id, o.id, kinds.value, 'STAFF', '{"actorName":"Ana"}', o.created_at
    FROM maintenance_orders o, json_each('["CREATED","ASSIGNED","SEEN","COMMENT"]') kinds WHERE o.id LIKE 'bench-%'`,
];

const TAB = `[...document.querySelectorAll('[role=tab]')].find((one) => one.textContent.includes('Órdenes'))`;
/**
 * An element or null, which the timed condition takes as true or false.
 */
const ROW = `document.querySelector('tbody [aria-label^="Seleccionar orden de"]')`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    for (const sql of FILL) await execute(page, sql);
    const [{ orders }] = await query(
      page,
      "SELECT count(*) AS orders FROM maintenance_orders WHERE status = 'REQUESTED'",
    );
    // Without equipment in the branch, the join yields no rows and SQLite reports no error, so the
    // count catches it. Orders that the gym already had count too, hence "fewer than" and not
    // "unequal".
    if (orders < ORDERS) throw new Error(`The gym has only ${orders} requested orders`);

    const listing = [];
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      await page.evaluate("location.hash = '#/maintenance'");
      await page.getByRole('tab', { name: 'Órdenes' }).waitFor();
      // Opening the page and this pause come before the clock starts; only the click on the tab
      // and the wait for its rows are measured.
      await page.waitForTimeout(1500);
      listing.push(Number(await page.evaluate(`(${TIMED})(() => ${TAB}.click(), () => ${ROW})`)));
    }
    return [figure({ name: '500 open orders, first rows', value: median(listing), unit: 'ms', atMost: 150 })];
  } finally {
    await desk.close();
  }
}
