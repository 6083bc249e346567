// A new purchase order in a gym with 2,000 products: from a typed quantity until the order's total is painted.
import { figure, median } from './support/figure.mjs';
import { TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** Runs in the page, with three products of the supplier's catalogue in the order. */
const MEASURE = `(async () => {
  const timed = ${TIMED};
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const total = () => document.querySelector('[role=dialog] footer').textContent;
  const type = (box, text) => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(box, text);
    box.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const taken = [];
  for (let round = 0; round < 21; round++) {
    const box = document.querySelectorAll('[aria-label^="Cuántas de"]')[round % 3];
    box.focus();
    await pause(200);
    const before = total();
    taken.push(await timed(() => type(box, String(100 + round)), () => total() !== before));
  }
  return taken;
})()`;

export async function measure() {
  const desk = await openLargeDesk('gerencia');
  const { page } = desk;
  try {
    await page.evaluate("location.hash = '#/inventory'");
    await page.getByRole('tab', { name: 'Pedidos' }).click();
    await page.getByRole('button', { name: 'Nuevo pedido' }).click();
    await page.getByLabel('Proveedor', { exact: true }).click();
    await page.getByRole('option').first().click();
    // Lets the desk finish prefetching its pages, and the suggestions come: they sort the catalogue.
    await page.waitForTimeout(5000);
    for (const at of [0, 1, 2])
      await page
        .getByRole('checkbox', { name: /^Pedir/ })
        .nth(at)
        .click();
    const taken = /** @type {number[]} */ (await page.evaluate(MEASURE));
    return [figure({ name: 'a quantity typed in a new order', value: median(taken), unit: 'ms', atMost: 30 })];
  } finally {
    await desk.close();
  }
}
