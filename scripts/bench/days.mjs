// Days for about 1,000 members chosen in the list of a gym with 10,000: the progress shows, and "Detener" stops the run.
import { figure } from './support/figure.mjs';
import { query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const CHOSEN = 1000;

/** Runs in the page, with the confirmation ready. @param {boolean} stops at the first sight of the progress */
const grant = (stops) => `(async () => {
  const timed = ${TIMED};
  const button = (text) => [...document.querySelectorAll('button')].find((one) => one.textContent === text);
  const pagesSentAfter = (time) =>
    performance.getEntriesByType('resource').filter((one) => one.name.endsWith('/apply-bulk') && one.startTime > time);
  performance.clearResourceTimings();
  const started = performance.now();
  let stoppedAt = Infinity;
  const toProgress = await timed(
    () => button('Sí, otorgar días').click(),
    () => {
      if (${stops} && button('Detener')) {
        button('Detener').click();
        stoppedAt = performance.now();
      }
      return button('Detener');
    },
  );
  const hasEnded = () => document.body.textContent.includes(${stops} ? 'Lo detuviste' : 'Días otorgados a');
  if (!hasEnded()) await timed(() => {}, hasEnded);
  return { toProgress, toEnd: performance.now() - started, pagesAfterStop: pagesSentAfter(stoppedAt).length };
})()`;

/**
 * Chooses all members that match and gives them the days.
 * @param {import('playwright-core').Page} page @param {number} days @param {boolean} stops
 * @returns {Promise<Record<'toProgress' | 'toEnd' | 'pagesAfterStop', number>>}
 */
async function giveDays(page, days, stops) {
  await page.getByRole('button', { name: 'Más acciones' }).click();
  await page.getByRole('menuitem', { name: 'Agregar días a varios socios' }).click();
  await page.getByRole('checkbox', { name: 'Seleccionar los socios de esta página' }).click();
  await page.getByRole('button', { name: /^Seleccionar los .* que coinciden/ }).click();
  await page.getByRole('button', { name: /^Agregar días \(\d{3,}/ }).click();
  await page.getByLabel('Días a sumar').fill(String(days));
  await page.getByRole('button', { name: 'Otorgar días' }).click();
  const count = page.getByLabel('Escribe el número de socios para confirmar');
  await count.fill(String(await count.getAttribute('placeholder')));
  return page.evaluate(grant(stops));
}

export async function measure() {
  const desk = await openLargeDesk('direccion');
  try {
    const { page } = desk;
    // The newest members, by whole days of joining.
    const [{ since }] = await query(
      page,
      `SELECT date(join_date, '+1 day') AS since FROM members ORDER BY join_date DESC LIMIT 1 OFFSET ${CHOSEN}`,
    );
    await page.evaluate(`location.hash = '#/members'`);
    await page.getByRole('button', { name: 'Filtros' }).click();
    await page.getByRole('group', { name: 'Se registró entre' }).getByLabel('Desde').fill(since);
    await page.getByRole('button', { name: 'Aplicar' }).click();
    const stopped = await giveDays(page, 3, true);
    const whole = await giveDays(page, 4, false);
    return [
      figure({ name: 'days for 1,000 members, until the progress shows', value: whole.toProgress, unit: 'ms' }),
      figure({ name: 'days for 1,000 members, the whole run', value: whole.toEnd, unit: 'ms' }),
      figure({ name: 'pages sent after "Detener"', value: stopped.pagesAfterStop, unit: 'pages', atMost: 0 }),
    ];
  } finally {
    await desk.close();
  }
}
