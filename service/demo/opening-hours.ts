/** When the branches are open, how a day divides into shifts, and when people come. Times are minutes after midnight. */
import { addDaysToDay, type DayString, weekdayOf } from '@/common/days/calendar-days';
import type { DemoBuilder } from './builder';

export const BRANCH_KEYS = ['centro', 'juriquilla'] as const;
export type BranchKey = (typeof BRANCH_KEYS)[number];
export type Turn = 'morning' | 'evening' | 'night';

type Hours = readonly [from: number, to: number];

const ALL_DAY: Hours = [0, 1440];
/** By weekday, starting on Sunday. */
const JURIQUILLA_HOURS = [null, ...Array<Hours>(5).fill([360, 1320]), [480, 960] as const];
const HOLIDAYS = new Set(['01-01', '12-25']);

/** Null on a day without service. Centro never closes, so that the demo has activity whenever it is started. */
export function openingHours(branch: BranchKey, day: DayString): Hours | null {
  if (branch === 'centro') return ALL_DAY;
  return HOLIDAYS.has(day.slice(5)) ? null : (JURIQUILLA_HOURS[weekdayOf(day)] ?? null);
}

/** That day, or the last one before it on which the branch was open. */
export function openDay(branch: BranchKey, day: DayString): DayString {
  return openingHours(branch, day) ? day : openDay(branch, addDaysToDay(day, -1));
}

/** The night turn has two shifts, because every drawer is closed at midnight. */
const SHIFTS: readonly { turn: Turn; from: number; to: number }[] = [
  { turn: 'night', from: 0, to: 360 },
  { turn: 'morning', from: 360, to: 840 },
  { turn: 'evening', from: 840, to: 1320 },
  { turn: 'night', from: 1320, to: 1440 },
];

/** Null while the branch is closed. */
export function shiftHoursAt(branch: BranchKey, day: DayString, minute: number) {
  const [opens, closes] = openingHours(branch, day) ?? [0, 0];
  const shift = SHIFTS.find(({ to }) => minute < to);
  if (!shift || minute < opens || minute >= closes) return null;
  return { turn: shift.turn, from: Math.max(shift.from, opens), to: Math.min(shift.to, closes) };
}

/** A random minute within the opening hours; most people come before or after work. Null on a closed day. */
export function busyMinute({ random }: DemoBuilder, branch: BranchKey, day: DayString): number | null {
  const hours = openingHours(branch, day);
  if (!hours) return null;
  const [from, to] = hours;
  const peak = random.weighted([
    [420, 3],
    [600, 1.5],
    [1110, 4.5],
    [null, 2],
  ]);
  const minute = peak && peak + random.int(-80, 110);
  return minute && minute > from && minute < to - 10 ? minute : random.int(from, to - 10);
}
