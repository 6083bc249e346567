/*
 * Checks when a membership plan may be deleted and which requests a role that edits plans may
 * send. Every test makes a plan of its own, so what one test attaches to a plan does not keep
 * another from being deleted.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { members, membershipHistory } from '@main/powersync/tables/members.tables';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');

async function addPlan() {
  const id = randomUUID();
  await owner.call('POST /memberships', { id, name: 'Plus', price: 500, durationDays: 30 });
  return id;
}

/**
 * Joined in 2020, so the old periods used below do not begin before the member's first day.
 */
async function addMember() {
  const [id, userId] = [randomUUID(), randomUUID()];
  await owner.call('POST /members', {
    id,
    newUserId: userId,
    firstName: 'Ana',
    lastName: 'Paz',
    joinDate: '2020-01-01',
  });
  return { id, userId };
}

// The date 2020-02-01 has passed and 2999-01-01 has not. The frozen period blocks deletion
// although its date is over; the cancelled one does not, although its date is far ahead.
test.each([
  ['FROZEN', '2020-02-01', 409],
  ['PENDING', '2999-01-01', 409],
  ['SUSPENDED', '2999-01-01', 409],
  ['ACTIVE', '2020-02-01', 200],
  ['CANCELLED', '2999-01-01', 200],
] as const)('deleting a plan with a %s period until %s answers %i', async (status, expiration_date, answer) => {
  const [plan, { userId }] = [await addPlan(), await addMember()];
  // Written straight to the table, so that the status and the end date are exactly those of the
  // case.
  store.insert(membershipHistory, {
    membership_id: plan,
    user_id: userId,
    status,
    payment_method: 'CASH',
    start_date: '2020-01-01',
    expiration_date,
  });
  expect((await owner.call(`DELETE /memberships/${plan}`)).status).toBe(answer);
});

test('a plan that a member holds without a period is not deleted', async () => {
  const [plan, member] = [await addPlan(), await addMember()];
  // There is no row in the history here, so only the member's own plan and date can hold the
  // deletion back.
  store.update(members, member.id, { current_membership_id: plan, membership_expiration_date: '2999-01-01' });
  expect((await owner.call(`DELETE /memberships/${plan}`)).body).toMatchObject({ code: 'PLAN_EN_USO' });
});

test('a role that may only edit plans may send every request of an edit', async () => {
  const editor = withGrants('finance.memberships', 'finance.memberships.edit');
  const membershipId = await addPlan();
  const answers = [await editor.call(`PATCH /memberships/${membershipId}`, { price: 600, description: null })];
  for (const [path, type] of [
    ['/membership-class-access', { classType: 'yoga' }],
    ['/membership-appointment-access', { specialtyType: 'nutriologo' }],
  ] as const) {
    const id = randomUUID();
    // The three requests run in this order, since the change and the deletion need the row that
    // the first one creates.
    answers.push(
      await editor.call(`POST ${path}`, { id, membershipId, monthlyLimit: 4, ...type }),
      await editor.call(`PATCH ${path}/${id}`, { monthlyLimit: null }),
      await editor.call(`DELETE ${path}/${id}`),
    );
  }
  // Comparing the refused answers with an empty list, and not just counting them, shows in a
  // failure which answer was refused.
  expect(answers.filter(({ status }) => status >= 400)).toEqual([]);
});
