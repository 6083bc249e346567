/*
 * Checks the rules for agreements, tiers and accreditations through the routes, as staff with
 * different rights. Tests make their own agreement with a new id, so they can share one gym. The
 * accreditation test also reads the reports kept for a row, since an upload without the right is
 * stored, not refused.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { memberBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { as, withGrants, dropsOf } = await startTestGym();
const owner = as('owner');

async function newAgreement(): Promise<string> {
  const id = randomUUID();
  await owner.call('POST /corporate-agreements', { id, name: 'Aeropartes', code: 'AERO' });
  return id;
}

test('a tier fixed by hand needs a reason, names whoever last changed it, and is cleared whole', async () => {
  const path = `PATCH /corporate-agreements/${await newAgreement()}` as const;
  const manualTierId = randomUUID();
  expect((await owner.call(path, { manualTierId, manualTierReason: ' ' })).status).toBe(400);
  await owner.call(path, { manualTierId, manualTierReason: 'Firmó por 30' });

  // Someone other than the owner is needed here, to tell a kept author from a renewed one.
  const colleague = withGrants(
    'corporate_agreements',
    'corporate_agreements.detail',
    'corporate_agreements.detail.edit',
  );
  // Changing only the name leaves the owner as author; changing only the reason, in the next step,
  // makes the colleague the author.
  expect((await colleague.call(path, { name: 'Otra' })).body.manualTierSetById).toBe(owner.userId);
  expect((await colleague.call(path, { manualTierReason: 'Firmó por 40' })).body.manualTierSetById).toBe(
    colleague.userId,
  );
  expect((await owner.call(path, { manualTierId: null })).body).toMatchObject({
    manualTierReason: null,
    manualTierSetById: null,
    manualTierSetAt: null,
  });
});

// The 2.5 passes the route's own check for less than 1, so its refusal comes from the shared
// handling of fields.
test.each([
  { minMembers: 0 },
  { minMembers: 2.5 },
  { percentage: 100.01 },
  { percentage: -1 },
  { maxDiscountAmount: -1 },
])('a tier with %o is refused', async (fault) => {
  // The sound tier sits on both limits, 1 member and 100 percent, so its acceptance shows that
  // they are inclusive. Each fault is tried on creation and again as a change to the stored tier.
  const tier = { id: randomUUID(), agreementId: await newAgreement(), minMembers: 1, percentage: 100 };
  expect((await owner.call('POST /corporate-agreement-tiers', { ...tier, ...fault })).status).toBe(400);
  expect((await owner.call('POST /corporate-agreement-tiers', tier)).status).toBe(201);
  expect((await owner.call(`PATCH /corporate-agreement-tiers/${tier.id}`, fault)).status).toBe(400);
});

test('a cashier, who may accredit, changes neither agreements nor tiers', async () => {
  const [cashier, agreementId] = [as('cashier'), await newAgreement()];
  expect((await cashier.call(`PATCH /corporate-agreements/${agreementId}`, { isActive: false })).status).toBe(403);
  const tier = { id: randomUUID(), agreementId, percentage: 90 };
  expect((await cashier.call('POST /corporate-agreement-tiers', tier)).status).toBe(403);
});

test.for([
  ['cashier', [], 200],
  ['trainer', ['ACCESS_ACTION_UNAUTHORIZED'], 403],
] as const)(
  'an accreditation uploaded by the %s is stored and reported as %j',
  async ([role, reports, changeStatus]) => {
    const [user, member] = [as(role), memberBody()];
    await user.call('POST /members', member);
    const link = { id: randomUUID(), agreementId: await newAgreement(), memberId: member.id };
    // The same id is sent twice, as after a lost answer. Both uploads succeed, and the trainer's
    // still leave a single report.
    for (let attempt = 0; attempt < 2; attempt++)
      expect((await user.call('POST /corporate-agreement-members', link)).status).toBe(201);
    expect(dropsOf(link.id)).toEqual(reports);
    // Changing the row needs a right that creating it does not, so the trainer who uploaded it
    // cannot revoke it.
    const revocation = await user.call(`PATCH /corporate-agreement-members/${link.id}`, { status: 'REVOKED' });
    expect(revocation.status).toBe(changeStatus);
  },
);
