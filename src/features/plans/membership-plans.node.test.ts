/*
 * Checks the local writer and the plan readers against each other through an in-memory replica,
 * then the table's selection function on hand-made plans. The replica tests write with
 * membershipsLocalWriter and read back with the functions of public/membership-plans, so a
 * mismatch between the two sides shows as a failed expectation. Both sides reach the rows through
 * the registered adapter, so a replica has to be registered before either is called.
 */
import { beforeEach, expect, test } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { membershipsLocalWriter } from './memberships-local-writer';
import { type MembershipPlan, readMembershipPlans, readMembershipWithAccessConfigs } from './public/membership-plans';
import { selectPlans } from './use-memberships-data-table';

let replica = createMemoryReplica();

// A fresh replica for each test keeps the plans of one test out of the lists that another expects
// to match exactly.
beforeEach(() => {
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
});

const monthly = { name: 'Mensual', price: 549.5, durationDays: 30, hasClassAccess: true };

async function createPlan() {
  const answer = await membershipsLocalWriter.create({
    ...monthly,
    classAccessConfigs: [
      { classType: 'yoga', monthlyLimit: 10 },
      { classType: 'spinning', monthlyLimit: 4 },
    ],
    appointmentAccessConfigs: [{ specialtyType: 'nutriologo', monthlyLimit: null }],
  });
  // The writer answers a failure as a result instead of throwing, so a failed setup has to be
  // turned into an exception here.
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data.id;
}

test('a plan reads as it was written, with what it includes', async () => {
  const id = await createPlan();
  // The classes come back as spinning, yoga although they were written as yoga, spinning: the
  // expected order is the reader's, not the input's.
  expect(await readMembershipWithAccessConfigs(id)).toMatchObject({
    ...monthly,
    description: null,
    hasTrainerAccess: false,
    isActive: true,
    classAccessConfigs: [{ classType: 'spinning' }, { classType: 'yoga', monthlyLimit: 10 }],
    appointmentAccessConfigs: [{ specialtyType: 'nutriologo', monthlyLimit: null }],
  });
  // The writer takes no hasAppointmentAccess; the plan reads true here because it has an
  // appointment row.
  expect(await readMembershipPlans({ isActive: true })).toMatchObject([{ id, hasAppointmentAccess: true }]);
  expect(await readMembershipPlans({ isActive: false })).toEqual([]);
  expect(await readMembershipWithAccessConfigs('other')).toBeNull();
});

test('an edit changes only the rows that differ', async () => {
  const id = await createPlan();
  const before = await readMembershipWithAccessConfigs(id);
  const unlimited = { classType: 'yoga', monthlyLimit: null } as const;
  // Against the stored yoga 10 and spinning 4, this list changes yoga in place, adds zumba and
  // removes spinning. The appointment list is left out, so its row must survive.
  await membershipsLocalWriter.update(id, {
    price: 600,
    classAccessConfigs: [unlimited, { classType: 'zumba', monthlyLimit: 2 }],
  });
  const after = await readMembershipWithAccessConfigs(id);
  expect(after).toMatchObject({ name: 'Mensual', price: 600, appointmentAccessConfigs: [{ monthlyLimit: null }] });
  // The same id for yoga before and after proves that its row was updated, not deleted and
  // inserted again.
  expect(after!.classAccessConfigs.map(({ id: row, classType }) => [row, classType])).toEqual([
    [before!.classAccessConfigs.find(({ classType }) => classType === 'yoga')!.id, 'yoga'],
    [expect.any(String), 'zumba'],
  ]);

  await membershipsLocalWriter.update(id, { isActive: false, appointmentAccessConfigs: [] });
  expect(await readMembershipWithAccessConfigs(id)).toMatchObject({
    isActive: false,
    classAccessConfigs: [{}, {}],
    appointmentAccessConfigs: [],
  });
});

test('when the rows of a plan cannot be read, an edit fails and doubles none', async () => {
  const id = await createPlan();
  const refuse = async () => ({ success: false, error: { code: 'DB_ERROR', message: 'closed' } }) as const;
  // Only query is replaced, so the failure comes from reading while the rest of the adapter stays
  // as it was.
  registerReplicaAdapter({ ...replica.adapter, query: refuse });
  const answer = await membershipsLocalWriter.update(id, { price: 1, classAccessConfigs: [] });
  expect(answer).toMatchObject({ success: false, error: { message: 'closed' } });
  await expect(readMembershipPlans()).rejects.toThrow('closed');
  // The working adapter has to be back before the check, which itself reads.
  registerReplicaAdapter(replica.adapter);
  expect(await readMembershipWithAccessConfigs(id)).toMatchObject({ price: 549.5, classAccessConfigs: [{}, {}] });
});

test('the table finds, sorts and pages', () => {
  const plans = [
    { name: 'Anual', description: 'Con clases', isActive: true, activeMembersCount: 3 },
    { name: 'Mensual', description: null, isActive: false, activeMembersCount: null },
    { name: 'Estudiante', description: 'Mensual', isActive: true, activeMembersCount: 12 },
  ] as MembershipPlan[];
  const namesOf = (query: Parameters<typeof selectPlans>[1]) => selectPlans(plans, query).data.map(({ name }) => name);
  const byMembers = (desc: boolean) => namesOf({ sorting: [{ id: 'activeMembersCount', desc }] });
  // A null member count sorts last in both directions: 3, 12, null ascending and 12, 3, null
  // descending.
  expect(byMembers(false)).toEqual(['Anual', 'Estudiante', 'Mensual']);
  expect(byMembers(true)).toEqual(['Estudiante', 'Anual', 'Mensual']);
  // The search ignores case and also looks at descriptions, which is how Estudiante matches.
  expect(namesOf({ globalFilter: 'MENSUAL' })).toEqual(['Mensual', 'Estudiante']);
  expect(namesOf({ filters: { isActive: ['false'] } })).toEqual(['Mensual']);
  // Pages count from 1: with three plans and a page size of 2, page 2 holds just the third.
  expect(namesOf({ filters: { isActive: ['true', 'false'] }, pageSize: 2, page: 2 })).toEqual(['Estudiante']);
});
