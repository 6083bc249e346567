// The member list of a gym with 10,000 members, from the press of a key or button until the rows are painted.
import { figure, median } from './support/figure.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/** Runs in the page: after each action, waits until other rows are painted. */
const MEASURE = `(async () => {
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  const rows = () => document.querySelector('main tbody')?.textContent ?? '';
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  async function timed(act) {
    const before = rows();
    const started = performance.now();
    const changed = new Promise((resolve) => {
      const observer = new MutationObserver(() => {
        if (!document.querySelector('main tbody a') || rows() === before) return;
        observer.disconnect();
        resolve();
      });
      observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    });
    act();
    await changed;
    await painted();
    const taken = performance.now() - started;
    await pause(300);
    return taken;
  }
  const goTo = (hash) => [...document.querySelectorAll('nav a')].find((link) => link.hash === hash).click();
  const taken = { open: [], search: [], turn: [] };
  for (let round = 0; round < 9; round++) {
    taken.open.push(await timed(() => goTo('#/members')));
    if (round < 8) goTo('#/reception');
    await pause(300);
  }
  const box = document.querySelector('main input');
  const type = (text) => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(box, text);
    box.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // Enter searches at once, without the debounce delay.
  const enter = () => box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  for (const text of ['flores', 'ana', 'soto', 'jose', '4420', 'delgado', 'frida', 'rojas', 'elena']) {
    type(text);
    await painted();
    taken.search.push(await timed(enter));
  }
  type('');
  await timed(enter);
  for (let page = 0; page < 9; page++)
    taken.turn.push(await timed(() => document.querySelector('[aria-label="Página siguiente"]').click()));
  return taken;
})()`;

/**
 * All rounds run in a single script inside the page, so no trip between this process and the page
 * falls within a measured time. Each action ends when the text of the rows differs from before and
 * a member's link is there. An action that leaves the same rows, or a search that finds nobody,
 * would therefore never end: neighbouring search texts must find different members.
 */
export async function measure() {
  const desk = await openLargeDesk('caja');
  try {
    // Lets the desk finish prefetching its pages.
    await desk.page.waitForTimeout(5000);
    // The parts of the script build on each other. The last opening round stays on the list, where
    // the searches need its input box. An empty search, which isn't recorded, then brings back the
    // whole list, and nine turns from its first page need at least ten pages.
    const taken = /** @type {Record<'open' | 'search' | 'turn', number[]>} */ (await desk.page.evaluate(MEASURE));
    // Each median is over nine samples. The clock stops after the frame with the new rows and
    // before the 300 ms pause.
    return [
      figure({ name: 'member list, first rows', value: median(taken.open), unit: 'ms', atMost: 100 }),
      figure({ name: 'member search, without its debounce', value: median(taken.search), unit: 'ms', atMost: 60 }),
      figure({ name: 'next page of the member list', value: median(taken.turn), unit: 'ms', atMost: 100 }),
    ];
  } finally {
    // Also closes the desk when the script in the page fails.
    await desk.close();
  }
}
