// Selling at the counter of a gym with 10,000 members and 2,000 products: how soon a scanned product lies in the cart, and
// how soon a charged sale is written.
import { figure, median } from '../bench-figure.mjs';
import { openDemoDesk } from '../demo-desk.mjs';

const ROUNDS = 5;
/** The cart marks the product for a moment before its line appears, so that the cashier sees which it was. */
const MARKED_MS = 300;

/** Runs in the page. */
const openSession = async () => {
  const { db } = /** @type {any} */ (globalThis).api;
  const [me] = (await db.query(`SELECT id, branch_id FROM "USERS" WHERE email LIKE 'caja@%'`, [])).data;
  const now = new Date().toISOString();
  const session = {
    id: crypto.randomUUID(),
    created_at: now,
    updated_at: now,
    is_synced: 0,
    user_id: me.id,
    branch_id: me.branch_id,
    register_id: 'MAIN-REGISTER',
    status: 'OPEN',
    opening_balance: 500,
    opened_at: now,
  };
  const columns = Object.keys(session);
  const sql = `INSERT INTO cash_register_sessions (${columns.join()}) VALUES (${columns.fill('?').join()})`;
  await db.executeBatch([{ sql, params: Object.values(session) }]);
  const wanted = `SELECT barcode FROM products
    WHERE barcode IS NOT NULL AND current_stock > 5 AND is_active = 1 ORDER BY name LIMIT 200`;
  return (await db.query(wanted, [])).data.map((/** @type {{ barcode: string }} */ { barcode }) => barcode);
};

/** Runs in the page: the time from an act until what it leads to is painted. */
const TIMED = `async (act, isDone) => {
  const started = performance.now();
  const done = new Promise((resolve, reject) => {
    const observer = new MutationObserver(() => {
      if (!isDone()) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    setTimeout(() => reject(new Error('Nothing came of it: ' + document.body.innerText.slice(-500))), 30_000);
  });
  act();
  await done;
  // A message comes right after the frame; a timer would also wait for the beep.
  const { port1, port2 } = new MessageChannel();
  const painted = new Promise((resolve) => (port1.onmessage = resolve));
  requestAnimationFrame(() => port2.postMessage(null));
  await painted;
  return performance.now() - started;
}`;

const button = (/** @type {string} */ text) =>
  `[...document.querySelectorAll('button')].find((one) => one.textContent === '${text}')`;

/** Keys as fast as a scanner's, however busy the computer is, and the line that they lead to. @param {string} code */
const scan = (code) => `(() => {
  const timeStamp = performance.now();
  const strike = (key) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: timeStamp });
    (document.activeElement ?? document.body).dispatchEvent(event);
  };
  for (const key of '${code}') strike(key);
  const units = () => document.querySelector('[aria-label=Carrito]').textContent;
  const before = units();
  return (${TIMED})(() => strike('Enter'), () => units() !== before);
})()`;

/** Runs in the page: how long each frame takes while the longest list is scrolled as fast as a wheel does. */
const FRAMES = `(async () => {
  const room = (one) => one.scrollHeight - one.clientHeight;
  const list = [...document.querySelectorAll('main *')].reduce((most, one) => (room(one) > room(most) ? one : most));
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  const frames = [];
  let last = await nextFrame();
  for (let frame = 0; frame < 180; frame++) {
    list.scrollTop += 60;
    const now = await nextFrame();
    frames.push(now - last);
    last = now;
  }
  if (list.scrollTop < 5000) throw new Error('No long list to scroll');
  list.scrollTop = 0;
  return frames;
})()`;

export async function measure() {
  const desk = await openDemoDesk({ as: 'caja', members: 10_000, products: 2000 });
  const { page } = desk;
  try {
    const codes = /** @type {string[]} */ (await page.evaluate(openSession));
    await page.evaluate("location.hash = '#/sales'");
    await page.getByText('Corte Activo').waitFor();
    // The desk fetches its pages ahead.
    await page.waitForTimeout(5000);

    const frames = /** @type {number[]} */ (await page.evaluate(FRAMES));

    const scanned = [];
    const charged = [];
    for (let round = 0; round < ROUNDS; round++) {
      for (let item = 0; item < 3; item++) {
        scanned.push(Number(await page.evaluate(scan(codes[round * 3 + item] ?? ''))) - MARKED_MS);
        await page.waitForTimeout(100);
      }
      await page.getByRole('button', { name: 'Efectivo' }).click();
      await page.getByRole('button', { name: 'Completar Venta' }).waitFor();
      charged.push(
        Number(
          await page.evaluate(`(${TIMED})(
            () => ${button('Completar Venta')}.click(),
            () => document.body.textContent.includes('Venta completada exitosamente'))`),
        ),
      );
      await page.getByRole('button', { name: 'Continuar' }).click();
      await page.getByText('Carrito vacío').waitFor();
      // Until the notice is gone and the sale has come back from the server.
      await page.getByText('Venta completada exitosamente').waitFor({ state: 'detached' });
      await page.waitForTimeout(1500);
    }
    return [
      figure({ name: 'barcode to line, beyond its pause', value: median(scanned), unit: 'ms', atMost: 50 }),
      figure({ name: 'frame while 2,000 products scroll', value: median(frames), unit: 'ms', atMost: 17 }),
      figure({ name: 'charge to "Venta completada"', value: median(charged), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
