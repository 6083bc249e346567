// The cash drawer after a long day: how soon its closing is ready, and how soon a sale shows in its figures.
import { setTimeout as sleep } from 'node:timers/promises';
import { figure, median } from '../bench-figure.mjs';
import { openDemoDesk } from '../demo-desk.mjs';

const SALES = 500;
const ROUNDS = 7;
const BETWEEN_SALES_MS = 1000;

/** Runs in the page: opens a session and fills it. @param {number} count */
const fillSession = async (count) => {
  const { db } = /** @type {any} */ (globalThis).api;
  const [me] = (await db.query(`SELECT id, branch_id FROM "USERS" WHERE email LIKE 'caja@%'`, [])).data;
  const put = (/** @type {string} */ table, /** @type {Record<string, unknown>} */ row) => ({
    sql: `INSERT INTO ${table} (${Object.keys(row).join()}) VALUES (${Object.keys(row).fill('?').join()})`,
    params: Object.values(row),
  });
  const now = new Date().toISOString();
  const session_id = crypto.randomUUID();
  const common = { created_at: now, updated_at: now, is_synced: 0 };
  const sell = (/** @type {number} */ total) => {
    const id = crypto.randomUUID();
    const state = { status: 'COMPLETED', payment_status: 'paid', paid_amount: total, remaining_amount: 0 };
    const money = { subtotal: total, total, payment_method: 'CASH' };
    const line = { item_type: 'PRODUCT', description: 'Agua', quantity: 1, unit_price: total, subtotal: total, total };
    const payment = { payment_method: 'CASH', amount: total, payment_date_time: now, is_reversal: 0 };
    return [
      put('sales', { id, ...common, ...state, ...money, branch_id: me.branch_id, session_id, cashier_user_id: me.id }),
      put('sale_details', { id: crypto.randomUUID(), ...common, ...line, sale_id: id }),
      put('sale_payments', { id: crypto.randomUUID(), ...common, ...payment, sale_id: id, session_id }),
    ];
  };
  const session = { user_id: me.id, branch_id: me.branch_id, register_id: 'MAIN-REGISTER', status: 'OPEN' };
  await db.executeBatch([
    put('cash_register_sessions', { id: session_id, ...common, ...session, opening_balance: 500, opened_at: now }),
    ...Array.from({ length: count }, (_, index) => sell(10 + index)).flat(),
  ]);
  Object.assign(globalThis, { sell: (/** @type {number} */ total) => db.executeBatch(sell(total)) });
};

/** Runs in the page: the time from an act until the page shows what it leads to. */
const TIMED = `async (act, isDone) => {
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const started = performance.now();
  act();
  do await painted(); while (!isDone());
  return performance.now() - started;
}`;

export async function measure() {
  const desk = await openDemoDesk({ as: 'caja', members: 10_000 });
  const { page, gym } = desk;
  try {
    // What waits for its upload is no part of this.
    await fetch(`${gym.address}/control`, { method: 'POST', body: '{"set":{"restUp":false,"syncUp":false}}' });
    // Before that the start still chooses its first page.
    await page.locator('nav a').first().waitFor();
    await page.evaluate("location.hash = '#/day-sales'");
    await page.evaluate(fillSession, SALES);
    await page.getByText('Mostrar', { exact: true }).click();

    const shown = [];
    for (let round = 0; round < ROUNDS; round++) {
      // As at a counter: right after a sale the figures rest a while before they follow the next one.
      await sleep(BETWEEN_SALES_MS);
      shown.push(
        await page.evaluate(`(${TIMED})(() => sell(1), (() => {
          const figures = () => document.querySelector('[aria-label="Indicadores del corte"]').textContent;
          const before = figures();
          return () => figures() !== before;
        })())`),
      );
    }
    const ready = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Nothing of the session is known when the button is pressed.
      await page.reload();
      await page.getByText('Cerrar Corte').waitFor();
      ready.push(
        await page.evaluate(`(${TIMED})(
          () => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Cerrar Corte').click(),
          () => document.querySelector('[role=dialog] input'))`),
      );
    }
    return [
      figure({ name: `closing of ${SALES} sales ready`, value: median(ready), unit: 'ms', atMost: 300 }),
      figure({ name: 'sale shown in the figures', value: median(shown), unit: 'ms' }),
    ];
  } finally {
    await desk.close();
  }
}
