/** Discounts in the real window, through the real writer to the backend. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { discounts, employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
  loyaltyDiscountConfig,
} from '@main/powersync/tables/engagement.tables';
import { members, membershipHistory } from '@main/powersync/tables/members.tables';
import { employees } from '@main/powersync/tables/staff.tables';
import { projectMember } from '../service/books/memberships';
import type { RunningService } from '../service/start';
import { drawerBody, memberBody, now } from '../service/testing/request-bodies';
import { signIn } from '../service/testing/rest-client';
import { openGym } from './gym';

/**
 * Sells six carts, each with a discount from a different source, and expects one amount in the
 * panel, the sale, its lines, the discount log and the ticket. prepare fills the backend before
 * the desk opens, openTill adds the till's verbs, and the test's table pairs each way of filling a
 * cart with the figures to be booked. The carts share one desk and run in order: the coupon
 * created first is spent in the second cart and refused at the end, and the loyalty sale comes
 * last because its ticket is read again after the loop.
 */
const daysAgo = (days: number) => addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), -days);

/**
 * The same id goes to the backend and, through the browser's session storage, to the till, so both
 * mean one plan.
 */
const PLAN = { membershipId: randomUUID(), membershipName: 'Mensual', price: 549, durationDays: 30, description: '' };
const [loyal, corporate, staff] = [memberBody('Ximena'), memberBody('Raúl', 'Soto'), memberBody('Noemí', 'Vega')];
/** Prices whose shares of a discount don't come out in whole cents. */
const PRODUCTS = { Avena: 33.35, Licuado: 61.99, Toalla: 120 };

async function prepare(service: RunningService) {
  const { store } = service;
  const clock = { now: Date.now, iso: now };
  const owner = await signIn(service, 'direccion@animo.example');
  // A refused record fails here at once instead of as a missing button or price later.
  const post = async (path: string, body: object) => expect((await owner.call(`POST ${path}`, body)).status).toBe(201);
  const categoryId = randomUUID();
  // The till sells only with a drawer open; addProducts waits for that state.
  await post('/cash-register-sessions/open', drawerBody(owner));
  await post('/memberships', { id: PLAN.membershipId, name: 'Mensual', price: 549, durationDays: 30 });
  await post('/product-categories', { id: categoryId, name: 'Barra' });
  for (const [name, salePrice] of Object.entries(PRODUCTS)) {
    const product = { categoryId, name, sku: name.toUpperCase(), salePrice, currentStock: 50 };
    // The towel takes no discount, so percentages are worked out on 33.35 + 61.99 = 95.34 and not
    // on the full 215.34.
    await post('/products', { id: randomUUID(), ...product, isDiscountable: name !== 'Toalla' });
  }
  for (const member of [loyal, corporate, staff]) await post('/members', member);

  // Read back from the stored member, so it has to follow the requests that create the members.
  const gym_id = store.find(members, loyal.id)!.gym_id!;
  const branch_id = owner.branchId;
  store.transaction(() => {
    // A negative number of days lies ahead: the discount runs from yesterday to tomorrow and is
    // valid even if midnight passes during the test.
    const valid = { gym_id, valid_from: daysAgo(1), valid_until: daysAgo(-1), discount_type: 'PERCENTAGE' } as const;
    // 7 percent of 95.34 is 6.67, made up of 2.33 and 4.34, which leaves 208.67 of the 215.34.
    store.insert(discounts, { ...valid, code: 'MARTES', name: 'Promo', percentage_value: 7 });
    // No percentage is given, so the table's default counts; the 14.30 expected below is 15
    // percent of 95.34.
    store.insert(employeeDiscountConfig, { gym_id });
    store.insert(employees, {
      gym_id,
      branch_id,
      user_id: staff.newUserId,
      position: 'Recepción',
      start_date: daysAgo(9),
    });

    // A paid period that began 200 days ago spans the six months asked for. Of the 549 plan, 7
    // percent would be 38.43, but the sale is expected in whole pesos: 38 off and 511 to pay.
    store.insert(loyaltyDiscountConfig, { gym_id, name: 'Plata', min_consecutive_months: 6, discount_percentage: 7 });
    const paid = { gym_id, branch_id, membership_id: PLAN.membershipId, payment_method: 'CASH', status: 'ACTIVE' };
    store.insert(membershipHistory, {
      ...paid,
      user_id: loyal.newUserId,
      start_date: daysAgo(200),
      expiration_date: daysAgo(0),
    });
    // With the enrolment paid, the renewal adds no fee to the cart, unlike that of the corporate
    // member.
    store.update(members, loyal.id, { inscription_paid_at: now() });
    // Called once the history row and the payment date are in place, and inside the same
    // transaction.
    projectMember({ store, clock, session: { gymId: gym_id, userId: owner.userId } }, loyal.newUserId);

    const benefit = { applies_to_inscriptions: true, inscription_benefit: 'FREE' } as const;
    const agreement_id = store.insert(corporateAgreements, { gym_id, name: 'Aero', code: 'AERO', ...benefit });
    // One active member is enough for this tier. 12.5 percent of 549 is 68.63, and the free
    // enrolment takes off another 400, which gives 468.63.
    store.insert(corporateAgreementTiers, { gym_id, agreement_id, min_members: 1, label: 'Base', percentage: 12.5 });
    store.insert(corporateAgreementMembers, { gym_id, agreement_id, member_id: corporate.id, status: 'ACTIVE' });
  });
}

async function openTill() {
  const gym = await openGym({ as: 'direccion', prints: true, prepare });
  const { page, see, goTo, type, press, focused } = gym;
  const cart = page.getByLabel('Carrito', { exact: true });
  // Searched inside the cart only, since the screen around it has buttons of its own.
  const button = (name: string | RegExp) => cart.getByRole('button', { name });
  const header = button(/^Descuentos/);
  return {
    ...gym,
    cart,
    button,
    header,
    async createSingleUseCoupon(code: string, name: string) {
      await goTo('#/discounts');
      await page.getByRole('button', { name: 'Nuevo Cupón' }).click();
      await focused('Código');
      await type(code);
      await page.getByLabel('Nombre').fill(name);
      await page.getByLabel('Cómo se ofrece').click();
      await page.getByRole('option', { name: /Sólo con código/ }).click();
      // A single use, so the second cart spends it and the last attempt must be refused.
      await page.getByLabel('Usos totales máximos').fill('1');
      await page.getByRole('button', { name: 'Crear Descuento' }).click();
      await page.getByRole('heading', { name }).waitFor();
    },
    async addProducts() {
      await goTo('#/sales');
      await see('Corte Activo');
      for (const name of Object.keys(PRODUCTS)) await page.getByRole('button', { name, exact: true }).click();
      // All three must be counted before the discounts are opened, as the offers depend on what
      // the cart holds.
      await cart.getByText('3 productos').waitFor();
      await header.click();
      // The offers push what is below them down, from under a click.
      await cart.getByText('Promo').first().waitFor();
    },
    /** As the renewal page does. */
    async renew({ id, newUserId, firstName }: typeof loyal) {
      // Leaving the till first makes it open anew, with the stored member and plan already waiting
      // for it.
      await goTo('#/members');
      await cart.waitFor({ state: 'detached' });
      const member = { memberId: id, userId: newUserId, memberName: firstName, needsMembership: false };
      await page.evaluate(
        ([who, plan]) => {
          sessionStorage.setItem('pos_preselected_member', who!);
          sessionStorage.setItem('pos_preselected_membership', plan!);
        },
        [JSON.stringify(member), JSON.stringify(PLAN)],
      );
      await goTo('#/sales');
    },
    async enterCoupon(code: string) {
      await cart.getByLabel('Código de cupón').fill(code);
      await press('Enter');
    },
    async charge() {
      await button('Tarjeta').click();
      await button('Completar Venta').click();
      await see('Ticket impreso automáticamente');
      await page.getByRole('button', { name: 'Continuar' }).click();
      // The next cart starts on the same page, and a summary still closing would be in its way.
      await page.getByRole('dialog', { name: 'Venta Completada', exact: true }).waitFor({ state: 'detached' });
    },
  };
}

/** The latest sale's discount wherever it is stored. */
const BOOKED = `SELECT s.discount_source_type AS source, s.coupon_code AS code, a.discount_name AS name, s.total,
    s.discount AS sale, (SELECT round(sum(discount), 2) FROM sale_details d WHERE d.sale_id = s.id) AS lines,
    m.discount_amount AS applied, m.final_amount AS final
  FROM sales s LEFT JOIN applied_discounts a ON a.sale_id = s.id
    LEFT JOIN applied_discount_amounts m ON m.applied_discount_id = a.id
  ORDER BY s.folio IS NULL DESC, s.folio DESC LIMIT 1`;

// One test, because starting the desk takes as long as all its sales.
test(
  'each source of a discount agrees to the cent in panel, rows, ticket and log; a coupon is created, used up and refused',
  { timeout: 150_000 },
  async () => {
    const till = await openTill();
    const { page, cart, button, header, addProducts, renew, see, type, press, rows, store, printed } = till;
    await till.createSingleUseCoupon('unico', 'Amigo');
    const carts = [
      {
        booked: { source: 'MANUAL', code: null, name: 'Descuento manual', total: 205.33 },
        amount: 10.01,
        async fill() {
          await addProducts();
          await button('Descuento manual').click();
          await cart.getByLabel('Monto').fill('10.01');
          await press('Enter');
        },
      },
      {
        booked: { source: 'COUPON', code: 'UNICO', name: 'Amigo', total: 205.81 },
        amount: 9.53,
        // Typed in lower case and booked in capitals. The 9.53 is 10 percent of 95.34, yet the
        // shares 3.335 and 6.199 rounded up give 3.34 + 6.20 = 9.54, so the lines can't simply be
        // rounded one by one.
        fill: () => addProducts().then(() => till.enterCoupon('unico')),
      },
      {
        booked: { source: 'COUPON', code: null, name: 'Promo', total: 208.67 },
        amount: 6.67,
        // Applied from the offers, so no code is booked although the discount has one.
        fill: () => addProducts().then(() => button('Aplicar').click()),
      },
      {
        booked: { source: 'EMPLOYEE', code: null, name: 'Descuento Empleado', total: 201.04 },
        amount: 14.3,
        async fill() {
          await addProducts();
          await cart.getByRole('combobox').click();
          // Without its accent, the name must still find the employee.
          await type('noemi');
          await page.getByRole('option', { name: /Noemí Vega/ }).click();
          await cart.getByRole('group', { name: 'Descuento empleado' }).getByRole('button').click();
        },
      },
      {
        booked: { source: 'CORPORATE', code: null, name: 'Convenio Aero', total: 480.37 },
        amount: 468.63,
        async fill() {
          await renew(corporate);
          await see('Inscripción agregada automáticamente al carrito');
          await button('Aplicar').click();
        },
      },
      { booked: { source: 'LOYALTY', code: null, name: 'Plata', total: 511 }, amount: 38, fill: () => renew(loyal) },
    ];

    for (const { booked, amount, fill } of carts) {
      const shown = `-$${amount.toFixed(2)}`;
      await fill();
      // Checked before charging, so a wrong panel isn't mistaken for a wrong booking. The button's
      // whole text must match, amount included.
      await expect.poll(() => header.textContent()).toBe(`Descuentos${shown}`);
      await till.charge();

      const expected = { ...booked, sale: amount, lines: amount, applied: amount, final: booked.total };
      // The replica is polled until the new sale reaches it. The query puts sales without a folio
      // first, then the highest folio, so its single row is the latest sale.
      await expect.poll(() => rows(BOOKED)).toEqual([expected]);
      expect(store.get(BOOKED)).toEqual(expected);
      const ticket = printed().at(-1)!;
      // Collects the discount printed under each product; lines of any other form add nothing.
      const shares = ticket.flatMap((line) => /^Descuento -\$([\d.]+)$/.exec(line)?.[1] ?? []);
      // The shares are added as binary fractions, so the sum may be off by far less than a cent.
      expect(shares.reduce((sum, share) => sum + Number(share), 0)).toBeCloseTo(amount);
      // The lines are joined because the printer may break this text in two. The closing space
      // keeps a longer number from matching.
      expect(ticket.join(' ')).toContain(`Desc (${booked.name}) ${shown} `);
      expect(ticket).toContain(`TOTAL $${booked.total.toFixed(2)}`);
    }
    expect(printed().at(-1)!.join(' ')).toContain('Lealtad: 6 meses en esta compra. Nivel más alto (Plata)');
    expect(
      await rows('SELECT corporate_tier_label AS tier FROM applied_discounts WHERE corporate_active_member_count = 1'),
    ).toEqual([{ tier: 'Base' }]);

    await addProducts();
    await till.enterCoupon('unico');
    await see('Este descuento ya alcanzó su límite de usos');
    // The cart stays as it is. Offline, the coupon must be refused for want of a connection, not
    // because of its limit, while the offer below still applies.
    till.goOffline();
    await till.enterCoupon('unico');
    await see('No se pudo validar el cupón con el servidor. Revisa la conexión.');
    await button('Aplicar').click();
    await see('Promoción · 7%');
  },
);
