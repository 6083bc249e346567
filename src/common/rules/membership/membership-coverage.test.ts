/*
 * Runs tables of short histories through the coverage rules: what a sale gives, how prepaid
 * periods move, which period covers a day and which start a purchase anchors. Two helpers turn
 * terse tuples into full periods and an activation into one line of text, so a case reads as days
 * in, days out. Today is handed in each time, so results don't hang on the date of the run.
 */
import { describe, expect, test } from 'vitest';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import {
  computeMembershipActivation,
  latestCoveringStart,
  normalizeDay,
  placeNewPeriod,
  purchaseAnchoredStart,
} from './membership-coverage';

const TODAY = '2025-03-10';

type Bought = [start: string, end: string, status?: string, changes?: Partial<MembershipPeriod>];

/**
 * Changes are spread last, so a case can override any default, such as the sale's id. The shared
 * creation time leaves periods with equal ends tied in that comparison.
 */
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
  // A refused entry stays null instead of becoming text, so the table can expect null itself.
  return given && `${given.startDate} | ${given.coverageStartDate} | ${given.expirationDate}`;
};

describe('the validity that a sale gives', () => {
  // The first day may lie ahead while the coverage start lets the member in today. With 1 to 30
  // April prepaid, a sale of 30 days takes 10 March to 9 April and pushes the prepaid period 9
  // days, to 10 April to 9 May. That later one governs, being the last of the unbroken run, and
  // coverage still starts on 10 March. A freeze that hasn't ended governs before any active
  // period, even one that begins in May, hence null.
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
    // Once a period carries the sale's id, nothing is added. Under another id the 30 days are
    // placed after 9 April, so they run from 10 April to 10 May.
    const own: Bought = ['2025-03-10', '2025-04-09', 'ACTIVE', { saleId: 'sale' }];
    expect(activate([own], 30, TODAY, 'sale')).toBe('2025-03-10 | 2025-03-10 | 2025-04-09');
    expect(activate([own], 30, TODAY, 'other')).toBe('2025-04-10 | 2025-03-10 | 2025-05-10');
  });
});

// The new period ends on 9 April, so whatever starts by 10 April is reached. In the first case 1
// April moves 9 days and then ends on 9 May, which pushes 5 May by only 5. In the second the shift
// is 0, and the free day on 1 May stops the loop. Adjoining periods move as one run, by the same 5
// days.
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
  // Moved periods keep their place in the list, so the expected days follow the order of the
  // input.
  expect(placed.periods.map((period) => `${period.startDate} ${period.expirationDate}`)).toEqual(expected);
});

test('the current period is the one that began last', () => {
  // All three began by 10 March, but the last ended on the 9th. Of the two that still cover the
  // day, 1 March is the later start.
  const periods = history(['2025-01-01', '2025-12-31'], ['2025-03-01', '2025-03-31'], ['2025-03-05', '2025-03-09']);
  expect(latestCoveringStart(periods, TODAY)).toBe('2025-03-01');
  expect(latestCoveringStart(periods, '2026-01-01')).toBeNull();
});

// The day is the first ten characters, with no change of zone; days that no calendar has give
// null.
test.each([
  ['2025-03-01T05:00:00Z', '2025-03-01'],
  ['2025-02-30', null],
  ['2025-13-01', null],
  ['', null],
  [null, null],
])('the day of %s is %s', (text, day) => expect(normalizeDay(text)).toBe(day));

describe('the start that the last purchase anchors, on 10 February', () => {
  type Sold = [start: string, end: string, boughtAt: string | null, status?: MembershipPeriod['status']];
  const january: Sold = ['01-01', '01-31', '01-01 18:00:00Z', 'EXPIRED'];

  // The purchase counts by its day in the zone: 03:00 UTC on 1 February is still the evening of 31
  // January there, so January was running and its start is kept. Only purchases of periods chained
  // to the current one count, so a payment for 5 March, after a gap, leaves the one of 29 January
  // as the latest. An expired period whose end is not yet past drops out of the chain.
  test.each<[string, Sold[], string | null]>([
    ['renewed two days early', [['02-01', '02-28', '01-29 18:00:00Z'], january], '01-01'],
    ['renewed on the evening of the last day', [january, ['02-01', '02-28', '02-01T03:00:00.000Z']], '01-01'],
    ['renewed on the next day', [january, ['02-01', '02-28', '02-01 18:00:00Z']], '02-01'],
    ['bought early, but with a gap', [january, ['02-05', '03-05', '01-29 18:00:00Z']], '02-05'],
    [
      'paid again since',
      [january, ['02-01', '02-28', '01-29 18:00:00Z'], ['03-01', '03-31', '02-08 18:00:00Z']],
      '02-01',
    ],
    [
      'paid again for a period after a gap',
      [january, ['02-01', '02-28', '01-29 18:00:00Z'], ['03-05', '03-31', '02-08 18:00:00Z']],
      '01-01',
    ],
    [
      'paid again for a period that was cancelled',
      [january, ['02-01', '02-28', '01-29 18:00:00Z'], ['03-01', '03-31', '02-08 18:00:00Z', 'CANCELLED']],
      '01-01',
    ],
    [
      'after a period that was ended ahead of its date',
      [
        ['01-01', '02-15', null, 'EXPIRED'],
        ['02-01', '02-28', '01-29 18:00:00Z'],
      ],
      '02-01',
    ],
    ['without a time of purchase', [['02-01', '02-28', null]], '02-01'],
    ['without a current period', [january], null],
  ])('%s', (_name, sold, start) => {
    // Cases leave out the year, which is added here to days and instants alike; a missing purchase
    // time stays null.
    const periods = sold.map(([from, to, boughtAt, status = 'ACTIVE']) => ({
      startDate: `2025-${from}`,
      expirationDate: `2025-${to}`,
      compradoEl: boughtAt && `2025-${boughtAt}`,
      status,
    }));
    expect(purchaseAnchoredStart(periods, '2025-02-10', 'America/Mexico_City')).toBe(start && `2025-${start}`);
  });
});
