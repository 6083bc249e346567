/*
 * Checks which period covers a day, and which stretch of a long period shares one allowance. Short
 * tuples become full records in `periodOf`, and a case of the table asks about one or more days,
 * often on both sides of a limit. In the table a frozen period still has the dates from before its
 * freeze; in the last test the dates already include the days given back.
 */
import { expect, test } from 'vitest';
import { allowancePeriod, periodCovering, type PlanPeriod } from './plan-coverage';

const ZONE = 'America/Mexico_City';

/** "March 1 to 31 with Plus" is `['plus', '03-01', '03-31']`. */
type TestPeriod = [plan: string, start: string, end: string, more?: Partial<PlanPeriod>];

/**
 * The id must be unique within a case, since a frozen period is found and replaced by it. `more`
 * comes last and so overrides the defaults.
 */
const periodOf = ([membershipId, start, end, more]: TestPeriod): PlanPeriod => ({
  id: `${membershipId} ${start}`,
  membershipId,
  startDate: `2026-${start}`,
  expirationDate: `2026-${end}`,
  status: 'ACTIVE',
  createdAt: '2026-01-01T00:00:00Z',
  frozenAt: null,
  frozenUntil: null,
  ...more,
});

/**
 * 18:00 UTC is noon in `ZONE`, so the freeze begins on the day written. A null `until` stays null:
 * a freeze without an end.
 */
const frozen = (from: string, until: string | null): Partial<PlanPeriod> => ({
  status: 'FROZEN',
  frozenAt: `2026-${from} 18:00:00Z`,
  frozenUntil: until && `2026-${until}`,
});

const MARCH: TestPeriod = ['basic', '03-01', '03-31'];
/**
 * Begins the day after `MARCH` ends, so the two form one run and a freeze of the first moves both.
 */
const APRIL: TestPeriod = ['plus', '04-01', '04-30'];

// The freeze from March 11 to 20 holds back 10 days, so the first plan ends on April 10 and the
// next runs from April 11 to May 10.
test.each<[what: string, periods: TestPeriod[], expected: Record<string, string | null>]>([
  [
    'an early renewal with another plan counts from its own start on',
    [MARCH, APRIL],
    { '02-28': null, '03-31': 'basic', '04-01': 'plus', '05-01': null },
  ],
  ['a gap is covered by neither', [MARCH, ['plus', '04-10', '05-09']], { '04-05': null, '04-10': 'plus' }],
  [
    'a cancelled, unpaid or suspended period covers nothing, a past one did',
    [
      ['basic', '03-01', '03-31', { status: 'EXPIRED' }],
      ['plus', '04-01', '04-30', { status: 'CANCELLED' }],
      ['gold', '05-01', '05-30', { status: 'PENDING' }],
      ['gold', '06-01', '06-30', { status: 'SUSPENDED' }],
    ],
    { '03-15': 'basic', '04-15': null, '05-15': null, '06-15': null },
  ],
  [
    'a freeze holds its days back, and what follows begins later by as many',
    [['basic', '03-01', '03-31', frozen('03-11', '03-20')], APRIL],
    {
      '03-10': 'basic',
      '03-11': null,
      '03-20': null,
      '03-21': 'basic',
      '04-10': 'basic',
      '04-11': 'plus',
      '05-10': 'plus',
    },
  ],
  [
    'a freeze without an end holds everything back that it reaches',
    [['basic', '03-01', '03-31', frozen('03-11', null)], APRIL],
    { '03-10': 'basic', '03-25': null, '04-15': 'plus' },
  ],
  [
    'of two that overlap the later one counts',
    [
      ['basic', '03-01', '03-31'],
      ['plus', '03-15', '04-14'],
    ],
    { '03-14': 'basic', '03-15': 'plus' },
  ],
])('%s', (_what, periods, expected) => {
  const found = Object.keys(expected).map((day) => [
    day,
    periodCovering(periods.map(periodOf), `2026-${day}`, ZONE)?.membershipId ?? null,
  ]);
  expect(Object.fromEntries(found)).toEqual(expected);
});

test('days that arrive as instants are days all the same', () => {
  const period = periodOf(MARCH);
  // Midnight UTC is still the evening before in `ZONE`: converting the end to that zone would lose
  // March 31.
  const synced = { ...period, startDate: '2026-03-01 00:00:00Z', expirationDate: '2026-03-31 00:00:00Z' };
  expect(periodCovering([synced], '2026-03-31', ZONE)).toMatchObject({ startDate: '2026-03-01' });
});

test('a long period has a new allowance each month, the last one cut short', () => {
  const year = periodOf(['gold', '01-01', '03-10']);
  expect(allowancePeriod(year, '2026-01-31', ZONE)).toMatchObject({
    periodStart: '2026-01-01',
    renewalDate: '2026-02-01',
  });
  // March 5 is 63 days after the start, which makes two full stretches of 31, so the third begins
  // 62 days in, on March 4. It would last until April 3, but the expiration cuts it.
  expect(allowancePeriod(year, '2026-03-05', ZONE)).toEqual({
    periodStart: '2026-03-04',
    periodEnd: '2026-03-10',
    renewalDate: '2026-03-11',
  });
});

test('a month that was frozen for ten days is still one month', () => {
  // Its days came back when the freeze ended.
  const period = periodOf(['basic', '03-01', '04-10', { ...frozen('03-11', '03-20'), status: 'ACTIVE' }]);
  // March 21 is 20 days in, less 10 paused, so still within the first 31. The last of those, March
  // 31, moves by 10 to April 10.
  const month = { periodStart: '2026-03-01', periodEnd: '2026-04-10' };
  for (const day of ['2026-03-05', '2026-03-21', '2026-04-10'])
    expect(allowancePeriod(period, day, ZONE)).toMatchObject(month);
});
