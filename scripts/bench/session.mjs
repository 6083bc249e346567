// What a receptionist waits for: the sign-in screen, the first page after it, and every other page.
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { DEMO_PASSWORD } from '../demo-desk.mjs';
import { openDesk, removeFolder } from '../open-desk.mjs';
import { figure, median } from './support/figure.mjs';
import { startLargeGym } from './support/large-gym.mjs';

/**
 * With five sessions, `median` takes the value at sorted index 2, the third smallest, so two slow
 * outliers don't move a figure.
 */
const ROUNDS = 5;
/**
 * Every session waits with this limit, though only the first starts on an empty data folder.
 */
const FIRST_SYNC_TIMEOUT_MS = 300_000;

/** Runs in the page: the times from a click in the menu until the new page's title is painted. */
const CHANGE_PAGES = `(async () => {
  // Without those of closed submenus.
  const links = [...document.querySelectorAll('nav[aria-label="Menú principal"] a')].filter((link) => !link.closest('[inert]'));
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  const taken = [];
  for (let round = 0; round < 10; round++)
    for (const link of links) {
      if (location.hash === link.hash) continue;
      const before = document.querySelector('main h1');
      const started = performance.now();
      link.click();
      do await painted(); while ((document.querySelector('main h1') ?? before) === before);
      taken.push(performance.now() - started);
    }
  return taken;
})()`;

/** From the program's start until signing out. @param {import('../open-desk.mjs').DeskOptions} options */
async function oneSession(options) {
  // Taken before `openDesk`, so that launching the program counts towards the sign-in screen.
  const started = Date.now();
  const desk = await openDesk(options);
  try {
    const { page } = desk;
    // The screen counts as ready only once the field has the focus, because the keys below are
    // typed without clicking into it. A locator is looked up anew at each wait, so the same one
    // also serves after signing out.
    const email = page.locator('input[type=email]:focus');
    await email.waitFor();
    const signInScreen = Date.now() - started;
    await page.keyboard.type('direccion@animo.example');
    await page.keyboard.press('Tab');
    await page.keyboard.type(DEMO_PASSWORD);
    const entered = Date.now();
    await page.keyboard.press('Enter');
    await page.getByRole('link', { name: 'Socios', exact: true }).waitFor({ timeout: FIRST_SYNC_TIMEOUT_MS });
    const firstPage = Date.now() - entered;
    const changes = /** @type {number[]} */ (await page.evaluate(CHANGE_PAGES));
    await page.getByRole('button', { name: 'Lucía' }).click();
    await page.getByText('Cerrar sesión').click();
    // The next session on this data folder begins by waiting for the sign-in screen, so the desk
    // is closed only after signing out has led back to it.
    await email.waitFor();
    return { signInScreen, firstPage, changes };
  } finally {
    await desk.close();
  }
}

export async function measure() {
  const gym = await startLargeGym();
  // All sessions share this folder: the first finds it empty, the later ones find what the earlier
  // ones left.
  const options = { env: gym.env, userData: mkdtempSync(path.join(tmpdir(), 'nubo-bench-')) };
  try {
    // Has to run before the others, while the folder is still empty. Only its `firstPage` is
    // reported, and it stays out of the medians.
    const onNewComputer = await oneSession(options);
    const sessions = [];
    for (let round = 0; round < ROUNDS; round++) sessions.push(await oneSession(options));
    const signInScreen = median(sessions.map((session) => session.signInScreen));
    const firstPage = median(sessions.map((session) => session.firstPage));
    // Pools the single page changes of all five sessions into one median, instead of taking a
    // median of medians.
    const change = median(sessions.flatMap(({ changes }) => changes));
    return [
      figure({ name: 'start to the sign-in screen', value: signInScreen, unit: 'ms' }),
      figure({ name: 'sign-in to the first page', value: firstPage, unit: 'ms' }),
      figure({ name: 'the same on a new computer', value: onNewComputer.firstPage, unit: 'ms' }),
      figure({ name: 'page change, p50', value: change, unit: 'ms', atMost: 100 }),
    ];
  } finally {
    // Each session has closed its own desk by now, so neither the service nor the folder is still
    // in use by one.
    await gym.stop();
    await removeFolder(options.userData);
  }
}
