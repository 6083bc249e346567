/*
 * Runs the member list's real SQL against an in-memory replica, with the clock held at one moment.
 * A handful of members is stored once, each built to sit on the edge of some rule, and the tests
 * then read them by search, by table filters and by page. Filters pass through
 * normalizeMemberListFilters first, as texts from the table would. The tests share the replica and
 * only read from it; the last one puts a failing adapter in its place.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { fetchMembersList } from './fetch-members-list';
import { normalizeMemberListFilters } from './member-list-filters';
import type { MemberListQuery } from './member-list-sql';

const replica = createMemoryReplica();

/** Noon of March 10th in the gym, 2025. */
beforeAll(() => {
  // Only Date is faked: timers keep running, so asynchronous reads can finish.
  vi.useFakeTimers({ now: Date.parse('2025-03-10T18:00:00Z'), toFake: ['Date'] });
  registerReplicaAdapter(replica.adapter);
  // Numbers the folios in order of creation: ana gets CEN-25-00000 and beto CEN-25-00001, which is
  // why the search for "25-00001" finds beto.
  let count = 0;
  // Stores a user and the member that points to it. The join day is the length of the name, so
  // Beto joined on January 4th and Dorita on the 6th, which gives the default order something to
  // sort by. Changes are spread last and override the defaults.
  const member = (id: string, name: string, changes = {}, person = {}) => {
    replica.put('USERS', { id: `user of ${id}`, name, ...person });
    replica.put('members', {
      id,
      gym_id: 'g',
      user_id: `user of ${id}`,
      member_number: `CEN-25-0000${count++}`,
      join_date: `2025-01-0${name.length}`,
      status: 'ACTIVE',
      ...changes,
    });
  };
  // Expires on the current day, which still counts as running. The accents, the punctuated phone
  // and the underscore in the e-mail are there for the searches.
  member(
    'ana',
    'Ána',
    { membership_status: 'ACTIVE', membership_expiration_date: '2025-03-10' },
    { last_name: 'Núñez Peña', phone: '(553) 609 8515', email: 'a_1@animo.example' },
  );
  // The expiry is stored as an instant, not a day: 06:00 UTC is midnight in the gym, so it has to
  // compare as March 9th. The payment is due today and therefore not yet overdue.
  member(
    'beto',
    'Beto',
    {
      membership_status: 'EXPIRED',
      membership_expiration_date: '2025-03-09T06:00:00Z',
      next_payment_due: '2025-03-10',
    },
    { last_name: 'NUNEZ', birth_date: '1990-02-28' },
  );
  // Has the stored status EXPIRED but no expiry date, so she counts as without a membership and
  // not as expired. Her payment was due yesterday, and her last name holds a literal percent sign.
  member(
    'carla',
    'Carla',
    { membership_status: 'EXPIRED', access_control_status: 'ERROR', next_payment_due: '2025-03-09' },
    { last_name: '100% Fit', birth_date: '1990-03-01' },
  );
  // Expires in eight days: outside the usual window for expiring soon, inside one of 8.
  member('dora', 'Dorita', {
    membership_status: 'ACTIVE',
    membership_expiration_date: '2025-03-18',
    status: 'SUSPENDED',
  });
  // Deleted, so no search, filter or total may include this one, though the name matches "ana".
  member('gone', 'Ana', { deleted_at: '2025-01-01T00:00:00Z' });
  // Carla is staff; beto's employee row is inactive and must not make him staff.
  replica.put('EMPLOYEES', { id: 'e1', user_id: 'user of carla', gym_id: 'g', is_active: 1 });
  replica.put('EMPLOYEES', { id: 'e2', user_id: 'user of beto', gym_id: 'g', is_active: 0 });
  // Both entered 29 minutes before the fixed noon, so a window of 30 minutes includes them and one
  // of 28 doesn't. Beto has left again and is not in the gym in either case.
  replica.put(
    'GYM_ACCESS_LOGS',
    { id: 'in', user_id: 'user of ana', entry_time: '2025-03-10T17:31:00.000Z' },
    {
      id: 'out',
      user_id: 'user of beto',
      entry_time: '2025-03-10T17:31:00.000Z',
      exit_time: '2025-03-10T17:50:00.000Z',
    },
  );
});

/**
 * Sorted, because these tests ask who is found and not in what order. A failed read throws, so it
 * can't pass for an empty result.
 */
const idsOf = async (query: MemberListQuery) => {
  const answer = await fetchMembersList(query);
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data.map(({ id }) => id).sort();
};

// Case, accents and outer spaces don't matter, and a phone is found whatever its punctuation or
// dialling prefix. The characters %, _ and * are searched for literally: as a wildcard, * would
// find everybody.
test.each<[string, string[]]>([
  ['nuñez', ['ana', 'beto']],
  ['ana núñez', ['ana']],
  ['  BETO ', ['beto']],
  ['5536098515', ['ana']],
  ['+52 1 553 609 8515', ['ana']],
  ['044 553 609 8515', ['ana']],
  ['25-00001', ['beto']],
  ['%', ['carla']],
  ['_', ['ana']],
  ['*', []],
  ["'; DROP TABLE members; --", []],
])('a search for "%s" finds %j', async (search, ids) => expect(await idsOf({ search })).toEqual(ids));

// The values come as a list, a single text or a number, and all are read. What can't be read drops
// out: "x" as a window leaves the default one. A switch that is off doesn't select the opposite;
// it filters nothing.
test.each<[string, Record<string, unknown>, string[]]>([
  ['expiring, the last day included', { membershipStatus: ['EXPIRING_SOON'] }, ['ana']],
  ['expiring within a wider window', { membershipStatus: 'EXPIRING_SOON', expiringSoonDays: '8' }, ['ana', 'dora']],
  ['a window that is no number', { membershipStatus: 'EXPIRING_SOON', expiringSoonDays: 'x' }, ['ana']],
  ['expired, not those who never had one', { membershipStatus: ['EXPIRED'] }, ['beto']],
  ['without a membership', { membershipStatus: ['NO_MEMBERSHIP'] }, ['carla']],
  ['either', { membershipStatus: ['EXPIRED', 'NO_MEMBERSHIP', 'ACTIVE'] }, ['ana', 'beto', 'carla', 'dora']],
  ['the state under its column', { membershipExpirationDate: ['EXPIRED'] }, ['beto']],
  ['never synced, also without a status', { accessControlStatus: ['NOT_SYNCED'] }, ['ana', 'beto', 'dora']],
  ['the account', { status: ['SUSPENDED'] }, ['dora']],
  ['overdue since yesterday', { paymentOverdue: 1 }, ['carla']],
  ['a switch that is off', { paymentOverdue: 'no' }, ['ana', 'beto', 'carla', 'dora']],
  ['staff', { staffOnly: 'true' }, ['carla']],
  ['in the gym', { inGymWithinMinutes: '30' }, ['ana']],
  ['no longer', { inGymWithinMinutes: '28' }, []],
  ['birthdays', { birthdayMonthDayFrom: '02-01', birthdayMonthDayTo: '02-31' }, ['beto']],
  ['days', { membershipExpirationFrom: '2025-03-09', membershipExpirationTo: '2025-03-10' }, ['ana', 'beto']],
  ['what is no day', { joinDateFrom: "2025' OR 1", status: [''] }, ['ana', 'beto', 'carla', 'dora']],
])('filters: %s', async (_, filters, ids) => {
  expect(await idsOf(normalizeMemberListFilters(filters))).toEqual(ids);
});

// The total is 4 on both pages, whatever the limit. An unknown sort column falls back to the
// newest first, that is dora, carla, beto, ana, so offset 3 leaves ana alone.
test('a page brings its members in order, the number of them all, and how each one stands', async () => {
  const first = await fetchMembersList({ limit: 2, sorting: [{ id: 'user_name', desc: true }] });
  expect(first).toMatchObject({
    totalRecords: 4,
    data: [
      { id: 'dora', calculatedMembershipStatus: 'active', isStaff: false },
      { id: 'carla', calculatedMembershipStatus: 'inactive', isStaff: true, userName: 'Carla 100% Fit' },
    ],
  });
  const last = await fetchMembersList({ limit: 3, offset: 3, sorting: [{ id: 'no such column', desc: true }] });
  expect(last).toMatchObject({ totalRecords: 4, data: [{ id: 'ana', calculatedMembershipStatus: 'expiring-soon' }] });
});

test('a read that fails is a failure, no empty page', async () => {
  // The failing adapter stays registered afterwards, so tests that read have to come before this
  // one.
  registerReplicaAdapter({
    ...replica.adapter,
    query: async () => ({ success: false, error: { code: 'X', message: 'closed' } }),
  });
  expect(await fetchMembersList({})).toMatchObject({
    success: false,
    data: [],
    error: { code: 'DB_ERROR', message: 'Members list replica query failed' },
  });
});
