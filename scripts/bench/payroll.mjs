// The payroll of 100 employees with a year of payments: from the click on the tab until the first rows are painted.
import { figure, median } from './support/figure.mjs';
import { execute, query, startAgain, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

/**
 * Payment n belongs to employee n / 24 in whole numbers, and ends n % 24 half months back: payment
 * 49 is employee 2's, 15 days ago.
 */
const EMPLOYEES = 100;
/**
 * FILL repeats this 24 as a literal in its SQL, so the two have to change together.
 */
const HALF_MONTHS = 24;
const ROUNDS = 7;

/** `n` counts from 0. */
const numbers = (/** @type {number} */ count) =>
  `WITH RECURSIVE numbers(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count - 1})`;

/** Half a month before the one that ends today, and so on. */
const END = "date('now', '-' || (n % 24) * 15 || ' days')";
/**
 * The parentheses make it a single value, which can stand in a SELECT list beside the generated
 * columns.
 */
const GYM = '(SELECT id FROM "GYMS" LIMIT 1)';

/** Every third employee is paid from the drawer. */
const FILL = [
  `${numbers(EMPLOYEES)} INSERT INTO "USERS" (id, gym_id, name, last_name)
    SELECT 'bench-u' || n, ${GYM}, 'Empleado', n FROM numbers`,
  `${numbers(EMPLOYEES)} INSERT INTO "EMPLOYEES" (id, gym_id, user_id, position, start_date, is_active)
    SELECT 'bench-e' || n, ${GYM}, 'bench-u' || n, 'Cajero', '2024-01-01', 1 FROM numbers`,
  `${numbers(EMPLOYEES * HALF_MONTHS)} INSERT INTO employee_payments (id, gym_id, employee_id, period_start, period_end,
      base_amount, bonuses, deductions, net_amount, paid_amount, status, source, payment_method, paid_at, created_at)
    SELECT 'bench-p' || n, ${GYM}, 'bench-e' || n / 24, date(${END}, '-14 days'), ${END}, 5000, 0, 0, 5000,
      iif(n / 24 % 3 = 0, 5000, 0), 'PAID', iif(n / 24 % 3 = 0, 'CASH_REGISTER', 'PAYROLL'), 'CASH', ${END} || 'T18:00:00Z',
      ${END} || 'T18:00:00Z' FROM numbers`,
  `INSERT INTO cash_payroll_payouts (id, gym_id, session_id, employee_id, period_start, period_end, total_amount, cash_amount,
      suggested_amount, paid_at, employee_payment_id)
    SELECT 'o-' || id, gym_id, 's', employee_id, period_start, period_end, 5000, 5000, 4900, paid_at, id
    FROM employee_payments WHERE source = 'CASH_REGISTER' AND id LIKE 'bench-%'`,
  `INSERT INTO employee_payment_disbursements (id, gym_id, employee_payment_id, method, amount, origin, created_at)
    SELECT 'd-' || id, gym_id, id, 'CASH_REGISTER', 5000, 'RECEPTION', paid_at
    FROM employee_payments WHERE source = 'CASH_REGISTER' AND id LIKE 'bench-%'`,
];

const TAB = `[...document.querySelectorAll('[role=tab]')].find((one) => one.textContent.trim() === 'Nómina')`;
/**
 * A row alone doesn't end the measure: a cell's title has to compare with a suggested amount. The
 * payouts in FILL pay 5000 against 4900 suggested.
 */
const HAS_ROWS = `document.querySelector('tbody [title*="vs. sugerido"]')`;

/**
 * Fills the gym once and then times every round on the same rows. The desk is closed even if a
 * round throws.
 */
export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    // One after the other, because the payouts and disbursements are selected from the payments
    // inserted before them.
    for (const sql of FILL) await execute(page, sql);
    const [{ payments }] = await query(page, 'SELECT count(*) AS payments FROM employee_payments');
    // The count includes payments that the gym already had, so 2,400 is a lower limit.
    if (payments < EMPLOYEES * HALF_MONTHS) throw new Error(`The gym has only ${payments} payments`);

    const opening = [];
    for (let round = 0; round < ROUNDS; round++) {
      await startAgain(page);
      await page.evaluate("location.hash = '#/employees'");
      // TAB finds nothing before the tab is there, and its click would throw.
      await page.getByRole('tab', { name: 'Nómina' }).waitFor();
      // Click and check both run in the page, so no round trip between them is counted.
      opening.push(await page.evaluate(`(${TIMED})(() => ${TAB}.click(), () => ${HAS_ROWS})`));
    }
    return [figure({ name: 'payroll tab, first rows', value: median(opening), unit: 'ms', atMost: 150 })];
  } finally {
    await desk.close();
  }
}
