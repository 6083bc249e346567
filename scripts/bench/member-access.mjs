// From "Completar Venta" until both terminals, of 1,200 persons each, hold a member who was on neither.
import { figure, median } from './support/figure.mjs';
import { openDrawer, query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const ROUNDS = 5;
/** Shown once both terminals have answered. */
const ON_BOTH = 'Datos registrados en 2/2 dispositivo(s).';

const BUYERS = `SELECT m.id AS memberId, m.user_id AS userId, u.name || ' ' || u.last_name AS memberName
  FROM members m JOIN "USERS" u ON u.id = m.user_id
  WHERE m.preferred_branch_id = ? AND m.membership_status = 'EXPIRED' AND m.status = 'ACTIVE'
    AND m.device_employee_no IS NULL ORDER BY m.id LIMIT ${ROUNDS}`;

const PLAN = `SELECT id AS membershipId, name AS membershipName, price, duration_days AS durationDays, '' AS description
  FROM "MEMBERSHIPS" WHERE duration_days = 30 AND is_active = 1 ORDER BY price LIMIT 1`;

/** Fills the cart as the renewal page does. @param {import('playwright-core').Page} page @param {object} buyer @param {object} plan */
async function putInCart(page, buyer, plan) {
  await page.evaluate("location.hash = '#/members'");
  await page.locator('main tbody a').first().waitFor();
  await page.evaluate(`
    sessionStorage.pos_preselected_member = JSON.stringify(${JSON.stringify({ ...buyer, needsMembership: false })});
    sessionStorage.pos_preselected_membership = JSON.stringify(${JSON.stringify(plan)});
    location.hash = '#/sales'`);
}

export async function measure() {
  const desk = await openLargeDesk('caja');
  const { page } = desk;
  try {
    const { branch_id } = await openDrawer(page, 'caja');
    const [plan] = await query(page, PLAN);
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);

    const taken = [];
    for (const buyer of await query(page, BUYERS, branch_id)) {
      await putInCart(page, buyer, plan);
      // Fees may join the cart a moment after the membership.
      await page.waitForTimeout(1500);
      await page.getByRole('button', { name: 'Efectivo' }).click();
      await page.getByRole('button', { name: 'Completar Venta' }).waitFor();
      const milliseconds = await page.evaluate(`(${TIMED})(
        () => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Completar Venta').click(),
        () => document.body.textContent.includes('${ON_BOTH}'))`);
      taken.push(Number(milliseconds));
      await page.getByRole('button', { name: 'Continuar' }).click();
      // It takes no key just after it has opened.
      const capture = page.getByRole('dialog', { name: 'Captura de Huella' });
      await capture.and(page.locator(':not(:has([data-unread]))')).press('Escape');
      await page.mouse.move(0, 0);
      await page.getByText(ON_BOTH).waitFor({ state: 'detached' });
    }
    return [figure({ name: 'charge to the person on both terminals', value: median(taken), unit: 'ms', atMost: 1000 })];
  } finally {
    await desk.close();
  }
}
