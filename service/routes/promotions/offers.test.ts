/** Coupons, the employee discount and loyalty levels as the desk saves them. */
import { randomUUID } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { memberships } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { startTestGym } from '../../testing/test-gym';

/**
 * One gym and its store serve the whole file, so rows that one test leaves behind are still there
 * for the tests after it.
 */
const { store, as, withGrants } = await startTestGym();
const { call, userId } = as('owner');
const gym_id = store.find(users, userId)!.gym_id!;
/**
 * Inserted straight into the store, so plans exist without going through a route; the id that
 * comes back is what the bodies refer to.
 */
const addPlan = (name: string) => store.insert(memberships, { gym_id, name, price: 500, duration_days: 30 });

describe('discounts', () => {
  // A random code keeps these discounts apart, since a repeated code is answered with 409. What a
  // case passes is spread last and replaces the default. Equal dates are valid: a discount may
  // last a single day.
  const create = (more: object = {}) =>
    call('POST /discounts', {
      code: randomUUID(),
      name: 'Verano',
      discountType: 'PERCENTAGE',
      percentageValue: 10,
      validFrom: '2026-06-01',
      validUntil: '2026-06-01',
      ...more,
    });

  test('null clears a value, and what a change leaves out stays', async () => {
    const allowedMembershipIds = JSON.stringify([addPlan('Mensual')]);
    // The days must come back as the string that was sent, here with 2 before 1.
    const limits = { description: 'Junio', maxUsageCount: 5, minimumPurchaseAmount: 100, allowedDaysOfWeek: '[2,1]' };
    const { body } = await create({ ...limits, allowedMembershipIds, maxUsagePerCustomer: 1 });
    expect(body).toMatchObject(limits);
    // Null is sent explicitly for these four, while the plans and the limit per customer are
    // missing from the PATCH and must survive it.
    const cleared = { description: null, maxUsageCount: null, minimumPurchaseAmount: null, allowedDaysOfWeek: null };
    const changed = await call(`PATCH /discounts/${body.id}`, cleared);
    expect(changed.body).toMatchObject({ ...cleared, allowedMembershipIds, maxUsagePerCustomer: 1 });
  });

  // Each row is laid over valid defaults. 100.01 is just above a full percentage, FIXED_AMOUNT
  // comes without an amount, and 2026-05-31 is the day before validFrom. The usage count can't be
  // set through the body at all.
  test.each([
    { code: 'CON ESPACIO' },
    { percentageValue: 100.01 },
    { discountType: 'FIXED_AMOUNT' },
    { discountType: 'BULK' },
    { validUntil: '2026-05-31' },
    { minimumAge: 30, maximumAge: 20 },
    { minimumPurchaseAmount: 200, maximumPurchaseAmount: 100 },
    { maxUsageCount: 0 },
    { allowedDaysOfWeek: '[7]' },
    { allowedDaysOfWeek: 'lunes' },
    { allowedMembershipIds: '["no-such-plan"]' },
    { currentUsageCount: 3 },
  ])('%j is refused', async (fault) => {
    // Only the status is compared, so the defaults of create must stay valid: a second fault there
    // would make every row pass for the wrong reason.
    expect((await create(fault)).status).toBe(400);
  });

  test('a code is taken whatever its case, also after its discount is deleted', async () => {
    const { body } = await create({ code: 'unico' });
    // The message shows the code in capitals, although neither request wrote it so.
    expect(await create({ code: 'Unico' })).toMatchObject({
      status: 409,
      body: { message: expect.stringContaining('Ya existe un descuento con el código UNICO') },
    });
    // Deleting doesn't free the code. The second message tells the desk that a deleted discount
    // holds it, and that discount itself can no longer be changed.
    await call(`DELETE /discounts/${body.id}`);
    expect((await create({ code: 'UNICO' })).body.message).toContain('descuento eliminado');
    expect((await call(`PATCH /discounts/${body.id}`, { name: 'Otro' })).status).toBe(404);
  });

  test('once used it keeps its amount and scope, and is not used beyond its limit', async () => {
    const { id } = (await create({ maxUsageCount: 1 })).body;
    const statusOf = async (route: string, body: object = {}) => (await call(route, body)).status;
    // This is 400 and not 409: the discount is still unused, but the new type lacks its amount.
    // The percentage can still go from 10 to 20.
    expect(await statusOf(`PATCH /discounts/${id}`, { discountType: 'FIXED_AMOUNT' })).toBe(400);
    expect(await statusOf(`PATCH /discounts/${id}`, { percentageValue: 20 })).toBe(200);
    // The limit is 1, so the first use is counted and the second is refused.
    expect(await statusOf(`POST /discounts/${id}/increment-usage`)).toBe(201);
    expect(await statusOf(`POST /discounts/${id}/increment-usage`)).toBe(409);
    // After one use, a different percentage, a narrower scope or a new purchase maximum is a
    // conflict.
    for (const change of [{ percentageValue: 30 }, { appliesToVisits: false }, { maximumPurchaseAmount: 50 }])
      expect(await statusOf(`PATCH /discounts/${id}`, change)).toBe(409);
    // Sending the stored 20 again is no change, so it passes together with the higher limit.
    expect(await statusOf(`PATCH /discounts/${id}`, { percentageValue: 20, maxUsageCount: 9 })).toBe(200);
    await call(`POST /discounts/${id}/deactivate`, {});
    // The count is 1, which shows that the refused second use left no trace.
    expect(store.find(discounts, id)).toMatchObject({ percentage_value: 20, current_usage_count: 1, is_active: 0 });
  });
});

test('the employee discount is one row, whose plans outlast a change of its settings', async () => {
  const path = '/employee-discount-config';
  const [kept, removed] = [addPlan('Anual'), addPlan('Semana')];
  expect((await call(`POST ${path}`, { discountPercentage: 101 })).status).toBe(400);
  const { body: first } = await call(`POST ${path}`, { discountPercentage: 20, description: null });
  expect(first.description).toBeNull();
  // The row exists by now, so the 400 is about the unknown plan.
  expect((await call(`POST ${path}/eligible-memberships`, { membershipIds: ['no-such-plan'] })).status).toBe(400);
  await call(`POST ${path}/eligible-memberships`, { membershipIds: [kept, removed] });
  await call(`DELETE ${path}/eligible-memberships/${removed}`);
  // The second POST must reach the first row, hence the same id. Its body names no plans, so the
  // list stays as the removal left it.
  expect((await call(`POST ${path}`, { discountPercentage: 25 })).body).toMatchObject({
    id: first.id,
    discountPercentage: 25,
    allowedMembershipIds: JSON.stringify([kept]),
  });
});

describe('loyalty', () => {
  const path = '/loyalty-discount-config';
  const level = { name: 'Plata', minConsecutiveMonths: 6, discountType: 'PERCENTAGE', discountPercentage: 5 };

  test('a level keeps only the values of its type', async () => {
    const { id } = (await call(`POST ${path}`, { ...level, maxDiscountAmount: 50 })).body;
    // Changing the type resets what belonged to the old one: the percentage becomes 0, while the
    // maximum becomes null.
    const fixed = await call(`PATCH ${path}/${id}`, { discountType: 'FIXED_AMOUNT', discountAmount: 100 });
    expect(fixed.body).toMatchObject({ discountPercentage: 0, discountAmount: 100, maxDiscountAmount: null });
    // The stored percentage is 0 by now, so going back to PERCENTAGE needs a new value in the same
    // request, as the next call sends.
    expect((await call(`PATCH ${path}/${id}`, { discountType: 'PERCENTAGE' })).status).toBe(400);
    expect((await call(`PATCH ${path}/${id}`, level)).body).toMatchObject({ ...level, discountAmount: null });
  });

  // A blank name, zero months, a fixed amount with a fraction, and a plan that doesn't exist.
  test.each([
    { name: ' ' },
    { minConsecutiveMonths: 0 },
    { discountType: 'FIXED_AMOUNT', discountAmount: 99.5 },
    { membershipId: randomUUID() },
  ])('a level with %j is refused', async (fault) => {
    expect((await call(`POST ${path}`, { ...level, ...fault })).status).toBe(400);
  });

  test('each setting changes alone, and the answer has both', async () => {
    const change = (body: object) => call(`PATCH ${path}/settings`, body);
    // Zero days is a real value and not a missing one. The second change leaves it out and must
    // still answer with 0, so the order of these calls matters.
    expect((await change({ gracePeriodDays: 0 })).body).toEqual({ enabled: true, gracePeriodDays: 0 });
    expect((await change({ enabled: false })).body).toEqual({ enabled: false, gracePeriodDays: 0 });
    // An empty body changes nothing and is refused, as are 91 days and a fraction of a day.
    for (const body of [{}, { gracePeriodDays: 91 }, { gracePeriodDays: 7.5 }])
      expect((await change(body)).status).toBe(400);
  });
});

test("who may edit coupons can change neither the loyalty programme nor the staff's discount", async () => {
  // The first key is the screen and the second the action on it.
  const editor = withGrants('promotions.discounts', 'promotions.discounts.edit');
  expect((await editor.call('PATCH /loyalty-discount-config/settings', { enabled: true })).status).toBe(403);
  expect((await editor.call('POST /employee-discount-config', { discountPercentage: 100 })).status).toBe(403);
});
