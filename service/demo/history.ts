/** How far back the demo's records reach, and how busy the gym is over the year. */
import { type DayString, weekdayOf } from '@/common/days/calendar-days';

/** Thirteen months. What a member paid before is only in the membership history. */
export const SALES_DAYS = 400;

/** Smaller gyms are made for tests, which need them quickly. */
const FULL_HISTORY_FROM_MEMBERS = 200;
const SHORT_HISTORY_DAYS = 100;

/** The days that have counter sales and expenses. */
export const dailyRecordDays = (memberCount: number): number =>
  memberCount >= FULL_HISTORY_FROM_MEMBERS ? SALES_DAYS : SHORT_HISTORY_DAYS;

/** Full in January, quiet in the summer holidays and in December. */
const BY_MONTH = [1.35, 1.25, 1.1, 1, 1.1, 1, 0.85, 0.95, 1.1, 1, 0.9, 0.7];
/** Starting on Sunday. */
const BY_WEEKDAY = [0.6, 1.3, 1.25, 1.15, 1.1, 0.95, 0.75];

/** How many people come on that day, as a factor of an average one. */
export const footfallOn = (day: DayString): number =>
  BY_MONTH[Number(day.slice(5, 7)) - 1]! * BY_WEEKDAY[weekdayOf(day)]!;
