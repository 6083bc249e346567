/*
 * Checks where events stand in a day column: side by side when they overlap, and in pixels down
 * the hours. The overlap cases are written as one line of text, which `slotsOf` parses, lays out
 * and turns back into short strings to compare.
 */
import { describe, expect, it } from 'vitest';
import { blockPosition, clippedBlockPosition, layoutOverlappingEvents, parseTimeToMinutes } from './calendar-layout';

/** "A 09:00-10:00 B 09:30-10:30" */
function slotsOf(text: string): Record<string, string> {
  const words = text.split(' ');
  // Ids are the even words, each followed by its times; the odd words give an empty list and so
  // drop out.
  const events = words.flatMap((id, index) => {
    const [startTime = '', endTime = ''] = words[index + 1]?.split('-') ?? [];
    return index % 2 === 0 ? [{ id, startTime, endTime }] : [];
  });
  // Written as left+width, to one decimal. Eleven columns have a share of 9.09 and a gap of 0.909,
  // which gives '0+8.2' for the first.
  const slots = [...layoutOverlappingEvents(events)].map(([id, { left, width }]) => [
    id,
    `${Math.round(left * 10) / 10}+${Math.round(width * 10) / 10}`,
  ]);
  return Object.fromEntries(slots);
}

const elevenAtOnce = Array.from({ length: 11 }, (_, index) => `E${index} 09:00-10:00`).join(' ');

describe('overlapping events', () => {
  it.each([
    [
      'a column is used again inside a cluster',
      'A 09:00-10:00 B 09:30-10:30 C 10:00-11:00 D 12:00-13:00',
      { A: '0+49', B: '50+49', C: '0+49', D: '0+100' },
    ],
    [
      'events that only touch are alone, whatever the input order and the seconds',
      'B 10:00:00-11:00:00 A 09:00-10:00',
      { A: '0+100', B: '0+100' },
    ],
    [
      'two short ones follow each other beside a long one',
      'L 08:00-12:00 A 08:00-09:00 B 09:00-10:00',
      { L: '0+49', A: '50+49', B: '50+49' },
    ],
    ['the gap shrinks with many columns', elevenAtOnce, expect.objectContaining({ E0: '0+8.2', E10: '90.9+8.2' })],
  ])('%s', (_, text, expected) => {
    expect(slotsOf(text)).toEqual(expected);
  });
});

// The grid begins at 360 minutes and ends at 23:00, as hour 22 is shown whole. So 22:30 to 23:30
// keeps 30 minutes, 40 px high, and its top is (1350 - 360) / 60 * 80 = 1320.
it.each([
  ['05:30', '06:30', { top: 0, height: 40 }],
  ['22:30', '23:30', { top: 1320, height: 40 }],
  ['04:00', '05:00', null],
  ['x', '09:00', null],
])('from %s to %s, clipped to the hours 6 to 22', (start, end, expected) => {
  expect(clippedBlockPosition(start, end, 6, 22)).toEqual(expected);
});

it('an unclipped block may begin above the grid', () => {
  expect(blockPosition('05:30', '06:30', 6)).toEqual({ top: -40, height: 80 });
  expect(parseTimeToMinutes('0930')).toBeNaN();
});
