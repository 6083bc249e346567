// A large staff: 100 employees with a salary, a week and a year of attendance, written into the desk's own replica.
import { execute, query } from './in-page.mjs';

/** @typedef {import('playwright-core').Page} Page */

const EMPLOYEES = 100;
const DAYS = 365;

const NOW = "strftime('%Y-%m-%dT%H:%M:%SZ', 'now')";

const FILL = [
  `INSERT INTO "EMPLOYEES" (id, gym_id, branch_id, user_id, position, start_date, is_active, created_at, updated_at)
    SELECT 'bench-' || id, gym_id, branch_id, id, 'Entrenador', date('now', '-2 years'), 1, ${NOW}, ${NOW}
    FROM "USERS" WHERE deleted_at IS NULL AND id NOT IN (SELECT user_id FROM "EMPLOYEES") LIMIT ${EMPLOYEES}`,
  `INSERT INTO employee_salaries (id, gym_id, branch_id, employee_id, monthly_salary, created_at, updated_at)
    SELECT 'salary-' || id, gym_id, branch_id, id, 12000, ${NOW}, ${NOW} FROM "EMPLOYEES" WHERE id LIKE 'bench-%'`,
  `INSERT INTO employee_schedules (id, employee_id, day_of_week, start_time, end_time, break_minutes, is_active, created_at,
      updated_at)
    SELECT value || '-' || e.id, e.id, value, '09:00:00', '17:00:00', 0, 1, ${NOW}, ${NOW} FROM "EMPLOYEES" e,
      json_each('["MONDAY","TUESDAY","WEDNESDAY","THURSDAY","FRIDAY","SATURDAY"]') WHERE e.id LIKE 'bench-%'`,
  // Every seventh day is free, and every fifth entry is late.
  `WITH RECURSIVE days (ago) AS (SELECT 1 UNION ALL SELECT ago + 1 FROM days WHERE ago < ${DAYS}),
      shifts AS (SELECT ago, date('now', '-' || ago || ' days') AS day FROM days WHERE ago % 7 <> 0)
    INSERT INTO employee_attendance (id, gym_id, employee_id, work_date, clock_in, clock_out, minutes_late, minutes_worked,
      status, created_at, updated_at)
    SELECT e.id || '-' || ago, e.gym_id, e.id, day, day || 'T09:' || iif(ago % 5 = 0, '25', '05') || ':00.000-06:00',
      day || 'T17:10:00.000-06:00', iif(ago % 5 = 0, 25, 5), 480, iif(ago % 5 = 0, 'LATE', 'PRESENT'), ${NOW}, ${NOW}
    FROM "EMPLOYEES" e, shifts WHERE e.id LIKE 'bench-%'`,
];

/** @param {{ page: Page, gym: { address: string } }} desk */
export async function addLargeStaff({ page, gym }) {
  // Uploads are not part of the measurement.
  await fetch(`${gym.address}/control`, { method: 'POST', body: '{"set":{"restUp":false,"syncUp":false}}' });
  for (const sql of FILL) await execute(page, sql);
  const [{ shifts }] = await query(page, "SELECT count(*) AS shifts FROM employee_attendance WHERE id LIKE 'bench-%'");
  if (shifts < EMPLOYEES * 300) throw new Error(`There are only ${shifts} shifts`);
}
