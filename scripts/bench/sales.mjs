// Selling at the counter of a gym with 10,000 members and 2,000 products: how soon the tiles stand in the order of the
// last days' sales, a client is found, a scanned product is in the cart, and a charged sale is written.
import { figure, median } from './support/figure.mjs';
import { openDrawer, query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 5;

/** A search begins when the typing pauses. */
const TYPING_PAUSE_MS = 300;
const SEARCHES = ['mar', 'ana', 'gonz', '442', 'garcía'];

const BARCODES = `SELECT barcode FROM products
  WHERE barcode IS NOT NULL AND current_stock > 5 AND is_active = 1 ORDER BY name LIMIT 200`;

const button = (/** @type {string} */ text) =>
  `[...document.querySelectorAll('button')].find((one) => one.textContent === '${text}')`;

/**
 * Sends the keys with a scanner's timing, however busy the computer is, and times the cart's change from the first key on.
 * @param {string} code
 */
const scan = (code) => `(() => {
  const timeStamp = performance.now();
  const press = (key) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: timeStamp });
    (document.activeElement ?? document.body).dispatchEvent(event);
  };
  const units = () => document.querySelector('[aria-label=Carrito]').textContent;
  const before = units();
  return (${TIMED})(() => [...'${code}', 'Enter'].forEach(press), () => units() !== before);
})()`;

/** Types into the client field, which has the focus, and times the list of those found. @param {string} text */
const findClient = (text) => `(async () => {
  const type = () => document.execCommand('insertText', false, '${text}');
  const time = await (${TIMED})(type, () => document.querySelector('[role=option]'));
  document.execCommand('selectAll');
  document.execCommand('delete');
  return time;
})()`;

/** Runs in the page: from the change of address until the first tiles are painted. */
const OPEN_TILL = `(${TIMED})(() => (location.hash = '#/sales'), () => document.querySelector('[data-tile]'))`;

/** Runs in the page: how long each frame takes while the longest list is scrolled as fast as a wheel does. */
const FRAMES = `(async () => {
  const overflow = (one) => one.scrollHeight - one.clientHeight;
  const list = [...document.querySelectorAll('main *')].reduce((most, one) => (overflow(one) > overflow(most) ? one : most));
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
  const desk = await openLargeDesk('caja');
  const { page } = desk;
  try {
    await openDrawer(page, 'caja');
    const codes = (await query(page, BARCODES)).map(({ barcode }) => barcode);
    const opened = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the query cache, on a page that reads nothing of the till's.
      await page.evaluate("location.hash = '#/printer-config'");
      await page.reload();
      await page.locator('nav a').first().waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(5000);
      opened.push(Number(await page.evaluate(OPEN_TILL)));
    }
    await page.getByText('Corte Activo').waitFor();

    const frames = /** @type {number[]} */ (await page.evaluate(FRAMES));

    // An empty cart asks for no client.
    await page.evaluate(scan(codes.at(-1)));
    // Until the cart has stopped moving.
    await page.waitForTimeout(1000);
    await page.locator('[aria-label=Carrito] [role=combobox]').click();
    const found = [];
    for (const text of SEARCHES) {
      found.push(Number(await page.evaluate(findClient(text))) - TYPING_PAUSE_MS);
      await page.waitForTimeout(500);
    }
    await page.evaluate('document.activeElement.blur()');

    const scanned = [];
    const charged = [];
    for (let round = 0; round < ROUNDS; round++) {
      for (let item = 0; item < 3; item++) {
        scanned.push(Number(await page.evaluate(scan(codes[round * 3 + item] ?? ''))));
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
      // Until the toast is gone and the sale has come back from the server.
      await page.getByText('Venta completada exitosamente').waitFor({ state: 'detached' });
      await page.waitForTimeout(1500);
    }
    return [
      figure({ name: 'till opens, its tiles in order', value: median(opened), unit: 'ms', atMost: 400 }),
      figure({ name: 'client found, beyond the pause', value: median(found), unit: 'ms', atMost: 60 }),
      figure({ name: 'first key of a scan to line', value: median(scanned), unit: 'ms', atMost: 50 }),
      figure({ name: 'frame while 2,000 products scroll', value: median(frames), unit: 'ms', atMost: 17 }),
      figure({ name: 'charge to "Venta completada"', value: median(charged), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
