/*
 * Checks the pure functions behind the member list: the wording of a membership, the entries of a
 * row's menu, whether an action takes a row out of a filtered list, and the criteria read from the
 * address. Plain records and permissions go in and values are compared, so nothing is rendered or
 * mocked. The day is passed in as an argument, which keeps the results the same whenever the tests
 * run.
 */
import { expect, test } from 'vitest';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import {
  birthdayChoiceOf,
  birthdayRange,
  countMemberCriteria,
  criteriaFromAddress,
  toTableFilters,
} from './member-list-criteria';
import { menuEntriesOf } from './member-row-actions';
import { membershipBadgeOf } from './membership-badge';
import { rowLeavesListReason } from './row-leaves-list';

/**
 * Every distance in days below is counted from this day.
 */
const TODAY = '2025-03-10';
/**
 * The cast lets a case name just the fields it is about; the others are undefined, and the account
 * is ACTIVE unless the case overrides it.
 */
const member = (changes: Partial<MemberRecord>) => ({ status: 'ACTIVE', ...changes }) as MemberRecord;

// The columns are the changes to the member, the label and the line. With a warning of 3 days, the
// 13th (3 days left) still reads as expiring while the 14th (4 left) reads as active, so the limit
// itself is included. The last two cases show that a start still ahead wins over the expiry, even
// over one that has passed.
test.each<[Partial<MemberRecord>, string, string]>([
  [{ status: 'SUSPENDED', membershipExpirationDate: '2025-12-01' }, 'Suspendido', '-'],
  [{ membershipStatus: 'CANCELLED', membershipExpirationDate: '2025-12-01' }, 'Cancelado', '-'],
  [{ isStaff: true }, 'Personal', 'Acceso por empleo'],
  [{}, 'Sin membresía', '-'],
  [{ membershipExpirationDate: '2025-03-09T06:00:00Z' }, 'Vencido', 'Venció: 09/03/2025'],
  [{ membershipExpirationDate: '2025-03-10' }, 'Por Vencer', 'Vence: 10/03/2025 (Hoy)'],
  [{ membershipExpirationDate: '2025-03-13' }, 'Por Vencer', 'Vence: 13/03/2025 (3 días)'],
  [{ membershipExpirationDate: '2025-03-14' }, 'Activo', 'Vence: 14/03/2025 (4 días)'],
  [
    { membershipExpirationDate: '2025-03-01', membershipCoverageStartDate: '2025-03-11' },
    'Aún no inicia',
    'Inicia: 11/03/2025 (mañana)',
  ],
  [
    { membershipExpirationDate: '2025-04-20', membershipStartDate: '2025-03-20' },
    'Aún no inicia',
    'Inicia: 20/03/2025 (en 10 días)',
  ],
])('the membership of %j reads "%s", "%s"', (changes, label, line) => {
  // The tone is not compared, so a change of colour alone passes here.
  expect(membershipBadgeOf(member(changes), TODAY, 3)).toMatchObject({ label, line });
});

/**
 * Neither set has sinVenta, so a renewal built from ALL is enabled.
 */
const ALL = { ver: true, renovar: true, asistencia: true, dispositivo: true, suspender: true };
const NONE = { ver: false, renovar: false, asistencia: false, dispositivo: false, suspender: false };

// The columns are the name of the case, the changes to the member, the permissions, whether it is
// the desktop app, and the actions expected in menu order. Cases that spread NONE turn on a single
// permission, so an entry that appears can be traced to it.
test.each<[string, Partial<MemberRecord>, typeof ALL, boolean, string[]]>([
  [
    'active',
    { calculatedMembershipStatus: 'active' },
    ALL,
    true,
    ['view', 'renew', 'attendance', 'syncToAccessControl', 'suspend'],
  ],
  [
    'active, in a browser',
    { calculatedMembershipStatus: 'active' },
    ALL,
    false,
    ['view', 'renew', 'attendance', 'suspend'],
  ],
  [
    'already on the terminals',
    { calculatedMembershipStatus: 'active', accessControlStatus: 'ACTIVE', deviceEmployeeNo: '7' },
    { ...NONE, dispositivo: true },
    true,
    ['registerFingerprint'],
  ],
  [
    'expired, with a number there',
    { calculatedMembershipStatus: 'expired', deviceEmployeeNo: '7' },
    NONE,
    true,
    ['removeFromAccessControl'],
  ],
  [
    'expired, with a number there, but works here',
    { calculatedMembershipStatus: 'expired', deviceEmployeeNo: '7', isStaff: true },
    { ...NONE, dispositivo: true },
    true,
    ['registerFingerprint'],
  ],
  [
    'active again after being taken off the terminals',
    { calculatedMembershipStatus: 'active', accessControlStatus: 'INACTIVE' },
    { ...NONE, dispositivo: true },
    true,
    ['syncToAccessControl'],
  ],
  ['suspended', { status: 'SUSPENDED' }, { ...NONE, suspender: true }, true, ['reactivate']],
])('the menu of a member who is %s', (_, changes, may, isDesktop, actions) => {
  // Groups are joined and the false entries dropped, so this checks order and presence but not
  // which group an entry sits in.
  const entries = menuEntriesOf(member(changes), may, isDesktop).flat();
  expect(entries.flatMap((entry) => (entry ? [entry.action] : []))).toEqual(actions);
});

test('a renewal that nobody could charge is disabled, with the reason', () => {
  // Takes the second entry of the first group. It is the renewal because entries keep their
  // positions, whether or not the ones before them are allowed.
  const [[, renewal]] = menuEntriesOf(member({}), { ...ALL, sinVenta: 'Sin permiso' }, true) as [unknown[]];
  expect(renewal).toMatchObject({ action: 'renew', isDisabled: true, title: 'Sin permiso' });
});

// A member leaves when the filter admits the state before the action and not the one after it. A
// filter that admits both, or no filter at all, keeps the row.
test.each<[...Parameters<typeof rowLeavesListReason>, boolean]>([
  ['suspend', { status: ['ACTIVE'] }, true],
  ['suspend', { status: ['ACTIVE', 'SUSPENDED'] }, false],
  ['suspend', {}, false],
  ['reactivate', { status: 'SUSPENDED' }, true],
  ['reactivate', {}, false],
  ['syncToAccessControl', { accessControlStatus: ['NOT_SYNCED'] }, true],
  ['syncToAccessControl', { accessControlStatus: ['INACTIVE'] }, true],
  ['syncToAccessControl', { accessControlStatus: ['NOT_SYNCED', 'ACTIVE'] }, false],
  ['removeFromAccessControl', { accessControlStatus: ['ACTIVE'] }, true],
  ['attendance', { status: ['ACTIVE'] }, false],
])('after "%s" in a list of %j the member leaves it: %s', (action, filters, leaves) => {
  expect(rowLeavesListReason(action, filters) !== null).toBe(leaves);
});

test('criteria come from the address, count once a range, and leave out what selects nothing', () => {
  // 45 is dropped while 60 is kept below, so a value in the address is not taken just because it
  // is a number. A single status still becomes a list.
  expect(criteriaFromAddress('membershipStatus=EXPIRING_SOON&inGymWithinMinutes=45')).toEqual({
    membershipStatus: ['EXPIRING_SOON'],
  });
  // Three of these count: the minutes, the birthday range (two fields, one criterion) and the
  // loyalty flag. The empty list and the false flag select nothing, so they are neither counted
  // nor sent.
  const criteria = {
    ...criteriaFromAddress('?inGymWithinMinutes=60'),
    ...birthdayRange('02', 'second'),
    status: [],
    staffOnly: false,
    loyaltyAtRisk: true,
  };
  expect(countMemberCriteria(criteria)).toBe(3);
  // Filters travel as text, hence '60' and 'true'. The second half of a month runs from 16 to 31,
  // also for February.
  expect(toTableFilters(criteria)).toEqual({
    inGymWithinMinutes: '60',
    birthdayMonthDayFrom: '02-16',
    birthdayMonthDayTo: '02-31',
    loyaltyAtRisk: 'true',
  });
});

test('another month keeps the half that was chosen; no month ends it', () => {
  // Goes from choice to range and back, so the two functions must remain inverses of each other.
  // Without a month there is no range to hold the half, and it falls back to 'all'.
  const chosen = birthdayChoiceOf(birthdayRange('03', 'first'));
  expect(chosen).toEqual({ month: '03', half: 'first' });
  expect(birthdayChoiceOf(birthdayRange('', chosen.half))).toEqual({ month: '', half: 'all' });
});
