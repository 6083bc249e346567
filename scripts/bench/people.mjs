// The roster's export and the users list, in a gym with 10,000 members.
import { figure, median } from './support/figure.mjs';
import { TIMED, WITH_FRAMES } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** @typedef {import('playwright-core').Page} Page */

/** @param {Page} page @returns {Promise<{ total: number, longest: number }>} */
async function timeExport(page) {
  await page.evaluate(`location.hash = '#/members'`);
  await page.getByRole('button', { name: 'Más acciones' }).click();
  const entry = page.getByRole('menuitem', { name: 'Exportar padrón' });
  await entry.waitFor();
  await page.waitForTimeout(500);
  // The measure ends where the file would go to the save dialog.
  return page.evaluate(`(${WITH_FRAMES})(() => new Promise((resolve) => {
    const started = performance.now();
    HTMLAnchorElement.prototype.click = () => resolve(performance.now() - started);
    [...document.querySelectorAll('[role=menuitem]')].find((item) => item.textContent.includes('Exportar padrón')).click();
  }))`);
}

/** Runs in the page: the frames a second while the list moves by five rows a frame. */
const SCROLL = `new Promise((resolve) => {
  const box = document.querySelector('[role=grid]').parentElement;
  const started = performance.now();
  const step = (frames) => {
    const elapsed = performance.now() - started;
    if (elapsed > 4000) return resolve((frames * 1000) / elapsed);
    box.scrollTop += 180;
    requestAnimationFrame(() => step(frames + 1));
  };
  requestAnimationFrame(() => step(0));
})`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page } = desk;
  try {
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    const exports = [await timeExport(page), await timeExport(page), await timeExport(page)];
    const opening = await page.evaluate(
      `(${TIMED})(() => (location.hash = '#/users'), () => document.querySelector('[role=grid] [data-row]'))`,
    );
    await page.waitForTimeout(1000);
    const missed = Math.max(0, 60 - Number(await page.evaluate(SCROLL)));
    const longest = median(exports.map((one) => one.longest));
    return [
      figure({ name: 'roster export', value: median(exports.map(({ total }) => total)), unit: 'ms', atMost: 2000 }),
      figure({ name: 'roster export, longest frame', value: longest, unit: 'ms', atMost: 100 }),
      figure({ name: 'users list opens', value: Number(opening), unit: 'ms' }),
      figure({ name: 'users list, frames missed of 60 while scrolling', value: missed, unit: 'a second', atMost: 1 }),
    ];
  } finally {
    await desk.close();
  }
}
