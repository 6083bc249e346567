// The member's page in a gym with 10,000 members, from the click in the list until all of it is painted.
import { figure, median } from './support/figure.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** Runs in the page. Each round opens another member, so that no read comes from the cache. */
const MEASURE = `(async () => {
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const until = (holds) => new Promise((resolve) => {
    const observer = new MutationObserver(() => holds() && (observer.disconnect(), resolve()));
    if (holds()) resolve();
    else observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  });
  const isComplete = () => {
    const main = document.querySelector('main');
    const text = main.textContent;
    return text.includes('Estado de la Cuenta') && text.includes('Cuota única de registro') &&
      !text.includes('Cargando') && !main.querySelector('div.animate-pulse');
  };
  const links = () => document.querySelectorAll('main tbody a');
  const taken = [];
  for (let round = 0; round < 9; round++) {
    location.hash = '#/members';
    await until(() => links().length > round);
    await pause(300);
    const started = performance.now();
    links()[round].click();
    await until(isComplete);
    await painted();
    taken.push(performance.now() - started);
  }
  return taken;
})()`;

export async function measure() {
  const desk = await openLargeDesk('caja');
  try {
    // Lets the desk finish prefetching its pages.
    await desk.page.waitForTimeout(5000);
    const taken = /** @type {number[]} */ (await desk.page.evaluate(MEASURE));
    return [figure({ name: "member's page, complete", value: median(taken), unit: 'ms', atMost: 150 })];
  } finally {
    await desk.close();
  }
}
