// How soon the till shows its offers after a change of the cart, with a member chosen and 200 promotions that all apply.
import { randomUUID } from 'node:crypto';
import { figure, median } from './support/figure.mjs';
import { openDrawer, query, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const PROMOTIONS = 200;
const ROUNDS = 9;

const MEMBER = `SELECT m.id AS memberId, m.user_id AS userId, u.name AS memberName
  FROM corporate_agreement_members l JOIN members m ON m.id = l.member_id JOIN "USERS" u ON u.id = m.user_id LIMIT 1`;

/** Through the backend, as the editor does. @param {import('../demo-gym.mjs').DemoGym} gym */
async function addPromotions({ env, password }) {
  /** @param {string} path @param {object} body @param {string} [token] @returns {Promise<any>} */
  async function post(path, body, token) {
    const headers = { 'X-Client-Version': '1.0.0', 'Idempotency-Key': randomUUID(), Authorization: `Bearer ${token}` };
    const answer = await fetch(env.VITE_API_URL + path, { method: 'POST', headers, body: JSON.stringify(body) });
    if (!answer.ok) throw new Error(`POST ${path}: ${await answer.text()}`);
    return answer.json();
  }
  const { accessToken } = await post('/auth/login', { email: 'direccion@animo.example', password });
  for (let at = 1; at <= PROMOTIONS; at++) {
    const rule = { code: `BENCH${at}`, name: `Promoción ${at}`, validFrom: '2020-01-01', validUntil: '2099-01-01' };
    await post('/discounts', { ...rule, discountType: 'PERCENTAGE', percentageValue: 1 + at / 10 }, accessToken);
  }
}

/** Runs in the page: types the line's quantity, and times the change of the offers. @param {number} quantity */
const changeQuantity = (quantity) => `(() => {
  const field = document.querySelector('[aria-label^="Cantidad de"]');
  const offers = () => document.querySelector('[aria-label="Descuentos disponibles"]').firstChild.textContent;
  const before = offers();
  return (${TIMED})(() => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(field, '${quantity}');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }, () => offers() !== before);
})()`;

export async function measure() {
  const desk = await openLargeDesk('caja');
  const { page, gym } = desk;
  try {
    await addPromotions(gym);
    await openDrawer(page, 'caja');
    const [member] = await query(page, MEMBER);
    const handOff = JSON.stringify({ ...member, needsMembership: false });
    await page.evaluate(`sessionStorage.setItem('pos_preselected_member', ${JSON.stringify(handOff)})`);
    await page.evaluate("location.hash = '#/sales'");
    await page.getByText('Corte Activo').waitFor();
    // Lets the desk finish prefetching its pages.
    await page.waitForTimeout(5000);
    await page.keyboard.press('Alt+v');
    await page.getByText(/^2\d\d opciones$/).waitFor({ state: 'attached' });

    const times = [];
    for (let round = 0; round < ROUNDS; round++) {
      await page.waitForTimeout(300);
      times.push(Number(await page.evaluate(changeQuantity(round + 2))));
    }
    return [figure({ name: 'cart change to 200 offers', value: median(times), unit: 'ms', atMost: 50 })];
  } finally {
    await desk.close();
  }
}
