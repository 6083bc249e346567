// Appointments of a gym with 10,000 of them: another week of the calendar, and the free times of another day.
import { figure, median } from './support/figure.mjs';
import { execute, query, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/**
 * The fill reaches 70 days ahead, so nine clicks from the current week, 63 days, still land on
 * weeks with appointments. More rounds need a longer fill.
 */
const ROUNDS = 9;
const APPOINTMENTS = 10_000;
/**
 * Sets how densely the fill packs the days: row i lies i * 7 / 150 whole days before the last one,
 * so rows 0 to 149 span seven days and row 9,999 falls 466 days back.
 */
const A_WEEK = 150;

/** From a year ago until ten weeks ahead, one after the other on each specialist's day. */
const FILL = `WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < ${APPOINTMENTS - 1}),
    person AS (SELECT id, row_number() OVER () - 1 AS place FROM "USERS" LIMIT 1000),
    specialist AS (SELECT id, gym_id, branch_id, row_number() OVER () - 1 AS place, count(*) OVER () AS all_of_them FROM "SPECIALISTS")
  INSERT INTO "APPOINTMENTS" (id, gym_id, branch_id, specialist_id, user_id, date, start_time, end_time, duration,
      service_name, service_price, is_first_appointment, send_reminder, status, created_at, updated_at)
    SELECT 'bench-' || i, s.gym_id, s.branch_id, s.id, p.id, date('now', '+70 days', '-' || (i * 7 / ${A_WEEK}) || ' days'),
      printf('%02d:00', 9 + i / s.all_of_them % 9), printf('%02d:45', 9 + i / s.all_of_them % 9), 45,
      'Consulta', 350, 0, 1, 'confirmed', '2026-01-01T00:00:00Z', '2026-01-01T00:00:00Z'
    FROM n JOIN specialist s ON s.place = i % s.all_of_them JOIN person p ON p.place = i % 1000`;

/**
 * Wide enough for the filled appointments, which start between 09:00 and 17:00 and end by 17:45.
 */
const HOURS = Object.fromEntries(
  ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'].map((day) => [
    day,
    { start: '08:00', end: '20:00' },
  ]),
);

const NEXT_WEEK = `document.querySelector('[aria-label=Siguiente]')`;
/**
 * The first block in the page. Timing compares the element itself, not its text, so a calendar
 * that reused the same node would never count as changed.
 */
const BLOCK = `document.querySelector('[data-cita]')`;
const SLOTS = `document.querySelector('[aria-label="Horarios disponibles"]')`;
/** Another day in the open month calendar. */
const ANOTHER_DAY = `document.querySelector('td[data-selected]').nextElementSibling?.querySelector('button') ??
  document.querySelector('td[data-selected]').closest('tr').nextElementSibling.querySelector('button')`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    await execute(page, FILL);
    // Nobody has a day off.
    await execute(page, 'UPDATE "SPECIALISTS" SET working_hours = ?', JSON.stringify(HOURS));
    const [{ count }] = await query(page, 'SELECT count(*) AS count FROM "APPOINTMENTS"');
    // The fill joins on specialists and on 1,000 persons, so rows without a match drop out
    // silently. This stops the run before it times a smaller gym.
    if (count < APPOINTMENTS) throw new Error(`The gym has only ${count} appointments`);

    /** Until another element stands in the place of this one. @param {string} target @param {string} element */
    const timedClick = (target, element) =>
      page.evaluate(`(() => {
        const [target, before] = [${target}, ${element}];
        return (${TIMED})(() => target.click(), () => ${element} && ${element} !== before);
      })()`);

    await startAgain(page);
    await page.evaluate("location.hash = '#/appointments'");
    // The first timing needs a block as its starting point; with none, the current week's own late
    // arrival would end it.
    await page.locator('[data-cita]').first().waitFor();
    const weeks = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Kept outside the timing, so that work left from the previous click weighs less on the next
      // one.
      await page.waitForTimeout(500);
      weeks.push(await timedClick(NEXT_WEEK, BLOCK));
    }

    await page.getByRole('tab', { name: 'Especialistas' }).click();
    await page
      .getByRole('link', { name: /^Agendar con/ })
      .first()
      .click();
    await page.getByRole('combobox', { name: /^Servicio/ }).click();
    await page.getByRole('option').first().click();
    const days = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page
        .getByRole('button', { name: / de \d{4}$/ })
        .first()
        .click();
      // ANOTHER_DAY starts from the selected cell, which must be in the page before the click is
      // evaluated.
      await page.locator('td[data-selected] button').waitFor();
      await page.waitForTimeout(500);
      // Each round moves on from the day chosen before: to the next cell, or from a row's last
      // cell to the first of the next row.
      days.push(await timedClick(ANOTHER_DAY, SLOTS));
    }
    return [
      figure({ name: 'another week of appointments', value: median(weeks), unit: 'ms', atMost: 80 }),
      figure({ name: 'free times of another day', value: median(days), unit: 'ms', atMost: 50 }),
    ];
  } finally {
    // Also runs when the count check or a wait throws, so no desk stays open.
    await desk.close();
  }
}
