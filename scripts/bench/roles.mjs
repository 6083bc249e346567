// The role editor on a copy of the role that has everything, from a press until its effect is painted.
import { figure, median } from './support/figure.mjs';
import { TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** Runs in the page, with the editor open. */
const MEASURE = `(async () => {
  const timed = ${TIMED};
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const button = (text) => [...document.querySelectorAll('main button')].find((one) => one.textContent.startsWith(text));
  const strip = () => document.querySelector('[aria-label="Vista previa de un rol"]');
  const taken = { tick: [], preview: [] };

  // The editor shows one module at a time, and this one is the largest.
  button('Inventario y Recursos').click();
  await pause(500);
  const box = document.querySelector('main [role=checkbox]');
  for (let tick = 0; tick < 10; tick++) {
    const before = box.ariaChecked;
    taken.tick.push(await timed(() => box.click(), () => box.ariaChecked !== before));
    await pause(200);
  }
  for (let round = 0; round < 7; round++) {
    const showsRole = () => strip() && !button('Ver como empleado') && document.querySelector('main h1');
    taken.preview.push(await timed(() => button('Ver como empleado').click(), showsRole));
    await pause(1000);
    await timed(() => button('Salir').click(), () => button('Ver como empleado'));
    await pause(500);
  }
  return taken;
})()`;

/** @param {import('playwright-core').Page} page of the owner's desk */
export async function measureEditor(page) {
  await page.evaluate('location.hash = "#/access"');
  await page
    .getByRole('group', { name: 'Administrador del gimnasio' })
    .getByRole('button', { name: 'Duplicar' })
    .click();
  await page.getByLabel('Nombre del rol').waitFor();
  const taken = /** @type {Record<'tick' | 'preview', number[]>} */ (await page.evaluate(MEASURE));
  return [
    figure({ name: 'a tick in the role editor', value: median(taken.tick), unit: 'ms', atMost: 30 }),
    figure({ name: 'entering "Ver como"', value: median(taken.preview), unit: 'ms', atMost: 200 }),
  ];
}

export async function measure() {
  const desk = await openLargeDesk('direccion');
  try {
    // Lets the desk finish prefetching its pages.
    await desk.page.waitForTimeout(5000);
    return await measureEditor(desk.page);
  } finally {
    await desk.close();
  }
}
