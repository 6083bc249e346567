/*
 * Checks the answers about coupons and loyalty levels, and what a sale and its cancellation do to
 * the uses of a coupon. The plan, the category and the two products are created once through the
 * routes and shared by all tests. Coupons, past memberships and loyalty levels are inserted
 * straight into the store, because the tests need expired, deleted or foreign rows and dates in
 * the past. `validate` puts the question as the cashier and returns either the amount or the
 * reason, so one expectation covers both outcomes.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { appliedDiscountAmounts, discounts } from '@main/powersync/tables/discounts.tables';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import { membershipHistory } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { RowInput } from '../../core/rows';
import { memberBody, saleBody, visitLine } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as, dropsOf } = await startTestGym();
const [cashier, owner] = [as('cashier'), as('owner')];
const { gym_id } = store.find(users, owner.userId)!;
/**
 * A negative number gives a day in the future: `daysAgo(-1)` is tomorrow in the default time zone.
 */
const daysAgo = (days: number) => addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), -days);

const [planId, categoryId, shakeId, barId] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()];
await owner.call('POST /memberships', { id: planId, name: 'Mensual', price: 549, durationDays: 30 });
await owner.call('POST /product-categories', { id: categoryId, name: 'Barra' });
await owner.call('POST /products', { id: shakeId, categoryId, name: 'Licuado', sku: 'L', salePrice: 60 });
// The one product that takes no discount. It tells apart what is in the cart from what a coupon
// may reduce.
await owner.call('POST /products', {
  id: barId,
  categoryId,
  name: 'Barra',
  sku: 'B',
  salePrice: 30,
  isDiscountable: false,
});

/**
 * Without changes this is a coupon of 10 % that runs from yesterday to tomorrow. The changes are
 * spread last, so a case can replace any column, even the gym.
 */
function addCoupon(changes: RowInput<typeof discounts> = {}) {
  const code = randomUUID().slice(0, 8).toUpperCase();
  const row = { gym_id, code, name: 'Verano', valid_from: daysAgo(1), valid_until: daysAgo(-1) };
  const id = store.insert(discounts, { ...row, discount_type: 'PERCENTAGE', percentage_value: 10, ...changes });
  return { id, code };
}

/** With a membership that has been running for that many days. */
async function addMember(days?: number) {
  const { id, newUserId: userId, ...rest } = memberBody();
  await owner.call('POST /members', { id, newUserId: userId, ...rest });
  const period = { gym_id, user_id: userId, membership_id: planId, branch_id: owner.branchId, status: 'ACTIVE' };
  // Without days the member has no membership at all. With 200, the period began 200 days ago and
  // ends today, which still counts as held.
  if (days)
    store.insert(membershipHistory, {
      ...period,
      payment_method: 'CASH',
      start_date: daysAgo(days),
      expiration_date: daysAgo(0),
    });
  return { id, userId };
}

/**
 * The lines are worth 120, 30 and 90. The bar of 30 takes no discount, which leaves 210 as the
 * base for the amounts below.
 */
const cart = [
  { itemType: 'PRODUCT', itemReferenceId: shakeId, quantity: 2, unitPrice: 60 },
  { itemType: 'PRODUCT', itemReferenceId: barId, quantity: 1, unitPrice: 30 },
  { itemType: 'VISIT', quantity: 1, unitPrice: 90 },
];

/** The amount, or the reason. The empty key is none. */
async function validate(code: string, more: object = {}) {
  const { status, body } = await cashier.call('POST /discounts/validate-coupon', { code, cart, ...more }, '');
  // A coupon that is refused is still answered with 201: the reason is in the body, and only a
  // malformed question fails.
  expect(status).toBe(201);
  return body.valid ? body.discountAmount : body.reason;
}

// 10 % of 210 is 21, and 10 % of the shakes alone, 120, is 12. The category also holds the bar,
// but that adds nothing. The limits of 211 and 209 lie one peso on either side of the 210, so they
// also show that the bar isn't counted towards the purchase.
test.each<[RowInput<typeof discounts>, number | string]>([
  [{}, 21],
  [{ category_id: categoryId }, 12],
  [{ product_id: barId }, 'Este descuento no aplica a lo que hay en el carrito'],
  [{ minimum_purchase_amount: 211 }, 'Este descuento pide una compra mínima de $211.00'],
  [{ maximum_purchase_amount: 209 }, 'Este descuento vale en compras de hasta $209.00'],
  [{ is_active: false }, 'Este descuento está desactivado'],
  [{ valid_until: '2020-03-09' }, 'Este descuento venció el 9 mar 2020'],
  [{ max_usage_per_customer: 1 }, 'Este descuento requiere seleccionar un cliente primero'],
  [{ deleted_at: new Date().toISOString() }, 'No existe un cupón con ese código'],
  [{ gym_id: randomUUID() }, 'No existe un cupón con ese código'],
])('a coupon with %j is answered with %j', async (changes, answer) => {
  // The code is stored in capitals and asked for in small letters, which must find the same row.
  expect(await validate(addCoupon(changes).code.toLowerCase())).toBe(answer);
});

test.each<[RowInput<typeof discounts>, string]>([
  [{ minimum_age: 60 }, 'Este descuento requiere un socio con fecha de nacimiento'],
  [{ allowed_gender: 'FEMALE' }, 'Este descuento no aplica a este cliente'],
  [{ is_birthday_discount: true }, 'Este descuento sólo aplica cerca del cumpleaños del socio'],
])('%j is left to the desk for a promotion without a member, and never for a private coupon', async (rules, reason) => {
  // The same rules twice, and only `requires_code` differs. The route treats a promotion without a
  // code as already judged by the desk, while a private coupon has to be judged here.
  const [promotion, coupon] = [addCoupon(rules), addCoupon({ ...rules, requires_code: true })];
  const { id: memberId } = await addMember();
  expect(await validate(promotion.code)).toBe(21);
  // Whoever was registered a moment ago is still in the desk's queue.
  expect(await validate(promotion.code, { memberId: randomUUID() })).toBe(21);
  // Once the member is known to the service, the promotion is judged here too and fails for the
  // same reason as the coupon.
  expect(await validate(promotion.code, { memberId })).toBe(reason);
  expect(await validate(coupon.code)).toBe(reason);
});

test('a membership counts when it is held or in the cart, and its months only when they were paid', async () => {
  const [newcomer, regular] = [await addMember(), await addMember(200)];
  // The column holds the list as JSON text, so it is inserted as a string.
  const { code } = addCoupon({ allowed_membership_ids: JSON.stringify([planId]) });
  const withPlan = [...cart, { itemType: 'MEMBERSHIP', itemReferenceId: planId, quantity: 1, unitPrice: 549 }];
  expect(await validate(code, { memberId: newcomer.id })).toBe('Este descuento no aplica al plan del socio');
  // The plan in the cart is enough to qualify, but its 549 doesn't raise the discount: the amount
  // is still 21.
  expect(await validate(code, { memberId: newcomer.id, cart: withPlan })).toBe(21);
  expect(await validate(code, { memberId: regular.id })).toBe(21);
  const loyal = addCoupon({ minimum_membership_months: 6 });
  // A plan that is about to be bought counts as the member's plan but brings no months with it.
  // The 200 days of the regular member do exceed six months.
  expect(await validate(loyal.code, { memberId: newcomer.id, cart: withPlan })).toMatch(/6 meses consecutivos/);
  expect(await validate(loyal.code, { memberId: regular.id })).toBe(21);
});

// In order: a cart needs a line, `memberId` may be absent but not null, unknown fields are
// refused, and a reference must be a UUID.
test.each([{ cart: [] }, { memberId: null }, { total: 5 }, { cart: [{ ...cart[0], itemReferenceId: 'visit-1' }] }])(
  'a question with %j is refused',
  async (changes) => {
    // The code «A» belongs to no coupon, which doesn't matter: the body is checked before the
    // coupon is looked up.
    expect((await cashier.call('POST /discounts/validate-coupon', { code: 'A', cart, ...changes })).status).toBe(400);
  },
);

/**
 * A visit of 90 less 10 % is 9 off and 81 to pay, and head, line and payment must agree on that.
 * Both uploads carry the same ids, so the second must not count as another use.
 */
async function sellWith(coupon: { id: string; code: string }, userId?: string) {
  const sold = saleBody(81, [{ id: randomUUID(), paymentMethod: 'CARD', amount: 81 }], {
    items: [{ ...visitLine(90), discount: 9, total: 81 }],
    discount: 9,
    discountSourceType: 'COUPON',
    discountId: coupon.id,
    couponCode: coupon.code,
    userId,
  });
  // The second time as after a lost answer, under a new key.
  for (let sent = 0; sent < 2; sent++) expect((await cashier.call('POST /sales', sold)).status).toBe(201);
  return sold.id;
}

const usesOf = ({ id }: { id: string }) => store.find(discounts, id)!.current_usage_count;
/**
 * Reads deleted rows as well, because a cancellation marks the applied discount as deleted and the
 * test looks at that mark.
 */
const appliedTo = (saleId: string) => store.all('SELECT * FROM applied_discounts WHERE sale_id = ?', saleId);

test('a sale uses the coupon once, for the gym and for the customer, and its cancellation gives that back once', async () => {
  const coupon = addCoupon({ max_usage_count: 2, max_usage_per_customer: 1 });
  const [ana, beto, carla] = [await addMember(), await addMember(), await addMember()];
  const saleId = await sellWith(coupon, ana.userId);
  const [applied] = appliedTo(saleId);
  expect(applied).toMatchObject({ discount_name: 'Verano', coupon_code: coupon.code, applied_by_id: cashier.userId });
  const amounts = () => store.find(appliedDiscountAmounts, String(applied!.id));
  expect(amounts()).toMatchObject({
    original_amount: 90,
    discount_amount: 9,
    final_amount: 81,
    owner_user_id: cashier.userId,
  });
  // Ana has had her one use, while the coupon still has one of its two left for Beto.
  expect(await validate(coupon.code, { memberId: ana.id })).toMatch(/^Este cliente ya usó/);
  expect(await validate(coupon.code, { memberId: beto.id })).toBe(21);
  await sellWith(coupon, beto.userId);
  // Carla never used it: Beto's sale was the second of two, so now the limit for the whole gym
  // refuses her.
  expect(await validate(coupon.code, { memberId: carla.id })).toBe('Este descuento ya alcanzó su límite de usos');

  for (let sent = 0; sent < 2; sent++) await owner.call(`POST /sales/${saleId}/cancel`, {});
  // Two uses less one. A second cancellation that gave back another would leave 0.
  expect(usesOf(coupon)).toBe(1);
  expect([appliedTo(saleId)[0]!.deleted_at, amounts()!.deleted_at]).toEqual([expect.any(String), expect.any(String)]);
  // Both limits are open again: Ana has no use left on record, and the coupon has one of two.
  expect(await validate(coupon.code, { memberId: ana.id })).toBe(21);
});

test('a sale that arrives after its coupon was used up and deleted, or never existed, is stored with its discount', async () => {
  // Used up and deleted at once, so `validate` would refuse it. The sale was already made at the
  // desk and must be kept all the same.
  const gone = addCoupon({ max_usage_count: 1, current_usage_count: 1, deleted_at: new Date().toISOString() });
  const late = await sellWith(gone);
  // The use is counted beyond the maximum of 1, and nothing is reported as dropped because the
  // coupon row still exists.
  expect([appliedTo(late), usesOf(gone), dropsOf(late)]).toMatchObject([[{ discount_id: gone.id }], 2, []]);
  const unknown = await sellWith({ id: randomUUID(), code: 'OTRO' });
  // There is no row to point to, so the id is null while the code is kept, and the loss is
  // reported.
  expect(appliedTo(unknown)).toMatchObject([{ discount_id: null, coupon_code: 'OTRO' }]);
  expect(dropsOf(unknown)).toEqual(['SALE_DEGRADED']);
});

test('a member is told the levels that their months reach for the plans and the branch asked about', async () => {
  const addLevel = (name: string, min_consecutive_months: number, more: RowInput<typeof loyaltyDiscountConfig> = {}) =>
    store.insert(loyaltyDiscountConfig, { gym_id, name, min_consecutive_months, discount_percentage: 5, ...more });
  addLevel('Bronce', 3);
  addLevel('Plata', 6, { membership_id: planId, branch_id: owner.branchId });
  addLevel('Oro', 7);
  // 200 days are six full months but not seven, so «Oro» stays out of reach and the other two
  // levels are open.
  const member = await addMember(200);
  const ask = (query: string, id = member.id) => cashier.call(`GET /loyalty-discount-config/member/${id}?${query}`);
  // One of the two plans asked about is unknown, and the other still matches «Plata». The highest
  // level comes first.
  expect((await ask(`membershipIds=${randomUUID()},${planId}&branchId=${owner.branchId}`)).body).toMatchObject({
    programaActivo: true,
    consecutiveMonths: 6,
    niveles: [
      { name: 'Plata', percentage: 5, appliesToMemberships: true, appliesToProducts: false },
      { name: 'Bronce' },
    ],
  });
  // Without plans in the question, the level that is tied to a plan is left out even though the
  // member has the months for it.
  expect((await ask(`branchId=${owner.branchId}`)).body.niveles).toMatchObject([{ name: 'Bronce' }]);
  expect((await ask('', randomUUID())).status).toBe(404);
});
