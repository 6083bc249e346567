// The lockers page of a branch with 1,000 lockers, most of them rented: from leaving another page until
// the doors in sight are painted.
import { figure, median } from './support/figure.mjs';
import { execute, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const LOCKERS = 1000;
const ROUNDS = 7;

const NOW = "strftime('%Y-%m-%dT%H:%M:%SZ', 'now')";

const FILL = [
  `DELETE FROM "LOCKER_RENTALS"`,
  `DELETE FROM "LOCKERS"`,
  `INSERT INTO "LOCKERS" (id, gym_id, branch_id, number, size, status, monthly_rental_price, created_at, updated_at)
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${LOCKERS})
    SELECT 'locker-' || i, u.gym_id, u.branch_id, i, 'SMALL', CASE i % 5 WHEN 0 THEN 'AVAILABLE' ELSE 'OCCUPIED' END, 150,
      ${NOW}, ${NOW}
    FROM n, (SELECT gym_id, branch_id FROM "USERS" WHERE email LIKE 'direccion@%') u`,
  `INSERT INTO "LOCKER_RENTALS" (id, gym_id, locker_id, user_id, start_date, end_date, period, status, created_at, updated_at)
    SELECT 'rental-' || l.id, l.gym_id, l.id, m.user_id, date('now', '-20 days'), date('now', '+10 days'), 'MONTHLY',
      'ACTIVE', ${NOW}, ${NOW}
    FROM (SELECT *, row_number() OVER () AS i FROM "LOCKERS" WHERE status = 'OCCUPIED') l
    JOIN (SELECT user_id, row_number() OVER () AS i FROM members LIMIT ${LOCKERS}) m USING (i)`,
];

/** More than fit in the window. */
const DOORS = `document.querySelectorAll('[role=tabpanel] button').length >= 100`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    for (const sql of FILL) await execute(page, sql);
    const opening = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the cache, so that the page has to read everything.
      await page.evaluate("location.hash = '#/loans'");
      await page.reload();
      await page.getByRole('tab', { name: 'Artículos' }).waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(5000);
      opening.push(await page.evaluate(`(${TIMED})(() => { location.hash = '#/lockers'; }, () => ${DOORS})`));
    }
    return [figure({ name: 'lockers page with 1,000 lockers', value: median(opening), unit: 'ms', atMost: 150 })];
  } finally {
    await desk.close();
  }
}
