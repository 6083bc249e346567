/*
 * Runs the shift merging on small weeks written as short texts. Each text becomes a shift record
 * through `shift`, the records go through `countedShifts` or `openShiftOf`, and `textOf` turns the
 * result of the first back into text to compare with the expected lines. The inputs are often out
 * of order, so the cases also check the sorting by entry.
 */
import { expect, test } from 'vitest';
import { MINUTE_MS } from '../../days/time-zones';
import { countedShifts, openShiftOf } from './overlapping-shifts';

/** "08:00-16:00" on a day in March; "auto" after it: the system closed it; without an end it is open. */
function shift(text: string, date = '2025-03-11') {
  // The optional parts in order: "12 " for another day of March, "+" for an exit on the next day,
  // " auto". A text of any other form makes `exec` return null and the destructuring throw.
  const [, day, start, nextDay, end, auto] = /^(\d\d )?(\d\d:\d\d)-(\+)?(\d\d:\d\d)?( auto)?$/.exec(text)!;
  const onDay = day ? `2025-03-${day.trim()}` : date;
  // Plain addition without padding, so 11 becomes 12; the result has to stay a two-digit day of
  // March.
  const exitDay = nextDay ? `2025-03-${Number(onDay.slice(8)) + 1}` : onDay;
  // The day in the text also sets the day the shift counts for. Both times are parsed as UTC
  // because only their difference matters: 22:00 to 06:00 on the next day gives 480.
  return {
    date: day ? onDay : date,
    clockIn: `${onDay}T${start}:00.000-06:00`,
    clockOut: end ? `${exitDay}T${end}:00.000-06:00` : null,
    minutesWorked: end ? (Date.parse(`${exitDay}T${end}Z`) - Date.parse(`${onDay}T${start}Z`)) / MINUTE_MS : null,
    status: auto ? 'AUTO_CLOSED' : 'PRESENT',
  };
}

/**
 * Shows the day the shift counts for, not the day of its entry. An open shift keeps its null
 * minutes, as in "11 08:00- null".
 */
const textOf = ({ date, clockIn, clockOut, minutesWorked, status }: ReturnType<typeof shift>) =>
  `${date.slice(8)} ${clockIn.slice(11, 16)}-${clockOut?.slice(11, 16) ?? ''} ${minutesWorked}${status === 'AUTO_CLOSED' ? ' auto' : ''}`;

test.each([
  ['a morning and an afternoon', ['13:00-17:00', '08:00-12:00'], ['11 08:00-12:00 240', '11 13:00-17:00 240']],
  ['one after the other', ['08:00-12:00', '12:00-16:00'], ['11 08:00-12:00 240', '11 12:00-16:00 240']],
  ['both with their exit', ['08:01-16:05', '08:00-16:00'], ['11 08:00-16:05 485']],
  ['a real exit before an automatic one', ['08:00-16:00', '08:01-20:01 auto'], ['11 08:00-16:00 480']],
  ['the same, registered in the other order', ['08:00-20:00 auto', '08:01-16:00'], ['11 08:00-16:00 480']],
  ['an entry that nobody has closed yet', ['08:00-', '08:01-16:00'], ['11 08:00-16:00 480']],
  ['two automatic exits', ['08:00-20:00 auto', '17:00-+05:00 auto'], ['11 08:00-20:00 720 auto']],
  [
    'a split day at one desk, an automatic exit at the other',
    ['08:00-12:00', '14:00-18:00', '08:05-20:05 auto'],
    ['11 08:00-12:00 240', '11 14:00-18:00 240'],
  ],
  ['a night shift', ['22:00-+06:00', '22:02-+10:02 auto'], ['11 22:00-06:00 480']],
  [
    'a night shift that the other desk counts for the next day',
    ['22:00-+06:00', '12 01:00-13:00 auto'],
    ['11 22:00-06:00 480'],
  ],
  [
    'an automatic exit after the next day has begun',
    ['22:00-+10:00 auto', '12 08:00-16:00'],
    ['11 22:00-08:00 600 auto', '12 08:00-16:00 480'],
  ],
  ['a forgotten exit of the day before', ['08:00-', '12 08:00-16:00'], ['11 08:00- null', '12 08:00-16:00 480']],
])('shifts count once: %s', (_, texts, expected) => {
  expect(countedShifts(texts.map((text) => shift(text))).map(textOf)).toEqual(expected);
});

// `toBe` compares identity: the caller gets its own record back, not a merged copy. With both the
// 08:00 entry and the 17:00 entry open, the later one wins.
test('a shift that another desk has closed no longer waits for its exit', () => {
  const [open, closed, afternoon] = [shift('08:00-'), shift('08:01-16:00'), shift('17:00-')];
  expect(openShiftOf([open])).toBe(open);
  expect(openShiftOf([open, closed])).toBeUndefined();
  expect(openShiftOf([open, afternoon])).toBe(afternoon);
  expect(openShiftOf([open, closed, afternoon])).toBe(afternoon);
});
