/*
 * Pins how a member's name, contact, health conditions and current period are derived when the
 * data is partial or comes in either of two shapes: flat `user…` fields from the replica or a
 * nested `user` from the REST API. The functions are pure, so each case passes a literal and
 * compares the result, with no setup or shared state.
 */
import { expect, test } from 'vitest';
import {
  type AnyMember,
  currentPeriodStart,
  memberContact,
  memberDisplayName,
  memberHealthInfo,
  memberInitials,
  memberPersonalInfo,
  nameInitials,
} from './member-record';

// The full name is split at its first space, so 'Ana María Núñez' gives 'Ana' and 'María Núñez',
// hence AM and not AN. Initials are put in capitals, while the name keeps its own case.
test.each<[string, AnyMember, string, string]>([
  ['from the replica', { userName: ' Ana María Núñez ' }, 'Ana María Núñez', 'AM'],
  ['of one word', { userName: 'Ana' }, 'Ana', 'A'],
  ['from the REST API', { user: { name: 'ana', lastName: 'Núñez' } }, 'ana Núñez', 'AN'],
  ['without a last name', { userName: null, user: { name: 'Ana', lastName: null } }, 'Ana', 'A'],
  ['that is not here yet', { userName: null }, 'Sin nombre', '??'],
])('the name and initials of a person %s', (_, member, name, initials) => {
  expect([memberDisplayName(member), memberInitials(member)]).toEqual([name, initials]);
});

test('the parts of a name come from wherever they are known', () => {
  const partsOf = (member: AnyMember) => {
    const { firstName, lastName } = memberPersonalInfo(member);
    return [firstName, lastName];
  };
  expect(partsOf({ userName: 'Ana Núñez Ibáñez' })).toEqual(['Ana', 'Núñez Ibáñez']);
  // A stored first name without a last name means that there is none: splitting the full name here
  // would wrongly make 'María' the last name.
  expect(partsOf({ userName: 'Ana María', userFirstName: 'Ana María', userLastName: null })).toEqual(['Ana María', '']);
  expect(partsOf({ user: { name: 'Ana', lastName: 'Ruiz' } })).toEqual(['Ana', 'Ruiz']);
  expect(memberContact({ user: { email: 'ana@animo.example' } })).toEqual({ email: 'ana@animo.example', phone: 'N/A' });
});

// Whatever doesn't yield a list with entries, be it broken JSON, an object or null, reads as
// 'Ninguna' instead of throwing.
test.each([
  ['["Asma"]', ['Asma']],
  ['[]', ['Ninguna']],
  ['{"a":1}', ['Ninguna']],
  ['not json', ['Ninguna']],
  [null, ['Ninguna']],
])('health conditions stored as %s', (healthConditions, shown) => {
  expect(memberHealthInfo({ healthConditions }).healthConditions).toEqual(shown);
});

// A single name gives its first two letters here, where `memberInitials` gives one. Repeated
// spaces count as one, and an empty name ends in '??'.
test.each([
  ['Ana', 'AN'],
  ['ana  maría núñez', 'AM'],
  ['', '??'],
])('"%s" stands for a photo as %s', (name, initials) => expect(nameInitials(name)).toBe(initials));

// The columns are the start of the covering period, the start of its chain and the expected
// result. In the third case 2025-05-01 lies after the stored end, 2025-04-01, so the stored start
// wins.
test.each<[string, string | null, string | null, string | null]>([
  ['the period that covers today', '2025-03-01', null, '2025-03-01'],
  ['the first of a chain of periods', '2025-03-01', '2025-01-01', '2025-01-01'],
  ['the stored one, when the period begins after the stored end', '2025-05-01', null, '2025-02-01'],
  ['the coverage, without a period', null, '2025-01-01', '2025-01-15'],
])('the current period began with %s', (_, covering, chain, start) => {
  // The expiration carries a time on purpose: only its first ten characters are compared with the
  // day strings.
  const member = {
    membershipStartDate: '2025-02-01',
    membershipCoverageStartDate: '2025-01-15',
    membershipExpirationDate: '2025-04-01T06:00:00Z',
  };
  expect(currentPeriodStart(covering, member, chain)).toBe(start);
});
