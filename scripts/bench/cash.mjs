// The cash drawer after a long day: how soon its closing is ready, and how soon a sale shows in its figures.
import { setTimeout as sleep } from 'node:timers/promises';
import { figure, median } from './support/figure.mjs';
import { openDrawer, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const SALES = 500;
const ROUNDS = 7;
const BETWEEN_SALES_MS = 1000;

/** Runs in the page: fills a session with sales. @param {{ id: string, user_id: string, branch_id: string, count: number }} session */
const fillSession = async ({ id: session_id, user_id, branch_id, count }) => {
  const { db } = /** @type {any} */ (globalThis).api;
  const put = (/** @type {string} */ table, /** @type {Record<string, unknown>} */ row) => ({
    sql: `INSERT INTO ${table} (${Object.keys(row).join()}) VALUES (${Object.keys(row).fill('?').join()})`,
    params: Object.values(row),
  });
  const now = new Date().toISOString();
  const common = { created_at: now, updated_at: now, is_synced: 0 };
  const sell = (/** @type {number} */ total) => {
    const id = crypto.randomUUID();
    const state = { status: 'COMPLETED', payment_status: 'paid', paid_amount: total, remaining_amount: 0 };
    const money = { subtotal: total, total, payment_method: 'CASH' };
    const line = { item_type: 'PRODUCT', description: 'Agua', quantity: 1, unit_price: total, subtotal: total, total };
    const payment = { payment_method: 'CASH', amount: total, payment_date_time: now, is_reversal: 0 };
    return [
      put('sales', { id, ...common, ...state, ...money, branch_id, session_id, cashier_user_id: user_id }),
      put('sale_details', { id: crypto.randomUUID(), ...common, ...line, sale_id: id }),
      put('sale_payments', { id: crypto.randomUUID(), ...common, ...payment, sale_id: id, session_id }),
    ];
  };
  await db.executeBatch(Array.from({ length: count }, (_, index) => sell(10 + index)).flat());
  Object.assign(globalThis, { sell: (/** @type {number} */ total) => db.executeBatch(sell(total)) });
};

export async function measure() {
  const desk = await openLargeDesk('caja');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    // Until the menu shows, the desk may still redirect to its first page.
    await page.locator('nav a').first().waitFor();
    await page.evaluate("location.hash = '#/day-sales'");
    await page.evaluate(fillSession, { ...(await openDrawer(page, 'caja')), count: SALES });
    await page.getByText('Mostrar', { exact: true }).click();

    const shown = [];
    for (let round = 0; round < ROUNDS; round++) {
      // The figures are throttled after a sale, so the sales are spaced as at a real counter.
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
      // Empties the cache, so that the button has to read the whole session.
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
