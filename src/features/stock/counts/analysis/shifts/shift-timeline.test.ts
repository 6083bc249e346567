/*
 * Checks buildShiftTimeline on plain data, without a replica. Small builders turn hours counted
 * from the window's start into stored timestamps, and `build` fills in whatever a case leaves out.
 * `stretches` turns the resulting segments back into hours and short texts, so that each row of
 * the table reads as a timeline. The last test looks at the totals instead of the segments.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { buildShiftTimeline, type CashierSale, type CashSession, type Presence } from './shift-timeline';

/** Of the day on which the window begins: 32 is the next morning at 8. */
const at = (hour: number) => new Date(Date.UTC(2026, 2, 2) + hour * HOUR_MS).toISOString();

/**
 * The id derives from the opener, which is how a sale finds its drawer. Two sessions by one person
 * would share an id.
 */
const session = (userId: string, from: number, to: number | null): CashSession => ({
  id: `drawer-${userId}`,
  userId,
  userName: userId,
  openedAt: at(from),
  closedAt: to === null ? null : at(to),
});

/**
 * Written without the T, the milliseconds and the Z, as in "2026-03-02 10:00:00", so the cases
 * also cover a second stored form that must be read as UTC.
 */
const sale = (cashier: string, hour: number, drawerOf = 'Ana'): CashierSale => ({
  sessionId: `drawer-${drawerOf}`,
  cashierUserId: cashier,
  cashierName: cashier,
  at: at(hour).replace('T', ' ').slice(0, 19),
});

const presence = (userId: string, from: number, to: number | null): Presence => ({
  userId,
  userName: userId,
  startsAt: at(from),
  endsAt: to === null ? null : at(to),
});

type Input = Partial<Parameters<typeof buildShiftTimeline>[0]>;

/**
 * The present is hour 100, well past the window, so it cuts an open shift only where a case sets
 * `nowMs` itself. The input is spread last to override the defaults.
 */
const build = (input: Input) =>
  buildShiftTimeline({
    windowStartsAt: at(0),
    windowEndsAt: at(24),
    sessions: [],
    sales: [],
    presence: [],
    maxOpenShiftHours: 12,
    nowMs: Date.parse(at(100)),
    ...input,
  });

/** "8-10 Ana SOLO_OPENER" */
const stretches = (input: Input) =>
  build(input).segments.map(({ startMs, endMs, present }) => {
    const [from, to] = [startMs, endMs].map((ms) => (ms - Date.parse(at(0))) / HOUR_MS);
    return `${from}-${to} ${present.map(({ userName, corroboration }) => `${userName} ${corroboration}`).join(', ')}`;
  });

const ANA = session('Ana', 8, 14);

// Each row has a name, the input and the expected stretches. Where two alternate, Beto still has
// the sales of 9 and 11 ahead of him at 9, and Ceci those of 10 and 12 at 10, so both take over.
// At 11 Beto has one left, which is below the two needed. The open drawer of 21 could last until
// 33 with the default 12 hours and is cut at 24; the one of 4 with 10 hours ends at 14.
test.each<[string, Input, string[]]>([
  ['one sale by somebody else is a favour', { sessions: [ANA], sales: [sale('Beto', 10)] }, ['8-14 Ana SOLO_OPENER']],
  [
    'whoever rings several takes the drawer over, for good',
    { sessions: [ANA], sales: [sale('Beto', 10), sale('Beto', 11), sale('Ana', 12)] },
    ['8-10 Ana SOLO_OPENER', '10-14 Beto HANDOVER'],
  ],
  [
    'two who alternate take over once each',
    { sessions: [ANA], sales: [sale('Beto', 9), sale('Ceci', 10), sale('Beto', 11), sale('Ceci', 12)] },
    ['8-9 Ana SOLO_OPENER', '9-10 Beto HANDOVER', '10-14 Ceci HANDOVER'],
  ],
  [
    'sales at another drawer hand nothing over',
    {
      sessions: [ANA, session('Beto', 8, 14)],
      sales: [sale('Beto', 9, 'Beto'), sale('Beto', 10, 'Beto')],
    },
    ['8-14 Ana SOLO_OPENER, Beto SOLO_OPENER'],
  ],
  ['an open drawer counts until the window ends', { sessions: [session('Ana', 21, null)] }, ['21-24 Ana SOLO_OPENER']],
  ['but not for days', { sessions: [session('Ana', 4, null)], maxOpenShiftHours: 10 }, ['4-14 Ana SOLO_OPENER']],
  [
    'nor beyond the present',
    { sessions: [session('Ana', 4, null)], nowMs: Date.parse(at(6)) },
    ['4-6 Ana SOLO_OPENER'],
  ],
  [
    'a clock-in confirms whoever has the drawer, and adds others',
    { sessions: [ANA], presence: [presence('Ana', 8, 10), presence('Dora', 12, 16)] },
    [
      '8-10 Ana ATTENDANCE',
      '10-12 Ana SOLO_OPENER',
      '12-14 Ana SOLO_OPENER, Dora ATTENDANCE',
      '14-16 Dora OFF_HOURS_PRESENCE',
    ],
  ],
  [
    'clocked in and seen at the door',
    { presence: [presence('Dora', 18, 20), presence('Dora', 19, 20)] },
    ['18-19 Dora OFF_HOURS_PRESENCE', '19-20 Dora ATTENDANCE'],
  ],
  [
    'no gap between two drawers of a millisecond',
    {
      sessions: [{ ...ANA, closedAt: '2026-03-02T13:59:59.999Z' }, session('Beto', 14, 20)],
      presence: [presence('Dora', 13, 15)],
    },
    [
      '8-13 Ana SOLO_OPENER',
      '13-14 Ana SOLO_OPENER, Dora ATTENDANCE',
      '14-15 Beto SOLO_OPENER, Dora ATTENDANCE',
      '15-20 Beto SOLO_OPENER',
    ],
  ],
  ['what lies outside the window', { sessions: [session('Ana', -9, 0), session('Beto', 24, 30)] }, []],
])('%s', (_case, input, expected) => expect(stretches(input)).toEqual(expected));

test('time and days without anybody', () => {
  const windowEndsAt = at(96.5);
  // Ana's 20 to 26 touches the first two days. Of the five that the window reaches, the last three
  // stay empty, and 96.5 hours less her 6 leave 90.5.
  expect(build({ windowEndsAt, sessions: [session('Ana', 20, 26)] })).toMatchObject({
    attributableMinutes: 6 * 60,
    uncoveredMinutes: 90.5 * 60,
    // The window has the fifth day's first half hour.
    daysWithoutAnySource: 3,
    hasPresenceData: false,
  });
  // An empty window returns early with zeros, yet still tells that presence records were given.
  expect(build({ windowEndsAt: at(0), presence: [presence('Dora', 0, 4)] })).toMatchObject({
    segments: [],
    uncoveredMinutes: 0,
    hasPresenceData: true,
  });
});
