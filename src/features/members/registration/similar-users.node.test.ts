/*
 * Checks the search for similar users and for known members against an in-memory replica. The rows
 * are written once and only read afterwards, so the tests don't depend on their order. The adapter
 * is registered for the whole module and has to be cleared at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { clearReplicaAdapter, type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { findKnownMember } from './known-member';
import { findSimilarUsers } from './similar-users';

const { adapter, put } = createMemoryReplica();

// The deleted 'gone' shares Ana's phone and Pepe's name, so a search that forgot deletions would
// return it. The six of the same name exceed the limit of five results.
beforeAll(() => {
  put(
    'USERS',
    { id: 'ana', name: 'Ana María', last_name: 'Núñez', phone: '+52 (442) 111-2233' },
    { id: 'zoe', name: 'Zoë', last_name: 'Müller', phone: null },
    { id: 'pepe', name: 'Pepe', phone: '4429998877', last_name: '' },
    { id: 'gone', name: 'Pepe', phone: '4421112233', deleted_at: '2026-01-01T00:00:00Z' },
    ...[1, 2, 3, 4, 5, 6].map((n) => ({ id: `juan${n}`, name: 'Juan', last_name: 'Pérez', phone: `442000000${n}` })),
  );
  put(
    'members',
    { id: 'm-ana', user_id: 'ana' },
    { id: 'm-pepe', user_id: 'pepe', deleted_at: '2026-01-01T00:00:00Z' },
  );
  registerReplicaAdapter(adapter as PowerSyncAdapter);
});
afterAll(clearReplicaAdapter);

/**
 * Keeps the order of the results, since the tests also check that a match by phone comes before
 * one by name.
 */
const find = async (phone: string, name: string) =>
  (await findSimilarUsers(phone, name)).map(({ userId, matchedBy }) => `${userId} by ${matchedBy}`);

test('the same phone is found however it is written, the same name whatever its accents, capitals and order', async () => {
  // The stored +52 and the punctuation don't matter, but the number must be whole: (442) 111 in
  // the next line matches nobody by phone.
  expect(await find('(442) 111 2233', 'Luis Ruiz')).toEqual(['ana by phone']);
  expect(await find('(442) 111', ' ANA MARIA nunez ')).toEqual(['ana by name']);
  expect(await find('(442) 999 8877', 'ana maría núñez')).toEqual(['pepe by phone', 'ana by name']);
  expect(await find('', 'Núñez  Ana María')).toEqual(['ana by name']);
  // In the NFD form a letter and its accent are separate characters. It looks the same on screen
  // but differs in a plain comparison.
  for (const name of ['Zoë Müller', 'ZOE MULLER', 'Zoë Müller'.normalize('NFD')])
    expect(await find('', name)).toEqual(['zoe by name']);
  expect(await find('', 'pepe')).toEqual(['pepe by name']);
  // A blank name, a first name alone with three digits, and a lone symbol must find nobody rather
  // than everybody.
  expect([await find('', ' '), await find('442', 'Ana'), await find('', '*')]).toEqual([[], [], []]);
  // All six match by name and five are returned. The match by phone comes first, so the limit
  // can't cut it off.
  expect(await find('4420000006', 'juan perez')).toHaveLength(5);
  expect((await find('4420000006', 'juan perez'))[0]).toBe('juan6 by phone');
});

test('a member is known by account or phone, and no longer once deleted', async () => {
  expect(await findKnownMember({ phone: '(442) 111 2233' })).toEqual({ memberId: 'm-ana', name: 'Ana María Núñez' });
  // The phone is Pepe's, but the account is Ana's, and the account decides.
  expect(await findKnownMember({ userId: 'ana', phone: '4429998877' })).toMatchObject({ memberId: 'm-ana' });
  // The user still exists; only the membership is deleted, and that is enough for null.
  expect(await findKnownMember({ userId: 'pepe' })).toBeNull();
  expect(await findKnownMember({ phone: '' })).toBeNull();
});
