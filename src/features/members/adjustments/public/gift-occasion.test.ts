/*
 * Checks when an illness is named by the day and when by the filter that found the members. The
 * size limit is tested on both sides, and closure dates override a small group.
 */
import { expect, test } from 'vitest';
import { MAX_MEMBERS_PER_GRANT } from '@/common/rules/membership/adjustments';
import { giftOccasion } from './gift-occasion';

const today = '2026-03-10';
const filterOccasion = 'cumpleanos 2026-03';

test.each([
  [1, false, today],
  [2, false, today],
  [MAX_MEMBERS_PER_GRANT, false, today],
  // Several requests: they may break off, and be launched again tomorrow.
  [MAX_MEMBERS_PER_GRANT + 1, false, filterOccasion],
  [2, true, filterOccasion],
])('an illness of %i members, with closure dates: %s, has the occasion %s', (count, hasClosure, occasion) => {
  // Empty recipients are enough, because an illness is decided by their number, not by their
  // birthdays.
  const people = Array.from({ length: count }, () => ({}));
  expect(giftOccasion({ reason: 'MEDICAL', hasClosure, people, today, filterOccasion })).toBe(occasion);
});
