import { describe, expect, test } from 'vitest';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import { computeMembershipActivation, latestCoveringStart, normalizeDay, placeNewPeriod } from './membership-coverage';

const TODAY = '2025-03-10';

type Bought = [start: string, end: string, status?: string, changes?: Partial<MembershipPeriod>];

const history = (...bought: Bought[]) =>
  bought.map(([startDate, expirationDate, status = 'ACTIVE', changes], index) => ({
    id: `p${index}`,
    startDate,
    expirationDate,
    status: status as MembershipPeriod['status'],
    createdAt: '2025-01-01T00:00:00Z',
    saleId: null,
    ...changes,
  }));

/** "start | coverage start | end" of what a sale gives. */
const activate = (bought: Bought[], durationDays: number | number[] = 30, hoy = TODAY, saleId?: string) => {
  const given = computeMembershipActivation({
    historial: history(...bought),
    durationDays,
    saleId,
    timeZone: 'America/Mexico_City',
    hoy,
  });
  return given && `${given.startDate} | ${given.coverageStartDate} | ${given.expirationDate}`;
};

describe('the validity that a sale gives', () => {
  test.each<[string, Bought[], number | number[], string | null]>([
    ['a first period', [], 30, '2025-03-10 | 2025-03-10 | 2025-04-09'],
    ['two units', [], [30, 30], '2025-04-10 | 2025-03-10 | 2025-05-10'],
    ['no days', [], 0, '2025-03-10 | 2025-03-10 | 2025-03-10'],
    ['after the current one', [['2025-03-01', '2025-03-31']], 30, '2025-04-01 | 2025-03-01 | 2025-05-01'],
    [
      'before one bought ahead, which moves',
      [['2025-04-01', '2025-04-30']],
      30,
      '2025-04-10 | 2025-03-10 | 2025-05-09',
    ],
    [
      'with times behind the days',
      [['2025-03-01T05:00:00Z', '2025-03-31T23:59:00Z']],
      30,
      '2025-04-01 | 2025-03-01 | 2025-05-01',
    ],
    [
      'beside unreadable ones',
      [
        ['2025-02-30', '2025-05-01'],
        ['', ''],
      ],
      30,
      '2025-03-10 | 2025-03-10 | 2025-04-09',
    ],
    ['during a freeze', [['2025-03-01', '2025-03-20', 'FROZEN']], 30, null],
    ['before a freeze', [['2025-05-01', '2025-06-01', 'FROZEN']], 30, null],
    ['nothing sold and only periods ahead', [['2025-04-01', '2025-04-30']], [], null],
    [
      'after one that expired the day before',
      [
        ['2025-02-08', '2025-03-09', 'EXPIRED'],
        ['2025-01-01', '2025-02-07', 'ACTIVE'],
      ],
      30,
      '2025-03-10 | 2025-01-01 | 2025-04-09',
    ],
    [
      'a long earlier period bridges a gap between shorter ones',
      [
        ['2025-03-05', '2025-03-09', 'EXPIRED'],
        ['2025-02-20', '2025-02-25', 'EXPIRED'],
        ['2025-02-01', '2025-03-04', 'EXPIRED'],
      ],
      30,
      '2025-03-10 | 2025-02-01 | 2025-04-09',
    ],
    [
      'cancelled ones count for nothing',
      [['2025-02-08', '2025-03-20', 'CANCELLED']],
      30,
      '2025-03-10 | 2025-03-10 | 2025-04-09',
    ],
    [
      'expired ones that end later neither',
      [['2025-02-08', '2025-03-10', 'EXPIRED']],
      30,
      '2025-03-10 | 2025-03-10 | 2025-04-09',
    ],
  ])('%s', (_, bought, days, expected) => expect(activate(bought, days)).toBe(expected));

  test("the server's own period takes the place of the provisional one", () => {
    const own: Bought = ['2025-03-10', '2025-04-09', 'ACTIVE', { saleId: 'sale' }];
    expect(activate([own], 30, TODAY, 'sale')).toBe('2025-03-10 | 2025-03-10 | 2025-04-09');
    expect(activate([own], 30, TODAY, 'other')).toBe('2025-04-10 | 2025-03-10 | 2025-05-10');
  });
});

test.each<[string, Bought[], string[]]>([
  [
    'each just as far as needed',
    [
      ['2025-04-01', '2025-04-30'],
      ['2025-05-05', '2025-05-20'],
    ],
    ['2025-04-10 2025-05-09', '2025-05-10 2025-05-25'],
  ],
  [
    'none behind a free day',
    [
      ['2025-04-10', '2025-04-30'],
      ['2025-05-02', '2025-05-20'],
    ],
    ['2025-04-10 2025-04-30', '2025-05-02 2025-05-20'],
  ],
  [
    'joined ones together',
    [
      ['2025-04-05', '2025-04-20'],
      ['2025-04-21', '2025-05-20'],
    ],
    ['2025-04-10 2025-04-25', '2025-04-26 2025-05-25'],
  ],
])('periods bought ahead make room: %s', (_, bought, expected) => {
  const placed = placeNewPeriod(history(...bought), 30, TODAY);
  expect(placed).toMatchObject({ startDate: '2025-03-10', expirationDate: '2025-04-09' });
  expect(placed.periods.map((period) => `${period.startDate} ${period.expirationDate}`)).toEqual(expected);
});

test('the current period is the one that began last', () => {
  const periods = history(['2025-01-01', '2025-12-31'], ['2025-03-01', '2025-03-31'], ['2025-03-05', '2025-03-09']);
  expect(latestCoveringStart(periods, TODAY)).toBe('2025-03-01');
  expect(latestCoveringStart(periods, '2026-01-01')).toBeNull();
});

test.each([
  ['2025-03-01T05:00:00Z', '2025-03-01'],
  ['2025-02-30', null],
  ['2025-13-01', null],
  ['', null],
  [null, null],
])('the day of %s is %s', (text, day) => expect(normalizeDay(text)).toBe(day));
