// The arrivals report of a gym with 500,000 door entries: from the click in the reports until its chart is painted.
import path from 'node:path';
import Sqlite from 'better-sqlite3';
import { figure, median } from './support/figure.mjs';
import { query, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ENTRIES = 500_000;
const DAYS = 365;
const ROUNDS = 7;

/**
 * As if they had been synced: in `DAYS` days, at all hours, of members of the branch.
 * @param {string} file @param {string} branchId @param {number} missing
 */
function addEntries(file, branchId, missing) {
  const replica = new Sqlite(file);
  replica.pragma('busy_timeout = 60000');
  replica
    .prepare(
      `WITH RECURSIVE entry (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM entry WHERE n < :missing)
      INSERT INTO "ps_data__GYM_ACCESS_LOGS" (id, data)
      SELECT 'bench-' || n, json_object('branch_id', :branchId, 'user_id', 'person-' || (n * 7919 % 10000),
        'entry_time', strftime('%Y-%m-%dT%H:%M:%SZ', 'now', '-' || (n * ${DAYS * 86_400}.0 / :missing) || ' seconds'),
        'access_type', 'MEMBERSHIP') FROM entry`,
    )
    .run({ branchId, missing });
  replica.close();
}

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym, userData } = desk;
  try {
    await stopUploads(gym);
    const [{ entries }] = await query(page, 'SELECT count(*) AS entries FROM "GYM_ACCESS_LOGS"');
    const [{ branchId }] = await query(
      page,
      `SELECT branch_id AS branchId FROM "USERS" WHERE email LIKE 'direccion@%'`,
    );
    addEntries(path.join(userData, 'korvane.powersync.db'), branchId, ENTRIES - entries);

    const report = `document.querySelector('main a[href*="afluencia"]')`;
    const chart = `document.querySelector('figure[aria-label="Llegadas por hora"] path')`;
    const times = [];
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      await page.evaluate("location.hash = '#/admin/reports'");
      await page.locator('main a[href*="afluencia"]').waitFor();
      times.push(Number(await page.evaluate(`(${TIMED})(() => ${report}.click(), () => ${chart})`)));
    }
    return [figure({ name: 'arrivals report', value: median(times), unit: 'ms', atMost: 300 })];
  } finally {
    await desk.close();
  }
}
