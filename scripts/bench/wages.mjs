// The wages of 100 employees with a year of attendance. Reception doesn't show their tab yet, so this adds up what it does
// before it can paint: its reads in the window, and the figures made of them.
import { todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { resolveAttendanceConfig } from '@/common/rules/payroll/attendance-config';
import {
  figureReads,
  PAYABLE_READ,
  payableEmployeesOf,
  PAYOUTS_READ,
  wageFiguresOf,
} from '@/features/staff/wages/wage-figures';
import { figure, median } from './support/figure.mjs';
import { execute, query, stopUploads } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/**
 * Numbers run from 0 to 99, so the ids are wage-000 to wage-099. The check at the end of each
 * round looks up wage-000 by name.
 */
const EMPLOYEES = 100;
/**
 * Counted back from today as 0 to 364, which gives 36,500 attendance rows for 100 employees.
 */
const DAYS = 365;
const ROUNDS = 7;

/** @param {string} name @param {number} count */
const upTo = (name, count) =>
  `${name}(${name}) AS (SELECT 0 UNION ALL SELECT ${name} + 1 FROM ${name} WHERE ${name} < ${count - 1})`;
/**
 * An SQL expression, not a value: it needs a column named employee in the statement around it. The
 * other tables append to it to keep their ids unique, as in wage-007MONDAY or wage-007-364.
 */
const ID = `printf('wage-%03d', employee)`;

/** A fortnight is still to be paid. */
const FILL = [
  `WITH RECURSIVE ${upTo('employee', EMPLOYEES)}
   INSERT INTO cash_payable_employees (id, full_name, monthly_salary, last_period_end, last_period_status, recent_cash_periods)
   SELECT ${ID}, 'Empleado ' || employee, 9000, date('now', '-16 days'), 'PAID', '[]' FROM employee`,
  `WITH RECURSIVE ${upTo('employee', EMPLOYEES)}
   INSERT INTO employee_schedules (id, employee_id, day_of_week, start_time, end_time, is_active)
   SELECT ${ID} || value, ${ID}, value, '08:00', '16:00', 1
   FROM employee, json_each('["MONDAY","TUESDAY","WEDNESDAY","THURSDAY","FRIDAY","SATURDAY"]')`,
  `WITH RECURSIVE ${upTo('employee', EMPLOYEES)}, ${upTo('ago', DAYS)}
   INSERT INTO employee_attendance (id, employee_id, work_date, clock_in, clock_out, minutes_worked, minutes_late, status)
   SELECT ${ID} || '-' || ago, ${ID}, date('now', '-' || ago || ' days'), date('now', '-' || ago || ' days') || 'T14:00:00Z',
     date('now', '-' || ago || ' days') || 'T22:00:00Z', 480, 0, 'PRESENT' FROM employee, ago`,
];

/** @typedef {{ sql: string, params?: string[] }} Read */

/** Milliseconds for reads that the window asks for at once. @param {import('playwright-core').Page} page @param {Read[]} reads */
const timedReads = (page, reads) =>
  page.evaluate(`(async (reads) => {
    const started = performance.now();
    await Promise.all(reads.map(({ sql, params = [] }) => api.db.query(sql, params)));
    return performance.now() - started;
  })(${JSON.stringify(reads)})`);

/**
 * Fills the desk, fetches the rows once outside the timing, then times each round as two batches
 * of reads plus the calculation over those rows.
 */
export async function measure() {
  const { page, gym, close } = await openLargeDesk('gerencia');
  try {
    await stopUploads(gym);
    for (const sql of FILL) await execute(page, sql);
    // Taken once, so that every round computes for the same day even if midnight passes meanwhile.
    const hoy = todayInZone(DEFAULT_TIME_ZONE);
    const config = resolveAttendanceConfig(null);
    // The rows stay raw here, because transforming them is part of the work that each round times.
    const [people, payouts] = [await query(page, PAYABLE_READ.sql), await query(page, PAYOUTS_READ.sql)];
    // A function rather than a list, so that the transforms and the filter run again inside every
    // timed round.
    const payable = () =>
      payableEmployeesOf(people.map(PAYABLE_READ.transform), payouts.map(PAYOUTS_READ.transform), hoy).filter(
        ({ periodo }) => periodo.estado === 'pagable',
      );
    // These reads are built from the payable employees, so they can't be asked for until the first
    // two have answered.
    const reads = figureReads(payable(), hoy, DEFAULT_TIME_ZONE);
    const schedules = await query(page, reads.schedules.sql, ...reads.schedules.params);
    const shifts = await query(page, reads.attendance.sql, ...reads.attendance.params);
    const earlierDays = await query(page, reads.earlierDays.sql, ...reads.earlierDays.params);

    const taken = [];
    for (let round = 0; round < ROUNDS; round++) {
      // The batches are added because the second depends on the first. Each is timed by the page's
      // own clock, which leaves out the trip between this process and the page.
      const reading =
        Number(await timedReads(page, [PAYABLE_READ, PAYOUTS_READ])) +
        Number(await timedReads(page, [reads.schedules, reads.attendance, reads.earlierDays]));
      const started = performance.now();
      const figures = wageFiguresOf({
        employees: payable(),
        schedules: schedules.map(reads.schedules.transform),
        attendance: shifts.map(reads.attendance.transform),
        earlierDays: earlierDays.map(reads.earlierDays.transform),
        config,
        hoy,
        zona: DEFAULT_TIME_ZONE,
      });
      // Reads of 40 and 70 ms with a calculation of 15 ms count as 125 ms.
      taken.push(reading + performance.now() - started);
      const unpaid = figures.get('wage-000')?.sugerido;
      // Without this, a fill that yields no wages would pass as a very fast round. A suggestion of
      // zero cents fails too.
      if (figures.size < EMPLOYEES || !unpaid?.suggestedCents) throw new Error('The wages were not computed.');
    }
    return [figure({ name: `wages of ${EMPLOYEES} employees`, value: median(taken), unit: 'ms', atMost: 200 })];
  } finally {
    await close();
  }
}
