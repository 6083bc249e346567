/** Every write of the agreements, from one desk's replica through the backend to another desk. */
import { expect, test, vi } from 'vitest';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult, type ResultEnvelope, unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { signInAs, soon, startTestService } from '../../../../../service/testing/test-desk';
import { openUploadingDesk } from '../../../../../service/testing/uploading-desk';
import { corporateAccreditationsLocalService as links } from './accreditations-local-service';
import { corporateAgreementsLocalService as agreements } from './agreements-local-service';
import { corporateTiersLocalService as tiers } from './tiers-local-service';

/**
 * Awaits a service's answer and hands on its data alone, so that a test can go on with the new id.
 */
const dataOf = async <T>(answer: Promise<ResultEnvelope<T>>) => unwrapApiResponse(await answer, '').data;

/**
 * Starts one service with two desks, one signed in as the owner and one as the cashier. Only the
 * owner's desk is registered as the replica, so the services under test write there, and the other
 * desk gets the rows through the backend.
 */
async function openDesks() {
  vi.spyOn(console, 'info').mockReturnValue();
  const service = await startTestService();
  const [owner, cashier] = [await signInAs(service, 'owner'), await signInAs(service, 'cashier')];
  const { store } = service;
  // The member goes straight into the backend's store before the desks open, in the owner's gym,
  // so that the accreditations have someone to point to.
  const memberId = store.transaction(() => {
    const { gym_id } = store.find(users, owner.userId)!;
    return store.insert(members, { gym_id, user_id: owner.userId, member_number: 'CEN-1', join_date: '2025-01-01' });
  });
  const [desk, other] = [await openUploadingDesk(service, owner), await openUploadingDesk(service, cashier)];
  // Only the two calls the services need are given, which is why the cast below is there.
  // `rowsAffected` is 0 for every batch, so nothing tested here can rely on it to tell whether a
  // row was changed.
  const adapter: Pick<PowerSyncAdapter, 'query' | 'executeBatch'> = {
    query: async (sql, params = []) => okResult(await desk.rows<SqlRow>(sql, ...params)),
    executeBatch: (statements) => desk.write(...statements).then(() => okResult({ rowsAffected: 0 })),
  };
  registerReplicaAdapter(adapter as PowerSyncAdapter);

  /** Waits until both desks hold these rows, and nothing was refused. */
  async function expectEverywhere(table: string, rows: object[]) {
    // The upload comes first: before it ends, an empty list of dead letters would prove nothing,
    // as a write could still be refused.
    await desk.uploaded();
    expect(await desk.deadLetters()).toEqual([]);
    // Tiers are sorted by their minimum because one of them gets a random id, which would make an
    // order by id differ from run to run.
    const sql = `SELECT * FROM ${table} WHERE deleted_at IS NULL ORDER BY ${table.endsWith('tiers') ? 'min_members' : 'id'}`;
    // Matching an array also compares its length, so a surplus row fails the test and an empty
    // `rows` means that none may be left.
    for (const each of [other, desk]) await soon(async () => expect(await each.rows(sql)).toMatchObject(rows));
  }
  return { owner, cashier, memberId, desk, expectEverywhere };
}

// The optional fields are all filled first and set to null later, which shows that null travels as
// a value and is not dropped on the way as a field without changes.
test('an agreement, its tiers and its pin arrive as written, and what is cleared stays cleared', async () => {
  const { owner, expectEverywhere } = await openDesks();
  const optional = {
    branchId: owner.branchId,
    legalName: 'Aeropartes, S.A.',
    taxId: 'XAXX010101000',
    contactName: 'Norma',
    contactEmail: 'rh@aero.example',
    contactPhone: '4420000000',
    allowedMembershipIds: ['plan'],
    inscriptionPercentage: 12.5,
    validFrom: '2026-01-01',
    validUntil: '2026-12-31',
  };
  const { id } = await dataOf(agreements.create({ name: 'Aeropartes', code: 'AERO', ...optional }));
  // The ids are made here so that the test can pin the second tier and later name both as existing
  // ones.
  const [first, second] = [crypto.randomUUID(), crypto.randomUUID()];
  const draft = [
    { id: first, minMembers: 1, label: 'Base', percentage: 8, maxDiscountAmount: 50 },
    { id: second, minMembers: 10, percentage: 12 },
  ];
  // With no existing ids both drafts are inserted, each under the id it brings. This runs before
  // the pin, which refers to the second tier.
  await tiers.saveDiff(id, draft, []);
  await agreements.setManualTier(id, second, 'Firmó por 30');
  await expectEverywhere('corporate_agreements', [
    {
      allowed_membership_ids: '["plan"]',
      valid_until: '2026-12-31',
      manual_tier_id: second,
      manual_tier_set_by_id: owner.userId,
      manual_tier_set_at: expect.any(String),
    },
  ]);

  // Turns the keys of `optional` into an object of nulls, so a field added above is cleared here
  // too.
  const cleared = Object.fromEntries(Object.keys(optional).map((field) => [field, null]));
  await agreements.update(id, { ...cleared, benefitType: 'FIXED_PRICE', isActive: false });
  // Without a tier the reason is ignored: `manual_tier_reason` is expected to be null further
  // down, not this text.
  await agreements.setManualTier(id, null, 'Ya no');
  // Against the existing `first` and `second`, the draft keeps `first`, brings one tier without an
  // id and leaves out `second`. That makes one update, one insert and one delete.
  const repriced = [
    { id: first, minMembers: 2, fixedPrices: { plan: 450.5 } },
    { minMembers: 20, fixedPrices: { plan: 400 } },
  ];
  expect(await dataOf(tiers.saveDiff(id, repriced, [first, second]))).toEqual({ created: 1, updated: 1, deleted: 1 });
  // Makes an object of nulls from column names parted by spaces.
  const nulls = (columns: string) => Object.fromEntries(columns.split(' ').map((column) => [column, null]));
  await expectEverywhere('corporate_agreements', [
    {
      is_active: 0,
      ...nulls('branch_id legal_name tax_id contact_name contact_email contact_phone allowed_membership_ids'),
      ...nulls('inscription_percentage valid_from valid_until manual_tier_id manual_tier_reason manual_tier_set_by_id'),
    },
  ]);
  // The new draft of `first` has no label, percentage or cap, so the update must null the old
  // ones. The added tier stands second in the draft, hence `sort_order` 1.
  await expectEverywhere('corporate_agreement_tiers', [
    { id: first, fixed_prices: expect.stringContaining('450.5'), ...nulls('label percentage max_discount_amount') },
    { min_members: 20, sort_order: 1 },
  ]);

  await tiers.delete(first);
  await agreements.delete(id);
  await expectEverywhere('corporate_agreements', []);
});

// One link is followed through its whole life. Each check expects a single row, so a step that
// inserted a second one would fail.
test('an accreditation is made, withdrawn, verified again by a cashier and removed, always as one row', async () => {
  const { owner, cashier, memberId, desk, expectEverywhere } = await openDesks();
  const { id: agreementId } = await dataOf(agreements.create({ name: 'Aeropartes', code: 'AERO' }));
  const request = { agreementId, memberId, employeeNumber: '77', verificationEvidence: 'ID_BADGE' } as const;
  const { id } = await dataOf(links.link({ ...request, verificationNotes: 'Gafete' }));
  await links.suspend(id, 'Licencia');
  const table = 'corporate_agreement_members';
  await expectEverywhere(table, [{ status: 'SUSPENDED', revoked_reason: 'Licencia', verified_by_id: owner.userId }]);

  // From here the same desk uploads as the cashier. The owner made the link, so finding the
  // cashier's id in `verified_by_id` after `reverify` shows that the new verification replaced the
  // old stamp.
  desk.resumeUploads(cashier);
  await links.revoke(id);
  // A revoked link still blocks a new one, and the message must carry the name of the agreement,
  // which the lookup gets through its join.
  expect(await links.link(request)).toMatchObject({
    error: {
      code: 'BUSINESS_RULE_VIOLATION',
      message: expect.stringContaining('«Aeropartes», pero su acreditación está revocada'),
    },
  });
  // No evidence or notes are given, so those of the first verification must be gone afterwards,
  // while the employee number stays.
  await links.reverify(id, { verificationValidDays: 30 });
  await expectEverywhere(table, [
    {
      status: 'ACTIVE',
      employee_number: '77',
      verified_by_id: cashier.userId,
      verification_evidence: null,
      verification_notes: null,
      revoked_at: null,
      revoked_reason: null,
    },
  ]);

  await links.unlink(id);
  // A removed link cannot be verified again: the answer must be a failure, and both desks must
  // stay without a row.
  expect(await links.reverify(id, {})).toMatchObject({ success: false });
  await expectEverywhere(table, []);
});
