// Counting the shelves of a gym with 2,000 products, on the longest sheet: how soon it is open, a scanned product has the
// focus, and a typed quantity shows.
import { figure, median } from './support/figure.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 7;

/** Until the frame that shows the change: neither a focus nor a field's value is seen by an observer. */
const TIMED = `async (act, isDone) => {
  const started = performance.now();
  act();
  do await new Promise((resolve) => requestAnimationFrame(resolve));
  while (!isDone());
  await new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = resolve;
    port2.postMessage(null);
  });
  return performance.now() - started;
}`;

const ROWS = "document.querySelectorAll('li[data-product]')";

/** Sends the keys with a reader's timing, however busy the computer is, and times until that row has the focus. */
const SCAN = `((at) => {
  const row = ${ROWS}[at];
  const code = row.textContent.match(/[A-Z]{3}-\\d{4}/)[0];
  const timeStamp = performance.now();
  const press = (key) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(event, 'timeStamp', { value: timeStamp });
    document.activeElement.dispatchEvent(event);
  };
  for (const key of code) press(key);
  return (${TIMED})(() => press('Enter'), () => row.contains(document.activeElement));
})`;

const TYPE = `((text) => {
  const field = document.activeElement;
  const row = field.closest('li');
  const isCaptured = () => row.querySelector('[aria-label=Capturado]') && field.value === text;
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(field, text);
  return (${TIMED})(() => field.dispatchEvent(new Event('input', { bubbles: true })), isCaptured);
})`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    /** @type {Record<'open' | 'scan' | 'type', number[]>} */
    const taken = { open: [], scan: [], type: [] };
    const rows = 500;
    const isOpen = `() => ${ROWS}.length === ${rows} && document.activeElement.closest('li[data-product]')`;
    for (let round = 0; round < ROUNDS; round++) {
      taken.open.push(await page.evaluate(`(${TIMED})(() => (location.hash = '#/inventory/counts/new'), ${isOpen})`));
      // A person takes a moment before the first scan.
      await page.waitForTimeout(500);
      taken.scan.push(await page.evaluate(`${SCAN}(${rows - 1 - round * 60})`));
      for (const quantity of ['1', '12', '7']) taken.type.push(await page.evaluate(`${TYPE}('${quantity}')`));
      await page.evaluate("location.hash = '#/reception'");
      await page.waitForTimeout(500);
    }
    return [
      figure({ name: `count sheet of ${rows} products, open`, value: median(taken.open), unit: 'ms', atMost: 300 }),
      figure({ name: 'scan to the focused row of a count sheet', value: median(taken.scan), unit: 'ms', atMost: 50 }),
      figure({ name: 'typed quantity on a count sheet', value: median(taken.type), unit: 'ms', atMost: 30 }),
    ];
  } finally {
    await desk.close();
  }
}
