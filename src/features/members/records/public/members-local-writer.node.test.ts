/*
 * Runs the local member writer against an in-memory replica and checks what the member read
 * returns afterwards. Every test starts with a new replica, registered as the adapter, that holds
 * a single known person, `ana`. Successful registrations go through `register`, which writes and
 * then reads back; the failures call the writer directly to see its envelope.
 */
import { beforeEach, expect, test } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { getMemberById } from './member-reads';
import { membersLocalWriter } from './members-local-writer';

let replica = createMemoryReplica();

beforeEach(() => {
  // Replaced and registered again before each test, so that a test which drops a view or adds
  // people can't disturb the next.
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  replica.put('USERS', { id: 'ana', name: 'Ana', last_name: 'Ruiz', profile_picture_url: 'old' });
});

const photo = 'members/photos/1.jpg';

/**
 * Throws when the write fails, so that a test stops at the cause. A failed read only gives a null
 * member.
 */
async function register(input: Parameters<typeof membersLocalWriter.create>[0]) {
  const answer = await membersLocalWriter.create(input);
  if (!answer.success) throw new Error(answer.error.message);
  const read = await getMemberById(answer.data.id);
  return { ...answer.data, member: read.success ? read.data : null };
}

test('a new person and the member are written together; the number comes from the server', async () => {
  // `memberNumber` and `level` are sent on purpose: both come back null below, because the insert
  // leaves out what the server owns.
  const input = {
    firstName: 'Eva',
    lastName: 'Núñez',
    profilePictureUrl: photo,
    joinDate: '2025-03-10',
    healthConditions: ['Asma'],
    memberNumber: 'CEN-1',
    level: 9,
  };
  const { id, memberNumber, member } = await register(input);
  expect(memberNumber).toBe(`PENDING-${id.slice(0, 8)}`);
  expect(member).toMatchObject({
    userName: 'Eva Núñez',
    userProfilePictureUrl: photo,
    memberNumber: null,
    level: null,
    status: 'ACTIVE',
    healthConditions: '["Asma"]',
    medicalClearance: 0,
    notifications: 1,
    isSynced: 0,
    calculatedMembershipStatus: 'inactive',
  });
});

test('a person who is known keeps everything but the photo', async () => {
  const known = { userId: 'ana', firstName: 'Other', joinDate: '2025-03-10' };
  // With a `userId` no person is built, so 'Other' goes nowhere and the name stays Ana Ruiz.
  const { member, fotoNoGuardada } = await register({ ...known, profilePictureUrl: photo });
  expect([member?.userName, member?.userProfilePictureUrl, fotoNoGuardada]).toEqual(['Ana Ruiz', photo, false]);
});

test('a person who has not come down becomes a member without the photo', async () => {
  // No row in USERS has the id 'far'. The guard statement therefore fails the first transaction,
  // and the writer tries again with the member alone, which is what `fotoNoGuardada` reports.
  const { userId, fotoNoGuardada } = await register({
    userId: 'far',
    joinDate: '2025-03-10',
    profilePictureUrl: photo,
  });
  expect([userId, fotoNoGuardada]).toEqual(['far', true]);
});

test('nobody is registered without a person, nor a person without the member', async () => {
  // Empty strings count as missing, both for the id and for the name.
  const nobody = await membersLocalWriter.create({ userId: '', firstName: '', joinDate: '2025-03-10' });
  expect(nobody).toMatchObject({ success: false, error: { message: expect.stringContaining('Either userId') } });
  // Makes the member's insert fail after the person's insert in the same transaction. The count of
  // 1 below is Ana alone: Eva was rolled back.
  replica.db.exec('DROP VIEW members');
  expect(await membersLocalWriter.create({ firstName: 'Eva', joinDate: '2025-03-10' })).toMatchObject({
    success: false,
    data: null,
    error: { code: 'NETWORK_ERROR', message: expect.stringContaining('no such table') },
  });
  expect(replica.db.prepare('SELECT count(*) FROM USERS').pluck().get()).toBe(1);
});

test("an edit leaves what is the server's", async () => {
  const { id } = await register({ userId: 'ana', joinDate: '2025-03-10' });
  // Mixes columns that the desk may write with two that belong to the server, which the read below
  // still finds null.
  const changes = { healthNotes: null, height: 170, memberNumber: 'X', accessControlStatus: 'ACTIVE' } as const;
  expect(await membersLocalWriter.update(id, changes)).toMatchObject({ success: true, data: { id, height: 170 } });
  expect(await getMemberById(id)).toMatchObject({
    data: { height: 170, memberNumber: null, accessControlStatus: null },
  });
});
