import { DEMO_PASSWORD } from '../demo-desk.mjs';
import { openDesk } from '../open-desk.mjs';
// What a receptionist waits for: the sign-in screen, the first page after it, and every other page.
import { figure, median } from './support/figure.mjs';
import { startLargeGym } from './support/large-gym.mjs';

/** Each round has a first sync of the large gym. */
const ROUNDS = 3;
const FIRST_SYNC_TIMEOUT_MS = 180_000;

/** Runs in the page: the times from a click in the menu until the new page's title is painted. */
const CHANGE_PAGES = `(async () => {
  const links = [...document.querySelectorAll('nav[aria-label="Menú principal"] li > a')];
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

/** @param {Record<string, string>} env */
async function oneSession(env) {
  const started = Date.now();
  const desk = await openDesk({ env });
  try {
    const { page } = desk;
    const signIn = async () => {
      await page.locator('input[type=email]:focus').waitFor();
      await page.keyboard.type('direccion@animo.example');
      await page.keyboard.press('Tab');
      await page.keyboard.type(DEMO_PASSWORD);
      const entered = Date.now();
      await page.keyboard.press('Enter');
      await page.getByRole('link', { name: 'Socios', exact: true }).waitFor({ timeout: FIRST_SYNC_TIMEOUT_MS });
      return Date.now() - entered;
    };
    await page.locator('input[type=email]:focus').waitFor();
    const signInScreen = Date.now() - started;
    const firstSync = await signIn();
    const changes = /** @type {number[]} */ (await page.evaluate(CHANGE_PAGES));
    await page.getByRole('button', { name: 'Lucía' }).click();
    await page.getByText('Cerrar sesión').click();
    return { signInScreen, firstSync, changes, firstPage: await signIn() };
  } finally {
    await desk.close();
  }
}

export async function measure() {
  const gym = await startLargeGym();
  try {
    const sessions = [];
    for (let round = 0; round < ROUNDS; round++) sessions.push(await oneSession(gym.env));
    const of = (/** @type {'signInScreen' | 'firstSync' | 'firstPage'} */ name) =>
      median(sessions.map((session) => session[name]));
    return [
      figure({ name: 'start to the sign-in screen', value: of('signInScreen'), unit: 'ms' }),
      figure({ name: 'sign-in to the first page', value: of('firstPage'), unit: 'ms' }),
      figure({ name: 'the same on a new computer', value: of('firstSync'), unit: 'ms' }),
      figure({
        name: 'page change, p50',
        value: median(sessions.flatMap(({ changes }) => changes)),
        unit: 'ms',
        atMost: 100,
      }),
    ];
  } finally {
    await gym.stop();
  }
}
