/*
 * Checks how a machine's due day, state and rank follow from its last service, its interval and
 * the gym's calendar. The cases start from one machine with a thirty-day cycle and change only the
 * fields at stake. Today and the time zone are passed in, so the results don't depend on the clock
 * or zone of the computer that runs them. Further cases cover the thresholds that a branch may set
 * and the label for the days left.
 */
import { expect, test } from 'vitest';
import { addDaysToDay } from '@/common/days/calendar-days';
import { computeDueStatus, dueLabel, maintenanceThresholdsFromBranch, rankDueStatuses } from './due-status';

/**
 * Six hours behind UTC on the dates used here, so 18:00 UTC is noon and 05:30 UTC is still the
 * evening before.
 */
const ZONE = 'America/Mexico_City';
const THRESHOLDS = { CRITICAL: 7, WARNING: 15 };
/**
 * With neither an order nor a typed day, the cycle runs from the creation on January 1, and the
 * machine is due on January 31.
 */
const machine = {
  id: 'm',
  name: 'Caminadora',
  maintenanceIntervalDays: 30,
  baselineMaintenanceAt: null as string | null,
  lastCompletedAt: null as string | null,
  createdAt: '2026-01-01 18:00:00+00',
  hasOpenOrder: false,
};

test.each([
  ['the order wins over an older typed day', '2026-03-01 18:00:00+00', '2026-02-15T18:00:00.000Z', 'order', 1],
  ['a later typed day wins over the order', '2026-03-01 18:00:00+00', '2026-03-10T18:00:00.000Z', 'baseline', 10],
  ['equal times count as the order', '2026-03-10 18:00:00+00', '2026-03-10T18:00:00.000Z', 'order', 10],
  ['an unreadable order gives way to the typed day', 'ayer', '2026-03-05', 'baseline', 4],
])('%s', (_, lastCompletedAt, baselineMaintenanceAt, source, dayOfMarch) => {
  const due = computeDueStatus({ ...machine, lastCompletedAt, baselineMaintenanceAt }, THRESHOLDS, '2026-03-20', ZONE);
  // Both days are counted from the start of March. Service on the 1st plus 30 days is the 31st, 11
  // days after the 20th. The typed '2026-03-05' counts as the 4th, because midnight UTC is still
  // the evening before at the gym.
  expect(due).toMatchObject({ lastServiceSource: source, daysUntilDue: dayOfMarch + 30 - 20 });
});

test('a new machine counts from the day at the gym on which it was created', () => {
  // This is 23:30 on January 1 at the gym; counting in UTC would make every result a day later.
  const lateEvening = { ...machine, createdAt: '2026-01-02 05:30:00+00' };
  const due = (today: string) => computeDueStatus(lateEvening, THRESHOLDS, today, ZONE);
  expect(due('2026-01-30')).toMatchObject({ lastServiceSource: 'created', daysUntilDue: 1, status: 'critical' });
  // The due time keeps the local 23:30 of January 31, which in UTC is already February 1.
  expect(due('2026-01-31')).toMatchObject({ daysUntilDue: 0, nextDueAt: '2026-02-01T05:30:00.000Z' });
  expect(due('2026-02-01')).toMatchObject({ daysUntilDue: -1, status: 'overdue' });
});

// Short cycles lower the thresholds to 15% and 40% of the interval, rounded down. For 30 days that
// gives 4 and 12, for 3 days 0 and 1; for 365 days the shares are 54 and 146, so the given 7 and
// 15 hold.
test.each([
  [30, 4, 'critical'],
  [30, 5, 'warning'],
  [30, 12, 'warning'],
  [30, 13, 'good'],
  [365, 7, 'critical'],
  [365, 15, 'warning'],
  [3, 0, 'critical'],
  [3, 1, 'warning'],
  [3, 2, 'good'],
])('every %i days with %i left is %s', (maintenanceIntervalDays, daysLeft, status) => {
  // Moves today instead of the machine: 30 days with 4 left gives January 27, four days before the
  // due day.
  const today = addDaysToDay('2026-01-01', maintenanceIntervalDays - daysLeft);
  expect(computeDueStatus({ ...machine, maintenanceIntervalDays }, THRESHOLDS, today, ZONE)).toMatchObject({
    daysUntilDue: daysLeft,
    status,
  });
});

test('a barcode stored as days leaves the service far ahead, and the others as they are', () => {
  // Without the cap on the interval the date would be out of range and toISOString would throw,
  // taking the whole ranking down with it.
  const odd = { ...machine, id: 'odd', maintenanceIntervalDays: 7_501_234_567_890 };
  const ranked = rankDueStatuses([odd, machine], THRESHOLDS, '2026-06-01', ZONE);
  expect(ranked.map(({ id, status }) => `${id} ${status}`)).toEqual(['m overdue', 'odd good']);
});

test('machines with an open order come after the others, those without a schedule last', () => {
  const inputs = [
    { ...machine, id: 'none', maintenanceIntervalDays: 0 },
    { ...machine, id: 'ordered', hasOpenOrder: true },
    { ...machine, id: 'good', maintenanceIntervalDays: 900 },
    { ...machine, id: 'late' },
  ];
  // The scores are -121 for 'late', 749 for 'good', 99,879 for 'ordered' (100,000 - 121) and
  // 1,000,000 for 'none', whose interval of 0 means no schedule.
  const ranked = rankDueStatuses(inputs, THRESHOLDS, '2026-06-01', ZONE);
  expect(ranked.map(({ id }) => id)).toEqual(['late', 'good', 'ordered', 'none']);
});

// Amber stays at least one day above red, so 10 and 10 become 10 and 11. Blank text and negative
// numbers fall back to the defaults, numeric text is accepted, and fractions are cut off.
test.each([
  [10, 10, { CRITICAL: 10, WARNING: 11 }],
  [null, null, { CRITICAL: 7, WARNING: 15 }],
  ['5', ' ', { CRITICAL: 5, WARNING: 15 }],
  [-3, 20.9, { CRITICAL: 7, WARNING: 20 }],
])('a branch with %j and %j', (critical, warning, expected) => {
  expect(maintenanceThresholdsFromBranch(critical, warning)).toEqual(expected);
});

test('days read as people say them', () => {
  expect([null, -4, -1, 0, 1, 5].map(dueLabel)).toEqual([
    'Sin programa',
    'Venció hace 4 días',
    'Venció ayer',
    'Vence hoy',
    'Vence mañana',
    'Vence en 5 días',
  ]);
});
