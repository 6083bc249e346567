// The class calendar with 150 sessions a week: from the click on another week until its sessions are painted.
import { figure, median } from './support/figure.mjs';
import { execute, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const WEEKS = 12;
const SESSIONS = 150;

/** Far from the demo's own classes. */
const FIRST_WEEK = '2035-01-01';

/** From 06:00 to 21:00, a few at a time. */
const FILL = `WITH RECURSIVE number(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM number WHERE n < ${WEEKS * SESSIONS - 1})
  INSERT INTO "CLASS_SESSIONS" (id, gym_id, branch_id, template_id, date, start_time, end_time, status, max_capacity,
    current_enrollment, created_at, updated_at)
  SELECT 'bench-' || n, t.gym_id, t.branch_id, t.id, date('${FIRST_WEEK}', printf('+%d days', n / ${SESSIONS} * 7 + n % 7)),
    printf('%02d:%02d', 6 + n / 7 % 15, n % 2 * 30), printf('%02d:%02d', 7 + n / 7 % 15, n % 2 * 30), 'scheduled', 20,
    n % 21, t.created_at, t.updated_at
  FROM number JOIN (SELECT *, row_number() OVER (ORDER BY id) - 1 AS place, count(*) OVER () AS places
    FROM "CLASS_TEMPLATES" WHERE deleted_at IS NULL) t ON t.place = n % t.places`;

const NEXT = "document.querySelector('[aria-label=Siguiente]')";

/** All of the week's sessions, and none of another. @param {number} week */
const shows = (week) => {
  /** @param {number} at */
  const ids = (at) => `document.querySelector('[data-session="bench-${at}"]')`;
  return `${ids(week * SESSIONS)} && ${ids((week + 1) * SESSIONS - 1)} && !${ids((week + 1) * SESSIONS)}`;
};

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    await execute(page, FILL);
    await page.evaluate("location.hash = '#/classes'");
    await page.getByRole('button', { name: 'Seleccionar fecha' }).click();
    await page.getByRole('combobox', { name: 'Año' }).selectOption('2035');
    await page.getByRole('combobox', { name: 'Mes' }).selectOption('0');
    await page.locator('table button', { hasText: /^1$/ }).first().click();
    await page.waitForSelector('[data-session="bench-0"]');
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    const turning = [];
    for (let week = 1; week < WEEKS; week++) {
      turning.push(await page.evaluate(`(${TIMED})(() => ${NEXT}.click(), () => ${shows(week)})`));
      await page.waitForTimeout(300);
    }
    return [figure({ name: 'another week of classes', value: median(turning), unit: 'ms', atMost: 80 })];
  } finally {
    await desk.close();
  }
}
